"""What equipment is called and how it looks, and the names of all item stats."""
import arsenal
import item_tables
from common import by_language, write_config, write_texts
from gear import GROUPS, KINDS, MODULES, PERK_TEXTS, PERKS
from look import LOOK

# stat: text, glyph, a percentage
STATS = {
    "WeaponDamage": (("Weapon damage", "Waffenschaden", "Шкода зброї"), "WeaponDamage", False),
    "WeaponDamagePercentage": (("Damage of a hit", "Schaden je Treffer", "Шкода удару"), "WeaponDamage", False),
    "WeaponRange": (("Range", "Reichweite", "Дальність"), "WeaponRange", False),
    "WeaponFireRate": (("Shots a second", "Schüsse je Sekunde", "Пострілів за секунду"), "WeaponFireRate", False),
    "WeaponShotAmount": (("Shots at once", "Schüsse zugleich", "Пострілів разом"), "WeaponShotAmount", False),
    "WeaponExplosionDamage": (
        ("Explosion, % of damage", "Explosion, % vom Schaden", "Вибух, % шкоди"), "WeaponExplosionDamage", True),
    "WeaponExplosionRadius": (("Blast radius", "Explosionsradius", "Радіус вибуху"), "WeaponExplosionRadius", False),
    "WeaponPenetration": (("Penetration", "Durchschlag", "Пробивання"), "WeaponPenetration", False),
    "WeaponSpread": (("Aiming angle", "Zielwinkel", "Кут прицілу"), "WeaponSpread", False),
    "WeaponEnergy": (("Energy", "Energie", "Енергія"), "WeaponEnergy", False),
    "WeaponActivationSeconds": (
        ("Seconds of fire", "Sekunden Feuer", "Секунд вогню"), "WeaponActivationSeconds", False),
    "ShipDamage": (("Damage", "Schaden", "Шкода"), "Damage", False),
    "ShipDamagePercentage": (("Damage bonus", "Schadensbonus", "Бонус шкоди"), "Damage", True),
    "ShipHealth": (("Health", "Leben", "Здоров’я"), "Health", False),
    "ShipHealthPercentage": (("Health bonus", "Lebensbonus", "Бонус здоров’я"), "Health", True),
    "ShipDefence": (("Defence", "Abwehr", "Захист"), "Defence", False),
    "ShipDefencePercentage": (("Defence bonus", "Abwehrbonus", "Бонус захисту"), "Defence", True),
    "ShipCriticalRate": (("Critical rate", "Kritische Treffer", "Критичні удари"), "CriticalRate", True),
    "ShipHealPercentage": (("Healing", "Heilung", "Лікування"), "Heal", True),
    "ShipEmergencyHeal": (("Emergency healing", "Notheilung", "Екстрене лікування"), "EmergencyHeal", True),
    "ShipDamageReductionPercentage": (("Damage reduction", "Weniger Schaden", "Менше шкоди"), "DamageReduction", True),
    "ShipCriticalDamage": (("Critical damage", "Kritischer Schaden", "Критична шкода"), "CriticalDamage", True),
    "DodgeChance": (("Dodge", "Ausweichen", "Ухиляння"), "Dodge", True),
    "PilotFightDamagePercentage": (
        ("Damage in pilot fights", "Schaden in Pilotenkämpfen", "Шкода в боях пілотів"), "PilotFight", True),
    "PilotFightDamageReductionPercentage": (
        ("Protection in pilot fights", "Schutz in Pilotenkämpfen", "Захист у боях пілотів"), "PilotFight", True),
    "AlienFightDamagePercentage": (
        ("Damage in alien fights", "Schaden in Alienkämpfen", "Шкода в боях із роєм"), "AlienFight", True),
    "AlienFightDamageReductionPercentage": (
        ("Protection in alien fights", "Schutz in Alienkämpfen", "Захист у боях із роєм"), "AlienFight", True),
    "BossFightDamagePercentage": (
        ("Damage to bosses", "Schaden an Bossen", "Шкода босам"), "BossFight", True),
    "BossFightDamageReductionPercentage": (
        ("Protection from bosses", "Schutz vor Bossen", "Захист від босів"), "BossFight", True),
    "ResourceIncome": (("Minerals", "Mineralien", "Мінерали"), "ResourceIncome", True),
    "ArenaFightDamagePercentage": (
        ("Damage in the arena", "Schaden in der Arena", "Шкода на арені"), "ArenaFight", True),
    "ArenaFightDamageReductionPercentage": (
        ("Protection in the arena", "Schutz in der Arena", "Захист на арені"), "ArenaFight", True),
    "BlueprintChancePercentage": (("Chance of plans", "Chance auf Pläne", "Шанс на плани"), "Blueprint", True),
    "BlueprintDuplicationChancePercentage": (
        ("Chance of double plans", "Chance auf doppelte Pläne", "Шанс на подвійні плани"), "Blueprint", True),
    "ShipOrbChancePercentage": (("Chance of feathers", "Chance auf Federn", "Шанс на пір’я"), "ShipOrb", True),
    "ShipOrbDuplicationChancePercentage": (
        ("Chance of double feathers", "Chance auf doppelte Federn", "Шанс на подвійне пір’я"), "ShipOrb", True),
    "WeaponRechargeRatePercentage": (("Weapon charging", "Waffen laden", "Зарядка зброї"), "WeaponRechargeRate", True),
    "WeaponActivationSecondsPercentage": (
        ("Weapon firing time", "Feuerdauer der Waffen", "Тривалість вогню"), "WeaponActivationSeconds", True),
    "WeaponFireRatePercentage": (("Weapon fire rate", "Feuerrate der Waffen", "Темп вогню"), "WeaponFireRate", True),
    "WeaponDamageBoostPercentage": (
        ("Weapon damage bonus", "Bonus Waffenschaden", "Бонус шкоди зброї"), "WeaponDamageBoost", True),
    "ExperienceGainPercentage": (("Experience", "Erfahrung", "Досвід"), "ExperienceGain", True),
    "WeaponDamageBoost": (("Weapon damage", "Waffenschaden", "Шкода зброї"), "WeaponDamageBoost", False),
    "WeaponRechargeRate": (("Weapon charging", "Waffen laden", "Зарядка зброї"), "WeaponRechargeRate", False),
    "ShipMovementSpeedIce": (
        ("Speed on ice planets", "Tempo auf Eisplaneten", "Швидкість на крижаних планетах"), "Ice", False),
    "MovementSpeed": (("Speed", "Tempo", "Швидкість"), "MovementSpeed", False),
}
PLANETS = {
    "Toxic": ("on toxic planets", "auf Giftplaneten", "на отруйних планетах"),
    "Organic": ("on living planets", "auf lebenden Planeten", "на живих планетах"),
    "Diamond": ("on diamond planets", "auf Diamantplaneten", "на діамантових планетах"),
    "Ice": ("on ice planets", "auf Eisplaneten", "на крижаних планетах"),
}
# what the details of an item show, as far as it has it
WEAPON_STATS = ["WeaponDamagePercentage", "WeaponExplosionDamage", "WeaponFireRate", "WeaponShotAmount", "WeaponRange",
                "WeaponActivationSeconds"]
