#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "engine/draw/Painter.h"
#include "ui/popups/PopupParameters.h"

class PopupService;

struct UnlockFeatureTutorialViewData {
    std::string Title, Icon;
    ::Colour Colour;
    std::string TutorialUIObjectId;  // its way in from the menu
    std::string Gate;                // assets/config/GATE.json
    FIELDS(Title, Icon, Colour, TutorialUIObjectId, Gate)
    ConditionList Conditions;
};
/// In the order in which they come if several open together.
struct UnlockFeatureTutorialViewConfig {
    OrderedMap<TutorialType, UnlockFeatureTutorialViewData> Views;
    FIELDS(Views)
    void Load();
    /// Null, with a line in the log, for a feature without an introduction.
    const UnlockFeatureTutorialViewData* GetView(TutorialType type) const;
};

struct UnlockFeaturePopupParameters : PopupParameters {
    explicit UnlockFeaturePopupParameters(::TutorialType type) : TutorialType(type) {}
    const ::TutorialType TutorialType;
};

/// Introduces each feature once, on the home page, when it has opened.
class FeatureUnlockTutorialService {
public:
    FeatureUnlockTutorialService(TutorialRepository& repository, FeatureUnlockService& unlocks, PopupService& popups,
                                 ConfigReference<UnlockFeatureTutorialViewConfig>& views)
        : _repository(repository), _unlocks(unlocks), _popups(popups), _views(views) {}
    /// All that are open and were not introduced yet, with where the menu leads to them.
    std::vector<std::pair<TutorialType, std::string>> GetDue() const;
    void Show(TutorialType type);
    /// The player has seen one, and what else is due may come.
    Subject<> OnFinished;

private:
    TutorialRepository& _repository;
    FeatureUnlockService& _unlocks;
    PopupService& _popups;
    ConfigReference<UnlockFeatureTutorialViewConfig>& _views;
};
