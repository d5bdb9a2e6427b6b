#pragma once
#include "persistence/SaveDictionary.h"

// Records of the shell and the interface. A record is plain data: its fields' names are the keys in the file, and
// what a file lacks keeps the default given here. A list or map that may be missing altogether, which is not the same
// as an empty one, is a std::optional. An enumeration is kept as a number, so it writes its numbers out: they stay. To
// add a record: write its struct in the header of its group, and name it in Save.cpp.

struct SessionTrackerSave {
    int SessionCount = 0;
    int64_t FirstSessionTimestamp = 0;  // Unix seconds; 0: not yet recorded
    std::string FirstSessionAppVersion;
    bool IsOlderUser = false;
    FIELDS(SessionCount, FirstSessionTimestamp, FirstSessionAppVersion, IsOlderUser)
};

struct GameSettingsSave {
    int MusicVolume = 100, SfxVolume = 100;
    std::string LanguageIdentifier;  // empty: the system's
    SaveDictionary<std::string, bool> ClickedButtons;
    int CameraMode = 0;
    FIELDS(MusicVolume, SfxVolume, LanguageIdentifier, ClickedButtons, CameraMode)
};

struct RateUsSave {
    bool HideForever = false;
    FIELDS(HideForever)
};
struct HapticsSave {
    bool Enabled = true;
    FIELDS(Enabled)
};
struct LocalNotificationsSave {
    bool IsAccepted = false;
    FIELDS(IsAccepted)
};

struct PromptDto {
    int CurrentState = 0, DisplayCount = 0;
    int64_t LastDisplayTimestamp = 0;
    bool HighPriorityQueueUsed = false;
    FIELDS(CurrentState, DisplayCount, LastDisplayTimestamp, HighPriorityQueueUsed)
};
struct PromptSave {
    SaveDictionary<std::string, PromptDto> Prompts;
    FIELDS(Prompts)
};

struct MigrationNotificationSave {
    SaveDictionary<std::string, int> MigrationPopupStatuses;
    int GetMigrationPopupStatus(const std::string& id) const { return MigrationPopupStatuses.GetValueOrDefault(id); }
    FIELDS(MigrationPopupStatuses)
};

struct TutorialSave {
    SaveDictionary<std::string, bool> TutorialCompleted;
    SaveDictionary<std::string, int> TutorialStep;  // the last finished page
    FIELDS(TutorialCompleted, TutorialStep)
};
