#pragma once
#include "engine/core/Fields.h"

struct CurrencyViewData {
    std::string Name, Icon;  // a text key, or the name itself
    Colour Color;
    std::string GetName() const;
    FIELDS(Name, Icon, Color)
};
/// Name, picture and colour of every currency: assets/config/CurrencyViewConfig.json.
struct CurrencyViewConfig {
    OrderedMap<std::string, CurrencyViewData> Currencies;
    FIELDS(Currencies)
    /// Null, with a line in the log, for an id that nobody knows.
    const CurrencyViewData* GetCurrencyViewData(std::string_view id) const;
};
