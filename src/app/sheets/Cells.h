#pragma once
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
