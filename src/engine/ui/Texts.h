#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// Texts by key, in the language of the player. The game sets the lookup; a missing key shows as itself. All that is on
/// the screen follows a new lookup.
class Texts {
public:
    using Lookup = std::function<std::optional<std::string>(std::string_view key)>;
    static void SetLookup(Lookup lookup);
    static std::string Get(std::string_view key);
    /// Grows with each lookup.
    static int Version() { return _version; }

private:
    static inline int _version = 0;
};