CHARMS = {
    "Goshawk": (("Goshawk Charm", "Habichtamulett", "Амулет яструба"), (
        "A bottle of swamp air", "Eine Flasche Sumpfluft", "Пляшка болотного повітря")),
    "Raven": (("Raven Charm", "Rabenamulett", "Амулет крука"), (
        "Something shiny. Not for sale", "Etwas Glänzendes. Unverkäuflich", "Щось блискуче. Не продається")),
    "Martin": (("Martin Charm", "Schwalbenamulett", "Амулет ластівки"), (
        "A twig that still grows", "Ein Zweig, der noch wächst", "Гілочка, що досі росте")),
    "Phoenix": (("Phoenix Charm", "Phönixamulett", "Амулет фенікса"), (
        "A spark that never went out", "Ein Funke, der nie erlosch", "Іскра, що ніколи не згасла")),
}


def stat_key(stat):
    return f"STAT_{stat.upper()}"


def all_stats():
    out = dict(STATS)
    for planet, where in PLANETS.items():
        for kind in ("Damage", "Defence", "Health"):
            name = STATS[f"Ship{kind}"][0]
            out[f"Ship{kind}Percentage{planet}"] = tuple(f"{name[i]} {where[i]}" for i in range(3)), planet, True
    return out


def gear_bonuses(group):
    """What the group gains at which rarity."""
    kind, tier, *_ = GROUPS[group]
    _, (rare, _), legendary = KINDS[kind]
    bonuses = {"Epic": f"ITEM_BONUS_{PERKS[kind[:-1]][0].upper()}"} if tier else {"Rare": stat_key(rare)}
    return bonuses | {"Legendary": stat_key(legendary)}


