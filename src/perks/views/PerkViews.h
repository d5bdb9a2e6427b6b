#pragma once
#include "combat/effects/VfxEvents.h"
#include "engine/scene/Templates.h"
#include "perks/service/PerkService.h"

struct PerkView {
    PerkType Type = PerkType::Default;
    std::string Icon, Title, Description;  // a picture and two text keys
    std::vector<double> Values;            // of its row in the table, without their signs
    std::string GetTitle() const;
    /// {0} in the text is the first value.
    std::string GetDescription() const;
    /// Both, for whoever taps on a perk that he has.
    void ShowToast() const;
    FIELDS(Type, Icon, Title, Description)
};
/// How perks look and what they say: assets/config/PerksViewConfig.json.
struct PerksViewConfig {
    OrderedMap<Rarity, std::vector<PerkView>> PerkViews;
    FIELDS(PerkViews)
    void Load();
    /// Null for a perk without a view. Throws std::out_of_range for a rarity without any.
    const PerkView* GetPerkView(PerkType type, Rarity rarity) const;
    /// Of whatever rarity. A perk without a view counts as a common one.
    std::pair<const PerkView*, Rarity> SearchPerkView(PerkType type) const;
};

/// A chosen perk in a list.
class ActivePerkSlotView : public Component {
public:
    NEEDS(_views)
    void Initialize(const PerkData& perk);
    void Show(const PerkView& view, Rarity rarity);

private:
    ConfigReference<PerksViewConfig>* _views = nullptr;
    Subscription _clicked;
};
