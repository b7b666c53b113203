#pragma once

#include "engine/scene/Component.h"
/// Fits a bar to the screen's lower margin, once.
class NavigationBarForCollectionView : public engine::Component {
public:
    enum class Direction : int32_t { Bottom, Top };
    Direction direction = Direction::Bottom;
    /// Of the display's height, for a bar that would be higher than the display.
    float keepNormalizedHeight = 0;
    void OnCreate() override;
};
