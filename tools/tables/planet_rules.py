"""Rules for planets."""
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
