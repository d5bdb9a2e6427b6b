#pragma once
#include "app/shell/AppState.h"

class ConnectionService;
class ICommandApplier;

/// The one source of the present time for rules: the device's clock in Unix time.
class ITimeProvider {
public:
    virtual ~ITimeProvider() = default;
    virtual int64_t CurrentTimeMilliseconds() const = 0;
    int64_t CurrentTimeSeconds() const { return CurrentTimeMilliseconds() / 1000; }
    /// The game server's time, for what must not trust the device; 0 when there is none.
    virtual Task<int64_t> CurrentServerTimeSeconds() = 0;
};
class TimeProvider : public ITimeProvider {
public:
    TimeProvider(Clock& clock, ConnectionService* server) : _clock(clock), _server(server) {}
    int64_t CurrentTimeMilliseconds() const override;
    Task<int64_t> CurrentServerTimeSeconds() override;

private:
    Clock& _clock;
    ConnectionService* _server;
};

struct TimerEventData {
    std::string TimerId;
    int64_t RemainingMs = 0;  // below 0 when it ends late
};

class TimerService;
/// One named timer. Whoever listens ends with AddTo, and hears nothing after his own end:
///
///     timers.CreateTimer("Revive").Wait(10'000).OnFinish([this](auto&) { … }).AddTo(_subscriptions);
///     timers.CreateTimer("ScheduleEvent.Survival").Due(event.EndDate * 1000).OnFinish(…).AddTo(_subscriptions);
class Timer {
public:
    /// It goes on while the game is closed, and can be restored.
    Timer& AsPersistent();
    Timer& AsRuntime() { return *this; }
    /// A wait then stands still while the game is in the background. A date can't.
    Timer& AsPausable();

    [[nodiscard]] Timer& OnTick(std::function<void(const TimerEventData&)> action, int64_t intervalMs);
    [[nodiscard]] Timer& OnFinish(std::function<void(const TimerEventData&)> action);
    [[nodiscard]] Timer& OnCancelled(std::function<void(const TimerEventData&)> action);
    void AddTo(Subscriptions& disposer);

    int64_t GetRemainingMs() const;
    const std::string Id;

private:
    friend class TimerService;
    friend class TimerSetup;
    Timer(TimerService& service, std::string id) : Id(std::move(id)), _service(service) {}
    int64_t DueTime() const { return _start + _duration; }
    int64_t NextTick() const { return _lastTick + _interval; }
    TimerEventData Event() const { return {Id, GetRemainingMs()}; }
    void EndOn(int64_t unixMs);
    void ClockWasSetBack(int64_t milliseconds);
    void Save();

    TimerService& _service;
    int64_t _start = 0, _duration = 0, _lastTick = 0, _interval = 0;
    bool _isSet = false, _isDate = false, _isPausable = false, _isPersistent = false, _isPaused = false;
    Subject<TimerEventData> _ticked, _finished, _cancelled;
    Subscriptions _heard;  // until AddTo
};

/// Asks of each new timer which of the two it is: players set their clocks, and only one of them heeds that.
class [[nodiscard("say when it ends: Wait or Due")]] TimerSetup {
public:
    /// So long from now: a cooldown, a countdown. However far the clock is set back, it takes no longer.
    Timer& Wait(int64_t milliseconds);
    /// On a date, in Unix time: the end of an event, a new day. It stays there, whatever the clock does.
    Timer& Due(int64_t unixMs);

private:
    friend class TimerService;
    explicit TimerSetup(Timer & timer) : _timer(timer) {}
    Timer& _timer;
};

struct TimerPersistence {
    std::string Id;
    int64_t StartTimestampMs = 0, DurationMs = 0;
    bool IsPaused = false, IsDate = false;
};
class TimerRepository {
public:
    explicit TimerRepository(ICommandApplier& save) : _save(save) {}
    std::optional<TimerPersistence> GetTimerPersistence(const std::string& id) const;
    void SetTimerPersistence(const std::string& id, const TimerPersistence& timer);
    void DeleteTimer(const std::string& id);

private:
    ICommandApplier& _save;
};

