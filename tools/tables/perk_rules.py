"""Rules for perks and for the experience that brings them."""
from content import gaps, rule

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
