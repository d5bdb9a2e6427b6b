"""Rules for the Buried Vault."""
from content import gaps, rule

BOOK = "DigEventConfig"


@rule
def all_that_a_board_hides_has_room(content):
    room = {row["id"]: row["pattern"].count("0") for row in content.sheet(f"{BOOK}_PlayFieldPatterns")}
    boards = content.sheet(f"{BOOK}_GenerationConfig")
    yield from gaps(boards, "level")
    for row in boards:
        if len(row.list("portal_reward")) != 1:
            yield row.fault("portal_reward", "the door pays one reward")
        if len(row.list("level_rewards")) + 1 > room.get(row["pattern_id"], 0):
            yield row.fault("level_rewards", "they and the door need more cells than can be dug")


@rule
def each_vault_has_milestones_without_end(content):
    again = {row["rotation_id"]: row for row in content.sheet(f"{BOOK}_MilestoneRepeatableRewards")}
    preview = [row["rotation_id"] for row in content.sheet(f"{BOOK}_PreviewRewards")]
    replaced = [reward[1] for row in content.sheet(f"{BOOK}_MilestoneReplacementRewards")
                for reward in row.list("claimed_reward")]
    for rotation, rows in content.groups(f"{BOOK}_MilestoneRewards", "rotation_id").items():
        costs = [row.num("cost") for row in rows]
        if costs != sorted(set(costs)) or costs[0] <= 0:
            yield rows[0].fault("cost", "they must rise")
        if rotation not in again or again[rotation].num("cost") <= 0:
            yield rows[0].fault("rotation_id", "nothing follows its last milestone")
        if preview.count(rotation) != 1:
            yield rows[0].fault("rotation_id", "it has not one preview")
        for row in rows:
            for kind, name, _ in row.list("rewards"):
                if kind == "Ship" and (row["is_replace"] != "1" or replaced.count(name) != 1):
                    yield row.fault("rewards", f"nothing comes in place of {name} once the player has it")
    if "0" not in preview:
        yield f"sheets/{BOOK}_PreviewRewards.csv: rotation 0 stands for those that are missing"


@rule
def dig_quests_open_one_another(content):
    seen = set()
    for row in content.sheet(f"{BOOK}_Quests"):
        if row["blocked_by"] != "EMPTY" and row["blocked_by"] not in seen:
            yield row.fault("blocked_by", "there is no such quest above it")
        seen.add(row["id"])
