"""Growth funds: what power and cores bring for good. Each stage is bought by itself, once."""
from common import write_sheet
from worth import reward

STAGES, LEVELS, COLUMNS = 5, 10, (25, 500, 1000)        # gems' worth of a level: free, premium, plus
SURPLUS = 400                                           # percent: what is sold once holds five times its price
FUNDS = {                               # fund: its products, what it counts, what its columns bring in turn
    "GemsFund": ("GemFund", "Power", [("Gems",) * 3]),
    "ShipCardsFund": ("ShipCardFund", "Power", [("ShipCardUncommon", "ShipCardRare", "ShipCardEpic"), ("ShipOrb",) * 3]),
    "BlueprintsFund": ("BlueprintFund", "Levels", [("BlueprintChest1",) * 3]),
}


def cost(counts, level):
    """The whole way takes 50 steps: a million times the power, or every third core."""
    if counts == "Levels":
        return 3 * level
    power = 1000 * 10 ** (6 * (level - 1) / (STAGES * LEVELS - 1))
    return float(f"{power:.2e}")


def write():
    costs, content = [], []
    for fund, (product, counts, kinds) in FUNDS.items():
        for stage in range(STAGES):
            end = f"_{stage + 1}" if stage else ""
            costs.append([fund, stage, counts, f"{product}Premium{end}", f"{product}PremiumPlus{end}", SURPLUS, SURPLUS])
            for level in range(stage * LEVELS + 1, (stage + 1) * LEVELS + 1):
                row = kinds[level % len(kinds)]
                content.append([fund, stage, cost(counts, level),
                                *([reward(kind, gems)] for kind, gems in zip(row, COLUMNS))])
    write_sheet("GrowthFundConfig_Costs", ["id", "stage_id", "cost_type", "premium_iap_id", "premium_plus_iap_id",
                                           "premium_value_percent", "premium_plus_value_percent"], costs)
    write_sheet("GrowthFundConfig_Content", ["id", "stage_id", "cost", "normal_reward", "premium_reward",
                                             "premium_plusl_reward"], content)
