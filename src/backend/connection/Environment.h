#pragma once
#include "engine/core/Files.h"
#include "engine/core/Json.h"

ENUM(EnvironmentName, Local, Dev, Prod)

/// Which game server this build talks to: assets/config/EnvironmentConfig.json. The local one is part of the game.
struct EnvironmentConfig {
    EnvironmentName Env = EnvironmentName::Local;
    std::string WebShopLogin;  // the name of that procedure
    FIELDS(Env, WebShopLogin)
    static const EnvironmentConfig& Get() {
        static const auto config = FromJson<EnvironmentConfig>(Assets::Read("config/EnvironmentConfig.json"));
        return config;
    }
};
