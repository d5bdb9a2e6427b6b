#pragma once
#include <unordered_set>

#include "app/config/ConfigReference.h"

/// Names that nobody may take: assets/config/Profanity.json.
struct ProfanityWords {
    std::unordered_set<std::string> WordsBlacklist;  // in small letters
    void Load();
};
class ProfanityFilter {
public:
    explicit ProfanityFilter(ConfigReference<ProfanityWords>& words) : _words(words) {}
    /// The whole name is one of them, in any case.
    bool IsBadWord(std::string_view name) const;

private:
    ConfigReference<ProfanityWords>& _words;
};

/// The keys of what a player is told of a name that will not do. `Length` may have places for the least and the most.
struct NameTexts {
    const char *Empty, *Length, *Same, *Refused;
};

/// What pilots and guilds may be called:
///
///     if (const std::string no = _names.WhyNot(name, GuildNames); !no.empty()) return ToastHelper::Refuse(no);
class NameRule {
public:
    static constexpr int Least = 3, Most = 18;  // UTF-16 units, as servers count
    explicit NameRule(ProfanityFilter& filter) : _filter(filter) {}
    /// What the player is told, or nothing if the name will do. `current` is the one it would replace.
    std::string WhyNot(std::string_view name, const NameTexts& texts, std::string_view current = {}) const;

private:
    ProfanityFilter& _filter;
};
