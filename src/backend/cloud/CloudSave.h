#pragma once
#include "app/shell/AppState.h"
#include "app/shell/Scenes.h"
#include "engine/services/SaveDatabase.h"
#include "persistence/SaveGameService.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class AnalyticsService;
class AuthenticationEvents;

/// What decides between two saves, without reading either.
struct CloudSaveMetadata {
    bool ForceUpdate = false;  // set by hand on the net: that copy is taken in any case
    uint64_t LastCommandId = 0;
    std::string UploadTime;
    int Purchases = 0;
    std::string Version;
    double PowerLevel = 0;
    int UniqueCores = 0;
    FIELDS(ForceUpdate, LastCommandId, UploadTime, Purchases, Version, PowerLevel, UniqueCores)
    static CloudSaveMetadata Of(const Save& save, const Clock& clock);
};

struct ConflictSolverData {
    std::string AuthenticationUserID, CloudUserId;
    CloudSaveMetadata LocalMeta;
    std::optional<CloudSaveMetadata> CloudMeta;
};
class IConflictResolution {
public:
    virtual ~IConflictResolution() = default;
    virtual void ActivateCloudSave() = 0;
    /// The metadata of the side that wins.
    virtual void ResolveConflict(bool useCloudSave, CloudSaveMetadata metadata) = 0;
    virtual void ShowNewVersion(const std::string& version) = 0;
};
namespace ConflictSolver {
/// The first rule that applies acts: no copy, a forced one, one of a newer game, more purchases, more commands.
void Resolve(const ConflictSolverData& data, IConflictResolution& resolution);
}  // namespace ConflictSolver

/// Mirrors the save to the net once the player is signed in and has agreed, and brings it back from there.
class CloudSaveUpdater : public IConflictResolution {
public:
    CloudSaveUpdater(SaveGameService& save, AuthenticationEvents& authentication, PopupService& popups,
                     AppStateHandler& states, GameSceneHelper& scenes, ISaveDatabase& database,
                     AnalyticsService& analytics, Clock& clock);
    void Initialize();
    void Dispose();
    void ActivateCloudSave() override;
    void ResolveConflict(bool useCloudSave, CloudSaveMetadata metadata) override;
    void ShowNewVersion(const std::string& version) override;
    /// While an account is deleted nothing may be written anew. A mirror that rested before does so afterwards.
    void Pause();
    void Resume();

private:
    Task<> ProcessAuthenticationChanged();
    Task<> Upload();
    Task<> ResolveAsLocal(CloudSaveMetadata metadata);
    Task<> ResolveAsCloud(CloudSaveMetadata metadata);
    Task<> UpdateCloudSave();
    Task<> Backup(CloudSaveMetadata metadata, Json save);
    Task<std::optional<CloudSaveMetadata>> FetchMeta();
    void ListenForSignIn();
    void Decide();
    /// The save was last mirrored for somebody else, or for nobody.
    bool IsOfAnotherUser() const;
    void SaveCloudUserID();
    std::string NodeOfPlayer() const;

    SaveGameService& _save;
    AuthenticationEvents& _authentication;
    PopupService& _popups;
    AppStateHandler& _states;
    GameSceneHelper& _scenes;
    ISaveDatabase& _database;
    AnalyticsService& _analytics;
    Clock& _clock;
    std::string _node;  // of the player for whom was decided, whoever signs in meanwhile
    int _localWrites = 0;
    bool _isActive = false;
    Subscriptions _subscriptions;
    Subscription _signIn;
    TaskHandle _uploading, _deciding;
};
struct NewVersionAvailablePopupParameters : PopupParameters {
    std::string Version;
};
