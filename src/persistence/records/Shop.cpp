#include "persistence/records/Shop.h"

#include "persistence/records/Kept.h"

KEPT(GrowthFundsSave)
KEPT(ShopSave)
KEPT(PlanetOfferSave)
KEPT(HardPlanetOfferSave)
KEPT(QuestMilestonesSave)
KEPT(BattlePassSave)
KEPT(MonthlyPassSave)
KEPT(OfferEventsSave)
KEPT(RollingOfferSave)
KEPT(LimitedSetOfferSave)
KEPT(PopcornOfferSave)
KEPT(OnePlusOneOfferSave)
KEPT(MerchantOfferCollectionSaveData)
KEPT(ShipCurrencyOfferSave)
KEPT(ShipUpgradeMilestoneOfferSave)
KEPT(EquipmentBundleOfferSave)
KEPT(EquipmentCurrencyOfferSave)
KEPT(PiggyBankOfferSave)
KEPT(FestiveOfferSave)
