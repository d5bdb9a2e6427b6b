#pragma once
#include "engine/ui/Scroll.h"
#include "power/upgrades/UpgradeViews.h"
#include "ui/popups/Popup.h"

class IPlayerWalletEvents;

/// Where each upgrade stands on its page: units from the middle, and upwards from the lower edge.
struct SkillTreeConfig {
    struct Node {
        std::string Key;
        float X = 0, Y = 0;
        FIELDS(Key, X, Y)
    };
    OrderedMap<UpgradeGroup, std::vector<Node>> Trees;
    FIELDS(Trees)
};

struct SkillTreePopupParameters : PopupParameters {
    explicit SkillTreePopupParameters(std::string group) : Metadata(std::move(group)) {}
    const std::string Metadata;  // an UpgradeGroup by name
};

/// The button of a node while it can be seen.
class SkillTreeUpgradeButton : public Component {
public:
    Image *glow = nullptr, *back = nullptr, *icon = nullptr, *gain = nullptr;
    Label* level = nullptr;
    Element* levelPlace = nullptr;
    UpgradeStarsView* stars = nullptr;
    FIELDS(glow, back, icon, gain, level, levelPlace, stars)
    NEEDS(_purchases, _thresholds, _views, _popups)
    void OnCreated() override;
    void Init(std::shared_ptr<Upgrade> upgrade);
    void Redraw();

private:
    void Tapped();
    bool IsUnknown() const { return _state == UpgradeButtonState::Teased || _state == UpgradeButtonState::Hidden; }
    UpgradePurchaseService* _purchases = nullptr;
    UpgradeThresholdService* _thresholds = nullptr;
    ConfigReference<UpgradesViewConfig>* _views = nullptr;
    PopupService* _popups = nullptr;
    std::shared_ptr<Upgrade> _upgrade;
    UpgradeButtonState _state = UpgradeButtonState::Hidden;
    Subscription _clicked;
};

/// One tree: it grows upwards with what the player has discovered. Nodes have buttons only while they can be seen.
class SkillTreePage : public Element {
public:
    std::string button = "SkillTreeUpgradeButton";
    float topPadding = 260;
    int rowsAhead = 2;  // what the next upgrades lead to, as question marks
    FIELDS_WITH(Element, button, topPadding, rowsAhead)
    NEEDS(_upgrades, _purchases, _layout, _templates, _services)
    void ShowTree(UpgradeGroup group);
    /// After any change of a level or of the wallet.
    void Redraw();
    /// Where to look first, from the upper edge: the lowest upgrade that can be bought, else the lowest that is open.
    float PlaceOfInterest();

    void OnUpdate() override { ShowButtons(); }
    void Draw(Painter& painter) override;

protected:
    Vec2 Measure(float mostWidth) override;
    void Arrange() override;

private:
    struct Node {  // a place on the page, and what stands there
        std::shared_ptr<Upgrade> upgrade;
        Vec2 place;
        int previous = -1;
        UpgradeButtonState state = UpgradeButtonState::Hidden;
        int ahead = 0;  // steps from what the player has discovered
        SkillTreeUpgradeButton* button = nullptr;
    };
    bool IsShown(const Node& node) const { return node.ahead <= rowsAhead; }
    Vec2 PlaceOf(const Node& node) const;
    void ShowButtons();
    void TakeButton(Node& node);
    void GiveBack(Node& node);
    UpgradesService* _upgrades = nullptr;
    UpgradePurchaseService* _purchases = nullptr;
    ConfigReference<SkillTreeConfig>* _layout = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<Node> _nodes;
    float _ground = 0;  // the lowest row stands so high that it can be seen in the middle
    std::vector<SkillTreeUpgradeButton*> _spare;
};

/// Attack, defence and economy: the player's lasting strength.
class SkillTreePopupView : public Popup {
public:
    TabBar* groups = nullptr;
    ScrollView* scroll = nullptr;
    SkillTreePage* tree = nullptr;
    Element* wallet = nullptr;
    std::string walletFact = "SkillTreeCurrency";
    FIELDS(groups, scroll, tree, wallet, walletFact)
    NEEDS(_upgrades, _purchases, _events, _walletEvents, _balances, _currencies, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::SkillTree; }
    bool IsPage() const override { return true; }
    void Show() override { Show(nullptr); }
    void Show(const PopupParameters* parameters) override;
    void OnUpgradeGroupClicked(UpgradeGroup group);

private:
    void ShowGroup(UpgradeGroup group);
    void Redraw();
    void ShowWallet();
    UpgradesService* _upgrades = nullptr;
    UpgradePurchaseService* _purchases = nullptr;
    IUpgradesEvents* _events = nullptr;
    IPlayerWalletEvents* _walletEvents = nullptr;
    PlayerWalletService* _balances = nullptr;
    ConfigReference<CurrencyViewConfig>* _currencies = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    UpgradeGroup _group = UpgradeGroup::Defence;
};
void RegisterSkillTree();
void InstallSkillTree(Container& container);
