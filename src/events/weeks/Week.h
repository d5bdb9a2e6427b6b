#pragma once
#include "economy/conditions/ConditionReads.h"
#include "events/live/LiveEvent.h"
#include "persistence/records/Events.h"
#include "store/lanes/RewardLane.h"
#include "ui/popups/PopupName.h"

class IapPendingRewardService;
class StatsProxyRepository;
class PlayerWalletService;
struct GameMode;

// The weekly events: on Monday everybody begins with an empty tree, and for a week each run makes him stronger.

/// What the bonus offer of an event changes for the rest of it. 1 is gone.
ENUM(WeekBonus, ResourceIncome = 0, LevelSkip = 2, SkillUpgrade = 3, PerkSelection = 4, PerkReroll = 5)

/// The names of its windows.
struct WeekPopups {
    PopupName menu, prompt, lanes, lanePurchase, lanesInfo, bonusOffer, offers, board, boardPrizes;
};

/// Everything that tells one of them from the other.
struct WeekKind {
    const LiveEventKind& event;
    const GameMode& mode;
    WeekPopups popups;
    const char* offerTitles;      // text keys, by size: {0}
    const char* tree;             // the group of its upgrades, and the first word of their tables
    const char* upgrades;         // the first word of their ids
    const char* dates;            // the first words of the tables by rotation
    const char* offers;           // the table of what it sells for a while
    const char* money;            // earned in its runs, spent on its tree, and gone with the week
    bool countsAntiBounceLevels;  // else what they are worth
    const char *lanePremium, *lanePremiumPlus, *bonusOffer;  // products
    std::vector<std::pair<const char*, int>> firstUpgrades;  // that come with the bonus offer: without the tree's name
    const WeekSave& (*read)(const ICommandApplier& save);
    void (*change)(ICommandApplier& save, const std::function<void(WeekSave&)>& change);
    int (*progress)(const ICommandApplier& save);  // levels or waves done: they open the lane
    /// Where its runs read how far below the best they begin, if not in the run's own state.
    void (*setHeadStart)(ICommandApplier& save, int offset) = nullptr;
};

/// A pack of the event's money and more.
struct WeekOffer {
    std::string offer_id;
    std::vector<RewardData> content_reward;
    int value_percent = 0;
    FIELDS(offer_id, content_reward, value_percent)
};

struct WeekGround {
    ICommandApplier& save;
    ITimerService& timers;
    IapPendingRewardService& sale;
};

/// A weekly event between its runs: its lane, and what was bought for it. It lives with the game; the event's own scenes
/// bind it by its type alone.
class Week {
public:
    static constexpr int Order = 41;  // once the sale is open
    Week(const WeekKind& kind, WeekGround& ground) : Kind(kind), _ground(ground) {}
    void Initialize();
    const WeekKind& Kind;

    const WeekSave& Saved() const { return Kind.read(_ground.save); }
    void Change(const std::function<void(WeekSave&)>& change) { Kind.change(_ground.save, change); }
    /// After its end a run may still finish, but nothing is sold any more.
    bool IsOpen() const;
    double GetSecondsLeft() const;
    void SetHeadStart(int offset) {
        if (Kind.setHeadStart) Kind.setHeadStart(_ground.save, offset);
    }
    int GetProgress() const { return Kind.progress(_ground.save); }
    /// What was paid when no event ran belongs to this one.
    void GiveWhatWaited();

    // ---- the lane
    bool HasRotation(int rotationId) const;
    /// Caught up with the player's best. Null while the save names no event, or one that the tables have lost.
    RewardLane* GetLane();
    std::vector<RewardData> GetPreviewRewards() const;

    // ---- offers
    bool HasBought(const std::string& offer) const;
    bool HasBonusOffer() const { return HasBought(Kind.bonusOffer); }
    /// Of the present rotation, in the order of the table; bought or not.
    OrderedMap<WeekBonus, double> GetBonuses() const;
    const std::vector<WeekOffer>& GetOffers() const { return _offers; }
    Subject<> OnBonusOfferBought;

private:
    std::string Table(const char* name) const { return Format("{0}_{1}", {Kind.dates, name}); }
    std::unique_ptr<RewardLane> LoadLane(int rotationId) const;
    void SellLane(const char* product);
    void Note(const std::string& offer);
    WeekGround& _ground;
    std::vector<WeekOffer> _offers;
    std::unique_ptr<RewardLane> _lane;
    int _laneEvent = -1;
    Subscription _changed;
};

/// For conditions that ask what was bought.
template <class Question>
class WeekOffersBought : public Question {
public:
    explicit WeekOffersBought(const Week& week) : _week(week) {}
    std::vector<std::string> GetOffersBoughtForCurrentEvent() const override { return _week.Saved().OffersBought; }

private:
    const Week& _week;
};

struct WeekEventGround {
    LiveEventGround& live;
    StatsProxyRepository& power;
    PlayerWalletService& wallet;
};

/// The weeks of such an event, as the main menu sees them.
class WeekEvent : public LiveEvent {
public:
    WeekEvent(Week& week, WeekEventGround& ground)
        : LiveEvent(week.Kind.event, ground.live), _week(week), _ground(ground) {}
    Week& GetWeek() const { return _week; }

protected:
    bool HasRotation(int rotationId) const override { return _week.HasRotation(rotationId); }
    LiveEventRecord GetRecord() const override { return {_week.Saved().CurrentEventId, _week.Saved().RotationId}; }
    /// Whatever it changes in the save besides comes first.
    void Begin(const ScheduleEventConfig& event) override;
    void GoOn(const ScheduleEventConfig&) override { _week.GiveWhatWaited(); }
    std::vector<RewardData> TakeRewardsLeft() override;
    void Reset() override;

private:
    Week& _week;
    WeekEventGround& _ground;
};

/// With the game.
void InstallWeek(Container& container, const WeekKind& kind);
/// For each scene of an event, instead of the campaign's: its upgrades, and the ship that they make.
void InstallWeekScene(Container& container, const WeekKind& kind);
