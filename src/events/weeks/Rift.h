#pragma once
#include "events/weeks/Week.h"

// The Rift: one planet, as deep as one gets in a week. It is flown like a planet of the campaign.

extern const WeekKind RiftWeek;

ENUM(MedalType, None = -2, Participation = -1, Bronze = 0, Silver = 1, Gold = 2, Elite = 3)

/// How far the player got in one of them.
struct VoidBreakerMedal {
    int EventId = 0, Year = 0, Week = 0, MaxLevelReached = 0;
    double TotalPlaytimeUntilWinInMilliseconds = 0;  // until the last core broke for the first time
    bool CompletedAllLevels = false;
    ::MedalType MedalType = ::MedalType::None;
    ::MedalType RecalculateMedalType() const;
    bool IsWonMedalType() const { return MedalType == ::MedalType::Gold || MedalType == ::MedalType::Elite; }

    static constexpr int Levels[]{10, 30, 50};               // of bronze, silver, and gold or elite
    static constexpr double EliteMilliseconds = 86'400'000;  // a day of flying
};

/// The medals of all weeks; they are never lost.
class VoidBreakerMedalsService {
public:
    VoidBreakerMedalsService(ICommandApplier& save, ITimeProvider& time) : _save(save), _time(time) {}
    /// In the order of their weeks.
    std::vector<VoidBreakerMedal> GetMedals() const;
    /// Nothing before the player has looked into the present one.
    std::optional<VoidBreakerMedal> GetCurrent() const;
    /// The present week's medal, begun with the first look into the event. One that is won stays as it is.
    void Update();
    /// Counts until all levels are done.
    void AddPlaytime(double seconds);
    void SetCompleted();

private:
    template <class F>
    void ChangeCurrent(F change);
    ICommandApplier& _save;
    ITimeProvider& _time;
};

class VoidBreakerService : public WeekEvent {
public:
    VoidBreakerService(Week& week, WeekEventGround& ground, ICommandApplier& save, VoidBreakerMedalsService& medals)
        : WeekEvent(week, ground), _save(save), _medals(medals) {}

protected:
    void Begin(const ScheduleEventConfig& event) override;
    void Reset() override;

private:
    ICommandApplier& _save;
    VoidBreakerMedalsService& _medals;
};
