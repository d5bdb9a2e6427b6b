#pragma once
#include "ui/popups/PopupParameters.h"

class Popup;
class PopupService;

/// Also what was opened from it.
void HideWithAllAbove(PopupService& popups, Popup& popup);

// What the popups of guilds are told when they open.

struct GuildUpgradeParameters : PopupParameters {
    explicit GuildUpgradeParameters(std::string upgradeId) : UpgradeId(std::move(upgradeId)) {}
    std::string UpgradeId;
};
/// Called for a chosen badge only, not when the player just looks.
struct GuildChooseAvatarParameters : PopupParameters {
    explicit GuildChooseAvatarParameters(std::function<void(const std::string& avatarId)> selected)
        : OnAvatarIdSelected(std::move(selected)) {}
    std::function<void(const std::string& avatarId)> OnAvatarIdSelected;
};
