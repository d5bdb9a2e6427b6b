#include "drilling/run/RunState.h"
#include "engine/ui/Scroll.h"
#include "planets/data/PlanetMilestones.h"
#include "planets/data/PlanetServices.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/ItemCards.h"
#include "tutorial/TutorialCanvas.h"
#include "ui/popups/PopupService.h"

// The second lesson: a broken core has brought something, and it is a weapon. And what Tiv has to say of weapons.

namespace {
bool IsWeapon(const ItemRef& item) { return item && item->Type == Loadout::WeaponKey; }

bool OwnsWeapon(TutorialCanvasView& view) {
    return std::ranges::any_of(view.Service<EquipmentService>().Equipment().Items, IsWeapon);
}

/// Over the result of the first run after a core has fallen, once its buttons are there.
struct EquipmentTutorialStepDestroyedPlanet : DialogTutorialStepBase {
    Task<bool> Play(TutorialCanvasView& view) const override {
        const auto& planets = view.Service<PlanetNormalService>().GetPlanetRepository();
        do co_await Heard(view.Service<LevelProgressionEvents>().OnDoubleResourceHide);
        while (planets.GetMaxLevelReached(0) < 1);
        // from now on the menu begins with the reward
        view.Service<TutorialRepository>().SetTutorialStepComplete(TutorialType::EquipmentTutorial, 1);
        co_await view.Say(Text, Top);
        co_return true;
    }
};

/// Done when all is opened that was taken.
struct EquipmentTutorialClaimReward : ShowButtonWithArrowDialog {
    Task<bool> Play(TutorialCanvasView& view) const override {
        auto& popups = view.Service<PopupService>();
        // taken before, and then the game was closed
        if (!view.Service<PlanetMilestoneService>().GetRewardLine(0).HasUnclaimedRewards()) co_return OwnsWeapon(view);
        Point(view);
        co_await Heard(view.tapped);
        view.Clear();
        do co_await Seconds(0.1);
        while (popups.IsShowing(PopupName::Chests) || popups.IsShowing(PopupName::RewardClaim));
        co_return true;
    }
};

/// The first weapon in storage. A list has no cards for what it does not show, so it scrolls there.
Element* FindWeapon(const TutorialCanvasView& view, const std::string& storage) {
    Element* found = view.FindObject(storage);
    auto* list = found ? found->Get<CardList>() : nullptr;
    if (!list) return nullptr;
    for (const auto* card : list->Owner().GetAll<EquipmentCardView>())
        if (card->IsActive() && IsWeapon(card->Item())) return card->Get<Element>();
    list->SetOffset(list->Offset() + list->cardSize.y);
    return nullptr;
}

struct EquipmentTutorialSelectWeapon : ShowButtonWithArrowDialog {
    Task<bool> Play(TutorialCanvasView& view) const override {
        if (!OwnsWeapon(view)) co_return false;
        view.PointAt([&view, this] { return FindWeapon(view, Target); }, Text, HoleScale);
        const auto& popups = view.Service<PopupService>();
        co_await Until([&popups] { return popups.IsShowing(PopupName::EquipmentItem); });
        co_return true;
    }
};

struct EquipmentTutorialEquipWeapon : ShowButtonWithArrowDialog {
    Task<bool> Play(TutorialCanvasView& view) const override {
        Point(view);
        const SlotGroup& weapons = view.Service<EquipmentService>().Loadout().GetSlotGroup(Loadout::WeaponKey);
        co_await Until([&weapons] { return weapons.GetSlotsWithItemsCount() > 0; });
        co_return true;
    }
};

/// On the ship this time, to raise it. Who flies without one has nothing to learn here.
struct PilotFightTutorialStepSelectWeapon : ShowButtonWithArrowDialog {
    Task<bool> Play(TutorialCanvasView& view) const override {
        const SlotGroup& weapons = view.Service<EquipmentService>().Loadout().GetSlotGroup(Loadout::WeaponKey);
        if (weapons.IsSlotFree(0)) co_return false;
        co_return co_await ShowButtonWithArrowDialog::Play(view);
    }
};
}  // namespace

void RegisterEquipmentTutorial() {
    RegisterKind<TutorialPage, EquipmentTutorialStepDestroyedPlanet>("EquipmentTutorialStepDestroyedPlanet");
    RegisterKind<TutorialPage, EquipmentTutorialClaimReward>("EquipmentTutorialClaimReward");
    RegisterKind<TutorialPage, PilotFightTutorialStepSelectWeapon>("PilotFightTutorialStepSelectWeapon");
    RegisterKind<TutorialPage, EquipmentTutorialSelectWeapon>("EquipmentTutorialSelectWeapon");
    RegisterKind<TutorialPage, EquipmentTutorialEquipWeapon>("EquipmentTutorialEquipWeapon");
}
