#include "economy/unlocks/Tutorials.h"

#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

namespace {
struct TutorialCompleteWriteCommand : ForceCommand {
    explicit TutorialCompleteWriteCommand(TutorialType type) : Type(NameOf(type)) {}
    void Execute(Save& save) override { save.Change<TutorialSave>().TutorialCompleted[Type] = true; }
    std::string Type;
};
struct TutorialStepWriteCommand : ForceCommand {
    TutorialStepWriteCommand(TutorialType type, int step) : Type(NameOf(type)), TutorialStep(step) {}
    void Execute(Save& save) override { save.Change<TutorialSave>().TutorialStep[Type] = TutorialStep; }
    std::string Type;
    int TutorialStep;
};
}  // namespace

void TutorialRepository::SetTutorialComplete(TutorialType type) { _save.Apply(TutorialCompleteWriteCommand(type)); }
bool TutorialRepository::GetTutorialComplete(TutorialType type) const {
    return _save.Save().Get<TutorialSave>().TutorialCompleted.GetValueOrDefault(std::string(NameOf(type)));
}
void TutorialRepository::SetTutorialStepComplete(TutorialType type, int step) {
    _save.Apply(TutorialStepWriteCommand(type, step));
}
int TutorialRepository::GetTutorialStepComplete(TutorialType type) const {
    return _save.Save().Get<TutorialSave>().TutorialStep.GetValueOrDefault(std::string(NameOf(type)), -1);
}

void InstallTutorials(Container& container) {
    container.Bind<TutorialRepository>().As<ITutorialRepository>();
    container.Bind<TutorialTrackerService>().As<ITutorialTrackerService>();
}
