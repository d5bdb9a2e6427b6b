"""What the wallet holds: 149 currencies with their names, icons and colours."""
from common import by_language, progression, write_config, write_texts
from look import LOOK

# A planet's minerals are its stem with these endings, outermost ring first. They are called the same everywhere.
STEMS = ["Rud", "Isk", "Vosk", "Olm", "Gub", "Tarn", "Yst", "Kord", "Drev", "Ulg", "Hesk", "Wold", "Merv", "Plov",
         "Noct"]
ENDINGS = ["ane", "ore", "el", "ast", "ium", "oth"]

NAMES = [
    ("Coins", "Coins", "Münzen", "Монети"),
    ("Gems", "Gems", "Edelsteine", "Самоцвіти"),
    ("BattlePoints", "Pass Points", "Passpunkte", "Очки перепустки"),
    ("Blueprint1", "Weapon Plans", "Waffenpläne", "Плани зброї"),
    ("Blueprint2", "Sight Plans", "Visierpläne", "Плани прицілів"),
    ("Blueprint3", "Turbine Plans", "Turbinenpläne", "Плани турбін"),
    ("Blueprint4", "Plating Plans", "Panzerpläne", "Плани обшивки"),
    ("Blueprint5", "Dome Plans", "Kuppelpläne", "Плани куполів"),
    ("Blueprint6", "Coolant Plans", "Kühlpläne", "Плани охолодження"),
    ("Blueprint7", "Patch Plans", "Flickpläne", "Плани латок"),
    ("VoidBreakerResource1", "Rift Salt", "Risssalz", "Сіль розлому"),
    ("DigEventEnergy", "Pickaxes", "Spitzhacken", "Кайла"),
    ("DigEventPoints", "Dig Points", "Grabpunkte", "Очки розкопок"),
    ("ShipOrb", "Feathers", "Federn", "Пір’я"),
    *((f"ShipCard{n}", "Ship Card", "Schiffskarte", "Картка корабля") for n in range(10)),
    ("ShipCardUncommon", "Uncommon Card", "Karte: ungewöhnlich", "Незвичайна картка"),
    ("ShipCardRare", "Rare Card", "Karte: selten", "Рідкісна картка"),
    ("ShipCardEpic", "Epic Card", "Karte: episch", "Епічна картка"),
    ("ShipCardLegendary", "Legendary Card", "Karte: legendär", "Легендарна картка"),
    ("PilotFightTicket", "Pilot Ticket", "Pilotenticket", "Квиток пілота"),
    ("AlienFightTicket", "Alien Ticket", "Alienticket", "Квиток на рій"),
    ("BossFightTicket", "Boss Ticket", "Bossticket", "Квиток на боса"),
    ("ArenaFightTicket", "Arena Ticket", "Arenaticket", "Квиток на арену"),
    ("GroupPveFightTicket", "Group Ticket", "Gruppenticket", "Груповий квиток"),
    ("GuildBossFightTicket", "Guild Ticket", "Gildenticket", "Квиток гільдії"),
    ("ChestCommonKey", "Common Key", "Einfacher Schlüssel", "Звичайний ключ"),
    ("ChestAdvancedKey", "Advanced Key", "Guter Schlüssel", "Добрий ключ"),
    ("ChestSuperiorKey", "Superior Key", "Edler Schlüssel", "Чудовий ключ"),
    ("PowerModuleChest1Key", "Module Key", "Modulschlüssel", "Ключ до модулів"),
    ("ArtifactChestKey", "Artifact Key", "Artefaktschlüssel", "Ключ до артефактів"),
    ("ArtifactShard0", "Kettle Piece", "Kesselstück", "Частина чайника"),
    ("ArtifactShard1", "Jam Jar Piece", "Glasstück", "Частина банки"),
    ("ArtifactShard2", "Blanket Piece", "Deckenstück", "Частина ковдри"),
    ("ArtifactShard3", "Lantern Piece", "Laternenstück", "Частина ліхтаря"),
    ("ArtifactShard4", "Whistle Piece", "Pfeifenstück", "Частина свистка"),
    ("ArtifactShard5", "Scarf Piece", "Schalstück", "Частина шарфа"),
    ("ArtifactShard6", "Goggles Piece", "Brillenstück", "Частина окулярів"),
    ("ArtifactShard7", "Logbook Piece", "Logbuchstück", "Частина журналу"),
    ("ArtifactShard8", "Propeller Piece", "Propellerstück", "Частина пропелера"),
    ("ArtifactShard9", "Whetstone Piece", "Wetzsteinstück", "Частина точила"),
    ("ArtifactShard10", "Oil Can Piece", "Ölkannenstück", "Частина маслянки"),
    ("ArtifactShard11", "Plumb Bob Piece", "Senklotstück", "Частина виска"),
    ("ArtifactShard12", "Sextant Piece", "Sextantstück", "Частина секстанта"),
    ("ArtifactShard13", "Compass Piece", "Kompassstück", "Частина компаса"),
    ("ArtifactShard14", "Inkwell Piece", "Tintenstück", "Частина чорнильниці"),
    ("MaterialShip", "Ship Parts", "Schiffsteile", "Деталі кораблів"),
    ("MaterialWeapon", "Weapon Parts", "Waffenteile", "Деталі зброї"),
    ("MaterialEquipment", "Gear Parts", "Ausrüstungsteile", "Деталі спорядження"),
    ("SurvivalResource1", "Sparks", "Funken", "Іскри"),
    ("ExpeditionResource1", "Amber", "Bernstein", "Бурштин"),
]


def mineral(n):
    """The name of ResourceN."""
    planet, ring = divmod(n - 1, progression.FORMS)
    return STEMS[planet] + ENDINGS[ring]


def view(currency):
    if currency.startswith("Resource"):
        n, look = int(currency[8:]), LOOK["resource"]
        icon, colour = look["icons"][(n - 1) % 12], look["colors"][n - 1]
    else:
        look = LOOK["currency"][currency]
        own = {"Coins": LOOK["color"]["coin"], "Gems": LOOK["color"]["gem"]}
        icon, colour = look["icon"], own.get(currency) or look["tint"]
    return {"Name": f"CURRENCY_{currency.upper()}", "Icon": icon, "Color": colour}


def write():
    minerals = [(f"Resource{n}", *[mineral(n)] * 3) for n in range(1, progression.FORMS * progression.PLANETS + 1)]
    names = NAMES[:2] + minerals + NAMES[2:]
    texts = [(f"CURRENCY_{key.upper()}", *name) for key, *name in names]
    texts += [
        ("CURRENCY_NOT_ENOUGH_RESOURCES", "Not enough material yet. Mine a little more",
         "Noch zu wenig Material. Bau noch etwas ab", "Поки бракує матеріалів. Видобудь ще трохи"),
        ("CURRENCY_NOT_ENOUGH_GEMS", "Not enough gems. The shop has some",
         "Zu wenig Edelsteine. Im Laden gibt es welche",
         "Бракує самоцвітів. Вони є в крамниці"),
        ("CURRENCY_NOT_ENOUGH_KEYS", "No key left. Quests bring new ones", "Kein Schlüssel mehr. Aufgaben bringen neue",
         "Ключів немає. Нові дають за завдання"),
    ]
    write_texts("currencies", by_language(texts))
    write_config("CurrencyViewConfig", {"Currencies": {key: view(key) for key, *_ in names}})
