#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/RewardCards.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "power/chests/ChestViews.h"
#include "ui/popups/Popup.h"

class PopupService;
class ScrollView;
struct EquipmentViewConfig;

/// A chest shakes, opens, and its prizes pop out one after another. Several chests open as one.
class ChestsPopupView : public Popup {
public:
    Button *continueButton = nullptr, *skipButton = nullptr;
    Image *closedChest = nullptr, *openChest = nullptr;
    Element *light = nullptr, *rays = nullptr, *nameAndRarity = nullptr;
    Label *name = nullptr, *rarity = nullptr;
    Grid* cards = nullptr;
    ScrollView* scroll = nullptr;
    double itemInterval = 0.1, itemAnimDuration = 0.5, chestAnimDuration = 1.2;
    FIELDS(continueButton, skipButton, closedChest, openChest, light, rays, nameAndRarity, name, rarity, cards, scroll,
           itemInterval, itemAnimDuration, chestAnimDuration)
    NEEDS(_popups, _views, _rewards, _items, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::Chests; }
    bool EndsPrompts() const override { return true; }
    void Show(const PopupParameters* parameters) override;

private:
    void PlayChest();
    void AddCard(const IPrize& prize, size_t index, size_t count);
    void ShowEnd(const std::vector<std::shared_ptr<IPrize>>& prizes);
    PopupService* _popups = nullptr;
    ConfigReference<ChestsViewConfig>* _views = nullptr;
    RewardViewService* _rewards = nullptr;
    ConfigReference<EquipmentViewConfig>* _items = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<Tween> _running;
    bool _isSkipped = false;
};
void RegisterChestPopup();
