#pragma once

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/DataAsset.h"

namespace VezeZurozu::Net {

/// How the icon of an avatar's state looks.
class StateIconLookSetting : public engine::DataAsset {
public:
    engine::Shared<engine::Texture> iconSprite;
    engine::Color iconColor{1, 1, 1, 1};
    engine::Color bgColor{1, 1, 1, 1};
};

}  // namespace VezeZurozu::Net
