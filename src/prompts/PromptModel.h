#pragma once
#include "economy/conditions/Conditions.h"
#include "engine/core/Stream.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class ICommandApplier;

// A prompt is a popup that opens by itself: an offer, a question, a piece of news.

ENUM(TriggerEvent, GameStart, AfterDisplay, MenuOpen)
ENUM(PromptState, Available = 0, Unlocked = 1, Displayed = 2, Dismissed = 3)

class PromptEntry;
/// Holds a prompt, for as long as one likes: once it is removed this is false, and what is called on it changes nothing.
///
///     _offer = _prompts.AddPrompt("Survival", config);
///     …
///     bubble->SetActive(_offer && _offer->CurrentState() != PromptState::Dismissed);
class Prompt {
public:
    Prompt() = default;
    explicit Prompt(std::shared_ptr<PromptEntry> entry) : _entry(std::move(entry)) {}
    explicit operator bool() const;
    PromptEntry* operator->() const { return _entry.get(); }
    bool operator==(const Prompt&) const = default;

private:
    std::shared_ptr<PromptEntry> _entry;
};
struct PromptPopupParameters : PopupParameters {
    Prompt PromptEntry;
    /// Of the prompt's own wait.
    std::function<double()> SecondsLeft() const override;
};

/// What an event changes in a prompt.
struct IUpdaterData {
    virtual ~IUpdaterData() = default;
    /// All of them must hold. Null: it always does.
    virtual const ConditionList* When() const { return nullptr; }
    virtual void Apply(PromptEntry& prompt) const = 0;
};
struct ForceChangeStateData : IUpdaterData {
    PromptState State = PromptState::Available;
    ConditionList Conditions;
    FIELDS(State, Conditions)
    const ConditionList* When() const override { return &Conditions; }
    void Apply(PromptEntry& prompt) const override;
};
struct UpdaterSubscription {
    std::vector<TriggerEvent> TriggerEvents;
    bool SpecifyState = false, Available = false, Unlocked = false, Displayed = false, Dismissed = false;
    std::unique_ptr<IUpdaterData> UpdaterData;
    FIELDS(TriggerEvents, SpecifyState, Available, Unlocked, Displayed, Dismissed, UpdaterData)
    bool ShouldUpdate(PromptState state) const;
};

struct PromptConfigData {
    bool IsDisabled = false;
    std::string GroupId;
    int CooldownInSeconds = 0;
    std::string RelatedOfferId;
    std::string BetterPrompt;  // of its group, and offers the same and more: as long as that one stands, this one waits
    int MostDisplays = 0;      // then it opens no more by itself, though it still stands; 0: without end
    ConditionList UnlockConditionData, DismissConditionData;
    int Priority = INT32_MIN;
    std::vector<UpdaterSubscription> UpdaterSubscriptions;
    PopupName PromptPopup = PopupName::None;
    FIELDS(IsDisabled, GroupId, CooldownInSeconds, RelatedOfferId, BetterPrompt, MostDisplays, UnlockConditionData,
           DismissConditionData, Priority, UpdaterSubscriptions, PromptPopup)
    /// For prompts that are added by code.
    std::shared_ptr<PromptPopupParameters> PromptParameters;
};
/// assets/config/NAMEPromptConfig.json, for a prompt that comes and goes with its feature.
std::shared_ptr<PromptConfigData> ReadPromptConfig(const std::string& name);

struct PromptsConfig {
    OrderedMap<std::string, PromptConfigData> Prompts;
    FIELDS(Prompts)
};
struct PromptGroupConfigData {
    std::vector<std::string> TriggerMenuPaths, UpdateMenuPaths;  // templates of popups
    int Priority = 0;
    bool ShouldResetCooldown = false, UseHighPriorityQueue = false;
    FIELDS(TriggerMenuPaths, UpdateMenuPaths, Priority, ShouldResetCooldown, UseHighPriorityQueue)
};
struct PromptGroupsConfig {
    OrderedMap<std::string, PromptGroupConfigData> Groups;
    FIELDS(Groups)
};
struct PromptSceneConfig {
    int GlobalCooldownInSeconds = 0, DisplayLimit = 0, UpdateCountRequired = 0;
    std::vector<std::string> UpdaterScenes;
    FIELDS(GlobalCooldownInSeconds, DisplayLimit, UpdateCountRequired, UpdaterScenes)
};
struct PromptSystemSceneConfig {
    OrderedMap<std::string, PromptSceneConfig> SceneConfigs;
    FIELDS(SceneConfigs)
};

