#pragma once
#include "engine/core/Fields.h"

struct CurrencyViewData {
    std::string Name, Icon;  // a text key, or the name itself
    Colour Color;
    std::string GetName() const;
    /// For its picture: coins and gems have colours of their own.
    Colour Tint() const { return Icon == "cur_coins" || Icon == "cur_gems" ? Colour{} : Color; }
    FIELDS(Name, Icon, Color)
};
/// Name, picture and colour of every currency: assets/config/CurrencyViewConfig.json.
struct CurrencyViewConfig {
    OrderedMap<std::string, CurrencyViewData> Currencies;
    FIELDS(Currencies)
    /// Null, with a line in the log, for an id that nobody knows.
    const CurrencyViewData* GetCurrencyViewData(std::string_view id) const;
};
