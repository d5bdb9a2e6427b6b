#pragma once
#include "events/weeks/Week.h"
#include "persistence/SaveCommands.h"

class ILoadingScreenEvents;
class IPartialStatsProvider;

// Holdout: an open field, and wave after wave. Waves count from 0; screens show one more.

extern const WeekKind HoldoutWeek;

/// How far the player got in the present week, and the run that he may take up again.
class SurvivalModeRepository {
public:
    explicit SurvivalModeRepository(ICommandApplier& save) : _save(save) {}
    const SurvivalModeSave& Saved() const { return _save.Get<SurvivalModeSave>(); }
    int GetHighestWave() const { return Saved().HighestWave; }
    const SurvivalRunSave& GetRun() const { return Saved().SurvivalRunSave; }
    /// With which the next run begins, or goes on.
    int GetStartWave() const;
    /// All waves before the run's own are done: that counts from now on, however the run ends.
    void SaveRun(SurvivalRunSave run);
    void ClearRun();
    /// Into the field.
    void Launch(ILoadingScreenEvents& loading) const;

private:
    ICommandApplier& _save;
};

/// Its weeks, as the main menu sees them.
class SurvivalService : public WeekEvent {
public:
    SurvivalService(Week& week, WeekEventGround& ground, ICommandApplier& save, IPartialStatsProvider& ship)
        : WeekEvent(week, ground), _save(save), _ship(ship) {}

protected:
    void Begin(const ScheduleEventConfig& event) override;
    void Reset() override;

private:
    ICommandApplier& _save;
    IPartialStatsProvider& _ship;
};
