#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace QuveloWorld {

/// The world as it looked a moment ago. It fades away over what is seen now, so that nobody sees the jump when the
/// user is put elsewhere.
class FrozenView : public engine::Component {
public:
    /// Call it before anything moves. In place of a former one, whose `done` isn't called any more.
    static void Show(float seconds = 0.6F, std::function<void()> done = {});

    void OnFrame() override;

private:
    float seconds_ = 0;
    float elapsed_ = 0;
    std::function<void()> done_;
};

}  // namespace QuveloWorld
