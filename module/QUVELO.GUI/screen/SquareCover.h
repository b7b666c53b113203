#pragma once

#include "engine/scene/Component.h"

/// Keeps its rectangle square and over all of its parent, in the middle from left to right.
class SquareCover : public engine::Component {
public:
    /// Of what a wide parent doesn't show, the share that lies below it. More keeps the heads of people in sight.
    float hiddenBelow = 0.5F;

    void OnCreate() override;
};
