#pragma once
#include "power/equipment/ItemCards.h"
#include "power/equipment/Merging.h"

class StatProxyService;

/// An ingredient on its card: an item or a token, for the merge screen and for what it shows afterwards.
class MergeEquipmentCardView : public Component {
public:
    using Tap = std::function<void()>;
    NEEDS(_views, _types)
    void SetMergeIngredient(IngredientRef ingredient);
    void SetActiveState(Tap onClick) { SetState(CardState::Open, false, std::move(onClick)); }
    void SetDarkenState() { SetState(CardState::Open, true, nullptr); }
    void SetAssignedState(Tap onClick) { SetState(CardState::Taken, false, std::move(onClick)); }
    void SetEmptyState();
    const IngredientRef& GetMergeIngredient() const { return _ingredient; }
    /// Marks it: all that it needs is there.
    void SetCanMerge(bool canMerge) { Card().mark = canMerge ? "EQUIPMENT_MERGE_READY" : ""; }
    void SetEquippedLabelVisible(bool isVisible);

private:
    ItemCard& Card() const { return *Get<ItemCard>(); }
    void SetState(CardState state, bool isDark, Tap onClick);
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemsTypeViewConfig>* _types = nullptr;
    IngredientRef _ingredient;
    Subscription _click;
};

/// What a merge changes: one line for each number, and the bonus that the new rarity brings.
class MergeGains : public Component {
public:
    NEEDS(_proxies, _equipment, _views, _stats, _templates, _services)
    void Show(const Item& base, const Item& result);
    void Clear() { Fill({}); }
    /// Those that say something, from top to bottom.
    std::span<Label* const> Lines() const { return std::span(_lines).first(_used); }

private:
    void Fill(const std::vector<std::string>& texts);
    StatProxyService* _proxies = nullptr;
    EquipmentService* _equipment = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemStatDisplayConfig>* _stats = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<Label*> _lines;
    size_t _used = 0;
};

void RegisterMergeCards();
