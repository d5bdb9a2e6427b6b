#pragma once
#include "app/config/ConfigReference.h"
#include "app/shell/AppState.h"
#include "engine/scene/Templates.h"
#include "ui/popups/Popup.h"

class ICrashReporter;
class Scenes;

/// Which template stands behind a name: one table for each context, in assets/config/PopupViews_*.json.
struct PopupViewsConfiguration {
    OrderedMap<PopupName, std::string> PopupViews;
    FIELDS(PopupViews)
};

/// A context's own table, and behind it those of the contexts around.
class PopupWrapper {
public:
    PopupWrapper(ConfigReference<PopupViewsConfiguration>& views, PopupWrapper* parent)
        : _views(views), _parent(parent) {}
    /// Empty, with a line in the log, for a name that nobody knows.
    std::string GetPopup(PopupName name) const;
    /// Null for a name that nobody knows.
    const std::string* Find(PopupName name) const;

private:
    ConfigReference<PopupViewsConfiguration>& _views;
    PopupWrapper* _parent;
};
/// Binds a context's wrapper over the table of that name.
void InstallPopupViews(Container& container, const std::string& table);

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
        ShowWith(ConfigAssetHelper::ShortName(typeid(V).name()), std::move(presenter), parameters);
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
        for (const Ref<Popup>& popup : _active)
            if (popup && popup->Type().type && *popup->Type().type == typeid(T)) return static_cast<T*>(popup.Get());
        return nullptr;
    }
    const std::vector<Ref<Popup>>& GetActivePopups() const { return _active; }

    /// Makes it now, unseen, so that it opens at once later.
    void LoadPopup(PopupName name);
    void UnloadPopup(PopupName name);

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
    void ShowWith(const std::string& view, std::unique_ptr<PopupPresenterBase> presenter,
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

/// Stands on the object under which popups open.
class PopupHolder : public Component {
public:
    NEEDS(_popups)
    void OnCreated() override { _popups->SetTransform(Owner()); }

private:
    PopupService* _popups = nullptr;
};
/// The same for the pages of a menu scene.
class PageHolder : public Component {
public:
    NEEDS(_popups)
    void OnCreated() override { _popups->SetPages(Owner()); }

private:
    PopupService* _popups = nullptr;
};

void RegisterPopupHolders();
