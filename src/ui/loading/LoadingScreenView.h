#pragma once
#include "engine/scene/Object.h"
#include "ui/loading/LoadingScreen.h"

/// What covers a change of scene; its template says how.
class LoadingScreenView : public Component {
public:
    virtual void Show(const LoadSceneParameters& parameters, std::function<void()> onEnd,
                      ILoadingScreenEvents& events) = 0;
    virtual void Hide(std::function<void()> onEnd) = 0;
    /// Seconds until it hides all that changes.
    virtual double CoverTime() const { return 0.5; }
};
