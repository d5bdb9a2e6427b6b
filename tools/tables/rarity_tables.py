"""Colours of the rarities, and the keys of their names."""
from common import progression, write_config
from look import darker, lighter, rarities

SHIPS = ["Common", "Uncommon", "Rare", "Epic", "Legendary", "Mythic"]


def write():
    write_config("RarityTextConfig", {"Texts": {r: f"RARITY_{r.upper()}" for r in progression.RARITY}})
    write_config("RarityColorConfig", {"Colors": rarities(lambda look: look["color"])})
    write_config("SharedRarityColorConfig", {
        "LightColors": rarities(lambda look: lighter(look["color"], 0.25)),
        "DarkColors": rarities(lambda look: darker(look["color"], 0.6)),
        "TextColors": rarities(lambda look: look["text"]),
    })
    colours = [{"Rarity": r, "BaseColor": c, "GlowColor": lighter(c, 0.25), "ShadowColor": darker(c, 0.35)}
               for r, c in rarities(lambda look: look["color"]).items() if r in SHIPS]
    write_config("ShipRarityColorConfig", {"Rarities": colours})
