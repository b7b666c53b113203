/*
 * Puts a booth with the user's avatar into the picture and, in action mode, lets it act like the
 * user. LoadBooth chooses booth and background, and PlaceBooth finds or adds the booth and notes
 * it in LastCreatedCharacter, from which Avatar, ActLikeTheUser and ZoomInOut work. The user can
 * change the mode while these routines wait, so they compare it again after loading and give up
 * with false. OnLateFrame watches for another avatar and for a head that has left the picture.
 */
#include <numbers>

#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/ar/FaceMasks.h"
#include "module/app/camera/booth/BoothMembers.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/camera/screen/CameraConst.h"
#include "module/app/camera/screen/QuveloCameraController.h"

// The camera's screen: the avatar that stands in the picture.

using engine::SceneObject;
using engine::Vector3;
using UiMode = BasePopupPresenter::UiMode;

namespace {

const engine::HeldKey toldKey("QuveloCameraControllercontentPosToast");

constexpr engine::Color actionModeColor{0.36F, 0.27F, 1, 1};

/// Each child turns as the one in its place.
void CopyTurns(const SceneObject& from, SceneObject& to) {
    // Only rotations are taken, so the figure keeps its own proportions. Children are matched by
    // place, not by name; with 3 on one side and 5 on the other, the last 2 are left alone.
    to.SetLocalRotation(from.LocalRotation());
    for (size_t i = 0; i < std::min(from.ChildCount(), to.ChildCount()); ++i) {
        CopyTurns(from.Child(i), to.Child(i));
    }
}

}  // namespace

engine::RoutineOf<bool> QuveloCameraController::LoadBooth(UiMode mode) {
    // Tells this call from a later one for the same mode, which the mode alone couldn't: the later
    // call raises loads_, and the wait below ends.
    const int load = ++loads_;
    const auto& asked = PreConditionFromScheme;
    std::string id = mode == UiMode::OnCameraAction ? CameraConst::DefaultActionModeBooth
                                                    : CameraConst::DefaultRoomModeBooth;
    // A pose that is brought along needs the booth it was made for. On the floor the room's
    // default booth is used all the same.
    if (asked.useBoneInfo && asked.BoothContent && asked.BoothContent->content &&
        mode != UiMode::OnCameraRearSlam)
        id = asked.BoothContent->content->id;
    auto* background = KivraAdapter::Get<IBgController>();
    if (mode == UiMode::OnCameraAction) {
        background->SetBackground(Backdrop::Of(actionModeColor));
    } else if (mode == UiMode::OnCameraRoom) {
        background->SetBackground(background->RoomBackground());
    } else if (mode == UiMode::OnCameraRearSlam) {
        // The floor must have been there for a while.
        readyToAr_ = 0;
        // The avatar that went with the last one comes back by itself.
        wasFloorLost_ = false;
        useSlamGuide->SetActive(true);
        co_await engine::Until(
            [this, load] { return load != loads_ || (IsSearchingFloor() && readyToAr_ > 3); });
    } else {
        // Other modes need no booth and are done at once.
        co_return true;
    }
    if (load != loads_ || CurrentMode() != mode) co_return false;
    if (!co_await PlaceBooth(id, mode)) co_return false;
    if (mode == UiMode::OnCameraAction) {
        // Set silently, since ActLikeTheUser reads the button and zooms by itself. A pose that was
        // brought along is shown from head to foot, not just the head.
        zoomButton->SetSilently(!asked.useBoneInfo);
        ActLikeTheUser();
        // Else the next session has covered the picture.
        if (CurrentMode() == mode) FadeInUi();
    }
    co_return true;
}

/// Films, popups and the editor only interrupt it.
bool QuveloCameraController::IsSearchingFloor() const {
    return CurrentMode() != UiMode::OnRecording && !CurrentPopup() &&
           KIVRA::ACConfig::Now().Has(KIVRA::ACConfig::Slam);
}

engine::RoutineOf<bool> QuveloCameraController::PlaceBooth(std::string id, UiMode mode) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (!placement) co_return false;
    for (const auto& content : placement->ArObjectsOnPlane()) {
        // The base object bears the booth's id as its name, so a booth that already stands is used
        // again and not added twice.
        if (!content->BaseGo || content->BaseGo->name != id) continue;
        LastCreatedCharacter = content->BaseGo;
        co_return true;
    }
    auto loading = Loading::Create();
    ContentsUtils::Booth booth = co_await ContentsUtils::FindBoothContent(id);
    if (!booth || CurrentMode() != mode) co_return false;
    ARContent wish{.BoothContent = *booth};
    if (mode == UiMode::OnCameraAction) wish.Mode = ARContent::ContentMode::Action;
    wish.SelectedCharacters = {BoothMembers::Me()};
    QuveloPhotoBoothCharacters members;
    members.characters = wish.SelectedCharacters;
    NativeProxyMemberSelector::OnSelectBoothContent(*booth, &members, [](const std::string&) {});
    auto content = co_await placement->AddObjectOnPlane(std::move(wish), true);
    if (!content || !content->BaseGo) co_return false;
    // The user has gone on meanwhile.
    if (CurrentMode() != mode || !Object().InScene()) {
        // Otherwise the booth would stay behind in the picture of another mode.
        placement->RemoveObjectOnPlane(*content->BaseGo);
        co_return false;
    }
    if (PreConditionFromScheme.useBoneInfo) TakePose(*content);
    // It is far away until then.
    if (mode == UiMode::OnCameraAction) FadeOutUi(actionModeColor, 0);
    // Its members take their places in the next frame.
    for (int i = 0; i < 2; ++i) co_await engine::NextFrame{};
    // Noted only now, because Avatar needs the members to be in place.
    LastCreatedCharacter = content->BaseGo;
    co_return true;
}

