#pragma once
#include "app/config/ConfigReference.h"
#include "app/shell/AppState.h"
#include "app/shell/Scenes.h"
#include "prompts/PromptModel.h"
#include "ui/popups/PopupService.h"

class AnalyticsEventsSender;
class ITutorialTrackerService;
class Popup;

/// How often a scene may be disturbed: so many prompts at once, then rest for a while and for so many other scenes.
class PromptSceneTracker {
public:
    PromptSceneTracker(const PromptSystemSceneConfig& config, GameSceneHelper& scenes, Clock& clock)
        : _config(config), _scenes(scenes), _clock(clock) {}
    void Start();
    void Stop() { _loaded.End(); }
    int GetDisplayLimit() const;
    bool CanShowQueue();
    void MarkPromptShown();

private:
    struct Data {
        int64_t LastPromptTime = 0;
        int SceneUpdateCount = 0;
    };
    Data& Enter(const std::string& scene, const PromptSceneConfig& config);
    const PromptSystemSceneConfig& _config;
    GameSceneHelper& _scenes;
    Clock& _clock;
    OrderedMap<std::string, Data> _data;
    std::string _current;
    Subscription _loaded;
};

/// Shows prompts one after another whenever a popup that invites them opens or comes back to the top.
class PromptService : public IRestartable {
public:
    PromptService(PromptRepository& repository, IConditionFactory& conditions, PopupService& popups,
                  ITutorialTrackerService& tutorials, ConfigReference<PromptGroupsConfig>& groups,
                  ConfigReference<PromptsConfig>& prompts, AnalyticsEventsSender& events, AppStateHandler& states,
                  Clock& clock, ConfigReference<PromptSystemSceneConfig>& scenes, GameSceneHelper& helper);
    ~PromptService() override;
    void Initialize();
    void Dispose();
    /// It goes on where it stood when the program ended. One that is there already stays as it is.
    Prompt AddPrompt(const std::string& promptId, std::shared_ptr<const PromptConfigData> config);
    /// With all that was saved of it, also when it was not added since the start: the next one of this name is new.
    void RemovePrompt(const std::string& promptId);
    Prompt GetPromptById(const std::string& id) const;
    void ForceUpdateGroup(const Prompt& prompt);
    bool IsDisplayingPrompt(const std::string& promptId) const;
    /// Empty if no prompt sells it.
    std::string GetPromptIdRelatedToProductId(const std::string& productId) const;
    void OnApplicationRestart() override { _cancelCurrentQueue = true; }

private:
    void UpdateMenu(const Popup& popup);
    void ResubscribeToPopup();
    Task<> RunQueue(std::string owner);
    /// Those that cannot wait, then the others, unless the scene rests.
    Task<> ShowPrompts(std::span<PromptGroup* const> groups);
    Task<int> Process(std::vector<Prompt> queue, int limit, bool isHighPriority);
    PromptGroup* Group(const std::string& id) const;

    PromptRepository& _repository;
    IConditionFactory& _conditions;
    PopupService& _popups;
    ITutorialTrackerService& _tutorials;
    ConfigReference<PromptGroupsConfig>& _groupsConfig;
    ConfigReference<PromptsConfig>& _promptsConfig;
    AnalyticsEventsSender& _events;
    AppStateHandler& _states;
    Clock& _clock;
    ConfigReference<PromptSystemSceneConfig>& _scenesConfig;
    GameSceneHelper& _helper;
    std::vector<std::pair<std::string, std::unique_ptr<PromptGroup>>> _groups;
    OrderedMap<std::string, std::vector<PromptGroup*>> _triggers, _updates;  // by template of the popup
    std::vector<Prompt> _prompts;
    std::optional<PromptSceneTracker> _tracker;
    std::vector<std::string> _displayed;
    bool _lockQueue = false, _cancelCurrentQueue = false;
    Subscriptions _subscriptions, _next;
    Tasks _tasks;
};
void InstallPrompts(Container& container);