def write():
    texts, views = [], {}

    def add(group, name, line, picture, bonuses=None):
        key = f"ITEM_{group.upper()}"
        texts.extend([(f"{key}_NAME", *name), (f"{key}_DESC", *line)])
        views[group] = {"EquipmentName": f"{key}_NAME", "EquipmentDescription": f"{key}_DESC",
                        "EquipmentSprite": picture}
        if bonuses:
            views[group]["EquipmentRarityBonusDescription"] = bonuses

    for family, (name, line) in arsenal.TEXTS.items():
        add(f"{family}1", name, line, LOOK["weapon"][family][0])
    for group, (_, _, name, line) in GROUPS.items():
        add(group, name, line, LOOK["gear"][group], gear_bonuses(group))
    for group, (_, name, line) in MODULES.items():
        add(group, name, line, LOOK["modules"][name[0]])
    for ship, (name, line) in CHARMS.items():
        add(f"{ship}Charm", name, line, LOOK["gear"][f"{ship}Charm"])
    for key, family, *_ in item_tables.built_in_weapons():
        views[key] = arsenal.view(family)
    for perk, text in PERK_TEXTS.items():
        texts.append((f"ITEM_BONUS_{perk.upper()}", *text))
    texts += [
        ("EQUIPMENT_WEAPON_SLOT_LOCKED", "This ship has no room for it", "Dieses Schiff hat keinen Platz dafür",
         "На цьому кораблі для неї немає місця"),
        ("EQUIPMENT_ADD_EQUIPMENT", "Empty. Pick something from your bag", "Leer. Nimm etwas aus deiner Tasche",
         "Порожньо. Візьми щось із сумки"),
        ("EQUIPMENT_ADD_MODULE", "Empty. Pick a module below", "Leer. Wähle unten ein Modul",
         "Порожньо. Вибери модуль нижче"),
        ("EQUIPMENT_ALREADY_EQUIPPED", "You are flying it already", "Du fliegst es schon", "Ти вже на ньому літаєш"),
        ("EQUIPMENT_WEAPON_REPLACED", "It takes the place of its twin", "Sie ersetzt ihren Zwilling",
         "Вона замінила свою близнючку"),
        ("EQUIPMENT_MODULE_REPLACED", "It takes the place of its twin", "Es ersetzt seinen Zwilling",
         "Він замінив свого близнюка"),
        ("EQUIPMENT_MODULE_UNEQUIP", "All slots are full. Take a module out first",
         "Alle Plätze sind voll. Nimm erst ein Modul heraus", "Усі місця зайняті. Спершу вийми один модуль"),
        ("EQUIPMENT_MERGE", "Add what is missing first", "Leg erst dazu, was fehlt", "Спершу додай те, чого бракує"),
        ("EQUIPMENT_MERGE_SELECT_DESC", "Pick an item to improve", "Wähle, was besser werden soll",
         "Вибери, що поліпшити"),
        ("EQUIPMENT_MERGE_ITEM_STAT", "{0}: {2} (was {1})", "{0}: {2} (vorher {1})", "{0}: {2} (було {1})"),
        ("EQUIPMENT_MERGE_SPECIAL_STAT", "New: {0}", "Neu: {0}", "Нове: {0}"),
        ("EQUIPMENT_MERGE_SUCCESSFUL", "Merged", "Verschmolzen", "З’єднано"),
        ("EQUIPMENT_MERGE_TITLE", "Merge", "Fusion", "Злиття"),
        ("EQUIPMENT_MERGE_ALL", "Merge all", "Alles", "Злити все"),
        ("EQUIPMENT_MERGE_READY", "Ready", "Bereit", "Готово"),
        ("EQUIPMENT_MERGE_WORN", "In use", "Aktiv", "На кораблі"),
        ("EQUIPMENT_MERGE_HELP", "How merging works", "So geht die Fusion", "Як діє злиття"),
        ("EQUIPMENT_MERGE_HELP_EQUAL", "Three equal items make a better one", "Drei gleiche ergeben etwas Besseres",
         "Три однакові речі дають кращу"),
        ("EQUIPMENT_MERGE_HELP_KIND", "From Epic on, any item of the same kind and rarity will do",
         "Ab Episch genügt alles von gleicher Art und Seltenheit", "Від епічних годиться будь-що того ж виду й рідкості"),
        ("EQUIPMENT_MERGE_HELP_MODULE", "From Epic on, equal modules add star after star",
         "Ab Episch bringen gleiche Module Stufe um Stufe", "Від епічних однакові модулі додають ступінь за ступенем"),
    ]
    write_texts("items", by_language(texts))
    write_config("EquipmentViewConfig", {"Items": views})

    glyphs, stats = LOOK["glyph"]["itemStat"], all_stats()
    write_texts("stats", by_language([(stat_key(stat), *text) for stat, (text, *_) in stats.items()]))
    shown = {"Weapon": WEAPON_STATS}
    for kind, (main, (rare, _), legendary) in KINDS.items():
        shown[kind] = [main, f"{main}Percentage", rare, legendary]
    shown["PowerModules"] = list(dict.fromkeys(stat for values, *_ in MODULES.values() for stat, *_ in values))
    write_config("ItemStatDisplayConfig", {"ItemStats": shown, "StatNames": {
        stat: {"StatName": stat_key(stat), "StatIcon": glyphs[glyph], "IsPercentageStat": percent}
        for stat, (_, glyph, percent) in stats.items()}})
    write_config("ItemsTypeViewConfig", {"TypeIcons": {k: v for k, v in LOOK["itemType"].items() if k != "about"}})
