#pragma once
#include "events/live/LiveEvent.h"
#include "persistence/records/Shop.h"
#include "shop/offers/LiveOffers.h"

class IapPendingRewardService;
class StoreIapService;

/// How the packs of an offer are taken: one opens the next; one ends it; each as often as its limit says.
ENUM(PackOrder, InTurn, OneOf, Each)

/// What one place of an offer sells, or gives.
struct ScheduledPack {
    int rotation_id = 0, offerslot = 0;
    std::string offerid;  // the product; "EMPTY" for a gift, "AD" for what a film pays
    std::vector<RewardData> rewards;
    int value_percent = 0, limit = 1;
    FIELDS(rotation_id, offerslot, offerid, rewards, value_percent, limit)
    std::string look;         // of the window, and of the offer's name; empty: the rotation
    size_t large = SIZE_MAX;  // so many of the rewards are shown larger than the others
    bool IsSold() const { return offerid != "EMPTY" && offerid != "AD"; }
};

/// What was taken in an event, where the save keeps it.
struct PackRecord {
    /// For those that keep only the present event; -1: none.
    std::function<void(ICommandApplier& save, int event)> begin;
    std::function<int(const ICommandApplier& save, int event, int slot)> count;
    std::function<void(ICommandApplier& save, int event, int slot)> add;
    /// When its window was last open, in Unix milliseconds, for a dot each day; without them only gifts light one.
    std::function<int64_t(const ICommandApplier& save)> seen;
    std::function<void(ICommandApplier& save, int64_t now)> see;
};

/// Everything that tells one scheduled offer from another.
struct ScheduledOfferKind {
    LiveEventKind event;  // with a letter: a gift that is paid for comes in any case
    PopupName popup;
    std::vector<ScheduledPack> (*load)();
    PackOrder order;
    PackRecord record;
    const char* icon;  // {0} is the look
    uint32_t light;
    const char* titleKey = "";   // {0} is the look; empty: as the window has it
    const char* lockedKey = "";  // why a pack cannot be taken yet
    const char* film = "";       // the placement of a pack's film, by its slot
    int priority = 1;            // of its bubble
};
const std::vector<ScheduledOfferKind>& ScheduledOfferKinds();

/// The packs of one kind, and what of them is the player's in the present event. It lives with the game, so that a
/// payment counts whenever it comes: in the event that it belongs to, and in no other.
class PackStock {
public:
    static constexpr int Order = 41;  // once the sale is open
    PackStock(const ScheduledOfferKind& kind, ICommandApplier& save, IapPendingRewardService& sale, ITimeProvider& time,
              StoreIapService& store, RewardGiverService& rewards, PopupService& popups)
        : Kind(kind), _save(save), _sale(sale), _time(time), _store(store), _rewards(rewards), _popups(popups) {}
    void Initialize();
    const ScheduledOfferKind& Kind;

    bool HasRotation(int rotationId) const;
    /// The one that runs, or ran last.
    OfferEventSave GetEvent() const;
    void SetEvent(const OfferEventSave& event);
    double GetSecondsLeft() const;
    /// Of that event, by their slots.
    std::vector<const ScheduledPack*> GetPacks() const;
    int GetCount(const ScheduledPack& pack) const;
    bool IsTaken(const ScheduledPack& pack) const { return GetCount(pack) >= pack.limit; }
    /// Its turn has come.
    bool CanTake(const ScheduledPack& pack) const;
    bool IsDone() const;
    Subject<> OnTaken;

    /// What the player sees of it.
    std::shared_ptr<LiveOffer> MakeOffer();

    /// Gifts that were paid for count as taken from now on.
    std::vector<RewardData> TakeGiftsLeft();

private:
    bool HasNews() const;
    bool IsOfThisEvent(const ScheduledPack& bought) const;
    void NotePurchase(const ScheduledPack& pack);
    void Note(const ScheduledPack& pack);
    void TakeGift(const ScheduledPack& pack);
    std::vector<RewardData> GetGiftsWith(const ScheduledPack& pack) const;
    OfferPack Show(const ScheduledPack& pack);
    ICommandApplier& _save;
    IapPendingRewardService& _sale;
    ITimeProvider& _time;
    StoreIapService& _store;
    RewardGiverService& _rewards;
    PopupService& _popups;
    std::vector<ScheduledPack> _packs;
};

/// A scheduled offer in the menu: it comes and goes by the calendar, and with its last pack.
class ScheduledOffer : public LiveEvent {
public:
    ScheduledOffer(PackStock& stock, LiveEventGround& ground, LiveOffers& offers);

protected:
    bool HasRotation(int rotationId) const override { return _stock.HasRotation(rotationId); }
    LiveEventRecord GetRecord() const override { return {_stock.GetEvent().EventId, _stock.GetEvent().RotationId}; }
    void Begin(const ScheduleEventConfig& event) override;
    void GoOn(const ScheduleEventConfig& event) override;
    void Reset() override;
    bool IsDone() const override { return _stock.IsDone(); }
    std::vector<RewardData> TakeRewardsLeft() override { return _stock.TakeGiftsLeft(); }
    std::shared_ptr<PromptPopupParameters> GetPromptParameters() const override { return _offer; }

private:
    PackStock& _stock;
    LiveOffers& _offers;
    std::shared_ptr<LiveOffer> _offer;
    Subscription _taken;
};
