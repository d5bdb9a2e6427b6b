"""Artifacts and their sets."""
from common import by_language, write_config, write_sheet, write_texts
from progression import nice

LEVELS, SHARDS, SHARD_GROWTH, DUPLICATE = 11, 8, 1.5, 30
PERCENT = {"Rare": 2, "Epic": 3, "Legendary": 4.5}      # a level
SET_BONUS = {1: 5, 3: 10, 6: 18, 11: 30}                # percent, once every member has that level
MAIN = ["ShipDamagePercentage", "ShipDefencePercentage", "ShipHealthPercentage"]    # of a set's three members

# name, line; special stat and its value a level. Three make a set.
ARTIFACTS = [
    (("Kettle", "Kessel", "Чайник"), (
        "Still warm. Whose tea was it?", "Noch warm. Wessen Tee war das?", "Ще теплий. Чий же це чай?"),
        ("AlienFightDamagePercentage", 2)),
    (("Jam Jar", "Marmeladenglas", "Банка варення"), (
        "Empty. The insects know why", "Leer. Die Insekten wissen, warum", "Порожня. Комахи знають чому"),
        ("AlienFightDamageReductionPercentage", 1)),
    (("Blanket", "Decke", "Ковдра"), (
        "Big enough for a lot of ore", "Groß genug für viel Erz", "Вистачить на цілу гору руди"),
        ("ResourceIncome", 2)),
    (("Lantern", "Laterne", "Ліхтар"), (
        "Finds other pilots first", "Findet andere Piloten zuerst", "Першим знаходить інших пілотів"),
        ("PilotFightDamagePercentage", 2)),
    (("Whistle", "Pfeife", "Свисток"), (
        "One blow, and everybody looks away", "Ein Pfiff, und alle sehen weg", "Один свист, і всі відвертаються"),
        ("PilotFightDamageReductionPercentage", 1)),
    (("Scarf", "Schal", "Шарф"), (
        "Keeps the dust out and the finds in", "Hält den Staub draußen und die Funde drin",
        "Пил не пускає, знахідки не випускає"), ("ResourceIncome", 3)),
    (("Goggles", "Fliegerbrille", "Окуляри"), (
        "You see exactly where to hit", "Du siehst genau, wohin du treffen musst", "Видно, куди саме бити"),
        ("ShipCriticalDamage", 4)),
    (("Logbook", "Logbuch", "Бортжурнал"), (
        "Page one: duck", "Seite eins: Kopf runter", "Сторінка перша: пригнись"), ("DodgeChance", 0.5)),
    (("Propeller", "Propeller", "Пропелер"), (
        "From the first ship that came back", "Vom ersten Schiff, das zurückkam", "З першого корабля, що повернувся"),
        ("ShipCriticalRate", 0.5)),
    (("Whetstone", "Wetzstein", "Точило"), (
        "For very thick shells", "Für sehr dicke Panzer", "Для дуже товстих панцирів"),
        ("BossFightDamagePercentage", 2)),
    (("Oil Can", "Ölkanne", "Маслянка"), (
        "Claws slip on it", "Klauen rutschen daran ab", "Клешні з неї зісковзують"),
        ("BossFightDamageReductionPercentage", 1)),
    (("Plumb Bob", "Senklot", "Висок"), (
        "Always points to the rich rock", "Zeigt immer auf das reiche Gestein", "Завжди показує на багату породу"),
        ("ResourceIncome", 2)),
    (("Sextant", "Sextant", "Секстант"), (
        "Measures rivals, too", "Misst auch Rivalen", "Міряє й суперників"), ("ArenaFightDamagePercentage", 2)),
    (("Compass", "Kompass", "Компас"), (
        "The needle turns away from trouble", "Die Nadel dreht sich vom Ärger weg", "Стрілка відвертається від біди"),
        ("ArenaFightDamageReductionPercentage", 1)),
    (("Inkwell", "Tintenfass", "Чорнильниця"), (
        "One splash, and you are gone", "Ein Spritzer, und du bist weg", "Одна бризка, і тебе вже нема"),
        ("DodgeChance", 0.3)),
]
SETS = [
    ("Rare", ("Picnic", "Picknick", "Пікнік")),
    ("Epic", ("Night Watch", "Nachtwache", "Нічна варта")),
    ("Legendary", ("First Flight", "Erster Flug", "Перший політ")),
    ("Rare", ("Toolbox", "Werkzeugkasten", "Інструменти")),
    ("Epic", ("Star Charts", "Sternkarten", "Зоряні карти")),
]


