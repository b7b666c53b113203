/*
 * Lets a developer view, animate, reshape and picture the avatar from one page. Tables of views,
 * motions and deforms become buttons, and each press looks up the current avatar or camera anew.
 * The page holds the avatar in edit mode from OnStart until OnDestroy. Pictures go from the
 * capture calls through files into textures, the one in the booth last because its booth must be
 * found first.
 */
#include "module/app/samples/ShopSampleController.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/bridge/NativeProxyCharacter.h"
#include "module/app/bridge/NativeProxyCharacterExtension.h"
#include "module/app/studio/preview/QuveloCamera.h"
#include "module/app/studio/shop/ShopController.h"

ENGINE_COMPONENT(ShopSampleController, "ShopSampleController", profileImage, backgroundImage,
                 characterImage, slider)

namespace {

struct Motion {
    const char* caption = "";
    const char* graph = "";
    /// A parameter that is switched on.
    const char* flag = "";
};
// Fashion and Nail load the same graph; only the flag tells them apart.
constexpr Motion motions[] = {{"Fashion", "FasionShopAnimatorController"},
                              {"Nail", "FasionShopAnimatorController", "nailart"},
                              {"Face", "FaceShopAnimatorController"}};

struct View {
    const char* caption;
    QuveloCamera::PositionType position;
};
constexpr View views[] = {{"View All", QuveloCamera::PositionType::Full},
                          {"View Home", QuveloCamera::PositionType::Home},
                          {"View Face", QuveloCamera::PositionType::Face},
                          {"View Detail", QuveloCamera::PositionType::FaceDetail},
                          {"View Nail", QuveloCamera::PositionType::Nail}};

struct Deform {
    const char* caption;
    const char* contentId;
};
constexpr Deform deforms[] = {
    {"Smallest", "DEFORM_A0"}, {"Default", "DEFORM_B1"}, {"Largest", "DEFORM_G2"}};

// Does nothing until the avatar is initialized. The graph is loaded before the flag is set,
// because the flag is a parameter of that graph.
void Play(const Motion& motion) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->IsInitialized()) return;
    NativeProxyCharacter::LoadAnimatorController(motion.graph);
    if (*motion.flag) avatar->Animator()->SetFlag(motion.flag, true);
}

void Show(engine::Picture& picture, const std::string& path) {
    auto bytes = engine::Files::Read(path);
    // Carries a read error over into the image result, so that one check below handles unreadable
    // files and undecodable ones. In both cases the picture keeps what it showed before.
    auto image = bytes ? engine::DecodeImage(*bytes) : engine::Result<engine::Image>(bytes.Error());
    if (!image) return engine::Log::Error(image.Error().text);
    picture.texture = engine::Make<engine::Texture>(std::move(*image));
    picture.Object().SetActive(true);
}

void SetEditMode(bool edits) {
    if (auto* avatar = MainAvatar::MainContext()) avatar->editMode = edits;
}

}  // namespace

void ShopSampleController::OnStart() {
    SamplePage::OnStart();
    SetEditMode(true);
    auto* room = MainAvatar::MainRoomRenderer();
    if (!room) return;
    // Set before the handler is added, so that taking over the room's present value doesn't call
    // SetFill.
    slider->SetValue(room->fill);
    // The handler keeps a plain pointer to the room, which is why the room is passed as its owner.
    slider->changed.Add(*room, [room](float value) { room->SetFill(value); });
}

void ShopSampleController::OnDestroy() {
    SetEditMode(false);
    SamplePage::OnDestroy();
}

void ShopSampleController::AddButtons() {
    // First, so that short phones show it without scrolling; pictures need an avatar that nothing has changed yet.
    AddButton("Capture Images", [this] {
        // exchange returns the former value, so a second press during a capture starts nothing.
        // Each way a capture can end has to reset the flag, or the button would stay without
        // effect.
        if (!std::exchange(capturing_, true)) Start(CaptureImages());
    });
    AddButton("Try things on", [this] { PopupExtensions::OpenPopuphPage<ShopController>(*this); });
    for (const View& view : views) {
        // Capturing by reference is fine here: view refers to an element of a static table, not to
        // a copy that ends with the loop. The same goes for the motions and deforms.
        AddButton(view.caption, [&view] {
            if (QuveloCamera* camera = MainAvatar::MainQuveloCamera())
                camera->SetPosition(view.position);
        });
    }
    for (const Motion& motion : motions) AddButton(motion.caption, [&motion] { Play(motion); });
    AddButton("Idle", [] {
        // Names no flag, so Play only loads the graph.
        Play({.graph = "QuveloAnimatorControllerBase"});
        MainAvatar::PlayRandomAnimation();
    });
    for (const Deform& deform : deforms)
        AddButton(deform.caption, [this, &deform] { ApplyDeform(deform.contentId); });
}

void ShopSampleController::ApplyDeform(std::string contentId) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) return;
    Start(VezeZurozu::Net::QuveloDeformHelper(*avatar).ApplyDeform(std::move(contentId)));
}

engine::Routine ShopSampleController::CaptureImages() {
    // Both pictures are taken before the first wait, so they appear even when no booth is found.
    Show(*profileImage, NativeProxyCharacterExtension::CaptureProfile("", 180));
    Show(*backgroundImage, NativeProxyCharacterExtension::CaptureBackground());
    auto booths = co_await QuveloBoothsExtension::FindContentAsync("PHOTOBOOTH_01");
    if (!booths || booths->empty()) {
        capturing_ = false;
        co_return;
    }
    NativeProxyCharacterExtension::CaptureBoothCharacter(
        engine::ToJson(booths->front()).Write(), 512, true,
        [self = engine::Ref(*this)](const std::string& path) {
            if (!self) return;
            // Reset before the path is looked at, so that a capture without a picture also frees
            // the button.
            self->capturing_ = false;
            if (!path.empty()) Show(*self->characterImage, path);
        });
}
