"""The weapon families. Every weapon does 0.5 to 0.6 of the ship's damage a second while it fires."""
from common import progression
from look import LOOK

# What all weapons share
ENERGY, SECONDS = 15, 5             # a full weapon and how long it fires
RANK_GROWTH = 0.07                  # of the Common hit, for each rarity rank

# family: tier, tags, hit in percent of the ship's damage, shots, intervals a second, range, cone that it searches for
# targets (0: it does not aim), explosion in percent and its radius. The Gatling's is that of explosive bullets, a perk,
# which brings the radius along.
FAMILIES = {
    "Gatling": (0, ["Physical", "Gatling"], 6, 2, 5, 9, 120, (3, 0)),
    "GatlingLaser": (0, ["Energy"], 6, 2, 5, 8, 120, None),
    "Railgun": (0, ["Physical"], 55, 1, 1, 14, 90, None),
    "Missile": (0, ["Explosive", "RocketLauncher"], 25, 1, 1, 11, 180, (30, 2)),
    "MagmaShotgun": (0, ["Physical"], 2, 6, 0.5, 6, 0, None),
    "Laser": (0, ["Energy", "Laser"], 6, 2, 5, 9, 150, None),
    "Flamethrower": (0, ["Energy", "Flamethrower"], 5, 1, 5, 6, 0, None),
    "EnergyBolt": (0, ["Energy", "EnergyBolt"], 25, 3, 1, 3, 0, None),
    "ForceField": (1, ["Energy"], 20, 1, 0.6, 5, 0, None),
    "CarpetBomber": (1, ["Explosive"], 10, 1, 2, 6, 0, (10, 1.5)),
    "BouncerBall": (1, ["Physical", "Explosive"], 14, 1, 0.33, 9, 180, (14, 2)),
}

# name and line of each family
TEXTS = {
    "Gatling": (("Gatling", "Gatling", "Ґатлінг"), (
        "Many small arguments", "Viele kleine Argumente", "Багато дрібних аргументів")),
    "GatlingLaser": (("Pulse Gatling", "Puls-Gatling", "Пульс-ґатлінг"), (
        "Never stops talking", "Redet ohne Pause", "Говорить без упину")),
    "Railgun": (("Railgun", "Railgun", "Рейкотрон"), (
        "One line, all the way through", "Eine Linie, mitten hindurch", "Одна лінія, і все наскрізь")),
    "Missile": (("Missile Rack", "Raketenwerfer", "Ракетниця"), (
        "Finds them for you", "Findet sie für dich", "Сама знаходить ціль")),
    "MagmaShotgun": (("Magma Shotgun", "Magmaflinte", "Магмомет"), (
        "Sticks and burns", "Klebt und brennt", "Липне й пече")),
    "Laser": (("Laser", "Laser", "Лазер"), (
        "Warm light, bad news", "Warmes Licht, schlechte Nachricht", "Тепле світло, погані новини")),
    "Flamethrower": (("Flamethrower", "Flammenwerfer", "Вогнемет"), (
        "Clears the doorway", "Macht den Eingang frei", "Звільняє прохід")),
    "EnergyBolt": (("Blade Ring", "Klingenring", "Кільце лез"), (
        "Keep them at wing’s length", "Hält sie auf Flügellänge fern", "Тримає їх на відстані крила")),
    "ForceField": (("Force Field", "Kraftfeld", "Силове поле"), (
        "Personal space", "Bitte Abstand halten", "Особистий простір")),
    "CarpetBomber": (("Carpet Bomber", "Bombenteppich", "Килим бомб"), (
        "Leaves a trail", "Hinterlässt eine Spur", "Лишає слід")),
    "BouncerBall": (("Bouncer", "Abpraller", "Стрибунець"), (
        "Comes back for more", "Kommt zurück und will mehr", "Повертається по добавку")),
}


def text_key(family, what):
    return f"ITEM_{family.upper()}1_{what}"


def stats(family, rank, strength=1.0):
    """The stats of a weapon that do not grow with its slot."""
    _, _, hit, shots, rate, reach, cone, explosion = FAMILIES[family]
    grown = strength * (1 + RANK_GROWTH * rank)
    out = [("WeaponDamagePercentage", round(hit * grown, 2)), ("WeaponFireRate", rate), ("WeaponShotAmount", shots),
           ("WeaponRange", reach), ("WeaponEnergy", ENERGY), ("WeaponActivationSeconds", SECONDS)]
    if cone:
        out.append(("WeaponSpread", cone))
    if explosion:
        damage, radius = explosion
        out += [("WeaponExplosionDamage", round(damage * grown, 2)), ("WeaponExplosionRadius", radius)]
    return out


def flat(family, rank, slot, strength=1.0):
    """WeaponDamage: the hit's share of what gear adds to the ship at that slot level."""
    hit = FAMILIES[family][2] * strength * (1 + RANK_GROWTH * rank)
    return float(f"{hit / 100 * progression.gear_flat(rank, slot):.3g}")


def view(family):
    return {"EquipmentName": text_key(family, "NAME"), "EquipmentDescription": text_key(family, "DESC"),
            "EquipmentSprite": LOOK["weapon"][family][0]}
