#pragma once
#include "engine/core/Container.h"
#include "engine/core/Stream.h"

struct AppState;

/// What services hear of the application. Whoever registers may simply end: nobody is called after his death.
class AppListener {
protected:
    AppListener() = default;
    ~AppListener() = default;

private:
    friend class AppStateHandler;
    std::shared_ptr<char> _life = std::make_shared<char>();
};
class IPausable : public AppListener {
public:
    virtual ~IPausable() = default;
    /// True when the game goes to the background.
    virtual void OnApplicationPause(bool pause) = 0;
};
class IFocusable : public AppListener {
public:
    virtual ~IFocusable() = default;
    virtual void OnApplicationFocus(bool focus) = 0;
};
/// Called just before the game restarts within the program.
class IRestartable : public AppListener {
public:
    virtual ~IRestartable() = default;
    virtual void OnApplicationRestart() = 0;
};

/// Tells the application's notices to all who registered, in that order. An error of one is recorded, and the next one
/// still hears: the request to save among them.
class AppStateHandler {
public:
    explicit AppStateHandler(AppState& app);
    void Initialize();
    void RegisterPausable(IPausable& item) { Add(_pausables, item); }
    void RegisterFocusable(IFocusable& item) { Add(_focusables, item); }
    /// There is no way back, and whoever registers twice is told twice.
    void RegisterRestartable(IRestartable& item) { _restartables.push_back({&item, item._life}); }
    void UnregisterPausable(IPausable& item) { Remove(_pausables, item); }
    void UnregisterFocusable(IFocusable& item) { Remove(_focusables, item); }
    void OnApplicationRestart();

private:
    template <class T>
    struct Entry {
        T* item;
        std::weak_ptr<char> life;
    };
    template <class T>
    using List = std::vector<Entry<T>>;
    template <class T>
    static void Remove(List<T>& list, T& item) {
        std::erase_if(list, [&](const Entry<T>& e) { return e.item == &item || e.life.expired(); });
    }
    template <class T>
    static void Add(List<T>& list, T& item) {
        std::erase_if(list, [](const Entry<T>& e) { return e.life.expired(); });
        if (std::none_of(list.begin(), list.end(), [&](const Entry<T>& e) { return e.item == &item; }))
            list.push_back({&item, item._life});
    }
    template <class T, class Call>
    void Tell(const List<T>& list, Call call);

    AppState& _app;
    List<IPausable> _pausables;
    List<IFocusable> _focusables;
    List<IRestartable> _restartables;
    Subscriptions _subscriptions;
};

/// The containers of all live contexts, the innermost on top: whoever lives longer than a scene creates and finds
/// things through it.
class DynamicDiContainerResolver : public IRestartable {
public:
    DynamicDiContainerResolver(AppStateHandler& states, Container& project) : _states(states), _project(project) {}
    void Initialize();
    void ContextEnter(Container& container) { _containers.push_back(&container); }
    void ContextExit(Container& container);
    Container& GetContainer() const;
    void OnApplicationRestart() override;

private:
    AppStateHandler& _states;
    Container& _project;
    std::vector<Container*> _containers;
};

/// Finds its service in the innermost context at first use, and keeps it.
template <class T>
class DynamicLazyInject {
public:
    explicit DynamicLazyInject(DynamicDiContainerResolver& resolver) : _resolver(resolver) {}
    T& Value() {
        if (!_value) _value = _resolver.GetContainer().Share<T>();
        return *_value;
    }

private:
    DynamicDiContainerResolver& _resolver;
    std::shared_ptr<T> _value;
};

class DynamicLazyInjectFactory {
public:
    explicit DynamicLazyInjectFactory(DynamicDiContainerResolver& resolver) : _resolver(resolver) {}
    template <class T>
    DynamicLazyInject<T> Create() {
        return DynamicLazyInject<T>(_resolver);
    }

private:
    DynamicDiContainerResolver& _resolver;
};
