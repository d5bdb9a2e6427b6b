#include "prompts/PromptModel.h"

#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

bool UpdaterSubscription::ShouldUpdate(PromptState state) const {
    if (!SpecifyState) return true;
    switch (state) {
        case PromptState::Available: return Available;
        case PromptState::Unlocked: return Unlocked;
        case PromptState::Displayed: return Displayed;
        case PromptState::Dismissed: return Dismissed;
    }
    throw std::out_of_range("state");
}

void PromptRepository::Save(const std::string& promptId, const PromptData& prompt) {
    _save.Change<PromptSave>([&](auto& save) {
        save.Prompts[promptId] = {.CurrentState = int(prompt.CurrentState),
                                  .DisplayCount = prompt.DisplayCount,
                                  .LastDisplayTimestamp = prompt.LastDisplayTimestamp,
                                  .HighPriorityQueueUsed = prompt.HighPriorityQueueUsed};
    });
}
PromptData PromptRepository::Load(const std::string& promptId) const {
    PromptData data;
    data.Id = promptId;
    if (const PromptDto* saved = _save.Get<PromptSave>().Prompts.Find(promptId)) {
        data.CurrentState = PromptState(std::clamp(saved->CurrentState, 0, 3));
        data.DisplayCount = saved->DisplayCount;
        data.LastDisplayTimestamp = saved->LastDisplayTimestamp;
        data.HighPriorityQueueUsed = saved->HighPriorityQueueUsed;
    }
    return data;
}
void PromptRepository::Delete(const std::string& promptId) {
    _save.Change<PromptSave>([&](auto& save) { save.Prompts.Remove(promptId); });
}

PromptEntry::PromptEntry(std::string id, std::shared_ptr<const PromptConfigData> config, IPromptRepository& repository,
                         IConditionFactory& conditions, Clock& clock)
    : _config(std::move(config)),
      _repository(repository),
      _factory(conditions),
      _clock(clock),
      _data(repository.Load(id)) {
    _unlock = Build(_config->UnlockConditionData);
    _dismiss = Build(_config->DismissConditionData);
    for (const UpdaterSubscription& subscription : _config->UpdaterSubscriptions) {
        const IUpdaterData* data = subscription.UpdaterData.get();
        if (!data) continue;
        for (const ::TriggerEvent event : subscription.TriggerEvents) {
            Updater updater{&subscription, {}};
            if (const auto* force = dynamic_cast<const ForceChangeStateData*>(data))
                updater.conditions = Build(force->Conditions);
            if (const auto* reset = dynamic_cast<const ResetPromptData*>(data))
                updater.conditions = Build(reset->Conditions);
            _updaters.emplace_back(event, std::move(updater));
        }
    }
}

PromptEntry::Conditions PromptEntry::Build(const ConditionList& data) {
    Conditions built;
    for (const auto& condition : data) built.push_back(_factory.Create(*this, condition.get(), &_providers));
    return built;
}

void PromptEntry::ChangeState(PromptState state) {
    _data.CurrentState = state;
    Save();
    OnStateChanged.Raise(state);
}
void PromptEntry::ForceChangeState(PromptState state) {
    if (_forced) _forced(*this, _data.CurrentState, state);
    ChangeState(state);
}
void PromptEntry::MarkDisplayed(bool highPriorityQueueUsed) {
    _data.CurrentState = PromptState::Displayed;
    _data.DisplayCount++;
    _data.LastDisplayTimestamp = _clock.UtcSeconds();
    _data.HighPriorityQueueUsed |= highPriorityQueueUsed;
    Save();
}
void PromptEntry::SetLastDisplayTimestamp(int64_t timestamp) {
    _data.LastDisplayTimestamp = timestamp;
    Save();
}
void PromptEntry::SetDisplayCount(int count) {
    _data.DisplayCount = count;
    Save();
}
bool PromptEntry::IsOnCooldown() const {
    return _clock.UtcSeconds() - _data.LastDisplayTimestamp < _config->CooldownInSeconds;
}

namespace {
/// Asks all: some only begin to count when they are asked.
bool AllResolved(std::vector<std::unique_ptr<ICondition>>& conditions) {
    bool all = true;
    for (auto& condition : conditions) all = condition->ConditionResolved() && all;
    return all;
}
}  // namespace
bool PromptEntry::ShouldUnlock() {
    return std::all_of(_unlock.begin(), _unlock.end(), [](auto& condition) { return condition->ConditionResolved(); });
}
bool PromptEntry::ShouldDismiss() { return AllResolved(_dismiss); }

