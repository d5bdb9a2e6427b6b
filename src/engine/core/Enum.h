#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Names and numbers of one enumeration, read once from its own text. Names are wire formats: never rename one.
class EnumTable {
public:
    explicit EnumTable(const char* text);
    /// Empty for a number without a name. Of several names for one number, the first.
    std::string_view Name(int64_t value) const;
    std::optional<int64_t> Value(std::string_view name) const;
    const std::vector<std::pair<std::string, int64_t>>& Items() const { return _items; }

private:
    std::vector<std::pair<std::string, int64_t>> _items;
};

/// ENUM(Kind, None, Ship = 5, Drill) at namespace level.
#define ENUM(E, ...)                                \
    enum class E : int { __VA_ARGS__ };             \
    inline const EnumTable& TableOf(E) {            \
        static const EnumTable table(#__VA_ARGS__); \
        return table;                               \
    }

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
    { TableOf(e) } -> std::same_as<const EnumTable&>;
};
template <NamedEnum E>
std::string_view NameOf(E value) {
    return TableOf(value).Name(int64_t(value));
}
template <NamedEnum E>
std::optional<E> Parse(std::string_view name) {
    if (const auto value = TableOf(E{}).Value(name)) return E(*value);
    return {};
}
/// All values in the order in which they are written.
template <NamedEnum E>
std::vector<E> ValuesOf() {
    std::vector<E> values;
    for (const auto& item : TableOf(E{}).Items()) values.push_back(E(item.second));
    return values;
}
