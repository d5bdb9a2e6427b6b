#pragma once
#include "engine/core/Task.h"
#include "persistence/Save.h"

/// One change of the save. Each gets a number of its own, also one that fails.
struct SaveCommand {
    void (*execute)(Save& save, void* change);
    void* change;
    /// Asks for a write.
    bool isForced;
    void ApplyTo(Save& save) const;
};

/// How features read and change the save, on the main thread:
///
///     const int volume = _save.Get<GameSettingsSave>().MusicVolume;
///     _save.Change<GameSettingsSave>([&](auto& save) { save.MusicVolume = volume + 10; });
class ICommandApplier {
public:
    virtual ~ICommandApplier() = default;
    virtual const class Save& Save() const = 0;
    template <class T>
    const T& Get() const {
        return Save().Get<T>();
    }

    /// Waits for the next write: a scene change, a pause, a change that saves.
    template <class T, class F>
    void Change(F change) {
        Apply({&Execute<T, F>, &change, false});
    }
    /// On disk about a tenth of a second later, with all that changed before.
    template <class T, class F>
    void ChangeAndSave(F change) {
        Apply({&Execute<T, F>, &change, true});
    }
    /// Writes what was changed, soon. That costs a frame next to nothing: the work is done on another thread.
    virtual void SaveBatch() = 0;
    /// Changes that are not on disk yet.
    virtual int BatchCount() const = 0;
    /// Writes now and is done when all that was changed before is safe on disk: a purchase is told "complete" only
    /// then. False if it could not be written.
    virtual Task<bool> SaveSafely() = 0;

protected:
    virtual void Apply(const SaveCommand& command) = 0;

private:
    template <class T, class F>
    static void Execute(class Save& save, void* change) {
        (*static_cast<F*>(change))(save.Change<T>());
    }
};
