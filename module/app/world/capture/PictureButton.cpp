/*
 * Has Capture take a picture of the present screen when its button is clicked.
 */
#include "module/app/world/capture/PictureButton.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/Mask.h"
#include "module/app/world/capture/Capture.h"

ENGINE_COMPONENT(QuveloWorld::PictureButton, "QuveloWorld.PictureButton")

namespace QuveloWorld {

void PictureButton::OnCreate() {
    if (auto* button = Object().Get<engine::Button>())
        button->clicked.Add(*this, [this] { Start(Take()); });
}

void PictureButton::OnStart() {
    Object().SetActive(VezeZurozu::Net::RoomController::Find<Capture>() != nullptr);
}

engine::Routine PictureButton::Take() {
    auto& fade = Object().GetOrAdd<engine::Fade>();
    // Invisible before TakeOccasion is called and until the next frame has begun, so that the
    // frame that is captured gets drawn without the button.
    fade.alpha = 0;
    if (auto* capture = VezeZurozu::Net::RoomController::Find<Capture>()) capture->TakeOccasion();
    co_await engine::EndOfFrame();
    co_await engine::NextFrame();
    fade.alpha = 1;
}

}  // namespace QuveloWorld
