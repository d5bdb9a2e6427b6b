#pragma once
#include "engine/scene/Object.h"
#include "power/artifacts/Artifacts.h"
#include "power/equipment/Loadout.h"
#include "power/ships/ShipData.h"
#include "ui/popups/PopupParameters.h"

class EquipmentService;
class IPlayerGuild;
class IShipStatsProxy;
class ItemStatService;
class PlayerProfileEndpoint;
class PlayerProfileService;
class PopupService;
class ShipStatService;
class WishService;
struct PvpProfile;

/// What more can be done with a pilot who is looked at.
ENUM(ActionType, None, GuildLeaderActions)

/// Something on a pilot's ship.
struct WornItem {
    std::string Type;  // of its slot group
    int Index = 0, Level = 0;
    ItemRef Item;
};
/// Opens PopupName::Profile: all that a pilot shows of himself.
struct ProfilePopupParameters : PopupParameters {
    std::string Name, AvatarId;
    double PowerLevel = 0;
    int UniqueCoresDestroyed = 0;
    ShipData Ship;
    double ShipDamage = 0;
    std::vector<WornItem> Items;
    std::vector<Artifact> Artifacts;
    bool HasGuilds = false;                // the world has them
    std::string GuildName, GuildAvatarId;  // without a guild there is no name
    bool Authority = false;                // the player's own
    std::string UserId;                    // of another one
    ActionType ActionsType = ActionType::None;
};

/// What other features let the player do with a pilot: a component of the row "actions" in the profile. The row is there
/// for the one type that it answers to.
class ProfileActionsView : public Component {
public:
    virtual ActionType GetActionType() const = 0;
    virtual void Show(const ProfilePopupParameters& pilot) = 0;
};

/// Opens the profile of whoever is tapped, on boards, in chats and guilds:
///
///     _subscriptions += _profiles->FetchAndDisplayProfile(row.userId);
class ProfileVisits {
public:
    ProfileVisits(PopupService& popups, WishService& wishes, PlayerProfileService& own, PlayerProfileEndpoint& server,
                  EquipmentService& equipment, ItemStatService& items, ShipStatService& ships,
                  IArtifactService& artifacts, IShipStatsProxy& stats, IPlayerGuild& guild);
    /// He is asked for, and shown once he is there.
    Subscription FetchAndDisplayProfile(std::string userId, ActionType actions = ActionType::None);
    void ShowOwn();

private:
    void Show(const PvpProfile& profile, std::string userId, ActionType actions);
    PopupService& _popups;
    WishService& _wishes;
    PlayerProfileService& _own;
    PlayerProfileEndpoint& _server;
    EquipmentService& _equipment;
    ItemStatService& _items;
    ShipStatService& _ships;
    IArtifactService& _artifacts;
    IShipStatsProxy& _stats;
    IPlayerGuild& _guild;
};
