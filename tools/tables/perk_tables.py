"""The perks of a run: what they give, how often they are offered, what they are called."""
import re

from common import by_language, write_config, write_sheet, write_texts
from item_tables import CHARM_BONUS
from look import LOOK

WEIGHTS = {"Uncommon": 60, "Rare": 30, "Epic": 10}

# Short names of the values; all in whole percent, where nothing else is said.
SHORT = {
    "drill": "ShipDrillTrueDamagePercentage", "gun": "WeaponDamagePercentage", "rate": "WeaponFireRatePercentage",
    "charge": "WeaponRechargeRatePercentage", "active": "WeaponActivationTimePercentage",
    "boom": "WeaponExplosionDamagePercentage", "blast": "WeaponExplosionRadiusPercentage", "shots": "WeaponShotAmount",
    "guard": "ShipDamageReductionPercentage", "life": "ShipMaxHealthPercentage",
    "speed": "ShipMovementSpeed",                       # 400 is normal
    "crit": "ShipCriticalRatePercentage", "hurt": "ShipCriticalDamagePercentage", "dodge": "ShipDodgePercentage",
    "shield": "ShieldMaxHealthPercentage", "siphon": "ShipHealthSiphonPercentage",
    "damage": "ShipExplosionDamagePercentage", "radius": "ShipExplosionRadius",
    "chance": "ActivationChancePercentage", "time": "ActivationTime", "count": "ActivationCount",
    "distance": "ShipSpeedConversion",                  # energy for a unit flown
    "loss": "ShipDamageConversion",                     # energy for a percent of health lost
}
# rarity: tags: perks. "!" is offered once a run. Tagged perks come with a weapon that has all their tags.
PERKS = {
    "Uncommon": {
        "": """
            CriticalDamage hurt 60 crit 5 | CriticalRate crit 12 | StrongerDrill drill 12 | StrongerDefence guard 6
            MovementSpeed speed 40 | MaxHealth life 10 | CalmMind guard 12 | LuckySpeed chance 15 speed 120 time 3
            StoneHealthSiphon count 10 siphon 2""",
        "Weapon": """
            WeaponDamage gun 15 boom 15 | WeaponFireRate rate 12 | WeaponChargeRate charge 30 | EnergyEfficiency active 20
            SpeedConversion distance 0.2 | DamageConversion loss 0.04 | SmallerBullets rate 20 gun -10 boom -10""",
        "Weapon;Gatling": "RampingDamage! gun -30",
        "Weapon;RocketLauncher": "SideRockets! gun -35 boom -35",
        "Weapon;Laser": "FirstStrike! gun -15",
        "Weapon;Flamethrower": "WideSweeps!",
        "Weapon;EnergyBolt": "BiggerBlades! | VibratingBlades! gun 30",
    },
    "Rare": {
        "": """
            CriticalDamage1 hurt 100 crit 8 | CriticalRate1 crit 24 | StrongerDrill1 drill 20 | StrongerDefence1 guard 10
            MovementSpeed1 speed 80 | MaxHealth1 life 15 | AgileAttacks crit 12 hurt 30 guard 6
            HealthTrade guard 15 life -15 | GlassCannon drill 30 gun 30 boom 30 guard -15 | LuckyDodge dodge 6 speed 30
            ShieldChance chance 5 shield 15 | CriticalLifeSteal siphon 100 | Adrenaline speed 80 drill 40 gun 40
            KillStreak drill 20 gun 20 time 3 | SwiftDamage drill 20 gun 20 time 1 speed 20""",
        "Weapon": """
            WeaponDamage1 gun 25 boom 25 | WeaponPrioritization gun 35 boom 35 drill -5
            DrillPrioritization drill 30 gun -10 boom -10
            SmarterAiming gun 35 boom 35 rate -10 | HeavyFire rate 25 | StoredWeapons drill 25
            WeaponCalibration gun 15 rate 15 time 5""",
        "Weapon;Gatling": "MoreBarrels! gun -40 | Shotgun! shots 2 gun -10 rate -30",
        "Weapon;RocketLauncher": "ClusterBombs! boom -10",
        "Weapon;Explosive": "PowerfulExplosions boom 35 gun 10",
        "Weapon;Laser": "ChainReaction! | RotatingLaser! gun 10 rate 10",
        "Weapon;Flamethrower": "SecondaryFlamethrower! | ConcentratedHeat! gun 20",
        "Weapon;EnergyBolt": "DuplicateBlades!",
    },
    "Epic": {
        "": """
            StrongerDrill2 drill 35 | MaxHealth2 life 30 | MajorHealthTrade drill 25 gun 25 boom 25 guard 20 life -25
            DamageTrade drill 35 gun 35 boom 35 life -15 guard -10 | LuckyDodge1 dodge 12 speed 50
            ShieldPower chance 6 guard 25 | LastResortShield! shield 30 | Revive!
            ExplodingDrill chance 20 damage 60 radius 3 | CriticalExplosions hurt 25 damage 60 radius 3
            CriticalBoost drill 25 gun 25 time 4""",
        "Weapon": "WeaponDamage2 gun 40 boom 40 | Swiftness speed 80 rate 30",
        "Weapon;Gatling": "ExplosiveBullets! boom 30 gun -10 blast 0.9",     # here the blast is a radius, in units
        "Weapon;RocketLauncher": "SuperRocket! boom 35 blast 25 rate -20",
        "Weapon;Laser": "LaserBurst! gun 10 chance 4",
        "Weapon;Flamethrower": "FireBalls! rate -30",
        "Weapon;EnergyBolt": "ShootingBlades!",
    },
}
# What planets with the property of the same name bring into a run; their own number replaces the first value.
PLANET_PERKS = {
    "CoreRegeneration": [("CoreHealPercentage", 0.05)],                             # of its health, a second
    "CoreHealthDrain": [("CoreDamagePercentage", 0.02), ("CoreDamageRadius", 6)],   # of its health, a quarter second
}

