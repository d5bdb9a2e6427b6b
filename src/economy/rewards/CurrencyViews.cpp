#include "economy/rewards/CurrencyViews.h"

#include "engine/ui/Texts.h"
#include "ui/texts/Localization.h"

std::string CurrencyViewData::GetName() const { return Localization::Has(Name) ? Texts::Get(Name) : Name; }
const CurrencyViewData* CurrencyViewConfig::GetCurrencyViewData(std::string_view id) const {
    const CurrencyViewData* found = Currencies.Find(id);
    if (!found) Log::Error(Format("CurrencyViewData for {0} not found", {id}));
    return found;
}
