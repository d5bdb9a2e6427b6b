#pragma once
#include <map>
#include <set>

#include "engine/ui/Controls.h"
#include "store/films/RewardedAdButton.h"
#include "store/offers/BuyButton.h"
#include "store/sale/StoreIapService.h"
#include "ui/popups/Popup.h"

// What a button shows to whoever looks at the screen.

inline std::string PathOf(const Element& button) {
    std::string path;
    for (const Object* at = &button.Owner(); at->Parent(); at = at->Parent()) {
        if (at->Name().empty()) continue;
        int before = 0;  // of the same name
        for (const Object* each : at->Parent()->Children()) {
            if (each == at) break;
            before += each->Name() == at->Name();
        }
        path = at->Name() + (before ? std::to_string(before) : "") + (path.empty() ? "" : "/") + path;
    }
    return path;
}
/// On it, or on the card that it fills; what stands on it may have one of its own.
inline bool HasDot(const Button& button) {
    const Object* card = button.Owner().Parent();
    const bool isFace = card && card->GetAll<Button>().size() == 1;
    return std::ranges::any_of((isFace ? *card : button.Owner()).GetAll<Image>(), [&](const Image* image) {
        return image->picture == "dot" && image->IsActive() &&
               (isFace || image->Owner().GetInParents<Button>() == &button);
    });
}
inline bool IsFilm(Button& button) { return !button.Owner().GetAll<RewardedAdButtonView>().empty(); }
inline std::optional<BuyFace> FaceOf(Button& button) {
    const auto buys = button.Owner().GetAll<BuyButton>();
    return buys.empty() ? std::nullopt : std::optional(buys[0]->Face());
}
inline const IapProductConfig* ProductOf(Button& button) {
    static const auto catalogue = FromJson<IapCatalogConfig>(Assets::Read("config/IapCatalogConfig.json"));
    const auto sale = button.Owner().GetAll<IapButtonView>();
    return sale.empty() ? nullptr : catalogue.GetProduct(sale[0]->Product());
}

/// Where dots lead: on to others, and in the end to a film, to an offer, or nowhere.
class DotTrails {
public:
    /// One of all buttons, before each tap. `top` is the page or window that he looks at.
    void See(Button& button, const Popup* top) {
        if (!button.IsActive() && _lit.empty()) return;
        const std::string path = PathOf(button);
        const bool isLit = button.IsActive() && HasDot(button);
        if (isLit)
            _lit.insert(path);
        else
            _lit.erase(path);
        const bool isSold = IsFilm(button) || FaceOf(button) == BuyFace::Film ||
                            (ProductOf(button) && path.find("OfferPopupView") != path.npos);
        if (isSold) _sold.insert(path);
        const bool isBehind = top && top != _from && button.Owner().GetInParents<Popup>() == top;
        if (_door.empty() || !isBehind || !button.IsActive()) return;
        const bool isAlone = !top->IsPage();  // pages have films and prices for many things
        if (!isSold && (isLit || button.glows)) _next[_door].insert(path);
        if (isSold && (isLit || isAlone)) _sold.insert(_door);
    }
    /// He taps it.
    void Follow(Button& button, const Popup* top) {
        const bool isInside = top && !top->IsPage(), isTab = button.Owner().GetInParents<TabBar>();
        _from = isInside || isTab ? nullptr : top;  // what he finds may have been there before
        if (HasDot(button) || button.glows)
            _door = PathOf(button);
        else if (!isTab)
            _door.clear();
    }
    /// He begins again, at home.
    void Restart() { _lit.clear(), _door.clear(); }

    /// Of those that he saw since then and that never went out: what waits for a film or for money, or else the others.
    std::vector<std::string> Lit(bool areSold) const {
        std::vector<std::string> found;
        for (const std::string& dot : _lit)
            if (LeadsToSale(dot) == areSold) found.push_back(dot);
        return found;
    }

private:
    bool LeadsToSale(const std::string& dot, int steps = 0) const {
        constexpr int Most = 5;
        if (_sold.contains(dot)) return true;
        const auto next = _next.find(dot);
        return next != _next.end() && steps < Most &&
               std::ranges::any_of(next->second, [&](const std::string& each) { return LeadsToSale(each, steps + 1); });
    }
    std::set<std::string> _lit, _sold;
    std::string _door;             // the last one with a dot, or in gold
    const Popup* _from = nullptr;  // where it stood
    std::map<std::string, std::set<std::string>> _next;
};
