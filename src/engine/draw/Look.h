#pragma once
#include "engine/core/Json.h"

/// assets/look.json: colours, borders, effects, sizes. Read once; its colours can then be named wherever a colour is
/// read: "ember", or "Epic" for the letters of that rarity.
const Json& Look();
