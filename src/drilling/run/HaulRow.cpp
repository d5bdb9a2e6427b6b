#include "drilling/run/HaulRow.h"

#include "economy/rewards/CurrencyViews.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Labels.h"
#include "ui/audio/Audio.h"
#include "ui/texts/Notation.h"

using NotationHelper::ToNotationFloor;

bool GameOverResourceView::Init(const std::string& resource, double current, std::optional<double> owned) {
    const CurrencyViewData* view = _currencies->Value().GetCurrencyViewData(resource);
    if (!view) return false;
    icon->SetPicture(view->Icon);
    icon->tint = view->Color;
    label->SetText(view->GetName());
    gain->SetText("+" + ToNotationFloor(current));
    total->SetActive(owned.has_value());
    ShowTotal(owned.value_or(0));
    ShowMultiplier(1);
    return true;
}

void GameOverResourceView::ShowTotal(double owned) {
    _owned = owned;
    total->SetText("(" + ToNotationFloor(owned) + ")");
}

void GameOverResourceView::ShowMultiplier(double times) {
    multiplier->SetActive(times > 1);
    multiplier->Part<Label>("label").SetText("x" + NotationHelper::ToDecimal(times));
}

void GameOverResourceView::Multiply(double times, double owned, double delay) {
    const double before = _owned;
    _tweens->Play(&Owner(), 0.4, [this, before, owned](float way) { ShowTotal(before + (owned - before) * way); })
        .After(delay);
    _tweens->Wait(Owner(), delay).Then([this, times] {
        ShowMultiplier(times);
        AudioHelper::Play("CountTick");
        _tweens->Pop(multiplier->Owner(), 0.22, 1.8f);
        _tweens->Punch(gain->Owner(), 0.25f, 0.3);
    });
}

void RegisterHaulRow() { Templates::Register<GameOverResourceView>("GameOverResourceView"); }
