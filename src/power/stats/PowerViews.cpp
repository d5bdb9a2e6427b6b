#include "power/stats/PowerViews.h"

#include "app/config/ConfigReference.h"
#include "ui/texts/Notation.h"

void PowerLevelToastView::ShowToast(const ShowToastNotificationEvent& event) {
    container->Owner().SetScale(0);
    _tweens->Scale(container->Owner(), 1, showDuration).With(Ease::BackOut).Unscaled();
    _pageLeft = _popups->OnPopupHideEvent().Subscribe([this](Popup* popup) {
        if (popup->IsPage()) _sequence.Complete();
    });
    Redraw(event);
}

void PowerLevelToastView::Redraw(const ShowToastNotificationEvent& event) {
    const auto& power = dynamic_cast<const PowerLevelToastParameters&>(*event.Parameters);
    const double last = power.LastPowerLevel, current = power.CurrentPowerLevel;
    const bool isMore = current > last;
    const auto show = [this](double number) { level->SetText(NotationHelper::ToNotationFloor(number)); };
    show(last);
    difference->SetText((isMore ? "" : "−") + NotationHelper::ToNotationFloor(std::abs(current - last)));
    difference->colour = arrow->tint = isMore ? positive : negative;
    arrow->Owner().SetRotation(isMore ? 0 : 180);

    _sequence.Kill();
    container->alpha = 1;
    level->Owner().SetScale(1);
    _sequence =
        _tweens
            ->Sequence({_tweens->Play(&Owner(), runupDuration / 2,
                                      [show, last, current](float share) { show(last + (current - last) * share); }),
                        _tweens->Punch(level->Owner(), 0.1f, hideDuration / 2),
                        _tweens->Fade(*container, 0, hideDuration / 2).With(Ease::QuadIn).After(runupDuration / 2)})
            .Unscaled()
            .Then([this] {
                if (OnFinish) OnFinish();
            });
}

// ---- totals

void StatLineView::Init(std::string_view picture, std::string_view nameKey, std::string_view text,
                        std::string_view more, int line) {
    back->tint = line % 2 ? even : odd;
    icon->SetPicture(picture);
    label->SetKey(nameKey);
    value->SetText(text);
    gain->SetText(more);
}
void StatLineView::Fit(std::vector<StatLineView*>& lines, size_t count, Element& parent, Templates& templates,
                       Container& services) {
    while (lines.size() < count)
        lines.push_back(&templates.Instantiate<StatLineView>("StatLineView", parent.Owner(), services));
    for (size_t i = 0; i < lines.size(); i++) lines[i]->SetActive(i < count);
}

void ShowStatsButtonWidget::OnCreated() {
    _subscriptions += Get<Button>()->clicked.Subscribe([this] { _popups->Show(PopupName::StatsCollection); });
    _subscriptions += _events->OnPowerLevelChanged.Subscribe([this](double) { UpdatePowerText(); });
    UpdatePowerText();
}
void ShowStatsButtonWidget::UpdatePowerText() {
    const IShipStatsProxy& ship = _proxies->GetShipStatProxy();
    power->SetText(NotationHelper::ToNotationFloor(ship.GetPowerLevel()));
    damage->SetText(NotationHelper::ToNotationStat(ship.GetStat(StatGroup::Damage)));
    health->SetText(NotationHelper::ToNotationStat(ship.GetStat(StatGroup::Health)));
    defence->SetText(NotationHelper::ToNotationStat(ship.GetStat(StatGroup::Defense)));
}

void StatsCollectionPopupView::Show() {
    std::vector<StatLineView*> lines;
    StatLineView::Fit(lines, (*_views)->Stats.size(), *stats, *_templates, *_services);
    for (size_t i = 0; i < lines.size(); i++) {
        const StatsCollectionViewData& row = (*_views)->Stats[i];
        const double total = _proxies->GetShipStatProxy().GetStat(row.StatGroup);
        lines[i]->Init(row.Icon, row.Title, NotationHelper::ToNotationStat(total) + (row.Percentage ? "%" : ""), "",
                       int(i));
        if (row.Separator) lines[i]->Get<Element>()->margin.bottom = 26;
    }
    Popup::Show();
}

void InstallPowerViews(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<StatsCollectionViewConfig>(container);
}
void RegisterPowerViews() {
    Templates::Register<PowerLevelToastView>("PowerLevelToastView");
    Templates::Register<StatLineView>("StatLineView");
    Templates::Register<ShowStatsButtonWidget>("ShowStatsButtonWidget");
    Templates::Register<StatsCollectionPopupView>("StatsCollectionPopupView");
}
