#pragma once
#include "guilds/Guilds.h"

class PlayerWalletService;

/// What guilds cost, in gems, and the light of their badges: assets/config/GuildsConfig.json.
struct GuildsConfig {
    double CostToCreateGuild = 1000, CostToRenameGuild = 100;
    OrderedMap<std::string, Colour> Colours;
    FIELDS(CostToCreateGuild, CostToRenameGuild, Colours)
    Colour ColourOf(std::string_view avatarId) const {
        const Colour* own = Colours.Find(avatarId);
        return own ? *own : Colours.Get("default");
    }
};

/// How an upgrade is shown. Its texts have a place for a number: a title that of its tier, an effect that of its value.
struct GuildUpgradeViewData {
    std::string TitleKey, DescKey, LocalPostfix, StatValueKey, Icon;
    Colour Color;
    bool Percentage = true;
    FIELDS(TitleKey, DescKey, LocalPostfix, StatValueKey, Icon, Color, Percentage)
};
/// What a gift costs and adds, and the looks of all upgrades: assets/config/GuildUpgradesViewConfig.json.
struct GuildUpgradesViewConfig {
    double CostToGuildUpgrade = 50;
    int ProgressPerDonation = 100;
    OrderedMap<std::string, GuildUpgradeViewData> UpgradesViewData;
    FIELDS(CostToGuildUpgrade, ProgressPerDonation, UpgradesViewData)
    /// One without a picture, and with a line in the log, for an unknown id.
    const GuildUpgradeViewData& GetGuildUpgradeViewData(std::string_view id) const;
};

/// What players pay for in guilds. Gems go once the server has agreed, and reach the disk together with what they bought.
class GuildPurchases {
public:
    GuildPurchases(GuildEndpoints& server, GuildsService& guilds, GuildEvents& events, PlayerWalletService& wallet,
                   ConfigReference<GuildsConfig>& prices, ConfigReference<GuildUpgradesViewConfig>& gifts,
                   AnalyticsEventsSender& analytics)
        : _server(server),
          _guilds(guilds),
          _events(events),
          _wallet(wallet),
          _prices(prices),
          _gifts(gifts),
          _analytics(analytics) {}
    Task<Response<UserGuilds>> CreateGuild(std::string guildName, std::string avatarId, bool open);
    Task<Response<UserGuilds>> RenameGuild(std::string guildName);
    /// One gift. The tree also comes with UpgradeAlreadyMaxed, and is known then.
    Task<Response<GuildUpgradeTree>> Donate(std::string upgradeId);

private:
    GuildEndpoints& _server;
    GuildsService& _guilds;
    GuildEvents& _events;
    PlayerWalletService& _wallet;
    ConfigReference<GuildsConfig>& _prices;
    ConfigReference<GuildUpgradesViewConfig>& _gifts;
    AnalyticsEventsSender& _analytics;
};