# What a value does, in the order in which a card tells it
PIECES = {
    "drill": ("% drill damage", " % Bohrschaden", "% шкоди бура"),
    "gun": ("% weapon damage", " % Waffenschaden", "% шкоди зброї"),
    "rate": ("% fire rate", " % Feuerrate", "% темпу вогню"),
    "charge": ("% weapon charging", " % Ladetempo", "% зарядки зброї"),
    "active": ("% firing time", " % Feuerdauer", "% тривалості вогню"),
    "boom": ("% explosion damage", " % Explosionsschaden", "% шкоди вибухів"),
    "blast": ("% blast radius", " % Explosionsradius", "% радіуса вибуху"),
    "shots": (" shots at once", " Schüsse zugleich", " постріли разом"),
    "guard": ("% damage taken", " % erlittener Schaden", "% отриманої шкоди"),
    "life": ("% health", " % Leben", "% здоров’я"),
    "speed": (" speed", " Tempo", " швидкості"),
    "crit": ("% critical rate", " % kritische Treffer", "% критичних ударів"),
    "hurt": ("% critical damage", " % kritischer Schaden", "% критичної шкоди"),
    "dodge": ("% dodge", " % Ausweichen", "% ухиляння"),
}
DRILL_AND_GUN = ("% drill and weapon damage", " % Bohr- und Waffenschaden", "% шкоди бура й зброї")

