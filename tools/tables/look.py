"""Colours and pictures of the look kit, for the tables that name them."""
import json

from common import ASSETS, progression

LOOK = json.loads((ASSETS / "look.json").read_text(encoding="utf-8"))


def darker(colour, factor):
    return "#" + "".join(f"{round(int(colour[i:i + 2], 16) * factor):02X}" for i in (1, 3, 5))


def lighter(colour, part):
    """`part` of the way to white."""
    return "#" + "".join(f"{round(int(colour[i:i + 2], 16) * (1 - part) + 255 * part):02X}" for i in (1, 3, 5))


def rarities(of):
    """{rarity: of(its look)}, from Unique up to Mythic3."""
    return {name: of(LOOK["rarity"][name]) for name in ["Unique"] + progression.RARITY}
