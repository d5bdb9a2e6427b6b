#include "events/weeks/Week.h"

#include "backend/time/Timers.h"
#include "economy/wallet/Wallet.h"
#include "persistence/SaveCommands.h"
#include "power/stats/ShipStatsProxy.h"
#include "prompts/PromptService.h"
#include "store/lanes/LaneTables.h"
#include "store/sale/Sale.h"

namespace {
struct LaneRow : LaneLevelRow {
    std::string id;
    int rotation_id = 0;
    FIELDS(id, rotation_id, cost, normal_reward, premium_reward, premium_plusl_reward)
};
struct PreviewRow {
    int rotation_id = 0;
    std::vector<RewardData> preview_reward;
    FIELDS(rotation_id, preview_reward)
};
struct BonusRow {
    int rotation_id = 0;
    OrderedMap<WeekBonus, double> offerbonuses;
    FIELDS(rotation_id, offerbonuses)
};
}  // namespace

void Week::Initialize() {
    _offers = LoadRows<WeekOffer>(Kind.offers);
    SellLane(Kind.lanePremium);
    SellLane(Kind.lanePremiumPlus);
    _ground.sale.Sell(Kind.bonusOffer, {.Open =
                                            [this] {
                                                Note(Kind.bonusOffer);
                                                OnBonusOfferBought.Raise();
                                            },
                                        .CanBeGiven = [this] { return IsOpen(); }});
    for (const WeekOffer& offer : _offers)
        _ground.sale.Sell(offer.offer_id, {.Rewards = offer.content_reward,
                                           .Open = [this, &offer] { Note(offer.offer_id); },
                                           .CanBeGiven = [this] { return IsOpen(); },
                                           .Discount = offer.value_percent});
}

bool Week::IsOpen() const { return Saved().CurrentEventId != -1 && _ground.timers.IsActive(Kind.event.TimerId()); }
double Week::GetSecondsLeft() const { return double(_ground.timers.GetRemainingTimeInSeconds(Kind.event.TimerId())); }

void Week::GiveWhatWaited() {
    std::vector<std::string> products{Kind.lanePremium, Kind.lanePremiumPlus, Kind.bonusOffer};
    for (const WeekOffer& offer : _offers) products.push_back(offer.offer_id);
    for (const std::string& product : products) _ground.sale.GivePending(product);
}

// ---- the lane

bool Week::HasRotation(int rotationId) const {
    return FindRotation<LaneDiscountRow>(Table("Discount"), rotationId).has_value();
}

std::unique_ptr<RewardLane> Week::LoadLane(int rotationId) const {
    const auto discount = FindRotation<LaneDiscountRow>(Table("Discount"), rotationId);
    if (!discount) return nullptr;
    return std::make_unique<RewardLane>(
        RewardLaneConfig{Kind.tree, LanesCostType::Levels, discount->premium_value_percent,
                         discount->premium_plus_value_percent, Kind.lanePremium, Kind.lanePremiumPlus},
        LoadLaneLevels<LaneRow>(Table("RewardLanesContent"),
                                [rotationId](const LaneRow& row) { return row.rotation_id == rotationId; }));
}

RewardLane* Week::GetLane() {
    if (_laneEvent != Saved().CurrentEventId) {  // one that was kept would carry old claims into the next week
        _laneEvent = Saved().CurrentEventId;
        _changed.End();
        _lane = _laneEvent == -1 ? nullptr : LoadLane(Saved().RotationId);
        if (_lane) {
            _lane->Restore(Saved().CurrentRewardLane);
            _changed = _lane->OnStateChanged.Subscribe(
                [this] { Change([this](WeekSave& save) { save.CurrentRewardLane = _lane->ToSave(); }); });
        }
    }
    if (_lane) _lane->UpdateProgress(GetProgress());
    return _lane.get();
}

/// It opens as long as its event is not closed: what it holds then comes by letter.
void Week::SellLane(const char* product) {
    _ground.sale.Sell(product, {.Open = [this, product] { GetLane()->UnlockByProductId(product); },
                                .CanBeGiven = [this] { return GetLane() != nullptr; }});
}

std::vector<RewardData> Week::GetPreviewRewards() const {
    std::vector<RewardData> rewards;
    for (const PreviewRow& row : LoadRows<PreviewRow>(Table("PreviewRewards")))
        if (row.rotation_id == Saved().RotationId)
            rewards.insert(rewards.end(), row.preview_reward.begin(), row.preview_reward.end());
    return rewards;
}

// ---- offers

bool Week::HasBought(const std::string& offer) const {
    const auto& bought = Saved().OffersBought;
    return std::find(bought.begin(), bought.end(), offer) != bought.end();
}

void Week::Note(const std::string& offer) {
    if (!HasBought(offer)) Change([&](WeekSave& save) { save.OffersBought.push_back(offer); });
}

OrderedMap<WeekBonus, double> Week::GetBonuses() const {
    const auto row = FindRotation<BonusRow>(Table("BonusOffers"), Saved().RotationId);
    return row ? row->offerbonuses : OrderedMap<WeekBonus, double>();
}

// ---- its weeks

void WeekEvent::Begin(const ScheduleEventConfig& event) {
    _week.Change([&](WeekSave& save) {
        save.PowerLevelModifier = _ground.power.GetPartialPowerLevel();
        save.CurrentEventId = event.Id;
        save.RotationId = event.RotationId;
    });
    // the offers come anew: else they were gone after their first week
    for (const WeekOffer& offer : _week.GetOffers()) _ground.live.prompts.RemovePrompt(offer.offer_id);
}

std::vector<RewardData> WeekEvent::TakeRewardsLeft() {
    RewardLane* lane = _week.GetLane();
    return lane ? lane->ClaimAll() : std::vector<RewardData>();
}

void WeekEvent::Reset() { _ground.wallet.ResetCurrency({.Type = _week.Kind.money}); }

void InstallWeeks(Container& container) {
    container.Bind<WeekGround>();
    container.Bind<WeekEventGround>();
}

void InstallWeek(Container& container, const WeekKind& kind) {
    container.BindFactory<Week>([&kind](Container& c) { return new Week(kind, c.Get<WeekGround>()); }, kind.event.id);
}
