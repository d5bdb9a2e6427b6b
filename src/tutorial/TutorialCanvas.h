#pragma once
#include "engine/core/Task.h"
#include "engine/scene/Object.h"
#include "engine/ui/Element.h"
#include "tutorial/TutorialPage.h"

class Button;
class Container;
class DialogTutorialWidget;
class Plain;
class TutorialService;
class Tweens;
class Ui;

/// A lesson on the screen, between the popups and what flies over them: somebody speaks, and one thing stands in the
/// light. Only that can be touched. While it is gone or something else covers it, the lesson hides: nobody is ever
/// held up by it.
class TutorialCanvasView : public Component {
public:
    Element *container = nullptr, *pull = nullptr, *hole = nullptr, *dark = nullptr, *light = nullptr, *arrow = nullptr,
            *hand = nullptr;
    Plain* shade = nullptr;
    Button* next = nullptr;
    FIELDS(container, pull, hole, dark, light, arrow, hand, shade, next)
    NEEDS(_service, _repository, _lessons, _services, _ui, _tweens)
    void OnCreated() override;
    void OnLateUpdate() override;
    void Teach(TutorialType type);

    // ---- for pages
    template <class T>
    T& Service() const {
        return _services->Get<T>();
    }
    /// Done when it was read and a tap went on.
    Task<> Say(std::string text, float top);
    /// Speaks while a hand pulls at the stick; all touches go to the scene.
    Task<> ShowHowToPull(std::string text, float top);
    /// From now on this stands in the light, wherever it is. Said again with the same words it changes nothing.
    using Find = std::function<Element*()>;
    void PointAt(Find target, const std::string& text, float holeScale = 1);
    void PointAt(const std::string& target, const std::string& text, float holeScale = 1);
    /// By the id of a TutorialUIObject; null while it is not on the screen.
    Element* FindObject(const std::string& id) const;
    Subject<> tapped;
    void Clear();
    /// What stands in the light.
    Element* Target() const { return _button.Get(); }
    /// He steered before anybody told him how.
    bool hasPulled = false;

private:
    Task<> Run(TutorialType type);
    void Show(std::initializer_list<Element*> parts);
    void Speak(const std::string& text, float top, bool waitsForTap);
    void Appear();
    Element* FindTarget();
    /// In units of the canvas, from its upper left corner.
    Rect PlaceOf(const Element& element) const;
    void Follow(const Element& target);
    float PlaceSpeech(const Element& target, const Rect& place);
    void TouchedBeside();

    TutorialService* _service = nullptr;
    TutorialRepository* _repository = nullptr;
    ConfigReference<TutorialViewsConfig>* _lessons = nullptr;
    Container* _services = nullptr;
    Ui* _ui = nullptr;
    Tweens* _tweens = nullptr;
    DialogTutorialWidget* _speech = nullptr;  // of whoever speaks on this page
    Find _target;
    std::string _text;
    float _holeScale = 1;
    Rect _place;  // of the light
    Ref<Element> _button;
    Subscription _clicked, _lifted;
    Tasks _tasks;
};
