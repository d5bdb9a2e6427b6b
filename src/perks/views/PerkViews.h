#pragma once
#include "combat/effects/VfxEvents.h"
#include "engine/scene/Templates.h"
#include "perks/service/PerkService.h"

class Element;
class Image;
class ItemCard;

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
/// All chosen perks, wherever a screen of the fight has room for them. It is gone while there are none.
class ActivePerksView : public Component {
public:
    std::string slot = "ActivePerkSlotView";
    Element* container = nullptr;
    FIELDS(slot, container)
    void Inject(IPerkService* perks, Templates& templates, Container& services) {
        _perks = perks, _templates = &templates, _services = &services;
    }
    void OnCreated() override;

private:
    IPerkService* _perks = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};

/// The effect of a perk while it runs: it fills, and goes when it is full or its perk says so.
class PerkStatusView : public Component {
public:
    Image *background = nullptr, *icon = nullptr, *progress = nullptr;
    FIELDS(background, icon, progress)
    NEEDS(_clock)
    void Init(const ShowStatusEvent& event, Rarity rarity, const PerkView& view);
    void OnUpdate() override;

private:
    Clock* _clock = nullptr;
    ShowStatusEvent _event;
    Subscription _clicked;
};
class PerkStatusSpawner : public Component {
public:
    std::string icon = "PerkStatusView";
    FIELDS(icon)
    NEEDS(_vfx, _views, _templates, _services)
    void OnCreated() override;

private:
    IVfxEvents* _vfx = nullptr;
    ConfigReference<PerksViewConfig>* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Subscription _shown;
};
void RegisterPerkViews();
