#include "economy/quests/QuestViews.h"

#include "economy/rewards/RewardCards.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Texts.h"
#include "ui/texts/Notation.h"

using NotationHelper::ToNotationCeiling;
using NotationHelper::ToNotationFloor;

void CollectButtonView::ToggleState(State state) {
    collectButton->SetActive(state == State::Ready);
    inactiveButton->SetActive(state == State::Progress);
    adView->SetActive(state == State::Progress);
    doneMark->SetActive(state == State::Collected);
}

Subscription QuestView::Follow(Quest& quest, const RewardViewService& views) {
    const QuestConfig& config = quest.QuestConfig();
    SetReward(config.RewardData, views);
    SetDescription(config.TaskConfig.TaskGoal, config.Description);
    SetType(config.QuestType);
    const auto update = [this, &quest] {
        using enum CollectButtonView::State;
        const TaskProgress task = quest.Task().GetTaskProgress();
        UpdateProgress(task);
        collect->ToggleState(quest.QuestData().IsCollected ? Collected : task.IsCompleted ? Ready : Progress);
    };
    update();
    return quest.Task().OnProgressChanged.Signal().Subscribe(update);
}
void QuestView::SetReward(const RewardData& data, const RewardViewService& views) {
    reward->SetReward(data, views, true);
    reward->OverrideText(data.Amount);
}
void QuestView::SetDescription(double goal, std::string_view key) {
    description->SetText(Format(Texts::Get(key), {ToNotationCeiling(goal)}));
}
void QuestView::UpdateProgress(const TaskProgress& task) {
    progress->value = task.Goal > 0 ? float(std::clamp(task.Progress / task.Goal, 0.0, 1.0)) : 1;
    progressText->SetText(ToNotationFloor(task.Progress) + "/" + ToNotationCeiling(task.Goal));
}
void QuestView::SetType(int questType) {
    if (questType < 0 || questType > 2) return;
    premium->SetActive(questType == 1);
    premiumPlus->SetActive(questType == 2);
}
void QuestView::UpdateLockedState(bool isLocked) { lockedButton->SetActive(isLocked); }
void QuestView::EnableAdButton(bool isEnabled) { adButton->SetActive(isEnabled); }

void RegisterQuestViews() {
    Templates::Register<CollectButtonView>("CollectButtonView");
    Templates::Register<QuestView>("QuestView");
}
