"""Rules for the battle pass and its quests."""
from content import rule

SHEETS, COLUMNS = ("Content", "RepeatReward", "Discount"), ("Free", "Premium", "PremiumPlus")


@rule
def every_season_has_its_levels_and_goes_on_after_them(content):
    tables = {name: content.groups(f"BattlePassConfig_{name}", "rotation_id") for name in SHEETS}
    for name in SHEETS:
        for rotation in tables[name].keys() ^ tables["Content"].keys():
            yield f"BattlePassConfig_{name}: rotation {rotation} stands only on one side"
    for rows in tables["Content"].values():
        costs = [row.num("cost") for row in rows]
        if costs != sorted(set(costs)):
            yield rows[0].fault("cost", "each level lies behind the one before")
    for row in content.sheet("BattlePassConfig_RepeatReward"):
        if row.num("repeat_cost") <= 0:
            yield row.fault("repeat_cost", "it must take points")


@rule
def there_are_enough_quests_on_their_first_day(content):
    """What another feature must open for does not count."""
    rows = content.sheet("QuestConfig_BattlePassQuestConfig")
    for period, name in enumerate(("Daily", "Weekly")):
        counts = content.config(f"BattlePassQuestGroupGeneratorConfig{name}")["QuestTypeToCount"]
        for kind, column in enumerate(COLUMNS):
            tasks = {row.list("task")[0][0] for row in rows
                     if (row["time_type"], row["quest_type"], row["gate"]) == (str(period), str(kind), "EMPTY")}
            if len(tasks) < counts.get(column, 1000):
                yield f"QuestConfig_BattlePassQuestConfig: {name} needs more different tasks for {column}"
        free = counts["Free"] * min(row.list("reward")[0][1] for row in rows if row["time_type"] == str(period))
        last = max(row.num("cost") for row in content.sheet("QuestConfig_MilestoneRewards") if row["type"] == name)
        if free < last:
            yield f"QuestConfig_MilestoneRewards: nobody gets to {last:.0f} without paying"
