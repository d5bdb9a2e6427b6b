#pragma once
#include "app/shell/Scenes.h"

/// The kind of game that a scene plays. Each scene binds its own, and whoever works differently from mode to mode asks
/// a field of it, never its name.
struct GameMode {
    std::string_view id;                     // the mode as a whole, in reports and saved prompts
    std::string_view reportName;             // one run of it, in reports
    const char* titleKey = nullptr;          // on the pause screen; without one that shows the planet's name
    const char* quitKey = "PAUSE_QUIT_ASK";  // what leaving it early means
    const char* menu = SceneNames::Menu;     // the scene that it is begun from, and ends in
    bool isHard = false;                     // marked by a skull
    bool hasLevels = false;                  // of a planet, one after the other: the pause screen shows how far one is
    bool hasPlanet = true;                   // with stones; the selected one lends its perks
    bool hasTwoSides = false;                // each lends its perks by itself, and no planet does
    bool hasExperience = false;              // perks are earned on the way
    bool offersEarlyRevive = true;           // also to whoever has not lost many ships yet
    bool paysCoins = true;                   // beside its minerals
    bool hasHeadStart = false;               // a run may begin beyond the first level, and is paid for those before
    bool hasOffers = false;                  // one drops in after each run
    const char* eventTimer = nullptr;        // of the event it belongs to: once that has ended no other run begins
};

namespace GameModes {
inline constexpr GameMode Campaign{.id = "linear",
                                   .reportName = "linear",
                                   .hasLevels = true,
                                   .hasExperience = true,
                                   .offersEarlyRevive = false,
                                   .hasOffers = true};
inline constexpr GameMode HardCampaign = [] {
    GameMode mode = Campaign;
    mode.reportName = "hard";
    mode.isHard = true;
    return mode;
}();
inline constexpr GameMode VoidBreaker{.id = "vb",
                                      .reportName = "vb",
                                      .menu = SceneNames::VoidBreakerMenu,
                                      .paysCoins = false,
                                      .hasHeadStart = true,
                                      .eventTimer = "ScheduleEvent.VoidBreaker"};
inline constexpr GameMode Survival{.id = "survival",
                                   .reportName = "survival",
                                   .titleKey = "SURVIVAL_MODE_NAME",
                                   .menu = SceneNames::SurvivalMenu,
                                   .hasPlanet = false,
                                   .hasExperience = true,
                                   .paysCoins = false,
                                   .eventTimer = "ScheduleEvent.Survival"};
}  // namespace GameModes
