/*
 * Shows an avatar's head on the Picture of its own object by filming a small scene of its own. The
 * first Show builds that scene, with avatar, camera and light under one root; later ones reuse it
 * and just apply the new look. Each Show waits for the look before it hands the camera's target to
 * the Picture.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceStage.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/studio/preview/CharacterInputController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceStage, "QuveloHesparo.FaceStage")

using engine::SceneObject;

namespace QuveloHesparo {

engine::Routine FaceStage::Show(Quvelo::QuveloMetadata look) {
    if (!role_) Build(look);
    co_await avatar_->WaitApplyMetadata(look);
    // The graph is missing until the first Show sets one. The camera is aimed in the same step, so
    // later looks keep that framing.
    if (!avatar_->Animator()->graph) {
        avatar_->Animator()->graph = AvatarPhotos::GraphAt({});
        LookAtHead();
    }
    auto& picture = *Object().Get<engine::Picture>();
    picture.texture = camera_->target;
    picture.color = {1, 1, 1, 1};
}

void FaceStage::Build(const Quvelo::QuveloMetadata& look) {
    role_ = SceneObject::Create("FaceCodeRole");
    role_->SetPosition({100, 0, 0});
    avatar_ = Quvelo::QuveloContext::Create(role_.Get(), look);

    auto& eye = SceneObject::Create("QUVELO CAMERA", *role_);
    eye.SetLocalAngles({0, 180, 0});
    camera_ = eye.Add<engine::Camera>([](engine::Camera& camera) {
        constexpr int size = 1024;
        camera.background = {0, 0, 0, 0};
        camera.angle = 30;
        camera.near = 0.01F;
        camera.target =
            engine::Make<engine::RenderTarget>(size, size, engine::TargetOptions{.samples = 4});
    });
    auto& light = SceneObject::Create("light", *role_);
    light.SetLocalAngles({30, -156, -69});
    light.Add<engine::Light>().intensity = 0.8F;

    if (auto* input = Object().Get<CharacterInputController>()) {
        input->targetCamera = camera_;
        input->targetContext = avatar_;
    }
}

void FaceStage::LookAtHead() {
    // Hats are seen, too.
    constexpr float above = 0.09F;
    constexpr float distance = 0.95F;
    const SceneObject* head = avatar_->Bone("head");
    if (!head) return;
    // Measured from the avatar's origin, since the role stands at x 100 in the world. A head at
    // 1.2 puts the camera at 1.29.
    float height = avatar_->Object().PointToLocal(head->Position()).y;
    camera_->Object().SetLocalPosition({0, height + above, distance});
}

void FaceStage::OnDestroy() {
    // Created without a parent, so it doesn't go away with this object.
    if (role_) engine::Destroy(*role_);
}

}  // namespace QuveloHesparo
