#pragma once
#include "engine/core/Json.h"
#include "engine/core/Sheet.h"

// Lists in one cell of a balance table: "Resource:Gems:50;Item:Missile1_r3:1".

struct StringStringObject {
    std::string stringValue1, stringValue2;
    FIELDS(stringValue1, stringValue2)
};
struct StringDoubleObject {
    std::string stringValue;
    double doubleValue = 0;
    FIELDS(stringValue, doubleValue)
};
/// In reward cells: kind, id and amount.
struct StringStringDoubleObject {
    std::string stringValue1, stringValue2;
    double doubleValue = 0;
    FIELDS(stringValue1, stringValue2, doubleValue)
};
using StringList = std::vector<std::string>;
using StringStringList = std::vector<StringStringObject>;
using StringDoubleList = std::vector<StringDoubleObject>;
using StringStringDoubleList = std::vector<StringStringDoubleObject>;

/// The value that a cell names; any other word is a DataError that names the sheet.
template <NamedEnum E>
E Named(std::string_view name, std::string_view sheet) {
    if (const auto value = Parse<E>(name)) return *value;
    throw DataError(Format("{0}: {1} is no name that the game knows", {sheet, name}));
}
/// A cell as a map. The word "Empty" stands for nothing; the same name twice is a DataError.
template <class K, class R>
OrderedMap<K, double> PairsOf(const StringDoubleList& cell, std::string_view sheet, R read) {
    OrderedMap<K, double> pairs;
    for (const auto& [name, value] : cell) {
        if (name == "Empty") continue;
        const K key = read(name);
        if (pairs.Contains(key)) throw DataError(Format("{0}: {1} stands twice in one cell", {sheet, name}));
        pairs[key] = value;
    }
    return pairs;
}
template <NamedEnum E>
OrderedMap<E, double> ValuesByName(const StringDoubleList& cell, std::string_view sheet) {
    return PairsOf<E>(cell, sheet, [sheet](const std::string& name) { return Named<E>(name, sheet); });
}
