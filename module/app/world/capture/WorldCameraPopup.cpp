/*
 * The screen of the world's camera, with buttons for pictures, films, view, names and scenery. A
 * picture goes from the capture button through TakePicture and Photograph to ICapture; a film
 * comes back with the recorder's event and goes to Capture. Refresh derives what the buttons show
 * from isVideoMode_, the recorder and the view of PictureMode, so it has to run after a change to
 * one of these. NoScenery lives while the background is switched off: it hides the map when
 * enabled and brings it back when disabled.
 */
#include "module/app/world/capture/WorldCameraPopup.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Mask.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::WorldCameraPopup, "QuveloWorld.WorldCameraPopup", closeButton,
                 modeButton, viewToggleButton, nameToggleButton, backgroundToggleButton, modeIcon,
                 photoIcon, videoIcon, videoRecorder, photoMark, videoMark, stopMark,
                 ShutterEffectAnimation)
ENGINE_CALLS(QuveloWorld::WorldCameraPopup, OnCaptureButtonClick, OnToggleView, OnToggleMode,
             OnClickCameraClose)
ENGINE_COMPONENT(QuveloWorld::NoScenery, "QuveloWorld.NoScenery")

namespace QuveloWorld {

using VIEW = PictureMode::VIEW;

namespace {

PictureMode* Mode() { return RoomController::Find<PictureMode>(); }

// Without a PictureMode it counts as the plain camera.
ICapture::ContentType ContentNow() {
    bool isSelfie = Mode() && Mode()->View() == VIEW::SELF;
    return isSelfie ? ICapture::ContentType::Selfie : ICapture::ContentType::Camera;
}

/// What lies over the world is in the user's way while he looks through a camera.
void DimHud(float alpha) {
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (screen && screen->hud) screen->hud->GetOrAdd<engine::Fade>().alpha = alpha;
}

/// As the world's camera sees it now; where it sees nothing the picture is transparent, if that is wished for.
engine::Shared<engine::Texture> Photograph(bool isTransparent) {
    auto* world = ThirdPersonCamera::instance();
    if (!world) return {};
    bool isUpright = engine::Screen::Width() < engine::Screen::Height();
    // The size depends only on which way the screen is held, not on its resolution.
    engine::Vector2 size = isUpright ? engine::Vector2(750, 1334) : engine::Vector2(1334, 750);
    auto target = engine::Make<engine::RenderTarget>(int(size.x), int(size.y),
                                                     engine::TargetOptions{.samples = 4});
    engine::Camera& camera = world->Camera();
    engine::Draw::Lease lease(camera);
    // Changed for this one drawing only. While NoScenery is there, the user sees a plain colour
    // behind the people, but the picture gets a background with alpha 0.
    engine::Color background = camera.background;
    camera.target = target;
    if (isTransparent) camera.background = {0, 0, 0, 0};
    camera.DrawNow();
    camera.background = background;
    return engine::Make<engine::Texture>(target->Read());
}

}  // namespace

// --- As it comes and goes --------------------------------------------------------------------------

void WorldCameraPopup::OnCreate() {
    nameToggleButton->SetSilently(World::WorldSetting::NameEnabled());
    // Called once directly for the starting value, since the handler below only hears of later
    // changes.
    Hovering::HideAll(HoverKind::Name, *this, !World::WorldSetting::NameEnabled());
    nameToggleButton->changed.Add(
        *this, [this](bool isOn) { Hovering::HideAll(HoverKind::Name, *this, !isOn); });
    // What people are busy with is no part of a picture.
    Hovering::HideAll(HoverKind::State, *this);
    backgroundToggleButton->changed.Add(*this, [this](bool isOn) {
        // There must not be two at once: the second would note the plain background of the first
        // as the world's own and later restore that.
        if (noScenery_) DestroyNow(*noScenery_);
        if (!isOn) noScenery_ = Object().Add<NoScenery>();
    });
    // The recorder asks this when it is disabled during a film that is long enough, and finishes
    // the film only if the answer is false.
    videoRecorder->isDropped = [this] { return isDropped_; };
    videoRecorder->OnRecordingStartEvent.Add(*this, [this] { Refresh(); });
    // The content type is read when the film ends, so after a change of view while filming the
    // last view counts.
    videoRecorder->OnRecordingCompleteEvent.Add(
        *this, [this](const VideoRecorderButton::Film& film, std::string_view fault) {
            Refresh();
            auto* capture = RoomController::Find<Capture>();
            if (film && capture) capture->ShowFilm(*film, ContentNow());
            if (!fault.empty()) TellNotSaved(fault);
        });
    // The view also changes without this popup's buttons, for example when the user takes off
    // during a selfie.
    engine::Watch(
        *this, [] { return Mode() ? Mode()->View() : VIEW::NORMAL; }, [this](VIEW) { Refresh(); });
}

void WorldCameraPopup::OnEnable() { DimHud(0.5F); }
void WorldCameraPopup::OnDisable() { DimHud(1); }

void WorldCameraPopup::Refresh() {
    // True from the press on, so the buttons to close and to change the mode are also gone while
    // the microphone is being asked for.
    bool films = videoRecorder->IsRecording();
    VIEW view = Mode() ? Mode()->View() : VIEW::NORMAL;
    closeButton->SetActive(!films);
    modeButton->SetActive(!films);
    // For observers and drones ToggleView does nothing, so they don't get the button.
    viewToggleButton->SetActive(view == VIEW::NORMAL || view == VIEW::SELF);
    backgroundToggleButton->Object().SetActive(!isVideoMode_);
    // The icon shows the mode a press leads to, the marks below show the present one.
    modeIcon->texture = isVideoMode_ ? photoIcon : videoIcon;
    photoMark->SetActive(!isVideoMode_);
    videoMark->SetActive(isVideoMode_ && !films);
    stopMark->SetActive(films);
}

void WorldCameraPopup::Close() {
    // Comes first, so that a running film still reaches ShowFilm through this popup's handler.
    videoRecorder->End();
    auto* mode = Mode();
    // While the mode is on the way out is Leave, which closes the popup itself and tells the room.
    // Closing the popup alone would leave the mode on.
    mode && mode->IsOn() ? mode->Leave() : WorldBasePopup::Close();
}

bool WorldCameraPopup::OnBackKeyDown() {
    // During a film the key only ends it, and the camera stays open until the next press. Unlike
    // Toggle, End also stops a film that is too short, which then yields none.
    if (!videoRecorder->IsRecording()) {
        TakeAway();
        return true;
    }
    videoRecorder->End();
    return true;
}

// --- Its buttons -----------------------------------------------------------------------------------

void WorldCameraPopup::OnToggleView() {
    if (Mode()) Mode()->ToggleView();
}

void WorldCameraPopup::OnToggleMode() {
    isVideoMode_ = !isVideoMode_;
    // Refresh takes this button away in video mode, so the scenery has to come back first; the
    // user couldn't switch it on while filming.
    if (isVideoMode_) backgroundToggleButton->SetOn(true);
    Refresh();
}

void WorldCameraPopup::OnCaptureButtonClick() {
    if (!isVideoMode_) {
        Start(TakePicture());
        return;
    }
    // Asked before Toggle, which changes the answer. Only the press that begins a film is told,
    // not the one that ends it.
    bool begins = !videoRecorder->IsRecording();
    videoRecorder->Toggle();
    if (begins && Mode()) Mode()->TellPictureTaken(true);
    // Needed here as well, because the recorder's start event comes only after the microphone is
    // settled.
    Refresh();
}

engine::Routine WorldCameraPopup::TakePicture() {
    if (Mode()) Mode()->TellPictureTaken(false);
    co_await engine::EndOfFrame();
    auto picture = Photograph(bool(noScenery_));
    if (!picture) co_return;
    ShutterEffectAnimation->Play(false);
    // Nothing waits between the drawing and this line, so the type fits the view in the picture.
    ICapture::ContentType type = ContentNow();
    if (auto* capture = RoomController::Find<ICapture>()) capture->ShowResult(picture, type);
    CheckQuests("camera");
    // A selfie counts for both quests.
    if (type == ICapture::ContentType::Selfie) CheckQuests("cameraself");
}

// --- People alone ----------------------------------------------------------------------------------

void NoScenery::OnEnable() {
    auto* world = ThirdPersonCamera::instance();
    if (!world) return;
    int scenery = engine::Layer::Mask({"Environment", "Environment_ignore", "Environment_light",
                                       "Environment_nonblock", "Environment_fixedrotation",
                                       "Environment_fixedscale", "Water", "Game_transition"});
    engine::Camera& camera = world->Camera();
    // Only the layers that were on are noted, so that OnDisable doesn't switch on others. With
    // layers 1101 and scenery 0110 hidden_ is 0100 and 1001 remains; adding hidden_ again gives
    // 1101.
    hidden_ = camera.layers & scenery;
    background_ = camera.background;
    camera.layers &= ~scenery;
    camera.background = *engine::Color::Parse("#EEF1F8");
    HideThings();
}

/// Boards, coins and the like lie on the avatars' layer.
void NoScenery::HideThings() {
    // That layer can't be switched off as a whole without losing the avatars, so the parts are
    // moved away one by one. Only what lies under the map's roots is looked at, and parts with a
    // collider stay visible.
    auto* map = RoomController::Find<IWorldMap>();
    const IMapLoader* loader = map ? map->mapLoader() : nullptr;
    if (!loader) return;
    int avatars = engine::Layer::Number("Default");
    int unseen = engine::Layer::Number("LeftOut");
    for (const auto& root : loader->roots()) {
        if (!root) continue;
        root->Walk([&](engine::SceneObject& part) {
            if (part.Layer() != avatars || part.Get<engine::Collider>()) return;
            part.SetLayer(unseen);
            things_.emplace_back(part);
        });
    }
}

void NoScenery::OnDisable() {
    // A part may have gone since, hence the check. Only parts from "Default" were moved, so they
    // all return there, and they do so even when the world's camera is no longer found.
    for (const auto& thing : std::exchange(things_, {})) {
        if (thing) thing->SetLayer(engine::Layer::Number("Default"));
    }
    auto* world = ThirdPersonCamera::instance();
    if (!world) return;
    world->Camera().layers |= hidden_;
    world->Camera().background = background_;
}

}  // namespace QuveloWorld
