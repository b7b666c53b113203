/*
 * A popup that shows an avatar made from a given description. At start the native bridge gets a
 * function that makes the popup and fills in metaData; once opened, UpdateContext builds the
 * avatar and its camera, waits for the content and then shows the camera's picture. The avatar
 * stands outside the popup, under friendGO_, so the popup has to switch it on and off and destroy
 * it itself.
 */
#include "module/app/studio/preview/CharacterPreviewController.h"

#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/world/World.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/studio/preview/QuveloCamera.h"

ENGINE_COMPONENT(CharacterPreviewController, "CharacterPreviewController", previewImage,
                 characterInputController)
ENGINE_CALLS(CharacterPreviewController, PlayRandomAnimation)

namespace {
const engine::AtStart install([] {
    *NativeProxyCharacterPreview::Preview =
        [](const std::optional<Quvelo::QuveloMetadata>& description) -> Popup* {
        auto* preview = TemplateFactory::Instantiate<CharacterPreviewController>();
        // It must be there before the popup has opened, since UpdateContext closes the popup
        // without it.
        if (preview) preview->metaData = description;
        return preview;
    };
});
}  // namespace

engine::Routine CharacterPreviewController::UpdateContext() {
    if (!metaData) {
        Close();
        co_return;
    }
    // A local of the routine, so it lives on over the wait below until the routine ends.
    auto loading = Loading::Create();
    if (!friendGO_) MakeAvatar();
    co_await targetContext_->WaitContentLoading();
    if (engine::MotionPlayer* animator = targetContext_->Animator()) {
        animator->graph = AvatarPhotos::GraphAt({});
        PlayRandomAnimation();
    }
    previewImage->texture = characterInputController->targetCamera->target;
    previewImage->Object().SetActive(true);
}

void CharacterPreviewController::MakeAvatar() {
    friendGO_ = engine::SceneObject::Create("FRIENDS");
    Quvelo::QuveloContext& avatar = Quvelo::QuveloContext::Create(friendGO_.Get(), *metaData);
    // Only its own camera sees it.
    avatar.SetVisible(false);
    avatar.Object().SetLocalPosition({100, 0, 0});
    targetContext_ = avatar;
    engine::SceneObject& eye = MainAvatar::InitializeQuveloCamera(avatar, friendGO_.Get(), false);
    eye.Get<QuveloCamera>()->SetPosition(QuveloCamera::PositionType::Full);
    // Without these two the input controller would fall back to the user's own avatar and camera.
    characterInputController->targetContext = avatar;
    characterInputController->targetCamera = eye.Get<engine::Camera>();
}

void CharacterPreviewController::PlayRandomAnimation() {
    // Does nothing until MakeAvatar has run.
    if (targetContext_) MainAvatar::PlayRandomAnimation(targetContext_.Get());
}

void CharacterPreviewController::OnActive() {
    PopupBase::OnActive();
    if (friendGO_) friendGO_->SetActive(true);
}
void CharacterPreviewController::OnDeactive() {
    if (friendGO_) friendGO_->SetActive(false);
    PopupBase::OnDeactive();
}

void CharacterPreviewController::OnBackKeyDown() {
    // Comes before the base's own handling, so that the shell hears of the key before it hears of
    // the closing.
    if (IsActive()) NativeProxyCharacterPreview::OnBackKeyDown();
    PopupBase::OnBackKeyDown();
}

void CharacterPreviewController::OnDestroy() {
    if (friendGO_) engine::Destroy(*friendGO_);
    PopupBase::OnDestroy();
}
