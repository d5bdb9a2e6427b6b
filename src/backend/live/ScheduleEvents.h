#pragma once
#include "backend/live/RemoteConfig.h"

class ICommandApplier;
class ITimeProvider;
class ITimerService;

/// The life of one kind of live event: it begins, goes on with each start of the game, and ends, also while the game was
/// closed. Its owner subscribes first, then calls Init, and again whenever he has closed an event:
///
///     _event.EventStartOrContinue.Subscribe([this](int id) { … });    a known id means "go on"
///     _event.EventFinished.Subscribe([this](int id) { Close(id); _event.Init(); });
///     _event.Init();
///
/// The timer "ScheduleEvent.KIND" runs until the event's end, also while no owner is there: the event's own scenes read it.
class ScheduleEventStateMachine {
public:
    ScheduleEventStateMachine(std::string kind, RemoteConfigRepository& configs, RemoteConfigEvents& events,
                              ICommandApplier& save, ITimeProvider& time, ITimerService& timers);
    ~ScheduleEventStateMachine();
    void Init();
    Subject<int> EventStartOrContinue, EventFinished;

    /// Of the schedule, and of the running event also without one. Nothing for others.
    std::optional<ScheduleEventConfig> GetConfig(int eventId) const;
    /// Null before the first answer.
    const ScheduleConfig* RemoteSchedule() const { return _configs.schedules.Find(_kind); }

private:
    std::optional<ScheduleEventConfig> Saved() const;
    void AwaitNext();
    void Run(const ScheduleEventConfig& event);
    void Wake(int64_t date, std::function<void()> then);
    const std::string _kind, _timer;
    RemoteConfigRepository& _configs;
    RemoteConfigEvents& _events;
    ICommandApplier& _save;
    ITimeProvider& _time;
    ITimerService& _timers;
    Subscription _fetched;
    Subscriptions _waking;
};
