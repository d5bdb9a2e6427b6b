"""The offers that come and go by the calendar. An offer holds three times its price, split by its rotation's theme."""
from common import write_config, write_sheet
from worth import WORTH, reward, surplus

# half of what an offer holds is the first, the others share the rest: Frost, Venom and Ember
THEMES = [["ShipCardRare", "ShipOrb", "MaterialShip"], ["BlueprintChest1", "MaterialWeapon", "ChestAdvancedKey"],
          ["ArtifactChestKey", "ArtifactShard0", "PowerModuleChest1Key"]]
TIMES = 3
TRAIL = ["EMPTY", "AD", 0.99, "EMPTY", 1.99, "EMPTY", 4.99, "EMPTY", 9.99]      # gifts hold 60, or half the price before
LEAST_GIFT = 60


def gems(price):
    """A unit of money buys a hundred."""
    return round(price) * 100


def split(kinds, worth):
    """Half of it in the first kind."""
    return [reward(kinds[0], worth / 2), *(reward(kind, worth / 2 / (len(kinds) - 1)) for kind in kinds[1:])]


def trail(rotation, theme):
    """[(slot, product, rewards, surplus, price)]"""
    before = 0
    for slot, price in enumerate(TRAIL, 1):
        if isinstance(price, str):
            worth = max(LEAST_GIFT, before / 2)
            fitting = [kind for kind in theme if WORTH[kind] <= worth]          # one of them, another one each time
            yield slot, price, [reward(fitting[slot // 2 % len(fitting)], worth)], 0, 0
            continue
        before = gems(price)
        rewards = split(theme, TIMES * before)
        yield slot, f"Rolling{rotation}_{slot}", rewards, surplus(rewards, price), price


def rolling():
    return [(rotation, *step) for rotation, theme in enumerate(THEMES, 1) for step in trail(rotation, theme)]


def products():
    """id: (price, kind, can be bought again)"""
    return {product: (price, "ROLLING", True) for _, _, product, _, _, price in rolling() if price}


def prompt(name, popup, priority):
    """It opens by itself once, to be seen; later its bubble is enough."""
    write_config(f"{name}PromptConfig", {"PromptConfigData": {
        "GroupId": "ScheduledOffer", "Priority": priority, "CooldownInSeconds": 86400, "PromptPopup": popup,
        "DismissConditionData": [{"Kind": "ConditionOnDisplayCount", "DisplayCount": 1}]}})


def write():
    columns = ["rotation_id", "offerslot", "offerid", "rewards", "value_percent", "limit"]
    write_sheet("OffersConfig_RollingOffers", columns, [[*row[:5], 1] for row in rolling()])
    prompt("RollingOffer", "RollingOffer", 50)
