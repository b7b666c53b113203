#pragma once

#include "engine/scene/Component.h"

/// Keeps its rectangle square, in the middle of its parent and over all of it.
class SquareCover : public engine::Component {
public:
    void OnCreate() override;
};
