"""The gear groups and power modules: what they give and what they are called."""

# slot kind: main stat, stat of Rare and up with its factor on 1 + rank, stat of Legendary and up
KINDS = {
    "Attack1": ("ShipDamage", ("ShipCriticalDamage", 3), "WeaponDamageBoostPercentage"),
    "Attack2": ("ShipDamage", ("ShipCriticalRate", 0.5), "WeaponFireRatePercentage"),
    "Defence1": ("ShipDefence", ("WeaponRechargeRatePercentage", 1), "WeaponActivationSecondsPercentage"),
    "Defence2": ("ShipDefence", ("ExperienceGainPercentage", 1), "WeaponRechargeRatePercentage"),
    "Health1": ("ShipHealth", ("BlueprintChancePercentage", 1), "BlueprintDuplicationChancePercentage"),
    "Health2": ("ShipHealth", ("ShipOrbChancePercentage", 1), "ShipOrbDuplicationChancePercentage"),
}
# group: slot kind, tier, name, line
GROUPS = {
    "Attack1Sight": ("Attack1", 0, ("Sight", "Visier", "Приціл"), (
        "Shows the drill where it hurts", "Zeigt dem Bohrer, wo es wehtut", "Показує буру, де болить")),
    "Attack1Hawk": ("Attack1", 1, ("Hawk Sight", "Falkenvisier", "Яструбиний зір"), (
        "Sees a crack from three rings away", "Sieht einen Riss drei Ringe weit", "Бачить тріщину за три кільця")),
    "Attack2Turbine": ("Attack2", 0, ("Turbine", "Turbine", "Турбіна"), (
        "More spin, more bite", "Mehr Drehung, mehr Biss", "Більше обертів, міцніший укус")),
    "Attack2Storm": ("Attack2", 1, ("Storm Turbine", "Sturmturbine", "Буря-турбіна"), (
        "It has its own weather", "Sie hat ihr eigenes Wetter", "У неї власна погода")),
    "Defence1Plating": ("Defence1", 0, ("Plating", "Panzerung", "Обшивка"), (
        "Old pots, well riveted", "Alte Töpfe, gut vernietet", "Старі каструлі на добрих заклепках")),
    "Defence1Sun": ("Defence1", 1, ("Sun Plating", "Sonnenpanzer", "Сонячна броня"), (
        "Shines so bright that hits look away", "Glänzt so hell, dass Treffer wegsehen",
        "Сяє так, що удари відвертаються")),
    "Defence2Dome": ("Defence2", 0, ("Dome", "Kuppel", "Купол"), (
        "A lid for the cockpit", "Ein Deckel für das Cockpit", "Кришка для кабіни")),
    "Defence2Night": ("Defence2", 1, ("Night Dome", "Nachtkuppel", "Нічний купол"), (
        "Dark, quiet and very thick", "Dunkel, still und sehr dick", "Темний, тихий і дуже товстий")),
    "Health1Coolant": ("Health1", 0, ("Coolant", "Kühlmittel", "Охолоджувач"), (
        "Cold water for a hot ship", "Kaltes Wasser für ein heißes Schiff", "Холодна вода для гарячого корабля")),
    "Health1Deep": ("Health1", 1, ("Deep Coolant", "Tiefenkühler", "Глибинний холод"), (
        "Pumped up from under the ice", "Unter dem Eis hervorgepumpt", "Викачаний з-під криги")),
    "Health2Patch": ("Health2", 0, ("Patch Kit", "Flickzeug", "Латки"), (
        "Tape, glue and hope", "Klebeband, Leim und Hoffnung", "Стрічка, клей і надія")),
    "Health2Living": ("Health2", 1, ("Living Patch", "Lebender Flicken", "Жива латка"), (
        "Grows back while you fly", "Wächst nach, während du fliegst", "Росте сама, поки летиш")),
}
TIER1_STRENGTH = 1.25
PERK_BASE = 5                       # + rank: both stats of a tier-1 perk, in percent
PERKS = {"Attack": ("ItemCritical", ("WeaponDamagePercentage", "WeaponFireRatePercentage")),
         "Defence": ("ItemAdrenaline", ("ShipDamageReductionPercentage", "ShipEmergencyHealPercentage")),
         "Health": ("ItemAdrenaline", ("ShipDamageReductionPercentage", "ShipEmergencyHealPercentage"))}
