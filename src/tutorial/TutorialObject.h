#pragma once
#include "engine/ui/Element.h"

class TutorialService;

/// What lessons can point at: stands anywhere in a view, under an id that lessons know.
///
///     <TutorialUIObject objectId="BottomHUD_HomeButton" parts="TAB_HOME"/>
///
/// Parts are found by name in its view when they are needed: code may make them later. Of several, the first one on the
/// screen counts; without any it is the element that carries this.
class TutorialUIObject : public Component {
public:
    std::string objectId;
    std::vector<std::string> parts;
    FIELDS(objectId, parts)
    /// Scenes without lessons have no such service.
    void Inject(TutorialService* tutorials) { _tutorials = tutorials; }
    void OnCreated() override;
    void OnDestroyed() override;
    /// Null while nothing of it is there.
    Element* Target() const;

private:
    TutorialService* _tutorials = nullptr;
};
