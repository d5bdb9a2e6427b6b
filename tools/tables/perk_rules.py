"""Rules for perks and for the experience that brings them."""
import re

from content import LANGUAGES, gaps, rule

OFFERED = ["Uncommon", "Rare", "Epic"]
# without these a perk does nothing
NEEDS = {
    "LuckySpeed": ["ActivationChancePercentage", "ActivationTime", "ShipMovementSpeed"],
    "StoneHealthSiphon": ["ActivationCount", "ShipHealthSiphonPercentage"],
    "ShieldChance": ["ActivationChancePercentage", "ShieldMaxHealthPercentage"],
    "ShieldPower": ["ActivationChancePercentage", "ShipDamageReductionPercentage"],
    "KillStreak": ["ActivationTime", "ShipDrillTrueDamagePercentage", "WeaponDamagePercentage"],
    "CriticalBoost": ["ActivationTime", "ShipDrillTrueDamagePercentage", "WeaponDamagePercentage"],
    "WeaponCalibration": ["ActivationTime"],
    "ExplodingDrill": ["ActivationChancePercentage", "ShipExplosionDamagePercentage", "ShipExplosionRadius"],
    "CriticalExplosions": ["ShipExplosionDamagePercentage", "ShipExplosionRadius"],
    "CriticalLifeSteal": ["ShipHealthSiphonPercentage"],
    "LastResortShield": ["ShieldMaxHealthPercentage"],
    "StoredWeapons": ["ShipDrillTrueDamagePercentage"],
    "SpeedConversion": ["ShipSpeedConversion"],
    "DamageConversion": ["ShipDamageConversion"],
    "ExplosiveBullets": ["WeaponExplosionRadiusPercentage"],
    "LaserBurst": ["ActivationChancePercentage"],
}
# what cards leave out: sizes, and rates that mean nothing to players
UNTOLD = {"ActivationTime", "ShipExplosionRadius", "WeaponExplosionRadiusPercentage", "ShipSpeedConversion",
          "ShipDamageConversion"}


@rule
def perks_work_and_are_shown(content):
    views = content.config("PerksViewConfig")["PerkViews"]
    shown = {(rarity, view["Type"]) for rarity, list_ in views.items() for view in list_}
    carried = [{tag for (tag,) in row.list("properties")} for row in content.sheet("ItemsConfig_ItemProperties")]
    for kind, rows in content.groups("GameplayPerksConfig_Perks", "type").items():
        row, stats = rows[0], dict(rows[0].list("perks"))
        if len(rows) > 1:
            yield rows[1].fault("type", f"{kind} stands there twice; only the first would work")
        if not content.is_name("PerkType", kind):
            yield row.fault("type", f"no perk {kind}")
        if (row["rarity"], kind) not in shown:
            yield row.fault("rarity", f"config/PerksViewConfig.json shows no {row['rarity']} {kind}")
        if len(stats) < len(row.list("perks")):
            yield row.fault("perks", "a value stands there twice")
        for stat in stats:
            if not content.is_name("PerkStatType", stat):
                yield row.fault("perks", f"no value {stat}")
        for stat in NEEDS.get(kind, []):
            if stats.get(stat, 0) <= 0:
                yield row.fault("perks", f"does nothing without {stat}")
        tags = {tag for (tag,) in row.list("tags")}
        if tags and ("Weapon" not in tags or not any(tags - {"Weapon"} <= weapon for weapon in carried)):
            yield row.fault("tags", "tags belong to weapon perks, and a weapon must carry them")


@rule
def cards_tell_what_perks_do(content):
    """{0} in a description is the first value of the perk's row, without its sign."""
    keys = {view["Type"]: view["Description"] for views in content.config("PerksViewConfig")["PerkViews"].values()
            for view in views}
    for row in content.sheet("GameplayPerksConfig_Perks"):
        text, values = content.texts("en").get(keys.get(row["type"]), ""), row.list("perks")
        told = {int(number): sign for sign, number in re.findall(r"([+−]?){(\d)}", text)}
        for i in told.keys() - range(len(values)):
            yield row.fault("perks", f"its description tells a value {i}")
        for i, (stat, value) in enumerate(values):
            sign = "−" if (value < 0) != (stat == "ShipDamageReductionPercentage") else "+"
            if i in told and (value != int(value) or told[i] not in ("", sign)):
                yield row.fault("perks", f"its description says {told[i]}{{{i}}}, but {stat} is {value:g}")
            # one word may tell of several equal values: "weapon damage" is that of explosions, too
            if i not in told and stat not in UNTOLD and value not in [values[j][1] for j in told if j < len(values)]:
                yield row.fault("perks", f"its description does not tell {stat}")


@rule
def charms_tell_what_they_give(content):
    for row in content.sheet("ItemsConfig_EquipmentStats"):
        for perk, _, value in row.list("item_perks"):
            for language in LANGUAGES if perk.endswith("PlanetStatBoost") else ():
                if f"{value:.0f}" not in content.texts(language)["PERK_PLANETSTATBOOST_DESC"]:
                    yield row.fault("item_perks", f"texts/{language} tells another number than {value:.0f}")


@rule
def every_offer_has_three_perks(content):
    """Also for a ship without weapons."""
    chances = content.sheet("GameplayPerksConfig_RarityChance")
    if [row["rarity"] for row in chances] != OFFERED or any(row.num("weight") <= 0 for row in chances):
        yield f"sheets/GameplayPerksConfig_RarityChance.csv: {OFFERED}, each with a weight"
    perks = content.groups("GameplayPerksConfig_Perks", "rarity")
    for rarity in perks.keys() - set(OFFERED):
        yield perks[rarity][0].fault("rarity", f"{rarity} is never offered")
    for rarity in OFFERED:
        if sum(not row["tags"] for row in perks.get(rarity, [])) < 3:
            yield f"sheets/GameplayPerksConfig_Perks.csv: fewer than three {rarity} perks without a weapon"


@rule
def planet_perks_are_properties(content):
    for row in content.sheet("GameplayPerksConfig_PlanetPerks"):
        kind = row["type"]
        if not content.is_name("PerkType", kind) or not content.is_name("PlanetProperties", kind):
            yield row.fault("type", f"{kind} must be a perk and a property of planets")
        if kind in ("MovementSpeed", "WeaponFireRate"):
            yield row.fault("type", "counts already as a property; it would work twice")


@rule
def experience_brings_perks(content):
    levels = content.sheet("GameplayPerksConfig_Experience")
    yield from gaps(levels, "level")
    buckets = content.groups("GameplayPerksConfig_PlayerLevel", "planet_id")
    for missing in {row["level"] for row in levels} - buckets.keys():
        yield f"sheets/GameplayPerksConfig_PlayerLevel.csv: nothing for a best level of {missing}"
    for rows in buckets.values():
        yield from gaps(rows, "level", 1)
        for before, row in zip(rows, rows[1:]):
            if row.num("total_experience") <= before.num("total_experience"):
                yield row.fault("total_experience", "is the sum since the run began, so it rises")
