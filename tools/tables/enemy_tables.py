"""The insects in the rings: what they can do, how they look, where they live."""
from common import by_language, write_config, write_sheet, write_texts
from planet_cast import CAST

# id: type (0 spawner, 1 kamikaze, 2 melee, 3 ranged), health, defence, damage, speed, seconds between shots, aims from,
# shoots from, seconds of aiming, spawns, seconds between them. For a ship of damage 10, defence 10, health 100. Such a
# ship's defence stops 2.5 of each hit: what is above that hurts, and all of a level together should cost 8 % of the
# health (runlab measures it).
ENEMIES = {
    "mite": (2, 15, 2, 3.3, 3, 1, 1, 1, 0.5, {}, 1),
    "wasp": (1, 8, 0, 6, 5, 1, 1, 1, 0.5, {}, 1),
    "beetle": (2, 40, 4, 3.8, 2, 1, 1, 1, 0.5, {}, 1),
    "spitter": (3, 12, 1, 3.2, 2.5, 2.5, 6, 8, 0.6, {}, 1),
    "lancer": (3, 20, 2, 4.5, 2, 3, 10, 12, 1.5, {}, 1),
    "hive": (0, 60, 3, 0, 0, 1, 1, 1, 0.5, {"mite": 3, "wasp": 1, "spitter": 1}, 6),
}
CORE_SPAWNER = (0, 40, 2, 0, 0, 1, 1, 1, 0.5, {"mite": 2, "beetle": 1}, 7)
BROODS = {"": ["Normal", "None"], "_frost": ["Ice", "Diamond"], "_venom": ["Toxic", "Organic", "Slime"]}
FROM_PLANET = {"mite": 0, "wasp": 1, "beetle": 2, "spitter": 3, "hive": 3, "lancer": 5}

NAMES = {
    "ENEMY_MITE": ("Mite", "Milbe", "Кліщ"), "ENEMY_WASP": ("Wasp", "Wespe", "Оса"),
    "ENEMY_BEETLE": ("Beetle", "Käfer", "Жук"), "ENEMY_SPITTER": ("Spitter", "Spucker", "Плювака"),
    "ENEMY_LANCER": ("Lancer", "Lanzer", "Списник"), "ENEMY_HIVE": ("Hive", "Nest", "Гніздо"),
    "ENEMY_CORESPAWNER": ("Core Hive", "Kernnest", "Гніздо в ядрі"),
    "BOSS_BOSS1": ("Matriarch", "Matriarchin", "Матріархиня"), "BOSS_BOSS2": ("Empress", "Kaiserin", "Імператриця"),
    "BOSS_BOSS3": ("Gorger", "Schlinger", "Ненажера"),
}


def group(known, turn, count):
    """Kinds take turns; a hive is always alone."""
    kind = known[turn % len(known)]
    return kind, 1 if kind == "hive" else count


def most_enemies(planet):
    """That hives may have out at once. A core's own come where the ship stays longest: fewer are enough."""
    return 2 + planet // 6 if "CoreSpawner" in CAST[planet][3] else 3 + planet // 3


def enemies_of(planet, level):
    """Where the core wakes enemies, the only hive sits on it."""
    _, _, planet_type, properties = CAST[planet]
    if planet == 0 and level < 3:
        return []
    brood = next(b for b, types in BROODS.items() if planet_type in types)
    wakes = "CoreSpawner" in properties
    known = [name for name, first in FROM_PLANET.items() if first <= planet and not (wakes and name == "hive")]
    kind, count = group(known, planet + level, 1 if planet == 0 else 1 + level // 3)
    return [("Surface", kind + brood, count)] + ([("Core", "coreSpawner", 1)] if wakes else [])


def enemies_of_the_rift(level):
    return [("Surface", *group(list(FROM_PLANET), level, 1 + level // 15))]


def write():
    def row(name, brood, values):
        kind, health, defence, damage, speed, pause, aims, shoots, aiming, spawns, cooldown = values
        children = [(child + brood, weight) for child, weight in spawns.items()] or [("Empty", 0)]
        return (name + brood, kind, health, defence, damage, 1, 0.1, speed, 5, pause, aims, shoots, aiming, children,
                cooldown, 1)
    rows = [row(name, brood, values) for brood in BROODS for name, values in ENEMIES.items()]
    rows.append(row("coreSpawner", "", CORE_SPAWNER))
    write_sheet("EnemiesConfig_EnemyBase",
                ["id", "enemytype", "health", "defense", "atk_damage", "damage_multiplier", "min_damage",
                 "movement_speed", "knockback_force", "shoot_cooldown", "aim_distance", "attack_distance",
                 "aim_duration", "spawned_enemy", "spawn_cooldown", "enemies_per_spawn"], rows)

    # templates are called like the pictures: enemy_mite_frost is shown by EnemyMiteFrost
    views = {name: {"Template": "Enemy" + "".join(word[0].upper() + word[1:] for word in name.split("_"))}
             for name, *_ in rows}
    for config in ("EnemyVisualConfig", "VoidBreakerEnemyVisualConfig"):
        write_config(config, {"EnemyVisuals": views})
    write_texts("enemies", by_language([(f"{kind}_NAME", *names) for kind, names in NAMES.items()]))
