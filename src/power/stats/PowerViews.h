#pragma once
#include "engine/motion/Tweens.h"
#include "engine/ui/Controls.h"
#include "power/stats/ShipStatsProxy.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

/// One stat in a list: its name, its value, and by how much that would grow.
class StatLineView : public Component {
public:
    Image *back = nullptr, *icon = nullptr;
    Label *label = nullptr, *value = nullptr, *gain = nullptr;
    Colour odd = Colour::Hex(0x1F4164), even = Colour::Hex(0x183450);
    FIELDS(back, icon, label, value, gain, odd, even)
    /// `line` is its number in the list: every second one is darker.
    void Init(std::string_view picture, std::string_view nameKey, std::string_view text, std::string_view more,
              int line);
    /// As many lines as that, new ones made below `parent`.
    static void Fit(std::vector<StatLineView*>& lines, size_t count, Element& parent, Templates& templates,
                    Container& services);
};
