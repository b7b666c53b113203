#include "module/app/world/chat/BlurredWorld.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

ENGINE_TYPE(QuveloWorld::BlurredWorld, "QuveloWorld.BlurredWorld")

namespace QuveloWorld {

namespace {

/// Those on a stage, and what lies behind them.
int StageLayers() { return engine::Layer::Mask({"Default", "Room", "UI"}); }

/// Halved again and again, then back a little: each step softens it.
engine::Shared<engine::RenderTarget> Photograph(engine::Camera& camera) {
    int width = engine::Screen::Width() / 2;
    int height = engine::Screen::Height() / 2;
    auto picture = engine::Make<engine::RenderTarget>(width, height);
    {
        engine::Draw::Lease lease(camera);
        camera.target = picture;
        camera.layers &= ~StageLayers();
        camera.DrawNow();
    }
    for (int part : {2, 4, 8, 16, 8, 4, 2}) {
        auto next = engine::Make<engine::RenderTarget>(std::max(width / part, 1),
                                                       std::max(height / part, 1));
        engine::Draw::Blit(*picture, *next);
        picture = next;
    }
    return picture;
}

}  // namespace

engine::Routine BlurredWorld::Blur() {
    // The stage has its places and the camera its own by then.
    co_await engine::NextFrame{};
    co_await engine::EndOfFrame{};
    auto* world = ThirdPersonCamera::instance();
    if (!world) co_return;
    // The screen of the talk before may still fade.
    for (BlurredWorld* former : engine::Scenes::All<BlurredWorld>()) former->OnDisable();
    engine::Camera& camera = world->Camera();
    auto& backdrop = engine::SceneObject::Create("Backdrop", Object());
    backdrop_ = backdrop;
    backdrop.SetParent(nullptr, engine::Keep::Local);
    backdrop.SetLayer(engine::Layer::Number("UI"));
    backdrop.Add<engine::Canvas>([&camera](engine::Canvas& canvas) {
        canvas.mode = engine::Canvas::Mode::Camera;
        canvas.camera = camera;
        // Right behind the stage: what else is in its layers lies farther away.
        canvas.distance = 6;
    });
    auto& picture = backdrop.Add<engine::Picture>();
    picture.texture = Photograph(camera);
    picture.touchable = false;
    hidden_ = camera.layers & ~StageLayers();
    camera.layers &= StageLayers();
}

void BlurredWorld::OnDisable() {
    if (backdrop_) DestroyNow(*backdrop_);
    auto* world = ThirdPersonCamera::instance();
    if (world) world->Camera().layers |= std::exchange(hidden_, 0);
}

}  // namespace QuveloWorld
