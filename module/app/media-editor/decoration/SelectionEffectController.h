#pragma once

#include "engine/scene/SceneObject.h"

/// Shows which thing is the chosen one.
class SelectionEffectController : public engine::Component {
public:
    /// The frame around it.
    engine::Ref<engine::SceneObject> effectGO;

    void ConstantOn() { Show(true); }
    void ConstantOff() { Show(false); }

private:
    void Show(bool isShown) {
        if (effectGO) effectGO->SetActive(isShown);
    }
};
