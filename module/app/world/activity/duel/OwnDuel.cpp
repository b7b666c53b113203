/*
 * Runs what the user alone sees of his duel: camera, exit strip, countdown and tap input.
 * WaitForOpponent offers the way out, Begin swaps it for the input, CountDown plays the camera
 * shots and then starts the tapping, and End stops it. The progress of the duel is read from the
 * DuelStay on the same object, which must be there. Taps and leaving go through Duels, looked up
 * at the moment of use because it may be missing. OnDestroy takes back flags and screens,
 * whichever step was reached.
 */
#include "module/app/world/activity/duel/OwnDuel.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/duel/DuelStay.h"
#include "module/app/world/activity/duel/Duels.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/people/LookAt.h"

ENGINE_COMPONENT(QuveloWorld::OwnDuel, "QuveloWorld.OwnDuel")

namespace QuveloWorld {

using MasterData::WorldLocalization;

/// How the camera looks at one moment of the countdown.
struct OwnDuel::Shot {
    enum Target : uint8_t { Table, Opponent, User };
    Target target;
    float distance;
    /// Degrees from the side view, towards the user's back; and down.
    float turn;
    float down;
    bool isCut;
    bool isNear;
};
const OwnDuel::Shot OwnDuel::fromTheSide{Shot::Table, 2, 0, 25, false, false};

namespace {

/// Seconds between two shots.
constexpr double beat = 0.95;
/// Longer than any duel takes after its taps.
constexpr double longest = 40;

}  // namespace

DuelStay& OwnDuel::Stay() const { return *Object().Get<DuelStay>(); }

void OwnDuel::OnCreate() {
    WorldFlags::Set(isGameMode, true);
    if (auto* look = RoomController::Find<LookAt>()) look->LookAtSelectedUser("");
    view_ = Object().Add<CameraView>([](CameraView& view) {
        view.mode = VIEW_MODE::TPS;
        view.passesWalls = true;
    });
    // Whoever loses his way out, or what he taps on, isn't kept.
    engine::Watch(
        *this, [this] { return strip_ || input_; },
        [](bool hasScreen) {
            // At creation there is neither strip nor input, so the first value is skipped; acting
            // on it would leave the duel before WaitForOpponent could open anything. Begin closes
            // the strip and makes the input within one call.
            auto* duels = RoomController::Find<Duels>();
            if (!hasScreen && duels) duels->Leave();
        },
        engine::First::Skip);
}

void OwnDuel::OnDestroy() {
    if (strip_) strip_->Close();
    // The winner's ribbon stays a little longer, and below it stand people who can be touched.
    if (input_) input_->CloseAfterTaps();
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(false);
    WorldFlags::Set(isDueling, false);
    WorldFlags::Set(isGameMode, false);
}

void OwnDuel::WaitForOpponent() {
    WorldGameObjectArea* area = Stay().Area();
    // An existing strip is kept, so a second call doesn't open another.
    if (!area || strip_) return;
    strip_ = WorldModeMenuPopup::Create(WorldLocalization::Get(area->setting->exitText),
                                        WorldLocalization::Get("QW_Button_Exit"), [] {
                                            if (auto* duels = RoomController::Find<Duels>())
                                                duels->Leave();
                                        });
    if (strip_) strip_->Open();
}

void OwnDuel::Begin() {
    WorldFlags::Set(isDueling, true);
    DuelStay::ClearScreen();
    if (strip_) strip_->Close();
    input_ = WorldBasePopup::Create<WorldGameInputController>(WorldBasePopup::LAYER::CONTENTS);
    if (input_) input_->Open();
    Look(fromTheSide);
    WorldGameObjectArea* area = Stay().Area();
    double length = area ? double(area->setting->Length()) : 0;
    // The time runs from Begin and so includes the countdown: with a length of 5 this comes after
    // 45 seconds, and leaves only if the duel hasn't reached GE_End by then.
    engine::After(*this, length + longest, [this] {
        auto* duels = RoomController::Find<Duels>();
        if (duels && Stay().state != qwpb::GE_End) duels->Leave();
    });
}

engine::Routine OwnDuel::CountDown() {
    using enum Shot::Target;
    // Five shots with four waits between them take 4 * 0.95 = 3.8 seconds. No wait follows the
    // last one, so the tapping starts together with it.
    const Shot shots[] = {fromTheSide,
                          {Opponent, 1.25F, -45, 0, true, false},
                          {User, 1.25F, 45, 0, true, false},
                          {Table, 0.75F, 0, 0, true, true},
                          {Table, 1, 0, 25, false, true}};
    if (input_) count_.Show("Game/Count_START", input_->Object());
    co_await engine::While([this] { return count_.IsComing(); });
    for (const Shot& shot : shots) {
        // The state can change during each wait. The remaining shots and the tapping are then
        // dropped, but the count is still cleared below.
        if (Stay().state != qwpb::GE_Start) break;
        Look(shot);
        if (&shot != &shots[std::size(shots) - 1]) co_await engine::Seconds(beat);
    }
    if (Stay().state == qwpb::GE_Start) Tap();
    count_.Clear();
}

void OwnDuel::Look(const Shot& shot) {
    WorldGameObjectArea* area = Stay().Area();
    if (!area) return;
    bool isFirst = Stay().isFirst;
    constexpr float side = 90;
    constexpr float closeBy = 0.55F;
    constexpr float low = 0.75F;
    // The comparison gives the user's own place for User and the other one for Opponent. For the
    // second player isFirst is false, so Opponent makes false == false and Position(true), where
    // the first player stands.
    view_->target = shot.target == Shot::Table
                        ? &area->Object()
                        : area->Position(isFirst == (shot.target == Shot::User));
    view_->distance = shot.distance;
    // Mirrored for the second player, who looks from the other side: a turn of -45 gives 45
    // degrees for the first and 135 for the second.
    view_->rotateX = side + (isFirst ? shot.turn : -shot.turn);
    view_->rotateY = shot.down;
    // Other shots leave limit and height as they were. Of the countdown's shots, only the last is
    // near without a cut and so gets the low height.
    if (shot.isNear) view_->nearLimit = closeBy;
    if (shot.isNear && !shot.isCut) view_->height = low;
    auto* camera = ThirdPersonCamera::instance();
    if (camera && shot.isCut) camera->ForceUpdate();
}

void OwnDuel::Tap() {
    WorldGameObjectArea* area = Stay().Area();
    if (!area || !input_) return;
    input_->StartInput(area->setting->Interval(), area->setting->Length(),
                       [](int /*current*/, int total, bool ended) {
                           auto* duels = RoomController::Find<Duels>();
                           if (duels) duels->ReportTaps(total, ended);
                       });
}

void OwnDuel::End() {
    if (input_) input_->EndInput();
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(true);
}

void OwnDuel::LookFromAfar() {
    // Both are seen, also on tablets, which are less wide.
    constexpr float usual = 2.5F, wide = 1.7F;
    float aspect = float(engine::Screen::Width()) / float(engine::Screen::Height());
    // At 16:9 the aspect is 1.78, and 1.7 / 1.78 is raised to 1, so the distance stays 2.5. At 4:3
    // it is 1.7 / 1.33 = 1.275, which gives 3.19; narrower screens get 3.25 at most.
    view_->distance = usual * std::clamp(wide / aspect, 1.0F, 1.3F);
    view_->height = 1;
    // It stays at their side: before the user, or behind, stands the opponent.
    auto* camera = ThirdPersonCamera::instance();
    if (camera && camera->cameraMode() == VIEW_MODE::TPS)
        camera->SetCameraRotation(view_->rotateX.value_or(camera->rotateX()), camera->rotateY());
}

}  // namespace QuveloWorld
