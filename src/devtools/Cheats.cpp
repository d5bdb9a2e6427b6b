#include "devtools/Cheats.h"

#include "engine/scene/Scenes.h"

void CheatsService::Initialize() {
    _subscriptions += _scenes.loaded.Subscribe([this](Scene* scene) { Begin(*scene); });
    _subscriptions += _scenes.unloading.Subscribe([this](Scene* scene) { End(*scene); });
}

namespace {
bool BelongsTo(const GameOption& page, const Scene& scene) {
    return std::find(page.Scenes().begin(), page.Scenes().end(), scene.Name()) != page.Scenes().end();
}
}  // namespace

void CheatsService::Begin(Scene& scene) {
    for (GameOption* page : _pages)
        if (BelongsTo(*page, scene)) page->Cleanup(), page->Initialize(scene.Services());
    OnOptionsChanged.Raise();
}

void CheatsService::End(const Scene& scene) {
    for (GameOption* page : _pages)
        if (BelongsTo(*page, scene)) page->Cleanup();
    OnOptionsChanged.Raise();
}

std::vector<const OptionDefinition*> CheatsService::Options() const {
    std::vector<const OptionDefinition*> options;
    for (const GameOption* page : _pages)
        for (const OptionDefinition& option : page->Options()) options.push_back(&option);
    std::stable_sort(options.begin(), options.end(),
                     [](const auto* a, const auto* b) { return a->Category < b->Category; });
    return options;
}

void InstallDebugPanel(Container&), InstallGeneralPages(Container&), InstallProgressPages(Container&),
    InstallRunPages(Container&), InstallSavePages(Container&), InstallPowerPages(Container&);

void InstallCheats(Container& container) {
    container.Bind<CheatsService>();
    InstallGeneralPages(container);
    InstallProgressPages(container);
    InstallPowerPages(container);
    InstallSavePages(container);
    InstallRunPages(container);
    InstallDebugPanel(container);
}
