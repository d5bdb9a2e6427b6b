#pragma once
#include "engine/services/ServiceControl.h"

ENUM(LiveConfigStatus, Pending, Success, Failure)
/// What is known of the last fetch.
struct LiveConfigFacts {
    LiveConfigStatus Status = LiveConfigStatus::Pending;
    int64_t FetchTime = 0;  // Unix milliseconds of the last success
    std::string FailureReason;
};

/// Named texts that can change without a new version of the game.
class ILiveConfigClient {
public:
    virtual ~ILiveConfigClient() = default;
    /// Never throws for a lost network: the facts tell how it went. What was fetched before then stays.
    virtual Task<LiveConfigFacts> FetchAndActivate() = 0;
    /// As fetched, else empty.
    virtual std::string TextOf(std::string_view name) const = 0;
};

/// When the events of one kind run: in the same days of every cycle, or at the same dates of every year.
struct LiveWindow {
    int From = 0, Until = 0;  // days of the cycle
    int Rotation = 0;         // 0: the cycle's own
    FIELDS(From, Until, Rotation)
};
struct LiveSchedule {
    std::vector<LiveWindow> Windows;
    std::vector<std::string> Dates;  // "03-20"; each has its own rotation
    int Days = 0;
    FIELDS(Windows, Dates, Days)
};
/// assets/services/LiveConfig.json.
struct LiveCalendar {
    int64_t Begin = 0;  // Unix seconds; every event begins and ends at this hour
    int CycleDays = 28, Rotations = 3;
    OrderedMap<std::string, LiveSchedule> Schedules;
    Json Values;
    FIELDS(Begin, CycleDays, Rotations, Schedules, Values)
    /// {"EventDates": […]} in order of time, from 400 days before `now` to 400 days after it.
    Json EventsOf(const LiveSchedule& schedule, int64_t now) const;
};

/// Makes its schedules from the calendar at each fetch, so that moving the clock just works. For playtests:
///
///     service config set FeatureToggles {"Guilds":false}     these members; the others stay
///     service config text PiggyBank {broken                  the whole text
class LocalLiveConfig final : public ILiveConfigClient {
public:
    explicit LocalLiveConfig(ServiceControl& control);
    Task<LiveConfigFacts> FetchAndActivate() override;
    std::string TextOf(std::string_view name) const override { return _fetched.Get(name); }
    /// Of all that was fetched.
    std::vector<std::string> Names() const;

private:
    void Steer(std::string_view words);
    ServiceControl& _control;
    LiveConfigFacts _facts;
    OrderedMap<std::string, std::string> _fetched, _texts;
    OrderedMap<std::string, Json> _changes;
};
