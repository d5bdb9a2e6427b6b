#include "shop/Merchant.h"

#include "app/shell/Scenes.h"
#include "backend/time/Timers.h"
#include "economy/rewards/ClaimPopup.h"
#include "engine/core/Random.h"
#include "engine/core/Sheet.h"
#include "persistence/records/Shop.h"
#include "persistence/SaveCommands.h"
#include "store/films/Films.h"
#include "store/sale/Sale.h"
#include "ui/popups/PopupService.h"

namespace {
constexpr int64_t Day = 86'400'000, Durations[]{Day, 7 * Day, 30 * Day};  // in milliseconds
constexpr const char* Placements[]{"ad_merchant_daily_{0}_android", "ad_merchant_weekly_{0}_android",
                                   "ad_merchant_monthly_{0}_android"};
constexpr int Unclaimed = 0, Claimed = 1;
std::string TimerOf(int block) { return "MerchantBlock" + std::to_string(block); }
}  // namespace

std::string MerchantOffer::IapAdId() const {
    return IsFree() ? Format(Placements[size_t(type)], {variant_id}) : offer_id;
}

MerchantOffersService::MerchantOffersService(ICommandApplier& save, ITimerService& timers,
                                             IapPendingRewardService& sale, AdsEvents& films,
                                             RewardGiverService& rewards, PopupService& popups, GameSceneHelper& scenes,
                                             FeatureUnlockService& unlocks, ConfigReference<MerchantUnlockConfig>& gate,
                                             Random& random, ITimeProvider& time)
    : _save(save),
      _timers(timers),
      _sale(sale),
      _films(films),
      _rewards(rewards),
      _popups(popups),
      _scenes(scenes),
      _unlocks(unlocks),
      _gate(gate),
      _random(random),
      _time(time),
      _offers(LoadRows<MerchantOffer>("OffersConfig_MerchantOffers")) {}

void MerchantOffersService::Initialize() {
    for (const MerchantOffer& offer : _offers)
        if (!offer.IsFree())
            _sale.Sell(
                offer.offer_id,
                {.Rewards = offer.rewards, .Open = [this, &offer] { Claim(offer); }, .Discount = offer.value_percent});
    _subscriptions +=
        _films.OnRewardedAdReceiveRewardEvent.Subscribe([this](const AdEvent& film) { OnFilmWatched(film.Placement); });
    _subscriptions += _scenes.OnSceneChangeFinish.Signal().Subscribe([this] { Open(); });
    Open();
}

bool MerchantOffersService::IsFeatureUnlocked() const {
    return _unlocks.IsUnlocked(_gate->Conditions, AnonymousEntry("MerchantOffersService"));
}

// ---- what lies on the stall

void MerchantOffersService::Open() {
    if (_isOpen || !IsFeatureUnlocked()) return;
    _isOpen = true;
    for (int block = 0; block < Blocks; block++) Restore(block);
    OnChanged.Raise();
}

void MerchantOffersService::Restore(int block) {
    const auto& saved = _save.Get<MerchantOfferCollectionSaveData>().Offers;
    if (int(saved.size()) <= block || saved[size_t(block)].size() < OffersPerBlock ||
        !_timers.TryLoadFromPersistence(TimerOf(block)))
        return Draw(block, 0);
    for (int place = 0; place < OffersPerBlock; place++)
        if (!Find(block, place, saved[size_t(block)][size_t(place)].Rotation))  // the table had such goods once
            _save.Change<MerchantOfferCollectionSaveData>([&](auto& save) {
                save.Offers[size_t(block)][size_t(place)] = {DrawOffer(block, place).variant_id, Unclaimed};
            });
    WaitForNewGoods(block);
}

