#pragma once
#include "ui/popups/Popup.h"

class AdsMediationService;
class Button;
class LiveEvent;
class PopupService;

/// A prize in such a window, which a light can rest on.
class LuckySlot : public Component {
public:
    virtual void Select() = 0;
    virtual void Deselect() = 0;
};

/// The window of an event where a light runs over prizes and rests on those that are won: they are the player's before
/// it starts. The window closes with its event, but never takes a show or a film away.
class LuckyPopup : public Popup {
public:
    NEEDS(_popups, _films)
    using Popup::Show;
    void Show(const PopupParameters*) override { Show(); }
    void OnUpdate() override;

protected:
    virtual const LiveEvent& Event() const = 0;
    /// `buttons` rest until it ends. Then the prizes show themselves: nobody closes the window in between.
    void Play(Task<> show, std::vector<Button*> buttons);
    bool IsPlaying() const { return _isPlaying; }
    static Task<> Highlight(LuckySlot& slot, double seconds);
    static Task<> Blink(LuckySlot& slot, double seconds);
    PopupService* _popups = nullptr;

private:
    Task<> Run(Task<> show, std::vector<Button*> buttons);
    AdsMediationService* _films = nullptr;
    bool _isPlaying = false;
    Tasks _tasks;
};
