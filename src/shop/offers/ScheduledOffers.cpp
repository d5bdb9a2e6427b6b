#include "shop/offers/ScheduledOffers.h"

#include "backend/time/Timers.h"
#include "economy/rewards/ClaimPopup.h"
#include "engine/core/Sheet.h"
#include "engine/ui/Texts.h"
#include "persistence/SaveCommands.h"
#include "store/sale/Sale.h"
#include "store/sale/StoreIapService.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/PopupService.h"

// ---- the kinds

namespace {
constexpr const char* Trail = "CosmicDeal";
const PackRecord TrailRecord{
    .begin =
        [](ICommandApplier& save, int event) {
            save.Change<RollingOfferSave>([&](auto& all) { all.RollingOfferItems[Trail] = {event, -1}; });
        },
    .count = [](const ICommandApplier& save, int event, int slot) -> int {
        const auto trail = save.Get<RollingOfferSave>().RollingOfferItems.GetValueOrDefault(Trail);
        return trail.CurrentEventId == event && trail.LastObtainedSlot >= slot;
    },
    .add =
        [](ICommandApplier& save, int event, int slot) {
            save.Change<RollingOfferSave>([&](auto& all) { all.RollingOfferItems[Trail] = {event, slot}; });
        }};
}  // namespace

const std::vector<ScheduledOfferKind>& ScheduledOfferKinds() {
    static const std::vector<ScheduledOfferKind> kinds{
        {.event = {.id = "RollingOfferCosmicDeal",
                   .name = "RollingOffer",
                   .toggle = &FeatureToggleConfig::RollingOfferCosmicDeal,
                   .remindsADayAhead = true},
         .popup = PopupName::RollingOffer,
         .table = "OffersConfig_RollingOffers",
         .order = PackOrder::InTurn,
         .record = TrailRecord,
         .icon = "offer_chain",
         .light = 0xFF9A2E,
         .titleKey = "OFFER_ROLLING_{0}_TITLE",
         .lockedKey = "OFFER_ROLLING_OFFER",
         .film = "ad_rolling_{0}_android"},
    };
    return kinds;
}

// ---- packs

void PackStock::Initialize() {
    _packs = LoadRows<ScheduledPack>(Kind.table);
    std::ranges::stable_sort(_packs, {}, &ScheduledPack::offerslot);
    for (const ScheduledPack& pack : _packs)
        if (pack.IsSold())
            _sale.Sell(
                pack.offerid,
                {.Rewards = pack.rewards, .Open = [this, &pack] { Note(pack); }, .Discount = pack.value_percent});
}

bool PackStock::HasRotation(int rotationId) const {
    return std::ranges::find(_packs, rotationId, &ScheduledPack::rotation_id) != _packs.end();
}

OfferEventSave PackStock::GetEvent() const {
    return _save.Get<OfferEventsSave>().Events.GetValueOrDefault(Kind.event.id);
}
void PackStock::SetEvent(const OfferEventSave& event) {
    if (Kind.record.begin && event.EventId != GetEvent().EventId) Kind.record.begin(_save, event.EventId);
    _save.Change<OfferEventsSave>([&](auto& save) { save.Events[Kind.event.id] = event; });
}
double PackStock::GetSecondsLeft() const {
    return double(std::max<int64_t>(0, GetEvent().EndDate - _time.CurrentTimeSeconds()));
}

std::vector<const ScheduledPack*> PackStock::GetPacks() const {
    std::vector<const ScheduledPack*> packs;
    for (const ScheduledPack& pack : _packs)
        if (pack.rotation_id == GetEvent().RotationId) packs.push_back(&pack);
    return packs;
}

int PackStock::GetCount(const ScheduledPack& pack) const {
    return Kind.record.count(_save, GetEvent().EventId, pack.offerslot);
}

bool PackStock::CanTake(const ScheduledPack& pack) const {
    const auto packs = GetPacks();
    const auto isOpen = [this](const ScheduledPack* other) { return !IsTaken(*other); };
    if (Kind.order == PackOrder::InTurn) {
        const auto next = std::ranges::find_if(packs, isOpen);
        return next != packs.end() && *next == &pack;
    }
    return std::ranges::count(packs, &pack) && !IsTaken(pack) &&
           (Kind.order == PackOrder::Each || std::ranges::all_of(packs, isOpen));
}

bool PackStock::IsDone() const {
    return std::ranges::none_of(GetPacks(), [this](const ScheduledPack* pack) { return CanTake(*pack); });
}