/// Late as it may be, the next ones come when they would have come anyway.
void MerchantOffersService::Draw(int block, int64_t lateByMs) {
    std::vector<MerchantOfferSaveData> goods;
    for (int place = 0; place < OffersPerBlock; place++)
        goods.push_back({DrawOffer(block, place).variant_id, Unclaimed});
    _save.Change<MerchantOfferCollectionSaveData>([&](auto& save) {
        save.Offers.resize(std::max(save.Offers.size(), size_t(block) + 1));
        save.Offers[size_t(block)] = std::move(goods);
    });
    const int64_t duration = Durations[block];
    _timers.CancelTimer(TimerOf(block), false);
    _timers.CreateTimer(TimerOf(block)).Wait(duration - lateByMs % duration).AsPersistent();
    WaitForNewGoods(block);
}

void MerchantOffersService::WaitForNewGoods(int block) {
    _timers.GetTimer(TimerOf(block))
        ->OnFinish([this, block](const TimerEventData& timer) {
            Draw(block, -timer.RemainingMs);
            OnChanged.Raise();
        })
        .AddTo(_subscriptions);
}

/// Each as likely as the others, but none that lies there now.
const MerchantOffer& MerchantOffersService::DrawOffer(int block, int place) const {
    std::vector<const MerchantOffer*> all, fresh;
    for (const MerchantOffer& offer : _offers) {
        if (offer.type != block || offer.offer_slot != place) continue;
        all.push_back(&offer);
        if (!IsOnStall(offer)) fresh.push_back(&offer);
    }
    const auto& from = fresh.empty() ? all : fresh;
    return *from.at(size_t(_random.Range(0, int(from.size()))));
}

const MerchantOffer* MerchantOffersService::Find(int block, int place, int variant) const {
    for (const MerchantOffer& offer : _offers)
        if (offer.type == block && offer.offer_slot == place && offer.variant_id == variant) return &offer;
    return nullptr;
}

bool MerchantOffersService::IsOnStall(const MerchantOffer& offer) const {
    const auto& saved = _save.Get<MerchantOfferCollectionSaveData>().Offers;
    const auto block = size_t(offer.type), place = size_t(offer.offer_slot);
    return block < saved.size() && place < saved[block].size() && saved[block][place].Rotation == offer.variant_id;
}

std::vector<MerchantGoods> MerchantOffersService::GetGoods(int block) const {
    std::vector<MerchantGoods> goods;
    if (!_isOpen) return goods;
    const auto& saved = _save.Get<MerchantOfferCollectionSaveData>().Offers[size_t(block)];
    for (int place = 0; place < OffersPerBlock; place++) {
        const MerchantOfferSaveData& one = saved[size_t(place)];
        goods.push_back({Find(block, place, one.Rotation), one.State == Claimed});
    }
    return goods;
}

int64_t MerchantOffersService::GetSecondsToNewGoods(int block) const {
    return _timers.GetRemainingTimeInSeconds(TimerOf(block));
}

bool MerchantOffersService::HasFreeOffer() const {
    for (int block = 0; block < Blocks; block++)
        for (const MerchantGoods& goods : GetGoods(block))
            if (goods.Offer->IsFree() && !goods.IsClaimed) return true;
    return false;
}

// ---- what was paid for

void MerchantOffersService::Claim(const MerchantOffer& offer) {
    const int64_t seconds =
        Durations[offer.type] / 1000 - GetSecondsToNewGoods(offer.type);  // that these goods lie there
    if (!IsOnStall(offer) || _sale.WasPaidBefore(offer.offer_id, _time.CurrentTimeSeconds() - seconds)) return;
    _save.ChangeAndSave<MerchantOfferCollectionSaveData>(
        [&](auto& save) { save.Offers[size_t(offer.type)][size_t(offer.offer_slot)].State = Claimed; });
    OnChanged.Raise();
}

void MerchantOffersService::OnFilmWatched(std::string_view placement) {
    const auto offer = std::ranges::find(_offers, placement, &MerchantOffer::IapAdId);
    if (offer == _offers.end()) return;
    Claim(*offer);
    _popups.Show(PopupName::RewardClaim, RewardClaimPopupParameters(_rewards.GiveAll(offer->rewards)));
}

void InstallMerchant(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<MerchantUnlockConfig>(container);
    container.Bind<MerchantOffersService>();
}
