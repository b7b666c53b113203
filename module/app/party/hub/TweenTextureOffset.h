#pragma once

#include "engine/graphics/Model.h"

namespace QuveloParty {

/// Slides the picture on a model, a fifth of the rest of the way in each frame.
class TweenTextureOffset : public engine::Component {
public:
    engine::Ref<engine::Model> target;
    engine::Vector2 to;

    void OnFrame() override;
};

}  // namespace QuveloParty