void PackStock::Note(const ScheduledPack& pack) {
    if (!CanTake(pack)) return;
    Kind.record.add(_save, GetEvent().EventId, pack.offerslot);
    OnTaken.Raise();
}

void PackStock::TakeGift(const ScheduledPack& pack) {
    if (!CanTake(pack)) return;
    const std::vector<RewardHandler> given = _rewards.GiveAll(pack.rewards);
    Note(pack);
    _popups.Show(PopupName::RewardClaim, RewardClaimPopupParameters(given));
}

// ---- what the player sees

std::shared_ptr<LiveOffer> PackStock::MakeOffer() {
    auto offer = std::make_shared<LiveOffer>();
    offer->Id = Kind.event.id;
    offer->Popup = Kind.popup;
    offer->Icon = Kind.icon;
    offer->Light = Colour::Hex(Kind.light);
    for (const ScheduledPack* pack : GetPacks())
        if (Kind.order == PackOrder::InTurn && pack->value_percent > 0) offer->Discount = pack->value_percent;
    offer->TimeLeft = [this] { return GetSecondsLeft(); };
    offer->Look = std::to_string(GetEvent().RotationId);
    if (*Kind.titleKey) offer->Title = Texts::Get(Format(Kind.titleKey, {offer->Look}));
    offer->HasNews = [this] {
        return std::ranges::any_of(GetPacks(), [this](auto* pack) { return !pack->IsSold() && CanTake(*pack); });
    };
    offer->Packs = [this] {
        std::vector<OfferPack> packs;
        for (const ScheduledPack* pack : GetPacks()) packs.push_back(Show(*pack));
        return packs;
    };
    return offer;
}

OfferPack PackStock::Show(const ScheduledPack& pack) {
    OfferPack shown{.Rewards = pack.rewards, .Discount = pack.value_percent};
    if (IsTaken(pack)) {
        shown.Face = BuyFace::Taken;
    } else if (!CanTake(pack)) {
        shown.Face = BuyFace::Locked;
        shown.Price = pack.IsSold() ? _store.GetPrice(pack.offerid) : Texts::Get("GENERIC_FREE");
        shown.Take = [this] { ToastHelper::Refuse(Texts::Get(Kind.lockedKey)); };
    } else if (pack.IsSold()) {
        shown.Product = pack.offerid;
    } else {
        const bool isFilm = pack.offerid == "AD";
        shown.Face = isFilm ? BuyFace::Film : BuyFace::Free;
        shown.Price = Texts::Get(isFilm ? "GENERIC_FREE" : "GENERIC_CLAIM");
        if (isFilm) shown.Film = Format(Kind.film, {pack.offerslot});
        shown.Take = [this, &pack] { TakeGift(pack); };
    }
    return shown;
}

// ---- in the menu

ScheduledOffer::ScheduledOffer(PackStock& stock, LiveEventGround& ground, LiveOffers& offers)
    : LiveEvent(stock.Kind.event, ground), _stock(stock), _offers(offers) {
    _taken = _stock.OnTaken.Subscribe([this] {
        Refresh();
        if (IsDone()) _offers.Close(_stock.Kind.event.id);
    });
}

void ScheduledOffer::Begin(const ScheduleEventConfig& event) { GoOn(event); }

void ScheduledOffer::GoOn(const ScheduleEventConfig& event) {
    _stock.SetEvent({event.Id, event.RotationId, event.EndDate});
    _offer = _stock.MakeOffer();
    if (!IsDone()) _offers.Open(_offer);
}

void ScheduledOffer::Reset() {
    _offers.Close(_stock.Kind.event.id);
    if (_stock.Kind.record.begin) _stock.SetEvent({});
}

void InstallScheduledSales(Container& container) {
    for (const ScheduledOfferKind& kind : ScheduledOfferKinds())
        container.BindFactory<PackStock>(
            [&kind](Container& c) {
                return new PackStock(kind, c.Get<ICommandApplier>(), c.Get<IapPendingRewardService>(),
                                     c.Get<ITimeProvider>(), c.Get<StoreIapService>(), c.Get<RewardGiverService>(),
                                     c.Get<PopupService>());
            },
            kind.event.id);
}

void InstallScheduledOffers(Container& container) {
    for (const ScheduledOfferKind& kind : ScheduledOfferKinds())
        container.BindFactory<ScheduledOffer>(
            [&kind](Container& c) {
                return new ScheduledOffer(c.Get<PackStock>(kind.event.id), c.Get<LiveEventGround>(),
                                          c.Get<LiveOffers>());
            },
            kind.event.id);
}
