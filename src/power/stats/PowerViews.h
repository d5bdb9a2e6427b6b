#pragma once
#include "app/config/ConfigReference.h"
#include "engine/motion/Tweens.h"
#include "engine/ui/Controls.h"
#include "power/stats/ShipStatsProxy.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

/// Runs from the old power level to the new one, and says by how much it went up or down. It ends with its page.
class PowerLevelToastView : public ToastView {
public:
    Element* container = nullptr;
    Label *level = nullptr, *difference = nullptr;
    Image* arrow = nullptr;
    double showDuration = 0.5, runupDuration = 2, hideDuration = 1;
    Colour positive = Colour::Hex(0x3DF2AC), negative = Colour::Hex(0xFF8A7A);
    FIELDS(container, level, difference, arrow, showDuration, runupDuration, hideDuration, positive, negative)
    NEEDS(_tweens, _popups)
    void ShowToast(const ShowToastNotificationEvent& event) override;
    void Redraw(const ShowToastNotificationEvent& event) override;

private:
    Tweens* _tweens = nullptr;
    PopupService* _popups = nullptr;
    Tween _sequence;
    Subscription _pageLeft;
};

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

/// The ship's power, and what it is made of. A tap lists all totals.
class ShowStatsButtonWidget : public Component {
public:
    Label *power = nullptr, *damage = nullptr, *health = nullptr, *defence = nullptr;
    FIELDS(power, damage, health, defence)
    NEEDS(_popups, _proxies, _events)
    void OnCreated() override;
    void UpdatePowerText();

private:
    PopupService* _popups = nullptr;
    StatProxyService* _proxies = nullptr;
    IStatsProxyEvents* _events = nullptr;
    Subscriptions _subscriptions;
};

struct StatsCollectionViewData {
    ::StatGroup StatGroup = ::StatGroup::Damage;
    std::string Icon, Title;                     // a picture and a text key
    bool Percentage = false, Separator = false;  // a space follows
    FIELDS(StatGroup, Icon, Title, Percentage, Separator)
};
/// Which totals are listed, in order: assets/config/StatsCollectionViewConfig.json.
struct StatsCollectionViewConfig {
    std::vector<StatsCollectionViewData> Stats;
    FIELDS(Stats)
};
class StatsCollectionPopupView : public Popup {
public:
    Element* stats = nullptr;
    FIELDS(stats)
    NEEDS(_proxies, _views, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::StatsCollection; }
    void Show() override;

private:
    StatProxyService* _proxies = nullptr;
    ConfigReference<StatsCollectionViewConfig>* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};
void RegisterPowerViews();