# Where the values do not say it all. {rest} are the pieces of those that a sentence does not name itself.
SENTENCES = {
    "CalmMind": ("Above 70% health: {rest}", "Über 70 % Leben: {rest}", "Понад 70% здоров’я: {rest}"),
    "LuckySpeed": ("{chance}% chance for each broken stone: {rest} for {time} s",
                   "{chance} % Chance je zerbrochenem Stein: {rest} für {time} s",
                   "Шанс {chance}% з розбитого каменя: {rest} на {time} с"),
    "StoneHealthSiphon": ("Every {count} broken stones heal {siphon}% health",
                          "Je {count} zerbrochene Steine heilen {siphon} % Leben",
                          "Кожні {count} розбитих каменів лікують {siphon}% здоров’я"),
    "ShieldChance": ("{chance}% chance for each broken stone: a shield worth {shield}% health",
                     "{chance} % Chance je zerbrochenem Stein: ein Schild von {shield} % Leben",
                     "Шанс {chance}% з розбитого каменя: щит на {shield}% здоров’я"),
    "CriticalLifeSteal": ("Critical hits siphon {siphon}% more life", "Kritische Treffer saugen {siphon} % mehr Leben",
                          "Критичні удари збирають на {siphon}% більше життя"),
    "Adrenaline": ("When health runs low: up to {rest}", "Bei wenig Leben: bis zu {rest}",
                   "Коли здоров’я мало: до {rest}"),
    "KillStreak": ("After each broken stone: {rest} for {time} s", "Nach jedem zerbrochenen Stein: {rest} für {time} s",
                   "Після кожного розбитого каменя: {rest} на {time} с"),
    "SwiftDamage": ("+{speed} speed. At full speed: {rest}", "+{speed} Tempo. Bei vollem Tempo: {rest}",
                    "+{speed} швидкості. На повному ходу: {rest}"),
    "ShieldPower": ("{chance}% chance for each broken stone: {rest} for 10 s",
                    "{chance} % Chance je zerbrochenem Stein: {rest} für 10 s",
                    "Шанс {chance}% з розбитого каменя: {rest} на 10 с"),
    "LastResortShield": ("Once a run, at the very last moment: a shield worth {shield}% health",
                         "Einmal je Lauf, im letzten Moment: ein Schild von {shield} % Leben",
                         "Раз за політ, в останню мить: щит на {shield}% здоров’я"),
    "Revive": ("Once a run: instead of overheating, fly on with half your health",
               "Einmal je Lauf: statt zu überhitzen, fliegst du mit halbem Leben weiter",
               "Раз за політ: замість перегріву летиш далі з половиною здоров’я"),
    "ExplodingDrill": ("{chance}% chance that a broken stone explodes for {damage}% of your damage",
                       "{chance} % Chance, dass ein Stein explodiert: {damage} % deines Schadens",
                       "Шанс {chance}%, що розбитий камінь вибухне: {damage}% твоєї шкоди"),
    "CriticalExplosions": ("{rest}. Critical hits explode for {damage}% of your damage",
                           "{rest}. Kritische Treffer explodieren: {damage} % deines Schadens",
                           "{rest}. Критичні удари вибухають: {damage}% твоєї шкоди"),
    "CriticalBoost": ("After a critical hit: {rest} for {time} s", "Nach einem kritischen Treffer: {rest} für {time} s",
                      "Після критичного удару: {rest} на {time} с"),
    "SpeedConversion": ("Flying charges your weapons", "Fliegen lädt deine Waffen", "Політ заряджає зброю"),
    "DamageConversion": ("Lost health charges your weapons", "Verlorenes Leben lädt deine Waffen",
                         "Втрачене здоров’я заряджає зброю"),
    "StoredWeapons": ("While no weapon fires: {rest}",
                      "Solange keine Waffe feuert: {rest}",
                      "Поки зброя мовчить: {rest}"),
    "WeaponCalibration": ("Grows over the first {time} s of a level: {rest}",
                          "Wächst in den ersten {time} s eines Levels: {rest}",
                          "Зростає за перші {time} с рівня: {rest}"),
    "RampingDamage": ("{rest}. The longer you hit one target, the more it hurts",
                      "{rest}. Je länger du ein Ziel triffst, desto mehr schmerzt es",
                      "{rest}. Що довше б’єш одну ціль, то їй болючіше"),
    "MoreBarrels": ("A second barrel for the gatling: {rest}", "Ein zweiter Lauf für die Gatling: {rest}",
                    "Другий ствол для ґатлінга: {rest}"),
    "Shotgun": ("Wide blasts, no stream: {rest}", "Salven statt Dauerfeuer: {rest}",
                "Залпи замість черги: {rest}"),
    "ExplosiveBullets": ("Bullets explode: {rest}", "Kugeln explodieren: {rest}", "Кулі вибухають: {rest}"),
    "SideRockets": ("Rockets to both sides, too: {rest}", "Raketen auch zu beiden Seiten: {rest}",
                    "Ракети ще й на обидва боки: {rest}"),
    "ClusterBombs": ("Rockets burst into small bombs: {rest}", "Raketen zerplatzen in kleine Bomben: {rest}",
                     "Ракети розсипаються на малі бомби: {rest}"),
    "FirstStrike": ("{rest}. Each new beam starts with a heavy hit",
                    "{rest}. Jeder neue Strahl beginnt mit einem harten Schlag",
                    "{rest}. Кожен новий промінь починає з важкого удару"),
    "ChainReaction": ("Beams jump on to a target nearby", "Strahlen springen auf ein Ziel in der Nähe über",
                      "Промені перескакують на сусідню ціль"),
    "RotatingLaser": ("Beams circle around the ship: {rest}", "Strahlen kreisen um das Schiff: {rest}",
                      "Промені кружляють довкола корабля: {rest}"),
    "LaserBurst": ("{rest}. {chance}% chance of a beam that goes through everything",
                   "{rest}. {chance} % Chance auf einen Strahl, der durch alles geht",
                   "{rest}. Шанс {chance}% на промінь крізь усе"),
    "WideSweeps": ("The flame sweeps wider and faster", "Die Flamme schwenkt weiter und schneller",
                   "Полум’я змітає ширше й швидше"),
    "SecondaryFlamethrower": ("Another flame, backwards", "Noch eine Flamme nach hinten", "Ще одне полум’я, назад"),
    "ConcentratedHeat": ("A narrow flame that reaches further: {rest}",
                         "Eine schmale Flamme, die weiter reicht: {rest}",
                         "Вузьке полум’я, що сягає далі: {rest}"),
    "FireBalls": ("Balls of fire instead of a flame: {rest}", "Feuerbälle statt einer Flamme: {rest}",
                  "Вогняні кулі, не полум’я: {rest}"),
    "BiggerBlades": ("Bigger blades hit more", "Größere Klingen treffen mehr", "Більші леза зачіпають більше"),
    "VibratingBlades": ("The ring of blades breathes in and out: {rest}", "Der Klingenring atmet ein und aus: {rest}",
                        "Кільце лез дихає, вужче й ширше: {rest}"),
    "DuplicateBlades": ("A second ring of blades", "Ein zweiter Klingenring", "Друге кільце лез"),
    "ShootingBlades": ("The blades throw copies of themselves outwards",
                       "Die Klingen werfen Kopien von sich nach außen",
                       "Леза кидають назовні свої копії"),
}
UNTOLD = {"ExplosiveBullets": {"blast"}, "SwiftDamage": {"time"}, "ExplodingDrill": {"radius"},
          "CriticalExplosions": {"radius"}, "SpeedConversion": {"distance"}, "DamageConversion": {"loss"}}

