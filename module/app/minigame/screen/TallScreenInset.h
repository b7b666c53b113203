#pragma once

#include "engine/scene/Component.h"

namespace MiniGame {

/// Keeps its rectangle away from notches, and from the upper and lower edge of very tall screens.
class TallScreenInset : public engine::Component {
public:
    void OnCreate() override;
};

}  // namespace MiniGame
