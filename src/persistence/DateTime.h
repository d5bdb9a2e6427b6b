#pragma once
#include <cstdint>
#include <string>
#include <string_view>

/// A moment in a save, as ISO 8601 text. The default is the first moment of year 1: never.
struct DateTime {
    static constexpr int64_t Never = -62135596800;
    int64_t unixSeconds = Never;
    std::string ToText() const;
    bool FromText(std::string_view text);
    auto operator<=>(const DateTime&) const = default;
};
