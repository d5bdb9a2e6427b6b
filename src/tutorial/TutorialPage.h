#pragma once
#include "app/config/ConfigReference.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Task.h"

class TutorialCanvasView;

/// One page of a lesson, as assets/config/TutorialViewsConfig.json has it. Its place in the list is its step, which
/// other screens ask for.
struct TutorialPage {
    std::string Scene = "Menu";
    std::string Speaker = "Odda", Text;
    bool ShouldSaveStep = true;
    FIELDS(Scene, Speaker, Text, ShouldSaveStep)
    virtual ~TutorialPage() = default;
    /// Done when the player has done it. False ends the whole lesson.
    virtual Task<bool> Play(TutorialCanvasView& view) const = 0;
};
using TutorialPages = std::vector<std::unique_ptr<TutorialPage>>;

struct TutorialViewsConfig {
    OrderedMap<TutorialType, TutorialPages> Views;
    FIELDS(Views)
    const TutorialPages& PagesOf(TutorialType type) const {
        const TutorialPages* pages = Views.Find(type);
        if (!pages) throw std::logic_error(Format("the lesson {0} has no pages", {NameOf(type)}));
        return *pages;
    }
};

/// Somebody speaks until a tap goes on.
struct DialogTutorialStepBase : TutorialPage {
    float Top = 430;  // where the plate stands; less over a result, so that the haul can be read
    FIELDS_WITH(TutorialPage, Top)
    Task<bool> Play(TutorialCanvasView& view) const override;
};

/// One button stands in the light until it is tapped, or until what it leads to is there.
struct ShowButtonWithArrowDialog : TutorialPage {
    std::string Target, Goal;  // ids of a TutorialUIObject
    float HoleScale = 1;
    FIELDS_WITH(TutorialPage, Target, Goal, HoleScale)
    Task<bool> Play(TutorialCanvasView& view) const override;

protected:
    void Point(TutorialCanvasView& view) const;
};

/// Until the stream is heard.
Task<> Heard(Stream<> stream);
