"""Rules for prizes that come only once."""
from content import rule


@rule
def something_comes_in_place_of_every_ship_that_luck_brings(content):
    for book in ("LuckyWheelConfig", "LuckyDrawConfig"):
        replaced = {row["claimed_reward"]: row["replacement_reward"]
                    for row in content.sheet(f"{book}_ReplacementRewards")}
        for row in content.sheet(f"{book}_Content"):
            prize = f"{row.cells['reward_type']}:{row['reward']}" if "reward_type" in row.cells else row["reward"]
            if prize.startswith(("Ship:", "Artifact:")) and prize not in replaced:
                yield row.fault("reward", "nothing comes in its place once the player has it")
        for first in replaced:
            seen, prize = set(), first
            while prize in replaced and prize not in seen:
                seen.add(prize)
                prize = replaced[prize]
            if prize in seen:
                yield f"sheets/{book}_ReplacementRewards.csv: {first} leads in a circle"
