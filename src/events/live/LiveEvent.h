#pragma once
#include "backend/live/ScheduleEvents.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/rewards/Rewards.h"
#include "power/ships/ShipOrigin.h"
#include "ui/popups/PopupName.h"

class ITimerService;
class LocalMailboxService;
class LocalNotificationsController;
class PopupService;
class PromptService;
struct PromptPopupParameters;

/// What tells one live event from another.
struct LiveEventKind {
    const char* id;    // of its schedule, its timer and its prompt
    const char* name;  // of assets/config/NAMEUnlockConfig and NAMEPromptConfig, and of its reminders NOTICE_NAME_…
    bool FeatureToggleConfig::*toggle;
    const char* letter = "";          // the closing letter's id begins so
    const char* titleKey = "";        // what the player calls it, in that letter
    bool closesWhatever = false;      // is reported as over; else only the event that its save belongs to
    bool remindsADayAhead = false;    // of its end; else only whoever plays on the last day, two hours later
    bool isSilent = false;            // reminds of neither
    PopupName popup{};                // its window
    const char* closedKey = "";       // what the player reads who looks for its ships while none runs
    ShipUnlockConditionType ships{};  // that are won there
    bool hasPrompt = true;
    std::string TimerId() const { return std::string("ScheduleEvent.") + id; }  // runs until the event's end
};
/// The event that the save of a feature belongs to.
struct LiveEventRecord {
    int EventId = -1, RotationId = -1;
};

/// What all of them need.
struct LiveEventGround {
    FeatureUnlockService& unlocks;
    RemoteConfigRepository& configs;
    RemoteConfigEvents& fetched;
    ICommandApplier& save;
    ITimeProvider& time;
    ITimerService& timers;
    PromptService& prompts;
    LocalMailboxService& letters;
    LocalNotificationsController& reminders;
    CrashReportHelper& crashes;
    PopupService& popups;
};

/// One feature that comes and goes by the calendar. It opens with its conditions and the server's switch, has its prompt
/// while it runs, sends by letter what the player did not claim in time, and reminds him of its begin and its end. It is
/// bound in menus: each of them picks the event up where it stands. A feature adds only what that means for it:
///
///     class DigEventService : public LiveEvent {
///     public:
///         DigEventService(LiveEventGround& ground, …) : LiveEvent(DigEventKind, ground), … {}
///     protected:
///         LiveEventRecord GetRecord() const override { return {Saved().CurrentEventId, Saved().Rotation}; }
///         …
///     };
class LiveEvent : public IShipOrigin {
public:
    LiveEvent(const LiveEventKind& kind, LiveEventGround& ground);
    ~LiveEvent() override;
    void Initialize();
    void Dispose();

    bool IsUnlocked() const;
    /// The event that runs.
    const std::optional<ScheduleEventConfig>& GetCurrent() const { return _current; }
    /// Whether one runs: at once, and with each change.
    Stream<bool> Activated() const { return _activated.StartWith(_current.has_value()); }
    double GetSecondsLeft() const;

    const LiveEventKind& Kind() const { return _kind; }
    /// Whether the menu shows the way to it.
    virtual bool IsAvailable() const { return _current.has_value(); }
    /// Something waits there for the player.
    virtual bool HasNews() const { return false; }
    ShipUnlockConditionType Way() const override { return _kind.ships; }
    /// To its window.
    void Go() override;

protected:
    /// An event that its tables do not know does not begin.
    virtual bool HasRotation(int rotationId) const = 0;
    virtual LiveEventRecord GetRecord() const = 0;
    /// Whoever has it keeps it, whatever its conditions say today.
    virtual bool IsKept() const { return false; }
    /// One that is new to the save: from now on the record names it.
    virtual void Begin(const ScheduleEventConfig& event) = 0;
    /// Also right after its begin.
    virtual void GoOn(const ScheduleEventConfig&) {}
    /// What waits to be claimed counts as claimed from now on: it comes by letter.
    virtual std::vector<RewardData> TakeRewardsLeft() { return {}; }
    /// The event is over: the record names none.
    virtual void Reset() = 0;
    /// Nothing is left to be had: no prompt and no reminder, though it still runs.
    virtual bool IsDone() const { return false; }
    /// It may open by itself.
    virtual bool HasPrompt() const { return !IsDone(); }
    /// For the window of its prompt. Prompts outlive menus, and so must whatever these refer to.
    virtual std::shared_ptr<PromptPopupParameters> GetPromptParameters() const { return {}; }
    /// After whatever changes that.
    void Refresh();

private:
    bool Open();
    void StartOrContinue(int eventId);
    void Close(int eventId);
    void End(int eventId);
    void ReportMissing(const LiveEventRecord& event) const;
    void Remind() const;
    const LiveEventKind& _kind;
    LiveEventGround& _ground;
    BaseUnlockConfig _unlock;
    std::optional<ScheduleEventStateMachine> _schedule;
    std::optional<ScheduleEventConfig> _current;
    Subject<bool> _activated;
    Subscription _fetched;
    Subscriptions _heard;
};
