"""What things are worth, in gems: every reward that somebody buys is written against this list."""
import csv
from pathlib import Path

from ship_tables import RARITIES, SHIPS

with open(Path(__file__).with_suffix(".csv"), encoding="utf-8", newline="") as list_:
    WORTH = {row["name"]: float(row["gems"]) for row in csv.DictReader(list_)}
FRAMES = [50, 150, 400, 1500]                           # the next rarity, from so many gems on


def gems_of(prize):
    """Of gear only the rarity counts, so that what no chest of the shop holds is worth more than it says."""
    kind, name, amount = prize
    return WORTH[f"{RARITIES[int(name.split('_r')[1][0])]} gear" if kind == "Item" else name] * amount


def reward(kind, gems):
    """So much of that kind: at most three digits, at least 1."""
    amount = max(1, round(gems / WORTH[kind]))
    step = 10 ** max(0, len(str(amount)) - 3)
    return "Chest" if "Chest" in kind and kind[-1].isdigit() else "Resource", kind, amount // step * step


def rarity(prize):
    """The frame of a reward among others follows its worth."""
    return len(FRAMES) if prize[0] == "Ship" else sum(gems_of(prize) >= least for least in FRAMES)


def in_place_of(ships):
    """The sheet of what somebody wins who has them: Royal Chests, for a Legendary ship three."""
    chests = {"Epic": 1, "Legendary": 3}
    return ["claimed_reward", "replacement_reward"], [
        [[("Ship", ship, 1)], [("Chest", "EquipmentChest5", chests[RARITIES[SHIPS[int(ship[4:])][1]]])]]
        for ship in ships]


def surplus(rewards, price):
    """How much more they are worth than the gems that this price buys: whole tens of percent, never too many."""
    gems = sum(map(gems_of, rewards))
    return max(0, int(gems / round(price * 100, -1) * 10 + 0.001) * 10 - 100)


def bag(kinds, gems):
    """Half of it in the first kind; the others make up for what whole keys leave, or take too much."""
    rewards, left = [], gems
    for i, kind in enumerate(kinds):
        share = left / (len(kinds) - i) + WORTH[kind] / 2 if i else gems / 2                 # never less than it says
        rewards.append(reward(kind, share))
        left -= WORTH[kind] * rewards[-1][2]
    return rewards


def best(gems):
    """The dearest key that fits, as often as it fits; None for what is worth less than any."""
    for key in ("ChestSuperiorKey", "ChestAdvancedKey", "PowerModuleChest1Key", "ChestCommonKey"):
        if gems >= WORTH[key]:
            return "Resource", key, int(gems // WORTH[key])
    return None


def lane(gems, steps, parts="MaterialEquipment"):
    """One reward for each step: of five four pay half as much, the fifth a key for three times that."""
    kinds = ["BlueprintChest1", "ShipOrb", parts, "Gems"]
    return [best(3 * gems) if i % 5 == 4 else reward(kinds[i % 5], gems / 2) for i in range(steps)]