# A series shares its name; the frame tells its perks apart. English names are the ids' words, unless they stand here.
ENGLISH = {"WeaponPrioritization": "Weapons First", "DrillPrioritization": "Drill First"}
TITLES = {
    "CriticalDamage": ("Kritischer Schaden", "Критична шкода"), "CriticalRate": ("Kritische Treffer", "Критичні удари"),
    "StrongerDrill": ("Stärkerer Bohrer", "Міцніший бур"), "StrongerDefence": ("Stärkere Abwehr", "Міцніший захист"),
    "MovementSpeed": ("Flugtempo", "Швидкість польоту"), "MaxHealth": ("Mehr Leben", "Більше здоров’я"),
    "CalmMind": ("Kühler Kopf", "Холодна голова"), "LuckySpeed": ("Glücksschub", "Щасливий ривок"),
    "StoneHealthSiphon": ("Leben aus Stein", "Життя з каменю"), "AgileAttacks": ("Flinke Angriffe", "Спритні атаки"),
    "HealthTrade": ("Lebenstausch", "Обмін здоров’я"), "GlassCannon": ("Glaskanone", "Скляна гармата"),
    "LuckyDodge": ("Knapp vorbei", "Щасливий ухил"), "ShieldChance": ("Schildchance", "Шанс на щит"),
    "CriticalLifeSteal": ("Kritischer Sauger", "Критичний збирач"), "Adrenaline": ("Adrenalin", "Адреналін"),
    "KillStreak": ("Siegeszug", "Без зупину"), "SwiftDamage": ("Schwungkraft", "Сила розгону"),
    "MajorHealthTrade": ("Großer Lebenstausch", "Великий обмін"), "DamageTrade": ("Schadenstausch", "Обмін на шкоду"),
    "ShieldPower": ("Schildkraft", "Сила щита"), "LastResortShield": ("Letzter Schild", "Останній щит"),
    "Revive": ("Zweiter Atem", "Друге дихання"), "ExplodingDrill": ("Sprengbohrer", "Вибуховий бур"),
    "CriticalExplosions": ("Kritische Explosionen", "Критичні вибухи"),
    "CriticalBoost": ("Kritischer Schub", "Критичний порив"), "WeaponDamage": ("Waffenschaden", "Шкода зброї"),
    "WeaponFireRate": ("Feuerrate", "Темп вогню"), "WeaponChargeRate": ("Ladetempo", "Темп зарядки"),
    "EnergyEfficiency": ("Energiesparer", "Ощадна енергія"),
    "SpeedConversion": ("Tempo zu Energie", "Швидкість в енергію"),
    "DamageConversion": ("Schaden zu Energie", "Шкода в енергію"), "SmallerBullets": ("Kleinere Kugeln", "Менші кулі"),
    "WeaponPrioritization": ("Waffen zuerst", "Зброя передусім"),
    "DrillPrioritization": ("Bohrer zuerst", "Бур передусім"),
    "SmarterAiming": ("Klügeres Zielen", "Розумніший приціл"), "HeavyFire": ("Schweres Feuer", "Шквальний вогонь"),
    "StoredWeapons": ("Ruhende Waffen", "Зброя в запасі"),
    "WeaponCalibration": ("Waffen einstellen", "Калібрування зброї"),
    "Swiftness": ("Schnelligkeit", "Прудкість"), "RampingDamage": ("Steigender Schaden", "Наростання шкоди"),
    "MoreBarrels": ("Mehr Läufe", "Більше стволів"), "Shotgun": ("Schrotflinte", "Дробовик"),
    "ExplosiveBullets": ("Sprengkugeln", "Вибухові кулі"), "SideRockets": ("Seitenraketen", "Бічні ракети"),
    "ClusterBombs": ("Bombenschwarm", "Рій бомб"), "SuperRocket": ("Superrakete", "Суперракета"),
    "PowerfulExplosions": ("Starke Explosionen", "Потужні вибухи"), "FirstStrike": ("Erster Schlag", "Перший удар"),
    "ChainReaction": ("Kettenreaktion", "Ланцюгова реакція"), "RotatingLaser": ("Kreisender Laser", "Круговий лазер"),
    "LaserBurst": ("Laserstoß", "Лазерний сплеск"), "WideSweeps": ("Weite Schwünge", "Широкі змахи"),
    "SecondaryFlamethrower": ("Zweite Flamme", "Друге полум’я"),
    "ConcentratedHeat": ("Gebündelte Hitze", "Зібраний жар"),
    "FireBalls": ("Feuerbälle", "Вогняні кулі"), "BiggerBlades": ("Größere Klingen", "Більші леза"),
    "VibratingBlades": ("Schwingende Klingen", "Пульс лез"), "DuplicateBlades": ("Doppelte Klingen", "Подвійні леза"),
    "ShootingBlades": ("Wurfklingen", "Метальні леза"),
}
# The icon of a ship on its favourite kind of planet
BOOSTS = [f"{planet}PlanetStatBoost" for planet in ("Organic", "Diamond", "Toxic", "Ice")]
BOOST_RARITY = "Epic"


