"""Names and colours of the rarities."""
from common import by_language, progression, write_config, write_texts
from look import darker, lighter, rarities

NAMES = {
    "Common": ("Common", "Gewöhnlich", "Звичайний"),
    "Uncommon": ("Uncommon", "Ungewöhnlich", "Незвичайний"),
    "Rare": ("Rare", "Selten", "Рідкісний"),
    "Epic": ("Epic", "Episch", "Епічний"),
    "Legendary": ("Legendary", "Legendär", "Легендарний"),
    "Mythic": ("Mythic", "Mythisch", "Міфічний"),
}


def name_of(rarity):
    """Epic2 reads "Epic 2"."""
    kind = rarity.rstrip("123")
    return [f"{name} {rarity[len(kind):]}".strip() for name in NAMES[kind]]


def write():
    texts = [(f"RARITY_{r.upper()}", *name_of(r)) for r in progression.RARITY]
    texts.append(("RARITY_UNIQUE", "Unique", "Einzigartig", "Унікальний"))
    for rarity in NAMES:                             # "Epic Osprey"
        english, german, ukrainian = (n.lower() for n in NAMES[rarity])
        texts.append((f"SHIP_TITLE_{rarity.upper()}", f"{NAMES[rarity][0]} {{0}}", f"{{0}} ({german})",
                      f"{{0}} ({ukrainian})"))
    write_texts("rarities", by_language(texts))

    write_config("RarityTextConfig", {"Texts": {r: f"RARITY_{r.upper()}" for r in progression.RARITY}})
    # the title of a ship: {0} is its name
    write_config("ShipRarityTextConfig", {"Texts": {r: f"SHIP_TITLE_{r.upper()}" for r in NAMES}})
    write_config("RarityColorConfig", {"Colors": rarities(lambda look: look["color"])})
    write_config("SharedRarityColorConfig", {
        "LightColors": rarities(lambda look: lighter(look["color"], 0.25)),
        "DarkColors": rarities(lambda look: darker(look["color"], 0.6)),
        "ShadowColors": rarities(lambda look: darker(look["color"], 0.3)),
        "TextColors": rarities(lambda look: look["text"]),
    })
    colours = [{"Rarity": r, "BaseColor": c, "GlowColor": lighter(c, 0.25), "ShadowColor": darker(c, 0.35)}
               for r, c in rarities(lambda look: look["color"]).items()]
    write_config("ItemsRarityColorConfig", {"Rarities": colours})
    write_config("ShipRarityColorConfig", {"Rarities": [c for c in colours if c["Rarity"] in NAMES]})
