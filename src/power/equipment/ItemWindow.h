#pragma once
#include "power/equipment/ItemCards.h"
#include "ui/popups/Popup.h"

class StatLineView;
struct SharedRarityColorConfig;

/// What the windows of all items share: the card, what the item is called, and its numbers.
class ItemWindow : public Popup {
public:
    ItemCard* card = nullptr;
    Label *title = nullptr, *description = nullptr;
    Element* stats = nullptr;
    FIELDS(card, title, description, stats)
    NEEDS(_views, _statViews, _templates, _services)

protected:
    struct StatText {
        StatType Stat;
        std::string Value, Gain;  // the gain of the next level, if it is told
    };
    void ShowGroup(std::string_view groupId);
    void ShowStats(const std::vector<StatText>& texts);
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemStatDisplayConfig>* _statViews = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;

private:
    std::vector<StatLineView*> _lines;
};

/// An item that somebody wears or could wear: also its rarity, and what each rarity adds.
class GearWindow : public ItemWindow {
public:
    Label* rarity = nullptr;
    Image* rarityBack = nullptr;
    Element *bonuses = nullptr, *bonusTitle = nullptr;
    FIELDS_WITH(ItemWindow, rarity, rarityBack, bonuses, bonusTitle)
    NEEDS_WITH(ItemWindow, _colours)

protected:
    void ShowItem(const ItemRef& item);

private:
    ConfigReference<SharedRarityColorConfig>* _colours = nullptr;
};
void RegisterItemWindows();
