#pragma once

#include <map>

#include "engine/graphics/Camera.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"

namespace QuveloWorld {

/// Beside a picture: shows the user's avatar in it, alone and alive. One finger turns it, two bring it nearer.
class AvatarView : public engine::Component, public engine::PointerListener {
public:
    /// After all that moves an avatar.
    static constexpr int Order = 250;

    /// Of the camera, from the upper chest: at most 10 metres away.
    engine::Vector3 cameraPosition{0, -0.1F, 2.5F};
    /// Also what it holds, and has on for a while.
    bool showsThings = false;

    /// From the front again. `angles` are the camera's own, by default towards the avatar.
    void Look(engine::Vector3 from, bool withThings, engine::Vector3 angles = {0, 180, 0});

    int PointerKinds() const override { return Presses | Drags; }
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnPause(bool /*paused*/) override { closing_ = 0; }
    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    float Distance() const;

    engine::Ref<engine::SceneObject> eye_;
    /// Degrees.
    float turn_ = 0;
    engine::Vector3 angles_{0, 180, 0};
    std::map<int, engine::Vector2> fingers_;
    /// How much nearer two fingers have come, in pixels.
    float closing_ = 0;
};

}  // namespace QuveloWorld
