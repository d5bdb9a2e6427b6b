#include "economy/rewards/MilestoneViews.h"

#include "economy/rewards/RewardCards.h"
#include "engine/ui/Texts.h"
#include "ui/texts/Notation.h"

void MilestoneView::SetReward(MilestoneLineReward& milestone, Subject<MilestoneLineReward*>& tapped,
                              const RewardViewService& views) {
    if (!milestone.RewardData.empty()) reward->SetReward(milestone.RewardData.front(), views, false);
    reward->OverrideButtonClick([&milestone, &tapped] { tapped.Raise(&milestone); });
    if (milestone.IsClaimed())
        reward->SetAsClaimed();
    else if (milestone.IsUnlocked())
        reward->SetAsUnlocked();
    else
        reward->TurnOffAllStates();
    const bool waits = milestone.IsUnlocked();
    plate->tint = Colour::Hex(waits ? 0x8A5A1C : 0x050A14);
    const std::string number = NotationHelper::ToNotationFloor(milestone.Cost);
    cost->SetText(costKey.empty() ? number : Format(Texts::Get(costKey), {number}));
    cost->SetColour(Colour::Hex(waits ? 0xFFE07A : milestone.IsClaimed() ? 0x08E08C : 0xFFF4E0));
}

void MilestoneLineView::Initialize(MilestoneLine& line, const RewardViewService& views,
                                   Subject<MilestoneLineReward*>& tapped) {
    _changed = line.OnStateChanged.Subscribe([this, &line, &views, &tapped] { UpdateView(line, views, tapped); });
    UpdateView(line, views, tapped);
}

void MilestoneLineView::UpdateView(MilestoneLine& line, const RewardViewService& views,
                                   Subject<MilestoneLineReward*>& tapped) {
    const auto& all = line.Milestones();
    size_t first = 0, end = all.size();
    if (pageSize > 0 && !all.empty()) {
        while (first + 1 < all.size() && all[first]->IsClaimed()) first++;
        first -= first % size_t(pageSize);
        end = std::min(first + size_t(pageSize), all.size());
    }
    const float last = float(pageSize > 0 ? pageSize : int(all.size())) + startOffset - 1;
    double costBefore = first > 0 ? all[first - 1]->Cost : 0;
    float placeBefore = 0;
    bar->value = 0;
    for (size_t i = first; i < end; i++) {
        const size_t slot = i - first;
        if (slot == _views.size())
            _views.push_back(&_templates->Instantiate<MilestoneView>(card, cards->Owner(), *_services));
        _views[slot]->Owner().SetActive(true);
        _views[slot]->SetReward(*all[i], tapped, views);
        const float place = last > 0 ? (float(slot) + startOffset) / last : 1;
        _views[slot]->Get<Element>()->align = {place, 0.5f};
        if (line.Progress() >= all[i]->Cost)
            bar->value = place;
        else if (line.Progress() > costBefore)
            bar->value = placeBefore +
                         (place - placeBefore) * float((line.Progress() - costBefore) / (all[i]->Cost - costBefore));
        costBefore = all[i]->Cost;
        placeBefore = place;
    }
    for (size_t slot = end - first; slot < _views.size(); slot++) _views[slot]->Owner().SetActive(false);
    cards->Changed();
}

void RegisterMilestoneViews() {
    Templates::Register<MilestoneView>("MilestoneView");
    Templates::Register<MilestoneLineView>("MilestoneLineView");
}
