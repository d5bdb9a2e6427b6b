#pragma once
#include "engine/ui/Element.h"
#include "modes/battle/BattleMode.h"

class IAdventure;
class ILoadingScreenEvents;
class PopupService;

/// The foes of a level, before the fight. Each mode shows them in its own way.
class FoePreview : public Component {
public:
    virtual void Show(const std::vector<Foes>& foes, int level) = 0;
    /// What one kind of them is called, and its picture in small.
    virtual std::string GetName(const Foes& foes) const = 0;
    virtual const char* GetIcon(const Foes&) const { return "ic_ship"; }
};

/// Off to the fight.
void Launch(const IAdventure& fight, PopupService& popups, ILoadingScreenEvents& loading);
