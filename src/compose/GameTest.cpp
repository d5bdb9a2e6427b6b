#include <gtest/gtest.h>

#include <filesystem>

#include "compose/Game.h"
#include "engine/Engine.h"
#include "ui/texts/Localization.h"

TEST(Game, EveryViewCanBeRead) {
    RegisterGame();
    EngineOptions options;
    options.isSilent = true;
    options.dataFolder = std::filesystem::temp_directory_path() / "kestrium-game-test";
    Engine engine(options);
    for (const std::string& name : engine.templates.Names()) {
        if (name.starts_with("Gallery")) continue;  // a program of its own
        std::string error;
        try {
            engine.templates.Check(name);
        } catch (const std::exception& e) {
            error = e.what();
        }
        EXPECT_EQ(error, "");
    }
}

TEST(Texts, EveryLanguageHasAllOfThem) {
    const auto& locales = VendrelLocalization::AvailableLocales();
    for (const Locale& locale : locales) {
        std::unordered_map<std::string_view, std::string_view> texts;
        for (const auto& [key, text] : VendrelLocalization::Table(locale.Code)) texts[key] = text;
        for (const auto& [key, english] : VendrelLocalization::Table(locales.front().Code)) {
            const auto found = texts.find(key);
            if (found == texts.end()) {
                ADD_FAILURE() << locale.Code << " lacks " << key;
                continue;
            }
            for (const char* place : {"{0}", "{1}", "{2}"})
                EXPECT_EQ(english.find(place) == std::string::npos, found->second.find(place) == std::string_view::npos)
                    << locale.Code << ": " << key;
        }
    }
}
