/*
 * Holds the shop's offers by column, one table for each kind of offer. Tables with columns of
 * their own are written out with SHEET, while those that share a shape are made by SHEET_OF from
 * the bases in Columns.h, which also brings in the cell types. Names differ between tables: an
 * offer's id is offer_id in some and offerid in others, and rewards stand under rewards,
 * content_reward or split columns, so generic code can't assume one name.
 */
#pragma once
#include "app/sheets/Columns.h"

struct OffersConfig_ArenaFightOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> limit;
    SHEET(OffersConfig_ArenaFightOffers, offer_id, rewards, limit)
};

struct OffersConfig_ChainedOffers {
    /* Two ids: offer_chain_id groups the rows of a chain, offer_id names one link. */
    std::vector<std::string> offer_chain_id, offer_id;
    /* The link's place in its chain; it is a column of its own, so the order doesn't have to come
       from the rows. */
    std::vector<int> index;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> discount;
    SHEET(OffersConfig_ChainedOffers, offer_chain_id, offer_id, index, rewards, discount)
};

struct OffersConfig_DigEventOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> limit;
    SHEET(OffersConfig_DigEventOffers, offer_id, rewards, limit)
};

struct OffersConfig_EquipmentBundleOffers {
    /* required_offer_id is one string, so a bundle can name a single offer that it depends on. */
    std::vector<std::string> offer_id, required_offer_id, rarity;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int> unique_cores_destroyed;
    /* 64 bits wide, as in the other offer tables with a duration. */
    std::vector<int64_t> duration_time;
    std::vector<int> prompt_priority, value_percent;
    SHEET(OffersConfig_EquipmentBundleOffers, offer_id, required_offer_id, rarity, content_reward,
          unique_cores_destroyed, duration_time, prompt_priority, value_percent)
};

struct OffersConfig_EquipmentCurrencyOffers {
    std::vector<std::string> offer_id;
    /* A number here, though offers of other tables are told apart by strings such as festive_type. */
    std::vector<int> offer_type;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int64_t> duration_time;
    std::vector<int> slot_count, milestone_level, prompt_priority, value_percent;
    SHEET(OffersConfig_EquipmentCurrencyOffers, offer_id, offer_type, content_reward, duration_time, slot_count,
          milestone_level, prompt_priority, value_percent)
};

struct OffersConfig_FestiveOffers {
    std::vector<int> rotation_id;
    std::vector<std::string> offerid, festive_type, layout_type;
    /* Two lists instead of one, so what an offer gives is both cells together. */
    std::vector<StringStringDoubleList> primary_rewards, secondary_rewards;
    std::vector<int> discount;
    SHEET(OffersConfig_FestiveOffers, rotation_id, offerid, festive_type, layout_type, primary_rewards,
          secondary_rewards, discount)
};

/* The columns of SlotOfferColumns with limit added, which is why the struct is written out and not
   made by SHEET_OF. */
struct OffersConfig_LimitedSetOffers {
    std::vector<int> rotation_id, offerslot;
    std::vector<std::string> offerid;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> limit, value_percent;
    SHEET(OffersConfig_LimitedSetOffers, rotation_id, offerslot, offerid, rewards, limit, value_percent)
};

struct OffersConfig_MerchantOffers {
    /* Three numbers place an offer: type, slot and variant. Filtering by slot alone can mix
       variants. */
    std::vector<int> type, offer_slot, variant_id;
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> value_percent;
    SHEET(OffersConfig_MerchantOffers, type, offer_slot, variant_id, offer_id, rewards, value_percent)
};

struct OffersConfig_NoAdsExtraOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> discount;
    SHEET(OffersConfig_NoAdsExtraOffers, offer_id, rewards, discount)
};

/* Expands to a struct that derives from SlotOfferColumns and adds only SheetName. That name is the
   spelling of the second argument, so renaming the type renames the sheet too. */
SHEET_OF(SlotOfferColumns, OffersConfig_OnePlusOneOffers)

struct OffersConfig_PiggyBankOffers {
    std::vector<int> rotation_id;
    std::vector<std::string> offerid;
    /* A range for a run next to a cap on the whole: with 10 to 20 a run and a cap of 100, it would
       take five to ten runs to fill. */
    std::vector<double> max_quantity, reward_per_run_min, reward_per_run_max;
    std::vector<int> discount;
    SHEET(OffersConfig_PiggyBankOffers, rotation_id, offerid, max_quantity, reward_per_run_min, reward_per_run_max,
          discount)
};

/* Two types over one base, so both have the columns of PlanetOfferColumns but a SheetName of their
   own, which keeps the hard table apart. */
SHEET_OF(PlanetOfferColumns, OffersConfig_PlanetOffers)
SHEET_OF(PlanetOfferColumns, OffersConfig_PlanetOffersHard)
SHEET_OF(SlotOfferColumns, OffersConfig_PopcornOffers)

struct OffersConfig_RecommendedOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    SHEET(OffersConfig_RecommendedOffers, offer_id, content_reward)
};

/* Shares its base with OnePlusOneOffers and PopcornOffers, so a column added to SlotOfferColumns
   appears in all three. */
SHEET_OF(SlotOfferColumns, OffersConfig_RollingOffers)

struct OffersConfig_ShipMilestoneUpgradesOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int64_t> duration_time;
    std::vector<std::string> ship_id;
    /* Together with ship_id, milestone_level ties the offer to one point in a ship's progress;
       ShipResourcesOffers has the ship but no milestone. */
    std::vector<int> milestone_level, prompt_priority, value_percent;
    SHEET(OffersConfig_ShipMilestoneUpgradesOffers, offer_id, content_reward, duration_time, ship_id, milestone_level,
          prompt_priority, value_percent)
};

struct OffersConfig_ShipResourcesOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int64_t> duration_time;
    std::vector<std::string> ship_id;
    std::vector<int> prompt_priority, value_percent;
    SHEET(OffersConfig_ShipResourcesOffers, offer_id, content_reward, duration_time, ship_id, prompt_priority,
          value_percent)
};

/* Same columns as VoidBreakerOffers, written out in both, so a new column has to be added twice. */
struct OffersConfig_SurvivalOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int> value_percent;
    SHEET(OffersConfig_SurvivalOffers, offer_id, content_reward, value_percent)
};

struct OffersConfig_VoidBreakerOffers {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int> value_percent;
    SHEET(OffersConfig_VoidBreakerOffers, offer_id, content_reward, value_percent)
};
