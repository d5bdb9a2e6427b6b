#include "tutorial/TutorialService.h"

#include "app/shell/Scenes.h"
#include "economy/upgrades/Upgrades.h"
#include "engine/scene/Scenes.h"
#include "tutorial/TutorialCanvas.h"
#include "tutorial/TutorialObject.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/Popup.h"

// ---- what can be pointed at

void TutorialUIObject::OnStart() {
    if (_tutorials) _tutorials->RegisterTutorialObject(objectId, *this);
}

void TutorialUIObject::OnDestroyed() {
    if (_tutorials) _tutorials->UnregisterTutorialObject(objectId);
}

Element* TutorialUIObject::Target() const {
    if (parts.empty()) return IsActive() ? Get<Element>() : nullptr;
    const auto* popup = Owner().GetInParents<Popup>();
    const Object& view = popup ? popup->Owner() : Owner();
    for (const std::string& name : parts)
        if (const Object* part = view.Find(name); part && part->IsActive()) return part->Get<Element>();
    return nullptr;
}

void TutorialService::RegisterTutorialObject(const std::string& id, TutorialUIObject& object) {
    if (const Ref<TutorialUIObject>* old = _objects.Find(id); old && *old) {
        Log::Error("Tutorial object with id " + id + " already registered!");
        Log::Error("Conflicting object 1: " + object.Name());
        Log::Error("Conflicting object 2: " + (*old)->Name());
    }
    _objects[id] = object;
}

Element* TutorialService::FindTarget(const std::string& id) const {
    const Ref<TutorialUIObject>* object = _objects.Find(id);
    return object && *object ? (*object)->Target() : nullptr;
}

// ---- what is taught

void TutorialService::Initialize() {
    // whatever goes on is seen through no loading view: menus show none, levels tell when theirs has gone
    _isSceneSeen = _sceneChanges.IsAnyMenuScene();
    _subscriptions += _loading.OnLoadingAnimationFinished.Subscribe([this] { _isSceneSeen = true; });
    _subscriptions += _loading.OnShowScreenAndLoad.Signal().Subscribe([this] { _isLeaving = true; });
    _subscriptions += _sceneChanges.OnSceneChangeFinish.First().Signal().Subscribe([this] { TryShowTutorial(); });
}

void TutorialService::TryShowTutorial() {
    _tracker.IsRunningAnyTutorial = false;
    if (_isLeaving) return;
    if (IsStartTutorialDue()) Teach(TutorialType::StartTutorial);
}

void TutorialService::Finish(TutorialType type) {
    _repository.SetTutorialComplete(type);
    TryShowTutorial();
}

/// Whoever has bought an upgrade needs no first lesson any more.
bool TutorialService::IsStartTutorialDue() {
    if (_repository.GetTutorialComplete(TutorialType::StartTutorial)) return false;
    const auto& upgrades = _upgrades.GetAllUpgrades();
    if (std::ranges::all_of(upgrades, [](const auto& upgrade) { return upgrade->Level == 0; })) return true;
    _repository.SetTutorialComplete(TutorialType::StartTutorial);
    return false;
}

void TutorialService::Teach(TutorialType type) {
    _tracker.IsRunningAnyTutorial = true;
    // whoever left a run before its pages came goes on in the menu
    if (_sceneChanges.IsAnyMenuScene()) {
        const TutorialPages& pages = _lessons->PagesOf(type);
        int step = _repository.GetTutorialStepComplete(type);
        const int before = step;
        while (step + 1 < int(pages.size()) && pages[size_t(step) + 1]->Scene == SceneNames::CampaignMode) step++;
        if (step != before) _repository.SetTutorialStepComplete(type, step);
    }
    Scene& scene = *_scenes.Active();
    _templates.Instantiate<TutorialCanvasView>("TutorialCanvasView", scene.Root(), scene.Services()).Teach(type);
}

void InstallTutorialService(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<TutorialViewsConfig>(container);
    container.Bind<TutorialService>();
}