PERK_TEXTS = {
    "ItemCritical": ("Critical hits drive all weapons for 2 s", "Kritische Treffer treiben 2 s lang alle Waffen an",
                     "Критичні удари на 2 с розганяють усю зброю"),
    "ItemAdrenaline": ("Protects more the hotter it gets. Heals once in great danger",
                       "Schützt mehr, je heißer es wird. Heilt einmal in großer Not",
                       "Що гарячіше, то краще захищає. Раз лікує у скруті"),
}

# group: [(stat, value at rank 0, growth a rank, first rank)], name, line
MODULES = {
    "DamageCoil": ([("ShipDamagePercentage", 5, 5, 0)], ("Damage Coil", "Schadensspule", "Котушка шкоди"), (
        "More damage", "Mehr Schaden", "Більше шкоди")),
    "HealthCoil": ([("ShipHealthPercentage", 5, 5, 0)], ("Health Coil", "Lebensspule", "Котушка життя"), (
        "More health", "Mehr Leben", "Більше здоров’я")),
    "DefenceCoil": ([("ShipDefencePercentage", 5, 5, 0)], ("Defence Coil", "Abwehrspule", "Котушка захисту"), (
        "More defence", "Mehr Abwehr", "Більше захисту")),
    "GunChip": ([("WeaponDamageBoostPercentage", 3, 2, 0)], ("Gun Chip", "Waffenchip", "Чип зброї"), (
        "Your weapons hit harder", "Deine Waffen treffen härter", "Зброя б’є сильніше")),
    "TriggerChip": ([("WeaponFireRatePercentage", 3, 2, 0)], ("Trigger Chip", "Abzugchip", "Чип гачка"), (
        "Your weapons fire faster", "Deine Waffen feuern schneller", "Зброя стріляє частіше")),
    "ChargerChip": ([("WeaponRechargeRatePercentage", 3, 2, 0)], ("Charger Chip", "Ladechip", "Чип зарядки"), (
        "Your weapons charge faster", "Deine Waffen laden schneller", "Зброя швидше заряджається")),
    "BatteryChip": ([("WeaponActivationSecondsPercentage", 3, 2, 0)], ("Battery Chip", "Akkuchip", "Чип батареї"), (
        "Your weapons fire for longer", "Deine Waffen feuern länger", "Зброя стріляє довше")),
    "ScholarChip": ([("ExperienceGainPercentage", 5, 3, 0)], ("Scholar Chip", "Lernchip", "Чип науки"), (
        "Perks come sooner", "Perks kommen früher", "Навички приходять раніше")),
    "PlannerChip": ([("BlueprintChancePercentage", 2, 1, 0), ("BlueprintDuplicationChancePercentage", 2, 1, 3)],
                    ("Planner Chip", "Planchip", "Чип планів"), (
        "Cores drop plans more often", "Kerne geben öfter Pläne her", "Ядра частіше дають плани")),
    "FeatherChip": ([("ShipOrbChancePercentage", 2, 1, 0), ("ShipOrbDuplicationChancePercentage", 2, 1, 3)],
                    ("Feather Chip", "Federchip", "Чип пір’я"), (
        "Cores drop feathers more often", "Kerne geben öfter Federn her", "Ядра частіше дають пір’я")),
    "LuckyChip": ([("ShipCriticalRate", 1, 0.5, 0)], ("Lucky Chip", "Glückschip", "Чип удачі"), (
        "More critical hits", "Mehr kritische Treffer", "Більше критичних ударів")),
    "MinerChip": ([("ResourceIncome", 5, 5, 0)], ("Miner Chip", "Grabchip", "Чип копача"), (
        "More minerals from every stone", "Mehr Mineralien aus jedem Stein", "Більше мінералів з кожного каменя")),
}
