#pragma once

#include "engine/ui/Picture.h"

/// Marks the place that was touched last with a square, for whoever looks for a fault.
class DebugTouches : public engine::Component {
public:
    engine::Color color{1, 0, 0, 1};

    void OnCreate() override;
    void OnFrame() override;

private:
    engine::Ref<engine::Picture> box_;
};