class TimerEvents {
public:
    /// With the timer's id.
    Subject<std::string> OnTimerSpawned, OnTimerDespawned;
};

class ITimerService {
public:
    virtual ~ITimerService() = default;
    virtual bool IsActive(const std::string& id) const = 0;
    /// Restores a saved one that is not active; null if there is none.
    virtual Timer* TryLoadFromPersistence(const std::string& id) = 0;
    /// Throws std::logic_error for an id that is active.
    virtual TimerSetup CreateTimer(const std::string& id) = 0;
    /// Null without one. Ask each time: it is gone with its end.
    virtual Timer* GetTimer(const std::string& id) = 0;
    virtual void CancelTimer(const std::string& id, bool keepPersistence) = 0;
    /// 0 without such a timer.
    virtual int64_t GetRemainingTimeInSeconds(const std::string& id) const = 0;
    virtual std::optional<TimerPersistence> GetTimerPersistence(const std::string& id) const = 0;
    /// Tells of each new day, which begins at this hour of UTC. One that began while nobody listened, or while the game
    /// was closed, is told as soon as somebody does: once, however many days it was.
    virtual Stream<> EveryDay(const std::string& id, int hoursOffset) = 0;
};

class TimerService : public ITimerService, public IPausable {
public:
    TimerService(ITimeProvider& time, TimerRepository& repository, TimerEvents& events, AppStateHandler& states);
    ~TimerService() override;
    void Initialize();
    void Tick();
    void Dispose();
    void OnApplicationPause(bool pause) override;

    bool IsActive(const std::string& id) const override { return Find(id) != nullptr; }
    Timer* TryLoadFromPersistence(const std::string& id) override;
    TimerSetup CreateTimer(const std::string& id) override;
    Timer* GetTimer(const std::string& id) override { return Find(id); }
    void CancelTimer(const std::string& id, bool keepPersistence) override;
    int64_t GetRemainingTimeInSeconds(const std::string& id) const override;
    std::optional<TimerPersistence> GetTimerPersistence(const std::string& id) const override {
        return _repository.GetTimerPersistence(id);
    }
    Stream<> EveryDay(const std::string& id, int hoursOffset) override;

private:
    friend class Timer;
    struct Day {
        int hoursOffset;
        Subject<> ended;
        int64_t EndAfter(int64_t unixMs) const;
    };
    int64_t Now();
    Timer* Find(const std::string& id) const;
    Timer& Add(const std::string& id);
    std::shared_ptr<Timer> Take(Timer& timer);
    Day* FindDay(const std::string& id) const;
    void BeginDay(const std::string& id, const Day& day, int64_t lastBegun = 0);
    void EndDay(const Timer& timer, Day& day);
    ITimeProvider& _time;
    TimerRepository& _repository;
    TimerEvents& _events;
    AppStateHandler& _states;
    std::vector<std::shared_ptr<Timer>> _timers;
    std::vector<std::pair<std::string, std::unique_ptr<Day>>> _days;
    int64_t _lastNow = 0;
    bool _isPaused = false;
};

/// A feature's daily refresh: `onFirstCreate` when the player never had this timer, `onFinish` on each new day as long
/// as `disposer` lives, and for a day that began before it.
class RecurringDailyPersistentTimerWrapper {
public:
    static constexpr int STANDARD_EVENT_OFFSET = 5;
    RecurringDailyPersistentTimerWrapper(std::string timerId, ITimerService& timers, Subscriptions& disposer,
                                         std::function<void()> onFirstCreate, std::function<void()> onFinish,
                                         int hoursOffset = STANDARD_EVENT_OFFSET)
        : _id(std::move(timerId)),
          _timers(timers),
          _disposer(disposer),
          _onFirstCreate(std::move(onFirstCreate)),
          _onFinish(std::move(onFinish)),
          _hoursOffset(hoursOffset) {}
    void Execute();

private:
    std::string _id;
    ITimerService& _timers;
    Subscriptions& _disposer;
    std::function<void()> _onFirstCreate, _onFinish;
    int _hoursOffset;
};

void InstallTimers(Container& container);
