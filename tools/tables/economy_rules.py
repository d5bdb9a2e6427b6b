"""Rules for the wallet and the skill tree."""
import re

from common import ASSETS, ROOT
from content import LANGUAGES, gaps, rule

PAGES = ["Attack", "Defence", "Economy"]
IDS = ([f"{stat}_{n}" for stat in ("Damage", "Defence", "Health") for n in range(1, 91)]
       + [f"ResourceIncome_{n}" for n in range(1, 33)]
       + [f"{stat}_{n}" for stat in ("MovementSpeed", "MoneySiphon") for n in (1, 2, 3)]
       + ["AntiBounce", "HealthSiphon_1", "CritUnlock", "CritRate_1", "CritDamage_1", "CritDamage_2"])


def tree(content):
    """{id: (page, rows)}"""
    return {key: (page, rows) for page in PAGES
            for key, rows in content.groups(f"UpgradesConfig_{page}Upgrades", "id").items()}


def prices(row):
    """[(currency number, amount)]"""
    return [(row[f"costtype_{i}"], row.num(f"costamount_{i}")) for i in (1, 2, 3) if row[f"costtype_{i}"] != "-1"]


@rule
def minerals_are_told_apart(content):
    """The six of a planet stand in one list, at a glance: each begins with another letter, and ends in another way. They
    are invented, so all languages write them alike: with letters that are also spoken alike."""
    for language in LANGUAGES:
        texts, seen = content.texts(language), {}
        for planet, rings in content.groups("PlanetsConfig_PlanetGeneration", "planet_id").items():
            names = {row["resource_type"]: texts["CURRENCY_" + row["resource_type"].upper()] for row in rings}
            where = f"texts/{language}/currencies.csv, minerals of planet {planet}: "
            for part in (lambda name: name[0], lambda name: name[-2:]):
                if len({part(name) for name in names.values()}) < len(names):
                    yield where + f"too much alike: {', '.join(names.values())}"
            for mineral, name in names.items():
                if not re.fullmatch("[A-Z][abdefgiklmnoprstuvx]{4,8}", name):
                    yield where + f"{name} is too long, or spoken in several ways"
                if name != content.texts("en")["CURRENCY_" + mineral.upper()]:
                    yield where + f"{name} has another name in English"
                if seen.setdefault(name, mineral) != mineral:
                    yield where + f"{name} is the name of {seen[name]}, too"


@rule
def every_currency_has_a_view(content):
    views = content.config("CurrencyViewConfig")["Currencies"]
    if len(views) != 149:
        yield f"config/CurrencyViewConfig.json: {len(views)} currencies, not 149"
    for name in (content.names("ResourceType") | content.names("CurrencyType")) - views.keys():
        yield f"config/CurrencyViewConfig.json: nothing for {name}"


@rule
def upgrades_have_ids_values_and_prices(content):
    known = tree(content)
    currencies = {row["cost_type"]: row["resource_name"] for row in content.sheet("UpgradesConfig_CurrencyIds")}
    mined = {row["resource_type"] for row in content.sheet("PlanetsConfig_PlanetGeneration")} \
        if content.has_sheet("PlanetsConfig_PlanetGeneration") else None
    for missing in set(IDS) ^ known.keys():
        yield f"upgrades: {missing} is {'missing' if missing in IDS else 'read by nobody'}"
    for _, rows in known.values():
        yield from gaps(rows, "level")
        if rows[0].num("effectvalue") or prices(rows[0]):
            yield rows[0].fault("effectvalue", "level 0 gives and costs nothing")
        for before, row in zip(rows, rows[1:]):
            cost = prices(row)
            if row.num("effectvalue") <= before.num("effectvalue"):
                yield row.fault("effectvalue", "a level must give more than the one before")
            if not cost or len({kind for kind, _ in cost}) < len(cost):
                yield row.fault("costtype_1", "a price names each currency once, and at least one")
            for kind, amount in cost:
                if kind not in currencies:
                    yield row.fault("costtype_1", f"unknown currency {kind}")
                elif mined is not None and currencies[kind] not in mined | {"Coins", "Gems"}:
                    yield row.fault("costtype_1", f"no planet holds {currencies[kind]}")
                if amount <= 0 or amount != int(amount):
                    yield row.fault("costamount_1", "prices are whole")
            if row.num("effectvalue") != int(row.num("effectvalue")):
                yield row.fault("effectvalue", "screens cut fractions off")
    for row in content.sheet("UpgradesConfig_CurrencyIds"):
        if row["resource_name"] not in ("Coins", "Gems") and not content.is_name("ResourceType", row["resource_name"]):
            yield row.fault("resource_name", "cannot be spent")


