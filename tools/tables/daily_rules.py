"""Rules for what comes every day."""
from content import gaps, rule


@rule
def the_calendar_has_every_day_and_a_replacement_for_every_ship(content):
    days = content.sheet("DailyRewardsConfig_DailyRewards")
    yield from gaps(days, "day_id", first=1)
    if len(days) != 28:
        yield f"sheets/DailyRewardsConfig_DailyRewards.csv: {len(days)} days, but its window has four weeks"
    replaced = {row["first_time_reward"] for row in content.sheet("DailyRewardsConfig_ReplacementRewards")}
    for row in days:
        if row["reward_type"] == "Ship" and row["reward"] not in replaced:
            yield row.fault("reward", "nothing comes in its place once the player has it")


@rule
def every_gift_can_be_drawn(content):
    for row in content.sheet("DailyGiftAdConfig_Content"):
        if row.num("weight") <= 0:
            yield row.fault("weight", "it never comes")


@rule
def drones_mine_on_every_planet_and_level(content):
    known = {(row["planet_id"], row["level"]) for row in content.sheet("PassiveIncomeConfig_PlanetRewards")}
    for row in content.sheet("PlanetsConfig_CoreGeneration"):
        if (row["planet_id"], row["level_id"]) not in known:
            yield f"drones find nothing on planet {row['planet_id']}, level {row['level_id']}"


@rule
def whatever_the_statue_draws_is_there(content):
    """Expeditions and bonuses of every rarity that a level can draw; and a first place that is open at once."""
    known = {column: {row["rarity"] for row in content.sheet(f"ExpeditionConfig_{sheet}")}
             for column, sheet in (("expeditions_weights", "Expeditions"), ("drop_weights", "StatueBonuses"))}
    levels = content.sheet("ExpeditionConfig_StatueLevels")
    yield from gaps(levels, "statue_level")
    for row in levels:
        for column, rarities in known.items():
            for rarity, weight in row.list(column):
                if weight > 0 and rarity not in rarities:
                    yield row.fault(column, f"there is nothing {rarity} to draw")
    slots = [row.num("available_slots_count") for row in levels]
    if slots[0] < 1 or any(after - before not in (0, 1) for before, after in zip(slots, slots[1:])):
        yield "sheets/ExpeditionConfig_StatueLevels.csv: places for bonuses open one by one, the first at level 0"
