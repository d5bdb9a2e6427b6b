#include "ui/feedback/Blocker.h"

#include "engine/scene/Templates.h"
#include "engine/ui/Element.h"

std::shared_ptr<void> BlockerService::PushBlockingTask() {
    auto token = std::make_shared<char>();
    _blockers.push_back({token, _clock.RealTime()});
    Tick();  // after a slow frame, the next tap is handled in the same one
    return token;
}

void BlockerService::IgnoreDoubleTap() {
    constexpr double LongestPauseBetweenTaps = 0.3;
    _ignoresTapsUntil = _clock.RealTime() + LongestPauseBetweenTaps;
    Tick();
}

void BlockerService::Tick() {
    constexpr double DisplayDelay = 0.2;
    std::erase_if(_blockers, [](const Blocker& blocker) { return blocker.token.expired(); });
    const bool isBusy = !_blockers.empty(), blocks = isBusy || _clock.RealTime() < _ignoresTapsUntil;
    if (!_view || (!blocks && !_isShown)) return;
    _isShown = blocks;
    _view->blocker->SetActive(blocks);
    _view->graphics->SetActive(isBusy && _clock.RealTime() > _blockers.front().created + DisplayDelay);
}

void BlockerView::OnCreated() {
    blocker->SetActive(false);
    graphics->SetActive(false);
    _service->SetView(*this);
}

void InstallBlocker(Container& container) { container.Bind<BlockerService>().As<ILoadingBlocker>(); }
void RegisterBlocker() { Templates::Register<BlockerView>("BlockerView"); }
