#pragma once
#include "engine/core/Enum.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Object.h"

class Image;
class Label;
class StoreIapService;
struct IapEvents;

/// Real money · gems · too few of them · keys · a film · one that need not be watched · a gift · one beside a golden
/// button · no price yet · paid, and on its way · until the next film · not its turn · bought.
ENUM(BuyFace, Price, Gems, Dear, Keys, Film, Filmless, Free, FreeToo, Loading, Coming, Wait, Locked, Taken)

/// The one button for whatever can be bought or taken. It keeps its place and size; only its face changes:
///
///     <buy name="buy" height="100" fill="X"/>
class BuyButton : public Component {
public:
    Image* icon = nullptr;
    Label *label = nullptr, *sub = nullptr;
    double turnTime = 0.2;
    FIELDS(icon, label, sub, turnTime)
    NEEDS(_tweens)
    Colour keyColour = Colour::Hex(0xFFFFFF);  // of the keys that it takes
    /// Some faces have words of their own. `below` is a second, small line.
    void Show(BuyFace face, std::string_view text = {}, std::string_view below = {});
    void OnCreated() override;
    BuyFace Face() const { return _face.value_or(BuyFace::Loading); }

private:
    void TurnOver();
    void Draw();
    Tweens* _tweens = nullptr;
    std::optional<BuyFace> _face;
    std::string _text, _below;
    bool _isTurning = false;
    Tween _turn, _spin;
    Subscription _tapped;
};

/// Makes such a button sell a product, and follow what becomes of it: <buy name="buy"><IapButtonView/></buy>
class IapButtonView : public Component {
public:
    NEEDS(_store, _events)
    void Init(std::string productId);
    /// The button shows something else now.
    void Stop() {
        _subscriptions.Clear();
        _productId.clear();
    }
    const std::string& Product() const { return _productId; }
    Subject<> OnIapCompleted;

private:
    void Redraw();
    void Buy();
    StoreIapService* _store = nullptr;
    IapEvents* _events = nullptr;
    std::string _productId;
    Subscriptions _subscriptions;
};

void RegisterBuyButtons();
