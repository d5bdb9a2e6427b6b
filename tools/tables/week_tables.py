"""The Rift: a tree of upgrades that lasts a week, a lane of rewards, and offers."""
from board_tables import THEMES
from common import write_config, write_sheet
from look import LOOK
from progression import VOID_PRICE_GROWTH, event_price, event_value
from upgrade_tables import GROUPS
from worth import best, lane, reward

TIERS, TIER_LEVELS, TIER_TEASED, TIER_OPENS = 10, 20, 1, 5
STARS = {1: (1, -1, -1), 2: (1, 2, -1), 5: (2, 5, -1), 10: (3, 6, 10), 20: (5, 12, 20)}
SPECIAL_PRICE = 4                       # all others cost as much as this tier

# what stands beside a tier, and opens with it: between Damage and Health, between Health and Defence
LEFT = {2: "CritUnlock", 3: "CritDamage_1", 4: "AntiBounce", 5: "CritRate_1", 6: "CritDamage_2", 7: "CritRate_2",
        8: "CritDamage_3", 9: "CritRate_3"}
RIGHT = {1: "ResourceIncome_1", 2: "MovementSpeed_1", 3: "HealthSiphon_1", 4: "ResourceIncome_2", 5: "MovementSpeed_2",
         6: "HealthSiphon_2", 7: "ResourceIncome_3", 8: "MovementSpeed_3", 9: "HealthSiphon_3"}
VALUES = {"MovementSpeed": (10, 10), "AntiBounce": (1, 1), "ResourceIncome": (5, 10), "HealthSiphon": (2, 1),
          "CritUnlock": (1, 5), "CritRate": (5, 1), "CritDamage": (10, 5)}                 # levels, value of each

LANE, LANE_GEMS, LANE_LAST = 50, (25, 160, 320), [("Resource", "ChestSuperiorKey", 1), ("Chest", "EquipmentChest4", 1),
                                                  ("Chest", "EquipmentChest5", 1)]
LANE_SURPLUS = 700                      # percent: it holds eight times its price
BONUSES = [("ResourceIncome", 50), ("LevelSkip", 5), ("SkillUpgrade", 20), ("PerkSelection", 3), ("PerkReroll", 2)]
OFFERS = {"S": (5, 220000), "M": (10, 560000), "L": (20, 1500000)}      # price, salt: half of what it is worth


def upgrades():
    """[(id, value of a level, prices of levels 1 and up, the upgrade that opens it, place in the tree)]"""
    out = []
    for tier in range(1, TIERS + 1):
        for name, factor, x in (("Damage", 1, -360), ("Health", 10, 0), ("Defence", 1, 360)):
            prices = [event_price(tier, level, VOID_PRICE_GROWTH) for level in range(1, TIER_LEVELS + 1)]
            before = f"{name}_{tier - 1}" if tier > 1 else None
            out.append((f"{name}_{tier}", factor * event_value(tier), prices, before, (x, 265 * (tier - 1))))
    for beside, row, x in (("Damage", LEFT, -180), ("Health", RIGHT, 180)):
        for tier, name in row.items():
            levels, value = VALUES[name.split("_")[0]]
            prices = [event_price(SPECIAL_PRICE, level, VOID_PRICE_GROWTH) for level in range(1, levels + 1)]
            out.append((name, value, prices, f"{beside}_{tier}", (x, 265 * (tier - 1) + 132)))
    return out


def write_tree(event, currency):
    tree, book = upgrades(), f"{event}_UpgradesConfig"
    rows = []
    for name, value, prices, _, _ in tree:
        rows.append([f"{event}_{name}", 0, 0, -1, 0, -1, 0, -1, 0])
        rows += [[f"{event}_{name}", level, value * level, 1, price, -1, 0, -1, 0] for level, price in enumerate(prices, 1)]
    write_sheet(f"{book}_Upgrades", ["id", "level", "effectvalue", "costtype_1", "costamount_1", "costtype_2",
                                     "costamount_2", "costtype_3", "costamount_3"], rows)
    write_sheet(f"{book}_CurrencyIds", ["cost_type", "resource_name"], [[1, currency]])
    write_sheet(f"{book}_UnlockData", ["upgrade_id", "prev_upgrade_id", "prev_upgradelvl_totease",
                                       "prev_upgradelvl_toactive", "should_scale"], [
        [f"{event}_{name}", f"{event}_{before}" if before else "NONE", TIER_TEASED if before else 0,
         TIER_OPENS if before else 0, name.split("_")[0] in ("Damage", "Defence", "Health")]
        for name, _, _, before, _ in tree])
    write_sheet(f"{book}_UpgradeThresholds", ["upgrade_key", "threshold_1", "threshold_2", "threshold_3"],
                [[f"{event}_{name}", *STARS[len(prices)]] for name, _, prices, _, _ in tree])
    groups = {}
    for group, (percent, shows_value, numbered) in GROUPS.items():
        keys = [f"{event}_{name}" for name, *_ in tree if name.split("_")[0] == group]
        if keys:
            groups[group] = {
                "TitleKey": f"UPGRADE_{group.upper()}_TITLE", "DescriptionKey": f"UPGRADE_{group.upper()}_DESC",
                "GroupIcon": LOOK["glyph"]["upgrade"][group], "UpgradeKeys": keys, "AddPercentagePostfix": percent,
                "ShowNormalStat": shows_value, "ShowRomeNumberPostfix": numbered}
    write_config(f"{event}UpgradesViewConfig", {"UpgradeGroups": groups})
    write_config(f"{event}SkillTreeConfig", {"Trees": {event: [
        {"Key": f"{event}_{name}", "X": x, "Y": y} for name, _, _, _, (x, y) in tree]}})


def write_lane(event):
    book, rotations = f"{event}_DateConfig", range(1, len(THEMES) + 1)
    columns = [lane(gems, LANE - 1) + [last] for gems, last in zip(LANE_GEMS, LANE_LAST)]
    write_sheet(f"{book}_Discount", ["rotation_id", "premium_value_percent", "premium_plus_value_percent"],
                [[rotation, LANE_SURPLUS, LANE_SURPLUS] for rotation in rotations])
    write_sheet(f"{book}_RewardLanesContent", ["id", "rotation_id", "cost", "normal_reward", "premium_reward",
                                               "premium_plusl_reward"], [
        [f"{event}_{rotation}_{level}", rotation, level, *([column[level - 1]] for column in columns)]
        for rotation in rotations for level in range(1, LANE + 1)])
    write_sheet(f"{book}_PreviewRewards", ["rotation_id", "preview_reward"],
                [[rotation, [*LANE_LAST, reward(theme, 400)]] for rotation, theme in enumerate(THEMES, 1)])
    write_sheet(f"{book}_BonusOffers", ["rotation_id", "offerbonuses"], [[rotation, BONUSES] for rotation in rotations])


def write():
    write_tree("VoidBreaker", "VoidBreakerResource1")
    write_lane("VoidBreaker")
    write_sheet("OffersConfig_VoidBreakerOffers", ["offer_id", "content_reward", "value_percent"], [
        [f"VoidBreakerOffer{size}", [("Resource", "VoidBreakerResource1", salt), reward("Gems", 75 * price),
                                     best(75 * price)], 200] for size, (price, salt) in OFFERS.items()])