def perks():
    """(type, rarity, tags, once a run, {short name: value}) for every perk."""
    for rarity, by_tags in PERKS.items():
        for tags, text in by_tags.items():
            for perk in re.split(r"[|\n]", text):
                if perk.strip():
                    kind, *values = perk.split()
                    yield (kind.strip("!"), rarity, tags.split(";") if tags else [], kind.endswith("!"),
                           {name: float(value) for name, value in zip(values[::2], values[1::2])})


def series(kind):
    return kind.rstrip("12")


def signed(value):
    return f"{value:+.0f}".replace("-", "−")


def description(kind, values, language):
    sentence = SENTENCES.get(kind, ("{rest}",) * 3)[language]
    own = set(re.findall(r"{(\w+)}", sentence)) - {"rest"}
    told = {name: value for name, value in values.items() if name not in own | UNTOLD.get(kind, set())}
    assert all(value == int(value) for value in told.values()), f"{kind}: a card shows whole numbers"
    if told.get("boom") == told.get("gun"):
        told.pop("boom", None)                          # explosions are weapon damage, too
    if "drill" in told and told["drill"] == told.get("gun"):
        pieces = [signed(told.pop("drill")) + DRILL_AND_GUN[language]]
        del told["gun"]
    else:
        pieces = []
    pieces += [signed(-value if name == "guard" else value) + PIECES[name][language] for name, value in told.items()]
    assert bool(pieces) == ("{rest}" in sentence), f"{kind}: {pieces} do not fit “{sentence}”"
    return sentence.format(rest=", ".join(pieces), **{name: f"{values[name]:.0f}" for name in own})