void PromptEntry::TriggerEvent(::TriggerEvent event) {
    for (auto& [when, updater] : _updaters)
        if (when == event && updater.subscription->ShouldUpdate(CurrentState())) Update(updater);
}
void PromptEntry::Update(Updater& updater) {
    const IUpdaterData* data = updater.subscription->UpdaterData.get();
    if (!AllResolved(updater.conditions)) return;
    if (const auto* force = dynamic_cast<const ForceChangeStateData*>(data)) return ForceChangeState(force->State);
    if (dynamic_cast<const ResetPromptData*>(data)) {
        ForceChangeState(PromptState::Available);
        SetDisplayCount(0);
    }
    SetLastDisplayTimestamp(0);
}

// ---- a group

std::vector<PromptEntry*>* PromptGroup::ListOf(PromptState state) {
    switch (state) {
        case PromptState::Available: return &_available;
        case PromptState::Unlocked: return &_unlocked;
        case PromptState::Displayed: return &_displayed;
        default: return nullptr;
    }
}
void PromptGroup::AddPrompt(PromptEntry& prompt) {
    if (auto* list = ListOf(prompt.CurrentState())) list->push_back(&prompt);
    prompt.SetStateChangeHandler([this](PromptEntry& entry, PromptState from, PromptState to) {
        if (auto* list = ListOf(from)) std::erase(*list, &entry);
        if (auto* list = ListOf(to)) list->push_back(&entry);
    });
}
void PromptGroup::RemovePrompt(PromptEntry& prompt) {
    for (auto* list : {&_available, &_unlocked, &_displayed}) std::erase(*list, &prompt);
}

void PromptGroup::UpdateGroup() {
    for (PromptEntry* prompt : std::vector(_available))
        if (prompt->ShouldUnlock()) {
            std::erase(_available, prompt);
            _unlocked.push_back(prompt);
            prompt->ChangeState(PromptState::Unlocked);
        }
    for (PromptEntry* prompt : std::vector(_unlocked))
        if (prompt->CurrentState() == PromptState::Displayed) {
            std::erase(_unlocked, prompt);
            _displayed.push_back(prompt);
        }
    for (PromptEntry* prompt : std::vector(_displayed))
        if (prompt->ShouldDismiss()) {
            std::erase(_displayed, prompt);
            prompt->ChangeState(PromptState::Dismissed);
        }
}

namespace {
std::vector<PromptEntry*> Sorted(std::vector<PromptEntry*> prompts) {
    std::stable_sort(prompts.begin(), prompts.end(),
                     [](const PromptEntry* a, const PromptEntry* b) { return a->GetPriority() > b->GetPriority(); });
    return prompts;
}
}  // namespace
std::vector<PromptEntry*> PromptGroup::UpdateGroupAndReturnPriorityQueue() {
    if (!_config.UseHighPriorityQueue) return {};
    UpdateGroup();
    std::vector queue(_unlocked);
    queue.insert(queue.end(), _displayed.begin(), _displayed.end());
    std::erase_if(queue, [](const PromptEntry* prompt) { return prompt->GetData().HighPriorityQueueUsed; });
    return Sorted(std::move(queue));
}
std::vector<PromptEntry*> PromptGroup::UpdateGroupAndReturnQueue() {
    UpdateGroup();
    std::vector queue(_unlocked);
    queue.insert(queue.end(), _displayed.begin(), _displayed.end());
    std::erase_if(queue, [](const PromptEntry* prompt) { return prompt->IsOnCooldown(); });
    return Sorted(std::move(queue));
}
std::vector<PromptEntry*> PromptGroup::Listed() const {
    std::vector all(_unlocked);
    all.insert(all.end(), _available.begin(), _available.end());
    all.insert(all.end(), _displayed.begin(), _displayed.end());
    return all;
}
void PromptGroup::TriggerGroup(TriggerEvent event) {
    for (PromptEntry* prompt : Listed()) prompt->TriggerEvent(event);
}
void PromptGroup::ResetCooldowns() {
    if (!_config.ShouldResetCooldown) return;
    for (PromptEntry* prompt : Listed()) prompt->SetLastDisplayTimestamp(0);
}

void RegisterPrompts() {
    RegisterKind<IUpdaterData, ResetCooldownData>("ResetCooldown");
    RegisterKind<IUpdaterData, ForceChangeStateData>("ForceChangeState");
    RegisterKind<IUpdaterData, ResetPromptData>("ResetPrompt");
}