struct PromptData {
    std::string Id;
    PromptState CurrentState = PromptState::Available;
    int DisplayCount = 0;
    bool HighPriorityQueueUsed = false;
    int64_t LastDisplayTimestamp = 0;  // Unix seconds; 0: never
};
class PromptRepository {
public:
    explicit PromptRepository(ICommandApplier& save) : _save(save) {}
    void Save(const std::string& promptId, const PromptData& prompt);
    PromptData Load(const std::string& promptId) const;
    /// With all that its conditions remember: a prompt of the same name begins anew.
    void Delete(const std::string& promptId);

private:
    ICommandApplier& _save;
};

/// One prompt while the game runs. Every change of it is saved. Features hold it as a Prompt.
class PromptEntry : public IEntry {
public:
    PromptEntry(std::string id, std::shared_ptr<const PromptConfigData> config, PromptRepository& repository,
                IConditionFactory& conditions, Clock& clock);
    std::string GetId() const override { return _data.Id; }
    int GetDisplayCount() const override { return _data.DisplayCount; }
    const PromptConfigData& Config() const { return *_config; }
    PromptState CurrentState() const { return _data.CurrentState; }
    const PromptData& GetData() const { return _data; }
    int GetPriority() const { return _config->Priority; }

    void ChangeState(PromptState state);
    void MarkDisplayed(bool highPriorityQueueUsed);
    void SetLastDisplayTimestamp(int64_t timestamp);
    void SetDisplayCount(int count);
    bool IsOnCooldown() const;
    bool ShouldUnlock();
    bool ShouldDismiss();
    /// What it sells can be had. What was bought elsewhere is over before the prompt's state tells.
    bool IsOnOffer();
    void TriggerEvent(::TriggerEvent event);
    /// How many seconds its wait still takes; nothing without one.
    std::optional<int64_t> GetTimeLeft() const;
    Subject<PromptState> OnStateChanged;

    /// It is removed, or its service ends.
    void End();
    bool IsOver() const { return _isOver; }

private:
    using Conditions = std::vector<std::unique_ptr<ICondition>>;
    struct Updater {
        const UpdaterSubscription* subscription;
        Conditions conditions;
    };
    Conditions Build(const ConditionList& data);
    void Save();
    std::shared_ptr<const PromptConfigData> _config;
    PromptRepository& _repository;
    IConditionFactory& _factory;
    Clock& _clock;
    PromptData _data;
    ConditionProviders _providers;
    Conditions _unlock, _dismiss;
    std::vector<std::pair<::TriggerEvent, Updater>> _updaters;
    bool _isOver = false;
};
inline Prompt::operator bool() const { return _entry && !_entry->IsOver(); }

/// The prompts of one group, which go through their states together.
class PromptGroup {
public:
    explicit PromptGroup(PromptGroupConfigData config) : _config(std::move(config)) {}
    int Priority() const { return _config.Priority; }
    void AddPrompt(Prompt prompt) { _prompts.push_back(std::move(prompt)); }
    void UpdateGroup();
    /// Those that were never shown this way, whatever their cooldown.
    std::vector<Prompt> UpdateGroupAndReturnPriorityQueue();
    std::vector<Prompt> UpdateGroupAndReturnQueue();
    void TriggerGroup(TriggerEvent event);
    void ResetCooldowns();

private:
    std::vector<Prompt> In(std::initializer_list<PromptState> states) const;
    std::vector<Prompt> OnOffer() const;
    PromptGroupConfigData _config;
    std::vector<Prompt> _prompts;
};
void RegisterPrompts();
