#pragma once
#include "engine/scene/Object.h"

/// One tab of the equipment screen. Only the one that is seen follows what happens.
class EquipmentPage : public Component {
public:
    virtual void Show() = 0;
    virtual void Hide() {
        SetActive(false);
        _shown.Clear();
    }

protected:
    Subscriptions _shown;  // as long as it is seen
};