void QuveloCameraController::TakePose(ARContent& content) {
    // Emptied as it is read, so that a pose goes to one booth only.
    engine::Ref<SceneObject> pose = std::exchange(*PoseObject, {});
    Quvelo::QuveloBooth* booth = content.Booth();
    if (!pose || !booth) return;
    if (content.BoothContent.content) content.BoothContent.content->id = "posemaker";
    booth->ShowAt(0);
    // The motion must end before the bones are turned, or it would turn them back.
    booth->EndMotion();
    for (const auto* figure : Quvelo::QuveloBooth::Figures(booth->Object())) {
        for (const auto& bone : figure->bones) {
            if (bone && bone->name == "hips_0") CopyTurns(*pose, *bone);
        }
    }
    engine::Destroy(*pose);
}

// --- It acts like the user -------------------------------------------------------------------------

Quvelo::QuveloContext* QuveloCameraController::Avatar() const {
    auto* content = LastCreatedCharacter ? LastCreatedCharacter->Get<ARBoothContent>() : nullptr;
    return content && content->Booth() ? content->Booth()->Avatar(0) : nullptr;
}

/// On the booth's object, since avatars are only lent.
void QuveloCameraController::ActLikeTheUser() {
    actor_ = Avatar();
    if (!actor_) return engine::Log::Warning("init action mode error, avatar is null");
    // The former presenter has to go at once, as the next line adds a new one to the same object.
    if (auto* former = LastCreatedCharacter->Get<ActionMaskPresenter>())
        engine::DestroyNow(*former);
    LastCreatedCharacter->Add<ActionMaskPresenter>().Initialize(*actor_);
    ZoomInOut(zoomButton->isOn);
}

/// Its head fills the picture's middle, or it is seen from head to foot.
void QuveloCameraController::ZoomInOut(bool isZoomIn) {
    Quvelo::QuveloContext* avatar = Avatar();
    SceneObject* head = avatar ? avatar->Bone("head") : nullptr;
    if (!head) return;
    constexpr float headHeight = 0.62F;
    constexpr float wholeHeight = 1.6F;
    constexpr float away = 1.5F;
    const engine::Camera& camera = KivraAdapter::Get<IRenderController>()->ArCamera();
    const SceneObject& body = avatar->Object();
    // The present size is divided out below, so zooming twice in the same way gives a change of 1
    // the second time.
    const float size = body.Scale().y;
    const Vector3 middle = isZoomIn ? head->Position() + body.Up() * (0.08F * size)
                                    : body.Position() + body.Up() * (0.6F * size);
    // The picture's height at the distance `away`; dividing by 360 halves the angle and turns
    // degrees into radians. At 60 degrees it is 2 * 1.5 * tan 30° = 1.73, so an avatar of size 1
    // grows by 2.79 for the head or 1.08 for the whole.
    const float seen = 2 * away * std::tan(camera.angle * std::numbers::pi_v<float> / 360);
    const float change = seen / (isZoomIn ? headHeight : wholeHeight) / size;

    SceneObject& base = *LastCreatedCharacter;
    // Scaling the base also stretches its distance to the middle. With the middle 1.5 above the
    // base and a change of 2, the base must end up 3 below the point before the camera.
    const Vector3 toMiddle = (middle - base.Position()) * change;
    const SceneObject& eye = camera.Object();
    base.SetLocalScale(base.LocalScale() * change);
    base.SetPosition(eye.Position() + eye.Forward() * away - toMiddle);
}

/// The first one couldn't be had, and the user has chosen another since.
void QuveloCameraController::TakeAnother() {
    const auto* placement = KivraAdapter::Get<IPlacementController>();
    // The first one may still be on its way, and an editor has avatars of its own.
    if (!placement || CurrentPopup() || Loading::HasLoading()) return;
    auto placed = placement->ArObjectsOnPlane();
    if (placed.empty()) return;
    LastCreatedCharacter = placed.front()->BaseGo;
    ActLikeTheUser();
}

void QuveloCameraController::OnLateFrame() {
    if (CurrentMode() != UiMode::OnCameraAction) return;
    // The reference is empty when no booth came or its object was destroyed.
    if (!LastCreatedCharacter) return TakeAnother();
    Quvelo::QuveloContext* avatar = Avatar();
    SceneObject* head = avatar ? avatar->Bone("head") : nullptr;
    auto* render = KivraAdapter::Get<IRenderController>();
    if (!head || !render || !actor_) return;
    // The user has chosen another one.
    if (actor_.Get() != avatar) return ActLikeTheUser();
    const Vector3 point = render->ArCamera().ToViewport(head->Position());
    // The picture spans 0 to 1 both ways: a head at 1.2 across is outside, and the zoom button
    // bounces to offer a way back.
    if (engine::Rect{0, 0, 1, 1}.Contains(point)) return;
    ContentGestures::Bounce(zoomButton->Object());
    // The button bounces each time, but the hint is shown once and then remembered in the
    // preferences.
    if (NativePreference::HasKey(toldKey)) return;
    contentPosToast->SetActive(true);
    NativePreference::SetInt(toldKey, 1);
}
