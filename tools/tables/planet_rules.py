"""Rules for planets."""
from common import ASSETS
from content import gaps, rule

BOOKS = ("PlanetsConfig", "HardPlanetsConfig")


@rule
def planets_are_whole(content):
    for book in BOOKS:
        rings = content.groups(f"{book}_PlanetGeneration", "planet_id")
        for planet, rows in rings.items():
            radii = [row.num("layer_radius") for row in rows]
            if radii != sorted(radii, reverse=True):
                yield rows[0].fault("layer_radius", "the outermost ring comes first")
            if radii[-1] < 7:
                yield rows[-1].fault("layer_radius", "no ring below 7: the core needs room")
        for sheet in ("CoreGeneration", "EnemyGeneration"):
            table = content.groups(f"{book}_{sheet}", "planet_id")
            for planet in rings.keys() ^ table.keys():
                yield f"{book}_{sheet}: planet {planet} is not in all tables"
            for rows in table.values():
                yield from gaps(rows, "level_id")
        for row in content.sheet(f"{book}_CoreGeneration"):
            if row.num("core_defense") < 1:
                yield row.fault("core_defense", "at least 1")
        for planet in rings.keys() - content.groups(f"{book}_PlanetRewards", "planet_id").keys():
            yield f"{book}_PlanetRewards: nothing for planet {planet}"


@rule
def enemies_can_fight(content):
    enemies = {row["id"]: row for row in content.sheet("EnemiesConfig_EnemyBase")}
    views = {path.stem for path in (ASSETS / "views").rglob("*.xml")}
    for config in ("EnemyVisualConfig", "VoidBreakerEnemyVisualConfig"):
        shown = content.config(config)["EnemyVisuals"]
        for name in enemies.keys() ^ shown.keys():
            yield f"config/{config}.json: {name} is not in both the table and the looks"
        for name, visual in shown.items():
            if visual["Template"] not in views:
                yield f"config/{config}.json: {name} wants the missing view {visual['Template']}"
    for name, row in enemies.items():
        spawns = [pair for pair in row.list("spawned_enemy") if pair[0] != "Empty"]
        if row.num("enemytype") == 0 and not sum(weight for _, weight in spawns) > 0:
            yield row.fault("spawned_enemy", "a hive needs something to send out")
        for child, _ in spawns:
            if child not in enemies:
                yield row.fault("spawned_enemy", f"there is no enemy {child}")
        for column in ("health", "shoot_cooldown", "spawn_cooldown", "aim_duration"):
            if row.num(column) <= 0:
                yield row.fault(column, "must be above 0")
        if row.num("aim_distance") > row.num("attack_distance"):
            yield row.fault("aim_distance", "it would stop to aim where it cannot shoot")
    for book in BOOKS:
        for row in content.sheet(f"{book}_EnemyGeneration"):
            for _, name, count in row.list("enemies"):
                if name not in enemies or count != int(count):
                    yield row.fault("enemies", f"{name}: whole numbers of known enemies")