def write():
    write_sheet("GameplayPerksConfig_Perks", ["type", "rarity", "perks", "tags", "is_unique"],
                [(kind, rarity, [(SHORT[name], value) for name, value in values.items()], tags, once)
                 for kind, rarity, tags, once, values in perks()])
    write_sheet("GameplayPerksConfig_PlanetPerks", ["type", "perks"], list(PLANET_PERKS.items()))
    write_sheet("GameplayPerksConfig_RarityChance", ["rarity", "weight"], list(WEIGHTS.items()))

    texts, views = [], {rarity: [] for rarity in WEIGHTS}
    icons = LOOK["glyph"]["perk"]
    for kind, rarity, _, _, values in perks():
        name, line = series(kind), f"PERK_{kind.upper()}_DESC"
        title = f"PERK_{name.upper()}_TITLE"
        if name == kind:
            english = ENGLISH.get(name) or re.sub(r"(?<=[a-z])(?=[A-Z])", " ", name)
            texts.append((title, english, *TITLES[name]))
        texts.append((line, *(description(kind, values, language) for language in range(3))))
        views[rarity].append({"Type": kind, "Icon": icons[name], "Title": title, "Description": line})

    texts += [("PERK_PLANETSTATBOOST_TITLE", "At Home", "Zu Hause", "Як удома"),
              ("PERK_PLANETSTATBOOST_DESC",
               f"This kind of planet suits your ship: +{CHARM_BONUS}% damage, defence and health",
               f"Auf solchen Planeten ist dein Schiff stark: +{CHARM_BONUS} % Schaden, Abwehr und Leben",
               f"На таких планетах твій корабель сильніший: +{CHARM_BONUS}% шкоди, захисту і здоров’я")]
    views[BOOST_RARITY] += [{"Type": kind, "Icon": icons[kind], "Title": "PERK_PLANETSTATBOOST_TITLE",
                             "Description": "PERK_PLANETSTATBOOST_DESC"} for kind in BOOSTS]
    write_texts("perks", by_language(texts))
    write_config("PerksViewConfig", {"PerkViews": views})