@rule
def the_tutorial_can_buy_its_first_upgrade(content):
    """It hands out 250 Resource1 for three levels of Health_1."""
    page, rows = tree(content)["Health_1"]
    names = {r["cost_type"]: r["resource_name"] for r in content.sheet("UpgradesConfig_CurrencyIds")}
    cost = [(names[kind], amount) for row in rows[1:4] for kind, amount in prices(row)]
    if page != "Defence" or {name for name, _ in cost} != {"Resource1"} or sum(amount for _, amount in cost) > 250:
        yield f"Health_1: levels 1 to 3 cost {cost} on the page {page}"


@rule
def upgrades_open_one_another(content):
    """No loops, and the line between two nodes stays on its page."""
    known = tree(content)
    rows = {row["upgrade_id"]: row for row in content.sheet("UpgradesConfig_UnlockData")}
    if rows["Health_1"]["prev_upgrade_id"] != "NONE":
        yield rows["Health_1"].fault("prev_upgrade_id", "Health_1 is open from the start")
    for key in known:
        if key not in rows:
            yield f"sheets/UpgradesConfig_UnlockData.csv: no row for {key}"
            continue
        row, seen = rows[key], {key}
        before = row["prev_upgrade_id"]
        if before != "NONE":
            if before not in known or known[before][0] != known[key][0]:
                yield row.fault("prev_upgrade_id", f"{before} is not on the same page")
                continue
            tease, opens = row.num("prev_upgradelvl_totease"), row.num("prev_upgradelvl_toactive")
            if not 0 <= tease <= opens < len(known[before][1]):
                yield row.fault("prev_upgradelvl_toactive", f"{before} never gets there")
        while before != "NONE" and before in rows:
            if before in seen:
                yield row.fault("prev_upgrade_id", "goes round in a circle")
                break
            seen.add(before)
            before = rows[before]["prev_upgrade_id"]


@rule
def upgrade_thresholds_end_at_the_last_level(content):
    known = tree(content)
    rows = content.groups("UpgradesConfig_UpgradeThresholds", "upgrade_key")
    for key in known.keys() ^ rows.keys():
        yield f"sheets/UpgradesConfig_UpgradeThresholds.csv: {key} stands only on one side"
    for key in known.keys() & rows.keys():
        row = rows[key][0]
        steps = [row.num(f"threshold_{i}") for i in (1, 2, 3) if row[f"threshold_{i}"] != "-1"]
        if len(rows[key]) > 1 or steps != sorted(set(steps)) or steps[0] < 1 or steps[-1] != len(known[key][1]) - 1:
            yield row.fault("threshold_1", f"must rise to {len(known[key][1]) - 1}")


@rule
def every_upgrade_has_a_name(content):
    groups = content.config("UpgradesViewConfig")["UpgradeGroups"]
    if len(groups) != 11 or sorted(k for g in groups.values() for k in g["UpgradeKeys"]) != sorted(IDS):
        yield "config/UpgradesViewConfig.json: every upgrade belongs to one of 11 groups"
    for name, group in groups.items():
        numbered = group["ShowRomeNumberPostfix"]
        if numbered != ("{0}" in content.texts("en")[group["TitleKey"]]) or \
                numbered and not all(key.rsplit("_", 1)[-1].isdigit() for key in group["UpgradeKeys"]):
            yield f"config/UpgradesViewConfig.json: {name} has a number in its title only if all of its keys end in one"


