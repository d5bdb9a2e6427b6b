"""The planets of both modes: rings, cores, stones, properties, milestones, names and looks."""
import re

from common import by_language, write_config, write_sheet, write_texts
from look import LOOK
from progression import LEVELS, PLANETS, core, core_drop, rings, stone_health, stone_yield

# name; type; properties
CAST = [
    (("Rust Hollow", "Rostmulde", "Іржава Западина"), "Normal", {}),
    (("Frost Veil", "Frostschleier", "Морозний Серпанок"), "Ice", {"CriticalChance": 5}),
    (("Venom Reach", "Giftweite", "Отруйний Край"), "Toxic", {"HealthDrain": 1, "WeaponDamagePhysical": 15}),
    (("Moss Cradle", "Mooswiege", "Мохова Колиска"), "Organic", {"EnergyRegeneration": 15, "CoreSpawner": 1}),
    (("Jelly Deep", "Gallerttiefe", "Желейна Глибінь"), "Slime", {"WeaponFireRate": -10, "DamageReduction": 5}),
    (("Amber Giant", "Bernsteinriese", "Бурштиновий Велет"), "Normal", {"WeaponDamageExplosive": 20}),
    (("Glass Crown", "Glaskrone", "Скляна Корона"), "Diamond", {"DrillDamage": -5, "WeaponDamageEnergy": 25}),
    (("Cinder Forge", "Schlackenesse", "Жарова Кузня"), "Normal", {"HealthDrain": 1, "DrillDamage": 10}),
    (("Iron Maze", "Eisenlabyrinth", "Залізний Лабіринт"), "Normal", {"CoreRegeneration": 0.05}),
    (("Sour Marsh", "Sauermoor", "Кисле Болото"), "Toxic", {"HealthDrain": 2, "CriticalChance": 10}),
    (("Blue Silence", "Blaue Stille", "Синя Тиша"), "Ice", {"MovementSpeed": -40, "DamageReduction": 10}),
    (("Root Choir", "Wurzelchor", "Хор Коренів"), "Organic", {"CoreRegeneration": 0.05, "CoreSpawner": 1, "EnergyRegeneration": 20}),
    (("Mirror Vault", "Spiegelgewölbe", "Дзеркальне Склепіння"), "Diamond", {"DrillDamage": -10, "WeaponDamagePhysical": 30}),
    (("Gum Sea", "Gummimeer", "Гумове Море"), "Slime", {"MovementSpeed": -60, "WeaponFireRate": 20}),
    (("Night Heart", "Nachtherz", "Серце Ночі"), "None", {"CoreHealthDrain": 0.02, "CriticalChance": 10}),
]
BEYOND = ("Beyond", "Jenseits", "Поза межами")      # behind the last one: more will come
TYPES = {
    "None": ("Nameless world", "Namenlose Welt", "Безіменний світ"),
    "Normal": ("Rocky world", "Felswelt", "Кам'яний світ"),
    "Diamond": ("Diamond world", "Diamantwelt", "Діамантовий світ"),
    "Toxic": ("Toxic world", "Giftwelt", "Отруйний світ"),
    "Organic": ("Living world", "Lebende Welt", "Живий світ"),
    "Ice": ("Ice world", "Eiswelt", "Крижаний світ"),
    "Slime": ("Slime world", "Schleimwelt", "Слизький світ"),
}
PROPERTIES = {
    "WeaponDamagePhysical": ("ic_gun", ("Physical weapon damage", "Physischer Waffenschaden", "Фізична шкода зброї")),
    "WeaponDamageEnergy": ("ic_laser", ("Energy weapon damage", "Energie-Waffenschaden", "Енергетична шкода зброї")),
    "WeaponDamageExplosive": ("ic_explosion", ("Explosive weapon damage", "Explosiver Waffenschaden", "Вибухова шкода зброї")),
    "HealthDrain": ("ic_toxic", ("Health lost each second", "Verlorene Hülle je Sekunde", "Втрата корпусу за секунду")),
    "Lifesteal": ("ic_siphon", ("Life siphon", "Lebenssauger", "Викрадення життя")),
    "EnemySpawn": ("ic_hive", ("More enemies", "Mehr Gegner", "Більше ворогів")),
    "DrillDamage": ("ic_drill", ("Drill damage", "Bohrschaden", "Шкода бура")),
    "InteriorDefense": ("ic_defence", ("Defence near the core", "Schutz nahe am Kern", "Захист біля ядра")),
    "CriticalChance": ("ic_crit", ("Critical chance", "Kritische Chance", "Шанс критичного удару")),
    "MovementSpeed": ("ic_speed", ("Flight speed", "Flugtempo", "Швидкість польоту")),
    "EnergyRegeneration": ("ic_energy", ("Weapon recharge", "Waffenaufladung", "Перезаряд зброї")),
    "WeaponFireRate": ("ic_fire_rate", ("Rate of fire", "Feuerrate", "Темп стрільби")),
    "DamageReduction": ("ic_defence", ("Damage taken is lower", "Weniger erlittener Schaden", "Менше отриманої шкоди")),
    "CoreRegeneration": ("ic_core_heal", ("The core heals itself", "Der Kern heilt sich", "Ядро лікує себе")),
    "CoreHealthDrain": ("ic_core_drain", ("The core drains you", "Der Kern zehrt an dir", "Ядро висмоктує тебе")),
    "CoreSpawner": ("ic_core", ("The core wakes enemies", "Der Kern weckt Gegner", "Ядро будить ворогів")),
}
SHARES = {"CoreRegeneration", "CoreHealthDrain"}        # fractions; all others are whole percent, speed as it is
BAD = {"HealthDrain", "EnemySpawn", "CoreRegeneration", "CoreHealthDrain"}


