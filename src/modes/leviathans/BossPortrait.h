#pragma once
#include "app/config/ConfigReference.h"
#include "engine/ui/Element.h"

struct BossSpawnConfig;
class Templates;

/// A Leviathan in a menu, as the last fight has left it: what broke off is gone, and its place smokes.
class BossPortrait : public Component {
public:
    NEEDS(_templates, _services, _bosses)
    /// The parts in their order; those missing are whole.
    void Show(const std::string& bossId, const std::vector<double>& partsHealthRatio = {});

private:
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    ConfigReference<BossSpawnConfig>* _bosses = nullptr;
};