@rule
def conditions_are_of_known_kinds(content):
    """What must hold, wherever a configuration writes it, is something that the game can ask."""
    kinds = {kind for source in (ROOT / "src").rglob("*.cpp")
             for kind in re.findall(r'RegisterKind<IConditionData, .+>\("(\w+)"\)', source.read_text(encoding="utf-8"))}

    def conditions(value):
        if isinstance(value, dict):
            if "Kind" in value:
                yield value
            for part in value.values():
                yield from conditions(part)
        elif isinstance(value, list):
            for part in value:
                yield from conditions(part)

    for path in sorted((ASSETS / "config").glob("*.json")):
        if not re.search("Unlock|Prompts|AutoMessages", path.name):
            continue
        for condition in conditions(content.config(path.stem)):
            if condition["Kind"] not in kinds and "Priority" not in condition["Kind"]:
                yield f"config/{path.name}: there is no condition {condition['Kind']}"
            if "TutorialType" in condition and not content.is_name("TutorialType", condition["TutorialType"]):
                yield f"config/{path.name}: there is no tutorial {condition['TutorialType']}"


@rule
def limits_and_timers_have_names_of_their_own(content):
    """A limit's id is that of its timer, too."""
    limits = content.config("AllLimitsConfig")["UsageLimits"]
    ids = [limit["Id"] for limit in limits]
    timers = {"Revive", "ArenaFightTicket"}
    for path in (ROOT / "src").rglob("*.cpp"):
        if not path.name.endswith("Test.cpp"):
            timers |= set(re.findall(r'(?:CreateTimer|RecurringDailyPersistentTimerWrapper|EveryDay)\("(\w+)"',
                                     path.read_text(encoding="utf-8")))
    for key in ids:
        if ids.count(key) > 1 or key in timers:
            yield f"config/AllLimitsConfig.json: {key} is taken"
    for limit in limits:
        if limit["maxCountPerPeriod"] < 1 or limit["periodInSeconds"] < 1:
            yield f"config/AllLimitsConfig.json: {limit['Id']} can never be used"


@rule
def healing_stays_below_the_damage_of_drilling(content):
    """A stone takes at least a tenth of its health from the ship. Who wins back more would never overheat."""
    most = tree(content)["HealthSiphon_1"][1][-1].num("effectvalue")
    if most + content.config("BaseShipConfig").get("HealthSyphonPercentage", 0) > 8:
        yield f"life siphon of {most} %: drilling heals"


@rule
def guild_upgrades_are_complete(content):
    rows = content.groups("GuildUpgradesConfig_Upgrades", "id")
    ids = [f"Guild_{stat}_{n}" for stat in ("Damage", "Defence", "Health") for n in range(1, 6)]
    ids += [f"Guild_{fight}Fight_{what}_1" for fight in ("Boss", "Pilot", "Alien", "GuildBoss")
            for what in ("Damage", "DamageReduction")] + ["Guild_CriticalRate_1", "Guild_CriticalMultiplier_1"]
    for key in set(ids) ^ rows.keys():
        yield f"sheets/GuildUpgradesConfig_Upgrades.csv: {key} is {'missing' if key in ids else 'read by nobody'}"
    before = {row["upgrade_id"]: row.list("prev_upgrade_id") for row in content.sheet("GuildUpgradesConfig_UnlockData")}
    for key, levels in rows.items():
        if [row["level"] for row in levels] != ["0", "1"] or levels[0].num("effectvalue") != 0:
            yield levels[0].fault("level", "level 0, worth nothing, and level 1")
        open_ends, seen = [key], set()
        while open_ends:
            for (earlier,) in before.get(open_ends.pop(), []):
                if earlier not in rows or earlier == key:
                    yield f"sheets/GuildUpgradesConfig_UnlockData.csv: {key} waits for {earlier}"
                elif earlier not in seen:
                    seen.add(earlier)
                    open_ends.append(earlier)