def key(name):
    """WeaponFireRate reads WEAPON_FIRE_RATE."""
    return re.sub(r"(?<!^)([A-Z])", r"_\1", name).upper()


def milestones(planet, hard):
    more = 1.5 if hard else 1
    chests = 1 if planet < 5 else 2
    first = [("Item", "Missile1_r1", 1)] if planet == 0 and not hard else [("Chest", "EquipmentChest1", chests)]
    return {
        0: first,
        2: [("Resource", "Gems", int((10 + 2 * planet) * more))],
        4: [("Chest", "BlueprintChest1", int((5 + 3 * planet) * more))],
        7: [("Chest", "EquipmentChest2", 1)],
        9: [("Resource", "Gems", int((30 + 5 * planet) * more)), ("Chest", "EquipmentChest3", 1)],
    }


def write_mode(book, hard):
    planets, levels = range(PLANETS), range(LEVELS)
    write_sheet(f"{book}_PlanetGeneration",
                ["planet_id", "resource_type", "layer_resource_amount", "layer_radius", "layer_alpha"],
                [(p, f"Resource{n}", stones, round(radius, 2), 1) for p in planets for n, stones, radius in rings(p, hard)])
    rows = []
    for p in planets:
        for level in levels:
            health, defence, resistance = core(p, level, hard)
            rows.append((p, level, health, defence, 3, 30, core_drop(p), 25, core_drop(p), "", 0, resistance))
    write_sheet(f"{book}_CoreGeneration",
                ["planet_id", "level_id", "core_health", "core_defense", "core_size", "core_blueprint_percentage",
                 "core_blueprint_max_amount", "core_shiporbs_percentage", "core_shiporbs_max_amount", "core_ability",
                 "core_damage", "core_weapon_resistance"], rows)
    write_sheet(f"{book}_PlanetLevelHealth",
                ["planet_id", "level_id", "resource_health", "resource_amount", "resource_mindamage"],
                [(p, level, stone_health(p, level, ring, hard), stone_yield(p, level, hard), 0.1)
                 for p in planets for level in levels for ring in range(len(rings(p, hard)))])
    write_sheet(f"{book}_EnemyGeneration", ["planet_id", "level_id", "enemies", "max_enemies", "multiplier"],
                [(p, level, enemies_of(p, level), 3 + p // 3, 1) for p in planets for level in levels])
    properties = [dict(planet[2]) for planet in CAST]
    if hard:
        for p, values in enumerate(properties):
            values["CoreHealthDrain"] = 0.03 if p == PLANETS - 1 else 0.02
    write_sheet(f"{book}_PlanetProperties", ["planet_id", "type", "properties"],
                [(p, CAST[p][1], list(properties[p].items())) for p in planets])
    write_sheet(f"{book}_PlanetRewards", ["planet_id", "level_id", "rewards"],
                [(p, level, rewards) for p in planets for level, rewards in milestones(p, hard).items()])


def write_views(name, hard):
    planets = LOOK["planets"] + [["planet_locked", "None"]]
    write_config(name, {
        "PlanetViews": {str(p): {
            "PlanetName": f"PLANET_NAME_{p}", "UnlockDescription": "PLANET_UNLOCK" if p < PLANETS else "PLANET_UNLOCK_LAST",
            "PlanetSprite": picture, "CompletedPlanetSprite": "planet_cracks" if p < PLANETS else picture,
            "CoreColor": LOOK["planetType"][kind]["color"]} for p, (picture, kind) in enumerate(planets)},
        "PlanetTypeViews": {kind: {
            "PlanetTypeName": f"PLANET_TYPE_{kind.upper()}", "PlanetTypeSprite": look["icon"],
            "PlanetTypeMaterial": look["color"],
            "PlanetTypeBackground": LOOK["planetMode"]["Hard"]["sky"] if hard else look["sky"]}
            for kind, look in LOOK["planetType"].items()},
        "PlanetPropertyViews": {kind: {
            "PropertyDescription": f"PLANET_PROPERTY_{key(kind)}", "PropertyIcon": icon, "ShowOperator": True,
            "Multiplier": 100 if kind in SHARES else 1, "InvertArrow": kind in BAD, "HideArrow": kind == "CoreSpawner"}
            for kind, (icon, _) in PROPERTIES.items()},
    })


# id: type (0 spawner, 1 kamikaze, 2 melee, 3 ranged), health, defence, damage, speed, seconds between shots, aims from,
# shoots from, seconds of aiming, spawns, seconds between them. For a ship of damage 10, defence 10, health 100.
ENEMIES = {
    "mite": (2, 15, 2, 5, 3, 1, 1, 1, 0.5, {}, 1),
    "wasp": (1, 8, 0, 10, 5, 1, 1, 1, 0.5, {}, 1),
    "beetle": (2, 40, 4, 6, 2, 1, 1, 1, 0.5, {}, 1),
    "spitter": (3, 12, 1, 4, 2.5, 2.5, 6, 8, 0.6, {}, 1),
    "lancer": (3, 20, 2, 8, 2, 3, 10, 12, 1.5, {}, 1),
    "hive": (0, 60, 3, 0, 0, 1, 1, 1, 0.5, {"mite": 3, "wasp": 1, "spitter": 1}, 6),
}
CORE_SPAWNER = (0, 80, 4, 0, 0, 1, 1, 1, 0.5, {"mite": 2, "beetle": 1}, 7)
BROODS = {"": ["Normal", "None"], "_frost": ["Ice", "Diamond"], "_venom": ["Toxic", "Organic", "Slime"]}
FROM_PLANET = {"mite": 0, "wasp": 1, "beetle": 2, "spitter": 3, "hive": 3, "lancer": 5}


def write_enemies():
    def row(name, brood, values):
        kind, health, defence, damage, speed, pause, aims, shoots, aiming, spawns, cooldown = values
        children = [(child + brood, weight) for child, weight in spawns.items()] or [("Empty", 0)]
        return (name, kind, health, defence, damage, 1, 0.1, speed, 5, pause, aims, shoots, aiming, children, cooldown, 1)
    write_sheet("EnemiesConfig_EnemyBase",
                ["id", "enemytype", "health", "defense", "atk_damage", "damage_multiplier", "min_damage", "movement_speed",
                 "knockback_force", "shoot_cooldown", "aim_distance", "attack_distance", "aim_duration", "spawned_enemy",
                 "spawn_cooldown", "enemies_per_spawn"],
                [row(name + brood, brood, values) for brood in BROODS for name, values in ENEMIES.items()]
                + [row("coreSpawner", "", CORE_SPAWNER)])


def enemies_of(planet, level):
    """Kinds take turns; a hive is always alone. Where the core wakes enemies, its own hive sits on it."""
    if planet == 0 and level < 3:
        return []
    brood = next(b for b, types in BROODS.items() if CAST[planet][1] in types)
    known = [name for name, first in FROM_PLANET.items() if first <= planet]
    kind = known[(planet + level) % len(known)]
    count = 1 if kind == "hive" or planet == 0 else 1 + level // 3
    at_core = [("Core", "coreSpawner", 1)] if "CoreSpawner" in CAST[planet][2] else []
    return [("Surface", kind + brood, count)] + at_core


def write_enemy_views():
    """Templates are called like the pictures: enemy_mite_frost is shown by EnemyMiteFrost."""
    names = [name + brood for brood in BROODS for name in ENEMIES] + ["coreSpawner"]
    views = {name: {"Template": "Enemy" + "".join(word[0].upper() + word[1:] for word in name.split("_"))} for name in names}
    for config in ("EnemyVisualConfig", "VoidBreakerEnemyVisualConfig"):
        write_config(config, {"EnemyVisuals": views})


def write():
    write_enemies()
    write_enemy_views()
    write_mode("PlanetsConfig", False)
    write_mode("HardPlanetsConfig", True)
    write_views("PlanetViewConfig", False)
    write_views("HardPlanetViewConfig", True)
    write_texts("planets", by_language(
        [(f"PLANET_NAME_{p}", *planet[0]) for p, planet in enumerate(CAST)] + [(f"PLANET_NAME_{PLANETS}", *BEYOND)]
        + [(f"PLANET_TYPE_{kind.upper()}", *names) for kind, names in TYPES.items()]
        + [(f"PLANET_PROPERTY_{key(kind)}", *names) for kind, (_, names) in PROPERTIES.items()]))
