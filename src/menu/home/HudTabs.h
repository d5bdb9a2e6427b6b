#pragma once
#include "engine/scene/Object.h"
#include "ui/popups/BottomHudEvents.h"

/// One tab, and the page behind it. Stands on the bar, in the order of the tabs.
class BottomHUDButton : public Component {
public:
    std::string title, icon;  // text key and picture
    FIELDS(title, icon)
    virtual HudKey Key() const = 0;
    virtual void OpenPopup(const std::string& metadata) = 0;
    virtual void ClosePopup() = 0;
    virtual bool IsButtonAvailable() const { return true; }
    /// What a tap on a locked tab says.
    virtual std::string LockedText() const { return {}; }
    /// Something new or to collect lies behind it. `Watch` is told to ask again whenever that can have changed.
    virtual bool HasNews() const { return false; }
    /// Nothing new, but something that can be improved.
    virtual bool HasGain() const { return false; }
    virtual void Watch(std::function<void()> /*redraw*/) {}
};

void RegisterHudTabs();
