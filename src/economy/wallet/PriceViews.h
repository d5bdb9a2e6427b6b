#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/CurrencyViews.h"
#include "economy/wallet/Wallet.h"
#include "engine/draw/Palette.h"
#include "engine/motion/Tweens.h"
#include "engine/ui/Controls.h"

class Templates;

/// Shows a price in gems; when there are too few it is red, and the button grey:
///
///     <button style="blue" key="REVIVE" price=" " priceIcon="cur_gems" name="revive"><GemsPriceButton/></button>
class GemsPriceButton : public Component {
public:
    Label* price = nullptr;
    Colour notEnough = Palette::TextLoss;
    FIELDS(price, notEnough)
    NEEDS(_wallet, _events)
    void OnCreated() override;
    void SetCost(double cost);
    void SetInteractable(bool isInteractable) { Get<Button>()->SetInteractable(isInteractable); }
    void RedrawCostColor();
    double Cost = 0;
    Subject<> OnButtonClicked;

protected:
    virtual void Clicked() { OnButtonClicked.Raise(); }
    PlayerWalletService* _wallet = nullptr;
    PlayerWalletEvents* _events = nullptr;
    Subscriptions _subscriptions;
};
/// Pays, and tells whether it could. Its owner hands out what was bought.
class BuyWithGemsButton : public GemsPriceButton {
public:
    Subject<> OnBuySuccess, OnBuyFail;
    void TryBuyWithGem();

protected:
    void Clicked() override {
        GemsPriceButton::Clicked();
        TryBuyWithGem();
    }
};

/// Buys as many as the resource allows, within its bounds. It joins a button like the one above.
class BuyWithResourceButton : public Component {
public:
    Label *label = nullptr, *price = nullptr;
    Maybe<Image> priceIcon;
    Colour enough = Palette::Cream, notEnough = Palette::TextLoss;
    FIELDS(label, price, priceIcon, enough, notEnough)
    NEEDS(_wallet, _events, _views)
    /// Once for each button.
    void Init(std::string resourceType, double cost, int minAmount, int maxAmount);
    void SetResource(std::string resourceType);
    void SetCostAndMinMaxAmount(double cost, int minAmount, int maxAmount);
    void RedrawCost();
    int GetMaxBuyAmount(double currencyAmount) const;
    void TryBuy();
    Subject<int> OnBuySuccess;
    Subject<> OnBuyFail;

private:
    PlayerWalletService* _wallet = nullptr;
    PlayerWalletEvents* _events = nullptr;
    ConfigReference<CurrencyViewConfig>* _views = nullptr;
    std::string _resource;
    double _cost = 0;
    int _min = 1, _max = 1;
    Subscriptions _subscriptions;
};

/// One line of a price: what the player owns of what it takes. A tap names the currency.
class PriceSlotView : public Component {
public:
    Image* icon = nullptr;
    Label* price = nullptr;
    FIELDS(icon, price)
    NEEDS(_views)
    void Init(std::string currencyType, double price, double currentAmount);
    std::string CurrencyType;

private:
    ConfigReference<CurrencyViewConfig>* _views = nullptr;
    Subscription _click;
};
/// A whole price, one line beside the other: <row name="prices"><PriceList/></row>
class PriceList : public Component {
public:
    NEEDS(_wallet, _templates, _services)
    void Show(const Prices& prices);

private:
    PlayerWalletService* _wallet = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<PriceSlotView*> _lines;
};
