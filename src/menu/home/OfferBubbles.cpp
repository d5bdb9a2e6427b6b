#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "power/ships/ShipOffer.h"
#include "prompts/PromptService.h"

namespace {
/// The way to an offer that always sells the same, for as long as its prompt stands.
class IapOfferBubbleView : public Component {
public:
    std::string prompt;  // its id
    std::string ship;    // for the windows of ships
    FIELDS(prompt, ship)
    NEEDS(_prompts, _popups, _clock)
    void OnCreated() override;
    bool IsOffered() const {
        return _entry &&
               (_entry->CurrentState() == PromptState::Unlocked || _entry->CurrentState() == PromptState::Displayed);
    }
    int64_t LastSeen() const { return _entry->GetData().LastDisplayTimestamp; }
    Subject<> OnChanged;

private:
    void Open();
    PromptService* _prompts = nullptr;
    PopupService* _popups = nullptr;
    Clock* _clock = nullptr;
    Prompt _entry;
    Subscriptions _subscriptions;
};

void IapOfferBubbleView::OnCreated() {
    _entry = _prompts->GetPromptById(prompt);
    if (!_entry) return Log::Error(Format("{0} leads to no offer: there is no prompt {1}", {Name(), prompt}));
    _subscriptions += _entry->OnStateChanged.Signal().Subscribe([this] { OnChanged.Raise(); });
    _subscriptions += Get<Button>()->clicked.Subscribe([this] { Open(); });
}

void IapOfferBubbleView::Open() {
    ShipIapOfferParameters parameters;
    parameters.PromptEntry = _entry;
    parameters.ShipId = ship;
    _popups->Show(_entry->Config().PromptPopup, parameters);
    _entry->SetLastDisplayTimestamp(_clock->UtcSeconds());  // the next one takes its turn
    OnChanged.Raise();
}

/// Few at once: first those that were not looked at for longest.
class IapBubblesController : public Component {
public:
    int maxBubbles = 2;
    FIELDS(maxBubbles)
    void OnStart() override {
        _bubbles = Owner().GetAll<IapOfferBubbleView>();
        for (IapOfferBubbleView* bubble : _bubbles)
            _changes += bubble->OnChanged.Subscribe([this] { RedrawBubbles(); });
        RedrawBubbles();
    }

private:
    void RedrawBubbles() {
        std::vector<IapOfferBubbleView*> offered;
        for (IapOfferBubbleView* bubble : _bubbles) {
            bubble->SetActive(false);
            if (bubble->IsOffered()) offered.push_back(bubble);
        }
        std::ranges::stable_sort(offered, {}, &IapOfferBubbleView::LastSeen);
        offered.resize(std::min(offered.size(), size_t(maxBubbles)));
        for (IapOfferBubbleView* bubble : offered) bubble->SetActive(true);
    }
    std::vector<IapOfferBubbleView*> _bubbles;
    Subscriptions _changes;
};
}  // namespace

void RegisterOfferBubbles() {
    Templates::Register<IapOfferBubbleView>("IapOfferBubbleView");
    Templates::Register<IapBubblesController>("IapBubblesController");
}
