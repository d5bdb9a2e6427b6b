#pragma once
#include "backend/guilds/GuildRecords.h"
#include "ui/popups/PopupParameters.h"

/// What profiles and boards know of the player's guild.
class IPlayerGuild {
public:
    virtual ~IPlayerGuild() = default;
    /// The world has guilds at all.
    virtual bool IsRemoteConfigEnabled() const = 0;
    /// Null without one.
    virtual const GuildProfile* GetGuildProfile() const = 0;
};

/// Opens PopupName::GuildInfo: any guild, seen from outside.
struct GuildInfoParameters : PopupParameters {
    explicit GuildInfoParameters(::GuildProfile guild) : GuildProfile(std::move(guild)) {}
    ::GuildProfile GuildProfile;
};
