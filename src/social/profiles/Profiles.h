#pragma once
#include "backend/calls/Reply.h"
#include "backend/profiles/PlayerProfile.h"
#include "engine/core/Task.h"

class ConnectionService;
class ICommandApplier;
class IShipStatsProxy;
class PlanetEvents;
class PlanetRepository;
class PlayerProfileEndpoint;
class PlayerWalletService;
class Random;
class ShipStatEvents;
class ShipStatService;
class StatsProxyEvents;
struct PlayerProfileSave;

class PlayerProfileEvents {
public:
    /// A new name, ship or power, or more cores.
    Subject<> OnProfileUpdated;
};

/// How often a new name is free, and what it costs then.
struct PlayerProfileSettings {
    int free_nickname_change_count = 0;
    double change_nickname_gems_price = 0;
    FIELDS(free_nickname_change_count, change_nickname_gems_price)
};

/// Where a profile's values come from, and who tells that they are new.
struct ProfileSources {
    IShipStatsProxy& stats;
    StatsProxyEvents& statEvents;
    ShipStatService& ships;
    ShipStatEvents& shipEvents;
    PlanetRepository& planets;
    PlanetEvents& planetEvents;
};

/// Who the player is for others. His profile stands in the save; the server hears of it at each start, and soon after
/// something about him has changed.
class PlayerProfileService {
public:
    PlayerProfileService(ICommandApplier& save, ProfileSources& sources, const IPlayerDataExtractor& player,
                         PlayerProfileEndpoint& server, ConnectionService& connection, PlayerWalletService& wallet,
                         PlayerProfileEvents& events, Random& random);
    void Initialize();
    void Dispose();

    const PlayerProfileSave& GetProfile() const;
    bool IsFreeRenameAvailable() const;
    /// Whether a dot tells of it. Who has looked and likes his name is not asked again.
    bool IsFreeRenameNews() const;
    void SeeFreeRename();
    double GetNicknameChangePrice() const { return _settings.change_nickname_gems_price; }
    /// Changes it for others. Once that is done, ChangeNickname changes it here.
    Task<Response<>> AskForNickname(std::string name);
    /// Uses up a free change, or pays: on disk at once. False, and nothing has changed, if that is too dear.
    bool ChangeNickname(const std::string& name);

private:
    void UpdateSoon();
    Task<> UpdateProfile();
    PlayerProfileSave Measure() const;
    Task<> Tell(bool isThrottled);
    ICommandApplier& _save;
    ProfileSources& _sources;
    const IPlayerDataExtractor& _player;
    PlayerProfileEndpoint& _server;
    ConnectionService& _connection;
    PlayerWalletService& _wallet;
    PlayerProfileEvents& _events;
    Random& _random;
    PlayerProfileSettings _settings;
    Subscriptions _changes;
    Task<> _update;
    Tasks _tasks;
};
