#pragma once
#include "engine/motion/Tweens.h"
#include "engine/ui/Scroll.h"
#include "power/equipment/MergeCards.h"
#include "ui/popups/Popup.h"

class RewardGiverService;

struct EquipmentMergePopupViewParameters : PopupParameters {
    explicit EquipmentMergePopupViewParameters(bool isFromEquipment) : IsFromEquipment(isFromEquipment) {}
    bool IsFromEquipment;  // else modules
};

/// The player picks an item to improve, and what it takes. Everything that could go into a merge lies below.
class EquipmentMergePopupView : public Popup {
public:
    Element *pane = nullptr, *invitation = nullptr, *requirements = nullptr, *nothing = nullptr;
    MergeEquipmentCardView *base = nullptr, *result = nullptr;
    Label* title = nullptr;
    MergeGains* gains = nullptr;
    CardList* storage = nullptr;
    EquipmentFilterButtonView* sort = nullptr;
    Button *merge = nullptr, *mergeOff = nullptr, *mergeAll = nullptr, *mergeAllOff = nullptr, *info = nullptr;
    FIELDS(pane, invitation, requirements, nothing, base, result, title, gains, storage, sort, merge, mergeOff,
           mergeAll, mergeAllOff, info)
    NEEDS(_popups, _merging, _equipment, _rewards, _views)
    PopupName GetPopupName() const override { return PopupName::EquipmentMerge; }
    void OnCreated() override;
    void Show(const PopupParameters* parameters) override;
    void Hide() override;

private:
    void Reload();
    void Redraw();
    void ClearRecipe();
    void SortStorage();
    void DrawIngredient(MergeEquipmentCardView& card, const IngredientRef& ingredient);
    void DrawRequirements();
    void Add(const IngredientRef& ingredient);
    void TakeOut(const IngredientRef& ingredient);
    void SetBase(const IngredientRef& ingredient);
    void Merge();
    void MergeAll();
    const EquipmentMergeService::Items& OwnedItems() const;
    PopupService* _popups = nullptr;
    EquipmentMergeService* _merging = nullptr;
    EquipmentService* _equipment = nullptr;
    RewardGiverService* _rewards = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;

    bool _isFromEquipment = true;
    std::vector<IngredientRef> _ingredients;          // in the order on the screen
    std::unordered_map<std::string, bool> _canMerge;  // by item id
    std::vector<MergeEquipmentCardView*> _required;
    ItemRecipe _recipe;
};

/// Which things turn into which.
class MergeRecipesPopupView : public Popup {
public:
    Element *equipment = nullptr, *modules = nullptr;
    FIELDS(equipment, modules)
    PopupName GetPopupName() const override { return PopupName::MergeRecipes; }
    void Show(const PopupParameters* parameters) override;
};

struct MergeAnimationPopupParameters : PopupParameters {
    MergeAnimationPopupParameters(const ItemRecipe& recipe, std::function<void()> onComplete)
        : ItemRecipe(recipe), OnComplete(std::move(onComplete)) {}
    ::ItemRecipe ItemRecipe;
    std::function<void()> OnComplete;
};

/// The ingredients fly together, and out comes the new item.
class MergeSuccessPopupView : public Popup {
public:
    Element *pieces = nullptr, *flash = nullptr, *rays = nullptr, *ribbon = nullptr, *sparks = nullptr;
    MergeEquipmentCardView* result = nullptr;
    Label *itemName = nullptr, *continueText = nullptr;
    MergeGains* gains = nullptr;
    Button *skipButton = nullptr, *continueButton = nullptr;
    double _punchScaleDuration = 0.5;
    FIELDS(pieces, flash, rays, ribbon, sparks, result, itemName, continueText, gains, skipButton, continueButton,
           _punchScaleDuration)
    NEEDS(_popups, _views)
    PopupName GetPopupName() const override { return PopupName::MergeSuccess; }
    void Show(const PopupParameters* parameters) override;

private:
    Tween FlyTogether(const std::vector<Element*>& cards);
    Tween Grow(Element& element, double seconds);
    void Finish();
    void OnContinueButtonClicked();
    PopupService* _popups = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    std::function<void()> _onComplete;
    Tween _reveal;
    bool _isSkipped = false;
};
void RegisterMergeScreen();
