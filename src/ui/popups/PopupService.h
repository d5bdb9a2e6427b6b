#pragma once
#include "app/shell/AppState.h"
#include "engine/scene/Object.h"
#include "ui/popups/PopupName.h"

class ICrashReporter;
class Popup;
class PopupPresenterBase;
class Scenes;
class Templates;
struct PopupParameters;

/// All open popups, the oldest first. They are made in the innermost live context, and end with it: a scene that ends
/// takes all popups along.
class PopupService : public IRestartable {
public:
    PopupService(DynamicDiContainerResolver& resolver, Templates& templates, AppStateHandler& states,
                 ICrashReporter& crashes, Scenes& scenes)
        : _resolver(resolver), _templates(templates), _states(states), _crashes(crashes), _scenes(scenes) {}
    void Initialize();

    /// There is a view of this name here, and a place for it.
    bool CanShow(PopupName name) const;
    /// Throws when the name is registered nowhere.
    Popup& Show(PopupName name, const PopupParameters* parameters = nullptr);
    Popup& Show(PopupName name, const PopupParameters& parameters) { return Show(name, &parameters); }
    /// The template is named like the view's class; the presenter is made for it and ends with it.
    template <class P, class V>
    P& Show(const PopupParameters* parameters = nullptr) {
        auto presenter = _resolver.GetContainer().Make<P>();
        P& made = *presenter;
        ShowWith(typeid(V), std::move(presenter), parameters);
        return made;
    }
    /// For what the player must not miss, whenever it comes: `show` runs now, or once the scene that loads has begun.
    void WhenSceneStands(std::function<void()> show);
    /// Told by whoever changes scenes.
    void SetSceneLoading(bool isLoading);
    /// The oldest of that name.
    void Hide(PopupName name);
    /// This very one; for popups that close themselves.
    void Hide(Popup& popup);
    /// Also what opens meanwhile.
    void HideAll();

    bool IsShowing(PopupName name) const;
    bool IsOnTop(const Popup& popup) const;
    Popup* Top() const;
    template <class T>
    T* GetActivePopup() const {
        return static_cast<T*>(Find(typeid(T)));
    }
    const std::vector<Ref<Popup>>& GetActivePopups() const { return _active; }

    /// Makes it now, unseen, so that it opens at once later.
    void LoadPopup(PopupName name);

    void SetTransform(Object& root) { _root = root; }
    /// The place of pages, in a scene that has one.
    void SetPages(Object& pages) { _pages = pages; }
    void OnApplicationRestart() override;

    /// Cut and made anew at a restart: subscribe through these at each start.
    const Stream<Popup*>& OnPopupShowEvent() const { return *_shown; }
    const Stream<Popup*>& OnPopupReturnTopEvent() const { return *_returned; }
    const Stream<Popup*>& OnPopupHideEvent() const { return *_hidden; }

private:
    using Event = std::unique_ptr<Subject<Popup*>>;
    Popup& Make(const std::string& view);
    void Push(Popup& popup, const PopupParameters* parameters);
    Popup* Find(const std::type_info& view) const;
    void ShowWith(const std::type_info& view, std::unique_ptr<PopupPresenterBase> presenter,
                  const PopupParameters* parameters);
    void ShowScrims();
    void WireCloseButtons(Popup& popup);
    void EndWithScene();

    DynamicDiContainerResolver& _resolver;
    Templates& _templates;
    AppStateHandler& _states;
    ICrashReporter& _crashes;
    Scenes& _scenes;
    Subscription _sceneEnds;
    std::vector<std::function<void()>> _waiting;  // for the new scene
    bool _isSceneLoading = false;
    Ref<Object> _root, _pages;
    std::vector<Ref<Popup>> _active;
    OrderedMap<PopupName, Ref<Popup>> _cache;
    Event _shown = std::make_unique<Subject<Popup*>>(), _returned = std::make_unique<Subject<Popup*>>(),
          _hidden = std::make_unique<Subject<Popup*>>();
};
