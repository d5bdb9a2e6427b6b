#pragma once
#include "engine/scene/Object.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class Tweens;

/// The base of every popup view: a component at the top of a template whose buttons it wires.
class Popup : public Component {
public:
    virtual PopupName GetPopupName() const { throw std::logic_error("You must override this method."); }
    /// A page of its scene lies below the scene's bars; all others lie above everything.
    virtual bool IsPage() const { return false; }
    /// Takes over the screen: no further prompt follows the present one.
    virtual bool EndsPrompts() const { return false; }
    virtual void Show();
    /// For those that take parameters; they may be null.
    virtual void Show(const PopupParameters* parameters);
    /// Leaves with a short motion. Only PopupService calls it.
    virtual void Hide();

    Subject<> OnHide;
    bool IsDestroyed = false;

protected:
    /// Subscriptions to its own buttons and to services; they end with the popup.
    Subscriptions _subscriptions;
    Tweens* _tweens = nullptr;

private:
    friend class PopupService;
    Subscriptions _closing;
};

/// Fills a view and answers it, without being one.
class PopupPresenterBase {
public:
    virtual ~PopupPresenterBase() = default;
    virtual void Open(Popup& popup, const PopupParameters* parameters) = 0;
    virtual void Dispose() {}
};
template <class V>
class PopupPresenter : public PopupPresenterBase {
public:
    void Open(::Popup& popup, const PopupParameters* parameters) final {
        View = &dynamic_cast<V&>(popup);
        Parameters = parameters;
        Init();
    }
    virtual void Init() = 0;

protected:
    V* View = nullptr;
    const PopupParameters* Parameters = nullptr;  // for Init only
    Subscriptions _subscriptions;
};
