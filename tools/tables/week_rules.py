"""Rules for the weekly events."""
from content import rule
from week_tables import HOLDOUT, RIFT

EVENTS = [RIFT, HOLDOUT]
# what the bonus offer raises at once: levels that there must be
FIRST = {RIFT.upgrades: {"Damage_1": 20, "Defence_1": 20, "Health_1": 20, "MovementSpeed_1": 10, "AntiBounce": 1,
                         "HealthSiphon_1": 1},
         HOLDOUT.upgrades: {"Damage_1": 100, "Defence_1": 100, "Health_1": 100, "MovementSpeed_1": 10}}


@rule
def event_upgrades_have_prices_stars_and_places(content):
    """Nothing is locked in these trees: before anything is bought, an upgrade is worth nothing."""
    for event in EVENTS:
        book = f"{event.tree}_UpgradesConfig"
        known = content.groups(f"{book}_Upgrades", "id")
        unlocks = content.groups(f"{book}_UnlockData", "upgrade_id")
        stars = content.groups(f"{book}_UpgradeThresholds", "upgrade_key")
        places = {node["Key"] for node in content.config(f"{event.tree}SkillTreeConfig")["Trees"][event.tree]}
        named = {key for group in content.config(f"{event.tree}UpgradesViewConfig")["UpgradeGroups"].values()
                 for key in group["UpgradeKeys"]}
        for where, keys in (("UnlockData", unlocks.keys()), ("UpgradeThresholds", stars.keys()),
                            ("SkillTreeConfig", places), ("UpgradesViewConfig", named)):
            for key in known.keys() ^ keys:
                yield f"{key} is not both in {book}_Upgrades and in {where}"
        for key, rows in known.items():
            if rows[0].num("effectvalue") or any(row.num("costamount_1") <= 0 for row in rows[1:]):
                yield rows[0].fault("effectvalue", "worth nothing at first, and no level is free")
            before = unlocks[key][0]["prev_upgrade_id"] if key in unlocks else "NONE"
            if before != "NONE" and not 0 < unlocks[key][0].num("prev_upgradelvl_toactive") < len(known.get(before, [])):
                yield unlocks[key][0].fault("prev_upgradelvl_toactive", f"{before} never gets there")
        for key, levels in FIRST[event.upgrades].items():
            if len(known.get(f"{event.upgrades}_{key}", [])) <= levels:
                yield f"{book}_Upgrades: {event.upgrades}_{key} has fewer than {levels} levels"


@rule
def every_rotation_of_a_week_is_whole(content):
    products = {product["Id"] for product in content.config("IapCatalogConfig")["Products"]}
    for event in EVENTS:
        tables = {name: content.groups(f"{event.dates}_{name}", "rotation_id")
                  for name in ("Discount", "RewardLanesContent", "PreviewRewards", "BonusOffers")}
        for name, rotations in tables.items():
            for rotation in tables["Discount"].keys() ^ rotations.keys():
                yield f"{event.dates}_{name}: rotation {rotation} stands only on one side"
        for rows in tables["RewardLanesContent"].values():
            costs = [row.num("cost") for row in rows]
            if costs != sorted(set(costs)):
                yield rows[0].fault("cost", "each level lies behind the one before")
        for row in content.sheet(f"OffersConfig_{event.offers}"):
            if row["offer_id"] not in products:
                yield row.fault("offer_id", "the store does not sell it")
