#pragma once
#include "persistence/SaveCommands.h"
#include "shop/offers/LiveOffers.h"

class IapPendingRewardService;
class ITimeProvider;
class PromptService;

/// What the save remembers of the offers of one kind, by their keys.
class OfferMemory {
public:
    explicit OfferMemory(ICommandApplier& save) : _save(save) {}
    virtual ~OfferMemory() = default;
    virtual std::vector<std::string> GetCurrentOffers() const = 0;
    /// It was bought, or its time is over.
    virtual bool IsHistoryOffer(const std::string& key) const = 0;
    virtual void AddCurrentOffer(const std::string& key) = 0;
    virtual void AddHistoryOffer(const std::string& key) = 0;
    /// Nobody has looked at it, or not since yesterday.
    virtual bool IsNew(const std::string& key, int64_t now) const = 0;
    virtual void SetSeen(const std::string& key, int64_t now) = 0;

protected:
    ICommandApplier& _save;
};
template <class Save>
class OfferMemoryOf : public OfferMemory {
public:
    using OfferMemory::OfferMemory;
    std::vector<std::string> GetCurrentOffers() const override { return _save.Get<Save>().CurrentOffers; }
    bool IsHistoryOffer(const std::string& key) const override {
        return std::ranges::count(_save.Get<Save>().HistoryOffers, key) > 0;
    }
    void AddCurrentOffer(const std::string& key) override {
        _save.Change<Save>([&](Save& save) { Add(save.CurrentOffers, key); });
    }
    void AddHistoryOffer(const std::string& key) override {
        _save.Change<Save>([&](Save& save) {
            std::erase(save.CurrentOffers, key);
            Add(save.HistoryOffers, key);
        });
    }
    bool IsNew(const std::string& key, int64_t now) const override {
        constexpr int64_t Day = 86400;
        const Save& save = _save.Get<Save>();
        if constexpr (requires { save.ViewedOffers; })
            return std::ranges::count(save.ViewedOffers, key) == 0;
        else
            return save.NotificationOwnerId != key || std::abs(now - save.NotificationTime) >= Day;
    }
    void SetSeen(const std::string& key, int64_t now) override {
        _save.Change<Save>([&](Save& save) {
            if constexpr (requires { save.ViewedOffers; })
                Add(save.ViewedOffers, key);
            else
                save.NotificationOwnerId = key, save.NotificationTime = now;
        });
    }

private:
    static void Add(std::vector<std::string>& list, const std::string& key) {
        if (!std::ranges::count(list, key)) list.push_back(key);
    }
};

/// What the tables of all kinds tell.
struct TriggeredPack {
    std::string offer_id;
    int duration_time = 0;  // seconds
    int prompt_priority = 0, value_percent = 0;
    std::vector<RewardData> content_reward;
    FIELDS(offer_id, duration_time, prompt_priority, value_percent, content_reward)
};

/// What tells one kind from another.
struct TriggeredOfferKind {
    const char *promptPrefix, *promptGroup;
    PopupName popup;
    const char* page;  // the template of its page in the shop
};

struct TriggeredOfferGround {
    LiveOffers& offers;
    PromptService& prompts;
    IapPendingRewardService& sale;
    ITimeProvider& time;
    ICommandApplier& save;
};

/// Offers that a player's progress opens, each of them once and for some days. A kind adds all that it may sell, and then
/// opens what is due:
///
///     void ShipCurrencyOfferService::Initialize() {
///         for (const ShipPack& pack : LoadRows<ShipPack>("OffersConfig_ShipResourcesOffers"))
///             Add(pack.ship_id, pack, Draw(pack));
///         OpenCurrent();
///         _heard += _ships.OnShipUnlocked.Subscribe([this](const std::string& ship) { Open(ship); });
///         …
class TriggeredOfferService {
public:
    static constexpr int Order = 41;  // once the sale is open
    virtual ~TriggeredOfferService() = default;

protected:
    TriggeredOfferService(const TriggeredOfferKind& kind, TriggeredOfferGround& ground,
                          std::unique_ptr<OfferMemory> memory)
        : _memory(std::move(memory)), _kind(kind), _ground(ground) {}
    /// Sells it from now on: a payment may come late. `look` has its title, text and pictures.
    void Add(const std::string& key, const TriggeredPack& pack, LiveOffer look, Rarity rarity);
    /// Those that still last. What no table knows any more is over.
    void OpenCurrent();
    /// Nothing happens to one that was open before, or that there is not.
    void Open(const std::string& key);
    /// It was bought, is over, or comes too late: never again.
    void Retire(const std::string& key);
    std::unique_ptr<OfferMemory> _memory;
    Subscriptions _heard;

private:
    struct Entry {
        std::shared_ptr<LiveOffer> offer;
        std::string product;
        int seconds = 0;
    };
    void AddPrompt(const Entry& entry);
    const TriggeredOfferKind& _kind;
    TriggeredOfferGround& _ground;
    OrderedMap<std::string, Entry> _entries;
};
