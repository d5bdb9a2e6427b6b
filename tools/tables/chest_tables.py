"""What chests hold, and how they look."""
from common import by_language, write_config, write_sheet, write_texts
from look import LOOK

# weights in percent: Common, Uncommon, Rare, Epic, Legendary, Epic S, Legendary S; openings until a rarity is certain
ITEM_CHESTS = {
    "EquipmentChest1": ((70, 24, 5.5, 0.5, 0, 0, 0), {"Rare_0": 15}),
    "EquipmentChest2": ((0, 60, 32, 7.5, 0.5, 0, 0), {"Epic_0": 12}),
    "EquipmentChest3": ((0, 0, 60, 35, 4, 0.8, 0.2), {"Epic_0": 10, "Legendary_0": 30, "Epic_1": 60}),
    "EquipmentChest4": ((0, 0, 40, 50, 8, 1.6, 0.4), {"Legendary_0": 15}),
    "EquipmentChest5": ((0, 0, 0, 0, 0, 90, 10), {"Legendary_1": 10}),
    "PowerModuleChest1": ((70, 24, 5.5, 0.5, 0, 0, 0), {"Epic_0": 30}),
    "PowerModuleChest2": ((0, 60, 32, 7.5, 0.5, 0, 0), {"Epic_0": 12}),
}
# Rare, Epic, Legendary: an artifact, pieces of one
ARTIFACT_CHEST = ((4, 56), (2, 28), (1, 9))
ARTIFACT_SHARDS, ARTIFACT_GUARANTEE = 15, {"Legendary": 60}
FIRST_DRAWS = {"EquipmentChest1": ["Gatling1_r0", "Attack1Sight_r0"], "EquipmentChest2": ["Missile1_r1"]}
DIFFERENT_PRIZES = {"BlueprintChest1": (1, 3), "BlueprintChest2": (1, 4), "ShipCardChest1": (1, 2)}

NAMES = {
    "EquipmentChest1": ("Common Chest", "Einfache Truhe", "Звичайна скриня"),
    "EquipmentChest2": ("Advanced Chest", "Gute Truhe", "Добра скриня"),
    "EquipmentChest3": ("Superior Chest", "Edle Truhe", "Чудова скриня"),
    "EquipmentChest4": ("Event Chest", "Eventtruhe", "Скриня події"),
    "EquipmentChest5": ("Royal Chest", "Königstruhe", "Королівська скриня"),
    "PowerModuleChest1": ("Module Chest", "Modultruhe", "Скриня модулів"),
    "PowerModuleChest2": ("Module Vault", "Modultresor", "Сейф модулів"),
    "ArtifactChest1": ("Artifact Chest", "Artefakttruhe", "Скриня артефактів"),
    "BlueprintChest1": ("Plan Case", "Plankoffer", "Валіза планів"),
    "BlueprintChest2": ("Plan Vault", "Plantresor", "Сейф планів"),
    "ShipCardChest1": ("Card Case", "Kartenkoffer", "Валіза карток"),
}


def write():
    write_sheet("ChestsConfig_ChestsWeights", [
        "chest_id", "common_weight", "uncommon_weight", "rare_weight", "epic_weight", "epic_s_weight",
        "legendary_weight", "legendary_s_weight", "guaranteed_rewards"], [
            [chest, common, uncommon, rare, epic, epic_s, legendary, legendary_s, list(guaranteed.items())]
            for chest, ((common, uncommon, rare, epic, legendary, epic_s, legendary_s), guaranteed)
            in ITEM_CHESTS.items()])
    write_sheet("ChestsConfig_ArtifactChestsWeights", [
        "chest_id", "shards_amount", "rare_weight", "rare_weight_shards", "epic_weight", "epic_weight_shards",
        "legendary_weight", "legendary_weight_shards", "guaranteed_rewards"],
        [["ArtifactChest1", ARTIFACT_SHARDS, *(w for pair in ARTIFACT_CHEST for w in pair),
          list(ARTIFACT_GUARANTEE.items())]])
    write_config("PredefinedChestRewardsConfig", {
        "Chests": [{"ChestId": chest, "RewardIds": items} for chest, items in FIRST_DRAWS.items()]})
    write_config("ChestPrizeAmountConfig", {
        "Chests": [{"ChestId": chest, "MinDifferentPrizes": least, "MaxDifferentPrizes": most}
                   for chest, (least, most) in DIFFERENT_PRIZES.items()]})

    write_texts("chests", by_language([(f"CHEST_{chest.upper()}", *name) for chest, name in NAMES.items()]))
    views = []
    for chest in NAMES:
        closed = LOOK["chests"][chest]
        opened = closed if chest in DIFFERENT_PRIZES else closed + "_open"      # those never open on a screen
        views.append({"ChestId": chest, "PreviewSprite": closed, "LockedSprite": closed, "OpenedSprite": opened,
                      "ChestName": f"CHEST_{chest.upper()}"})
    write_config("ChestsViewConfig", {"Chests": views})
