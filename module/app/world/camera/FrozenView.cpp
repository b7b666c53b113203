/*
 * Draws the world's camera into a picture, lays it over the screen and lets it fade. Show builds
 * the object with the picture and the time; OnFrame lowers the picture's opacity until the time is
 * up, then removes the object and calls `done`.
 */
#include "module/app/world/camera/FrozenView.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

ENGINE_TYPE(QuveloWorld::FrozenView, "QuveloWorld.FrozenView")

namespace QuveloWorld {

namespace {

engine::Shared<engine::Texture> TakePicture(engine::Camera& camera) {
    // Half as many pixels in each direction look soft, as a picture that fades should.
    auto picture =
        engine::RenderTarget::Borrow(engine::Screen::Width() / 2, engine::Screen::Height() / 2);
    engine::Draw::Lease lease(camera);
    camera.target = picture;
    camera.DrawNow();
    return picture;
}

}  // namespace

void FrozenView::Show(float seconds, std::function<void()> done) {
    if (auto* former = engine::Scenes::First<FrozenView>()) DestroyNow(former->Object());
    auto& view = engine::SceneObject::Create("FrozenView");
    // Without a camera there is no picture, but the time still runs and `done` is still called.
    if (auto* camera = ThirdPersonCamera::instance()) {
        // Below the room's screen.
        view.Add<engine::Canvas>([](engine::Canvas& canvas) { canvas.order = -1; });
        view.Add<engine::Picture>(
            [&](engine::Picture& picture) { picture.texture = TakePicture(camera->Camera()); });
    }
    view.Add<FrozenView>([&](FrozenView& added) {
        added.seconds_ = seconds;
        added.done_ = std::move(done);
    });
}

void FrozenView::OnFrame() {
    elapsed_ += engine::Time::Delta();
    // Also keeps the division from a time of zero, which ends on the first frame. After 0.3 of 0.6
    // seconds the opacity is 0.5.
    if (elapsed_ < seconds_) {
        if (auto* picture = Object().Get<engine::Picture>())
            picture->color.a = 1 - elapsed_ / seconds_;
        return;
    }
    // Taken out first, since destroying the object ends this component and its members with it.
    auto done = std::move(done_);
    DestroyNow(Object());
    if (done) done();
}

}  // namespace QuveloWorld
