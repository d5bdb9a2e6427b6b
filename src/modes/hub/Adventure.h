#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Stream.h"
#include "ui/popups/BottomHudEvents.h"
#include "ui/popups/PopupName.h"

/// Something that the adventures tab leads to. Whoever binds one gets a card there; its look and its place among the
/// others are a line in AdventuresPopupView.xml.
class IAdventure {
public:
    virtual ~IAdventure() = default;
    /// What its card opens.
    virtual PopupName GetMenu() const = 0;
    /// The scene from which players come back to that menu; empty if there is none.
    virtual std::string_view GetScene() const = 0;
    /// The tab on which that menu lies then.
    virtual HudKey GetTab() const { return HudKey::Adventures; }
    /// The popup in which its door stands; none: the page of the adventures.
    virtual PopupName GetPlace() const { return PopupName::None; }
    virtual bool IsUnlocked() const = 0;
    /// What opens it.
    virtual std::string GetUnlockConfigDescription() const = 0;
    /// Why a tap on its card opens nothing; empty if it does.
    virtual std::string GetRefusal() const { return IsUnlocked() ? "" : GetUnlockConfigDescription(); }
    /// How far the player is: "Level 28".
    virtual std::string GetProgressText() const = 0;
    /// Until its event ends; 0: it has none.
    virtual double GetSecondsLeft() const { return 0; }
    /// Something can be done or collected there right now.
    virtual bool HasNews() const = 0;
    /// Tells of news while its card is on the screen. Of money the card hears by itself.
    virtual const Stream<>* Changes() const { return nullptr; }
};