def level_row(n, level):
    if level == 0:                                      # not found yet: its stats would count all the same
        return [f"Artifact{n}", 0, [], [], []]
    percent, (special, value) = PERCENT[SETS[n // 3][0]], ARTIFACTS[n][2]
    return [f"Artifact{n}", level, [(MAIN[n % 3], int(percent * level + 0.5))], [(special, round(value * level, 1))],
            [(f"ArtifactShard{n}", nice(SHARDS * SHARD_GROWTH ** level))]]


def write():
    artifacts = range(len(ARTIFACTS))
    write_sheet("ArtifactsConfig_ArtifactBase", ["artifact_id", "rarity"],
                [[f"Artifact{n}", SETS[n // 3][0]] for n in artifacts])
    write_sheet("ArtifactsConfig_ArtifactStats", [
        "artifact_id", "artifact_level", "base_stats", "special_stats", "artifact_upgrade_prices"],
        [level_row(n, level) for n in artifacts for level in range(LEVELS + 1)])
    write_sheet("ArtifactsConfig_SetsBase", ["set_id", "artifact_ids"],
                [[f"Set{s}", [f"Artifact{3 * s + i}" for i in range(3)]] for s in range(len(SETS))])
    write_sheet("ArtifactsConfig_SetStats", ["set_id", "artifact_level", "set_stats"],
                [[f"Set{s}", level, [(stat, bonus) for stat in MAIN]] for s in range(len(SETS))
                 for level, bonus in SET_BONUS.items()])
    write_config("ArtifactReplacementConfig", {"ArtifactReplacementAmount": DUPLICATE})
    write_config("ArtifactUnlockConfig", {"Conditions": [{"Kind": "UniqueCoresDestroyed", "UniqueCoresCount": 25}]})

    texts = []
    for n, (name, line, _) in enumerate(ARTIFACTS):
        texts += [(f"ARTIFACT_{n}_NAME", *name), (f"ARTIFACT_{n}_DESC", *line)]
    texts += [(f"SET_{s}_NAME", *name) for s, (_, name) in enumerate(SETS)]
    texts += [
        ("ARTIFACTS_INFO_DESCRIPTION",
         "Artifacts lie in artifact chests. Three make a set: raise all three for its bonus",
         "Artefakte liegen in Artefakttruhen. Drei sind ein Set: Hebe alle drei für seinen Bonus",
         "Артефакти лежать у скринях артефактів. Три складають набір: піднімай усі три заради бонусу"),
        ("ARTIFACTS_NOT_ENOUGH_SHARDS", "Not enough pieces. Artifact chests hold more",
         "Zu wenig Stücke. In Artefakttruhen sind mehr", "Бракує частин. Вони є в скринях артефактів"),
        ("ARTIFACTS_NO_SPECIAL_STATS", "No special power", "Keine besondere Kraft", "Без особливої сили"),
        ("ARTIFACTS_STATS_ACTIVE", "{0}: +{1}%", "{0}: +{1} %", "{0}: +{1}%"),
        ("ARTIFACTS_STATS_INACTIVE", "{0}: +{1}%", "{0}: +{1} %", "{0}: +{1}%"),
        ("ARTIFACTS_STATS_ACTIVE_PERCENTAGE", "{0}: +{1}%", "{0}: +{1} %", "{0}: +{1}%"),
        ("ARTIFACTS_STATS_INACTIVE_PERCENTAGE", "{0}: +{1}%", "{0}: +{1} %", "{0}: +{1}%"),
        ("ARTIFACT_STATS_SET_BONUS", "All three: ", "Alle drei: ", "Усі три: "),
        ("ARTIFACT_STATS_STARS_BONUS", "All at {0} stars: ", "Alle mit {0} Sternen: ", "Усі з {0} зірками: "),
    ]
    write_texts("artifacts", by_language(texts))
    write_config("ArtifactViewConfig", {"Artifacts": {
        f"Artifact{n}": {"NameKey": f"ARTIFACT_{n}_NAME", "DescriptionKey": f"ARTIFACT_{n}_DESC",
                         "Sprite": f"artifact_{n}", "InactiveSprite": f"artifact_{n}"} for n in artifacts}})
    write_config("ArtifactSetViewConfig", {"Sets": {
        f"Set{s}": {"NameKey": f"SET_{s}_NAME"} for s in range(len(SETS))}})
