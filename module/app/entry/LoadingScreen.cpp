/*
 * Shows how far loading has come as a bar and a percentage, and for worlds adds a photograph of
 * the user's avatar. Callers only write the progress; a watch that lives while the screen is
 * enabled repaints it. Closing ends in the same last step whether the screen fades or goes at
 * once. Photographs are kept by the name of their pose until the caches are cleared.
 */
#include "module/app/entry/LoadingScreen.h"

#include <algorithm>
#include <map>

#include "engine/animation/Clip.h"
#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/QuveloDeformHelper.h"

using QuveloWorld::WorldLoadingController;

ENGINE_RECORD(LoadingScreen, background, gauge, percentText, lteWarningText, alphaTween)
ENGINE_COMPONENT(QuveloParty::GameLoadingController, "QuveloParty.GameLoadingController")
ENGINE_COMPONENT(WorldLoadingController, "QuveloWorld.WorldLoadingController", avatar)

void LoadingScreen::OnCreate() {
    // Close returns as soon as the fade has begun, so this handler is what switches the object off
    // and calls OnClosed afterwards.
    if (alphaTween) alphaTween->OnCompleteEvent.Add(*this, [this] { Finish(); });
}

void LoadingScreen::OnEnable() {
    watch_ =
        engine::Watch(*this, [this] { return progress; }, [this](float value) { Show(value); });
}

void LoadingScreen::Show(float value) const {
    if (percentText) percentText->text = engine::Format("{0:P0}", value);
    // With a background 400 wide, a progress of 0.22 makes the gauge 88 wide. The bar is held
    // between 0 and 1; the text shows the value as it is.
    if (gauge && background) gauge->SetWidth(background->Width() * std::clamp(value, 0.F, 1.F));
}

void LoadingScreen::Open(float startProgress) {
    Object().SetActive(true);
    if (alphaTween) alphaTween->Clear(true);
    bool isMobile = engine::Device::Now().network == engine::Network::Mobile;
    if (lteWarningText) lteWarningText->SetActive(isMobile);
    progress = startProgress;
    Show(progress);
}

void LoadingScreen::Close(bool useTween) {
    if (lteWarningText) lteWarningText->SetActive(false);
    // Fading needs a tween and an object in the scene. Without either the screen is finished
    // directly, so OnClosed isn't left out.
    if (useTween && alphaTween && Object().InScene()) return alphaTween->Play(false);
    Finish();
}

void LoadingScreen::Finish() {
    Object().SetActive(false);
    OnClosed();
}

// --- The avatar's picture --------------------------------------------------------------------------

namespace {

using Picture = engine::Shared<engine::Texture>;
engine::OfUser<std::map<std::string, Picture>> cachedPoses;

/// As it stands at home when there is no pose.
Picture Photograph(Quvelo::QuveloContext& context, const std::optional<engine::HumanPose>& pose) {
    // The clip is loaded only when there is no pose; its first moment, at time 0, is then what
    // gets photographed.
    auto idle = pose ? nullptr : engine::Resources::Load<engine::Clip>("figures/idle");
    Quvelo::QuveloCaptureScope scope(
        context,
        [&] {
            if (pose) context.SetPose(*pose);
            if (idle) idle->Sample(context.Animator()->Object(), 0);
        },
        true);
    constexpr int size = WorldLoadingController::AVATAR_SIZE;
    constexpr engine::Color clear{0, 0, 0, 0};
    return Quvelo::AvatarPicture{size, size, 0.56F, 1.25F, clear}.Show(context);
}

}  // namespace

void WorldLoadingController::ClearCaches() { cachedPoses->clear(); }

void WorldLoadingController::OnClosed() {
    // Only the screen's own reference goes. A picture that is kept lives on in cachedPoses.
    if (avatar) avatar->texture = nullptr;
}

engine::Routine WorldLoadingController::Open(std::string poseName, bool useCache,
                                             float startProgress) {
    LoadingScreen::Open(startProgress);
    // Invisible until SetPose has a picture. If it gives up on the way, the screen stays without
    // an avatar and loading goes on.
    if (avatar) avatar->color.a = 0;
    if (avatar && !poseName.empty()) co_await SetPose(std::move(poseName), useCache);
}

engine::Routine WorldLoadingController::SetPose(std::string poseName, bool useCache) {
    // Looking up a new name puts an empty entry into the map; being null, it counts as not yet
    // taken and the picture is made below.
    Picture picture = useCache ? (*cachedPoses)[poseName] : nullptr;
    if (!picture) {
        auto content = co_await QuveloContentsExtention::FindContentAsync(poseName);
        if (!content) co_return;
        auto pose = co_await VezeZurozu::Net::GetHumanPose(poseName);
        Quvelo::QuveloContext* context = MainAvatar::MainContext();
        if (!context || !context->WasShown()) co_return;
        picture = Photograph(*context, pose);
        // A picture of an avatar that isn't up to date is shown this once but not kept, so the
        // next opening takes a new one.
        useCache &= context->IsUpToDate();
    }
    if (useCache) (*cachedPoses)[poseName] = picture;
    avatar->texture = picture;
    avatar->color.a = 1;
}
