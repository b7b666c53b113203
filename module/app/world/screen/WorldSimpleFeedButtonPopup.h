#pragma once

#include "engine/base/Event.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A button over the world that leads to what others have posted of it.
class WorldSimpleFeedButtonPopup : public WorldBasePopup {
public:
    engine::Ref<engine::SceneObject> button;

    /// For the feature that shows posts.
    static engine::Event<>& Pressed();

    void ShowButton(bool isShown) {
        if (button) button->SetActive(isShown);
    }
    void OnClickSimpleFeed() { Pressed().Raise(); }
};

}  // namespace QuveloWorld
