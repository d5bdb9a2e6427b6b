#pragma once
#include "persistence/SaveRoot.h"

// Every change of the save is a command, applied on the main thread:
//
//     struct GameSettingsVolumeWriteCommand : BatchCommand {
//         int Volume;
//         explicit GameSettingsVolumeWriteCommand(int volume) : Volume(volume) {}
//         void Execute(Save& save) override { save.Change<GameSettingsSave>().MusicVolume = Volume; }
//     };
//     _save.Apply(GameSettingsVolumeWriteCommand(80));

class Command {
public:
    virtual ~Command() = default;
    virtual void Execute(Save& save) = 0;
    /// Asks for a write of its own.
    virtual bool IsForced() const { return false; }
    uint64_t CommandID = 0;
};
/// Waits for the next write: a scene change, a pause, a forced command.
class BatchCommand : public Command {};
/// On disk about a tenth of a second later.
class ForceCommand : public Command {
public:
    bool IsForced() const override { return true; }
};

class ICommandApplier {
public:
    virtual ~ICommandApplier() = default;
    /// In this order. An error in one ends the call: those before it stay applied.
    virtual void ApplyCommands(std::span<Command* const> commands) = 0;
    /// Writes what was applied, soon.
    virtual void SaveBatch() = 0;
    /// Commands that are not on disk yet.
    virtual int BatchCount() const = 0;
    virtual const class Save& Save() const = 0;
    /// Writes now and is done when all that was applied before is safe on disk: a purchase is told "complete" only
    /// then. False if it could not be written.
    virtual Task<bool> SaveSafely() = 0;

    template <class... C>
    void Apply(C&&... commands) {
        Command* const list[]{&commands...};
        ApplyCommands(list);
    }
};
