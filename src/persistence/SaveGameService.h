#pragma once
#include "persistence/SaveCommands.h"
#include "persistence/SaveFile.h"

class Clock;
class Device;
class ICrashReporter;
struct DataFolder;

/// What a write has put on disk.
struct SavedText {
    std::shared_ptr<const std::string> json;
    /// The root as it was written.
    std::shared_ptr<const Save> save;
};

/// Holds the save. It is read before anything else of the game starts; a snapshot of it, taken between two frames, is
/// written in the background whenever a write was asked for and something has changed.
class SaveGameService : public ICommandApplier {
public:
    static constexpr int Order = -15;
    SaveGameService(Clock& clock, const DataFolder& folder, Device& device, ICrashReporter& crashes);
    ~SaveGameService() override;

    void Initialize();
    void Tick();
    /// Finishes what is being written and what was asked for.
    void Dispose();

    void SaveBatch() override { _requests++; }
    int BatchCount() const override { return _batchCount; }
    const class Save& Save() const override { return _save; }
    Task<bool> SaveSafely() override;
    /// Begins the write that was asked for without waiting for the next look.
    void WriteNow();
    /// Returns when all is on disk, or could not be written: false then, and whoever reads the disk next would lose it.
    bool WriteAll();

    /// Makes this text the save and ends all writing; the game is then restarted. The text is read, migrated and loaded
    /// on trial first: one that cannot be used throws, and nothing has changed.
    void ForceUpdateFromCloud(const std::string& json);
    static bool CanBeLoaded(const std::string& json);
    /// The same in two steps: the text lies safely beside the save before it takes over, now or at the next start.
    /// Until then writing goes on.
    void PrepareFromCloud(const std::string& json);
    void TakeOverFromCloud();
    /// Nothing is written any more, and no file stays.
    void DeleteForEver();

    const SavedText& LastSaved() const { return _lastSaved; }
    /// After each write that is safe on disk.
    Subject<SavedText> OnSavedLocaly;
    /// Nothing has reached the disk for a while: it is full, or may not be written to. The game goes on trying.
    bool IsInTrouble() const { return _isInTrouble; }
    Subject<bool> OnTroubleChanged;

    /// Between a write's steps, on the writing thread; for tests that end the program there.
    std::function<void(Files::WriteStep)> atWriteStep;

private:
    void Apply(const SaveCommand& command) override;
    struct Write;
    void Begin();
    void Finish();
    void WaitForWrite();
    void SetTrouble(bool isInTrouble);
    /// With a list for them, what does not fit is left out.
    static class Save Load(const std::string& json, std::vector<std::string>* problems = nullptr);
    Clock& _clock;
    Device& _device;
    ICrashReporter& _crashes;
    SaveFile _file;
    class Save _save;
    SavedText _lastSaved;
    std::shared_ptr<Write> _running;
    int _batchCount = 0, _requests = 0;
    uint64_t _applied = 0, _safe = 0, _failures = 0;  // commands: applied, and on disk
    double _nextLook = 0, _pause = 0;
    bool _isStopped = false, _isInTrouble = false;
};
