/*
 * Draws the user's avatar into a texture on every late frame and shows it in the picture beside
 * it. OnStart makes an inactive camera, and OnLateFrame places it around the avatar and draws by
 * hand. Look and the pointer handlers draw nothing: they leave position, turn and zoom speed in
 * members that the next late frame reads.
 */
#include "module/app/world/shop/AvatarView.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/app/application/MainAvatar.h"

ENGINE_COMPONENT(QuveloWorld::AvatarView, "QuveloWorld.AvatarView", cameraPosition, showsThings)

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;

void AvatarView::OnStart() {
    SceneObject& eye = SceneObject::Create("AvatarView");
    // It draws when it is told to.
    eye.SetActive(false);
    auto& camera = eye.Add<engine::Camera>();
    camera.background = {0, 0, 0, 0};
    camera.near = 0.1F;
    camera.angle = 32;
    eye_ = eye;
}

void AvatarView::OnDestroy() {
    if (eye_) engine::Destroy(*eye_);
}

void AvatarView::Look(Vector3 from, bool withThings, Vector3 angles) {
    angles_ = angles;
    cameraPosition = from;
    showsThings = withThings;
    turn_ = 0;
}

void AvatarView::OnLateFrame() {
    // closing_ outlives the drag that set it, so two resting fingers go on zooming. Having come
    // from 200 to 190 pixels apart they leave 10, and z grows by 0.1 a frame until a finger lifts
    // or moves.
    cameraPosition.z = std::clamp(cameraPosition.z + closing_ / 100, 0.0F, 10.0F);
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    SceneObject* chest = avatar ? avatar->Bone("chestUpper") : nullptr;
    if (!chest || !eye_ || !avatar->IsInitialized()) return;
    auto& camera = *eye_->Get<engine::Camera>();
    const engine::Rect rect = engine::UiRect::Of(Object()).Local();
    // An empty rectangle still gives a target of one pixel rather than of none.
    auto width = std::max(int(rect.width), 1);
    auto height = std::max(int(rect.height), 1);
    if (!camera.target) {
        camera.target =
            engine::Make<engine::RenderTarget>(width, height, engine::TargetOptions{.samples = 4});
        auto& picture = *Object().Get<engine::Picture>();
        picture.texture = camera.target;
        picture.color = {1, 1, 1, 1};
    }
    camera.target->Resize(width, height);

    SceneObject& body = avatar->Object();
    const engine::Quaternion around = engine::FromAngles({0, turn_, 0});
    const Vector3 middle = body.PointToLocal(chest->Position());
    // Of the chest just the height is used; its sway to the sides and forward doesn't move the
    // camera.
    eye_->SetPosition(body.PointToWorld(Vector3(0, middle.y, 0) + around * cameraPosition));
    eye_->SetRotation(body.Rotation() * around * engine::FromAngles(angles_));
    // Has to stay in scope until DrawNow has returned.
    Quvelo::AvatarStudio studio(*avatar, camera, showsThings);
    camera.DrawNow();
}

// --- Fingers ---------------------------------------------------------------------------------------

float AvatarView::Distance() const {
    // Needs two fingers down. The map is ordered by finger number, so a third, higher one changes
    // nothing here.
    return glm::distance(fingers_.begin()->second, std::next(fingers_.begin())->second);
}

void AvatarView::OnPress(const engine::PointerEvent& event) {
    fingers_[event.finger] = event.position.at;
}

void AvatarView::OnRelease(const engine::PointerEvent& event) {
    fingers_.erase(event.finger);
    closing_ = 0;
}

void AvatarView::OnDrag(const engine::PointerEvent& event) {
    if (!fingers_.contains(event.finger)) return;
    if (fingers_.size() == 1) {
        constexpr float half = 180;
        // A drag across the whole screen is half a turn, across a quarter of it 45 degrees.
        turn_ += event.moved.by.x / QuveloScreen::Size().x * half;
        fingers_[event.finger] = event.position.at;
        return;
    }
    float before = Distance();
    fingers_[event.finger] = event.position.at;
    closing_ = before - Distance();
}

}  // namespace QuveloWorld
