#include "module/app/world/activity/ski-jump/OwnSkiJump.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiRect.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/activity/ski-jump/SkiJump.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/hub/LookAt.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::OwnSkiJump, "QuveloWorld.OwnSkiJump", bonus)

namespace QuveloWorld {

using engine::Seconds;
using PHASE = WorldSkiJumpController::PHASE;
using RESULT = WorldSkiJumpController::RESULT;
using STATE = WorldSkiJumpController::STATE;

/// How the camera looks at the skier.
struct OwnSkiJump::Shot {
    float distance;
    /// Of his size.
    float height;
    /// Degrees from behind him, and down; none: as the user likes.
    std::optional<float> turn;
    float down = 0;
    float smooth = 10;
};

namespace {

void ShowFeedButton(bool isShown) {
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(isShown);
}

}  // namespace

SkiJumpStay& OwnSkiJump::Stay() const { return *Object().Get<SkiJumpStay>(); }

void OwnSkiJump::OnCreate() {
    WorldFlags::Set(isSkiJumpMode, true);
    WorldPopupUIController::ClosePanels();
    if (auto* look = RoomController::Find<LookAt>()) look->LookAtSelectedUser("");
    view_ = Object().Add<CameraView>([](CameraView& view) { view.mode = VIEW_MODE::TPS; });
    screen_ = WorldBasePopup::Create<WorldSkiJumpController>(WorldBasePopup::LAYER::CONTENTS);
    if (!screen_) return;
    screen_->onUpdate.Add(*this,
                          [this](int count, engine::ScreenPoint where) { OnTap(count, where); });
    screen_->Open();
    Stay().Needs(*screen_);
}

void OwnSkiJump::OnDestroy() {
    frame_.Clear();
    score_.Clear();
    ShowFeedButton(false);
    if (screen_) screen_->Close();
    WorldFlags::Set(isSkiJumpMode, false);
}

void OwnSkiJump::Look(const Shot& shot) {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!view_ || !user || !user->object) return;
    view_->distance = shot.distance;
    view_->height = shot.height;
    view_->smooth = shot.smooth;
    view_->rotateX.reset();
    view_->rotateY.reset();
    if (!shot.turn) return;
    view_->rotateX = user->object->Angles().y + *shot.turn;
    view_->rotateY = shot.down;
}

void OwnSkiJump::Shake(float powerX, float powerY, float interval) {
    if (shake_) DestroyNow(*shake_);
    if (interval <= 0) return;
    shake_ = Object().Add<CameraShake>([&](CameraShake& shake) {
        shake.powerX = powerX;
        shake.powerY = powerY;
        shake.interval = interval;
    });
}

void OwnSkiJump::ShowFrame(const char* effect) {
    if (!screen_) return;
    frame_.Show(effect, screen_->Object(), [](engine::SceneObject& frame) { frame.SetPlace(0); });
}

// --- On the hill -----------------------------------------------------------------------------------

void OwnSkiJump::Wait() {
    if (screen_) screen_->UpdateSkiJumpState(STATE::WAIT);
    Look({.distance = 4.5F, .height = 0.58F, .turn = 0, .down = 35});
}

engine::Routine OwnSkiJump::SlideDown() {
    float score = bonus;
    if (screen_) {
        screen_->UpdateSkiJumpState(STATE::DOWNHILL);
        Look({.distance = 4.5F, .height = 0.58F, .turn = 0, .down = 45, .smooth = 0.5F});
        ShowFrame("SkiJump/UIFX_WindFrame_A");
        auto taps = co_await screen_->StartEvent(PHASE::DOWN);
        auto count = float(taps.touchCount);
        score *= screen_->resultConstValue * count * count * 0.25F;

        screen_->UpdateSkiJumpState(STATE::READY);
        co_await Seconds(0.5);
        screen_->UpdateSkiJumpState(STATE::JUMP);
        Shake(0.01F, 0.005F, 0.01F);
        Look({.distance = 8, .height = 0.58F, .turn = 0, .down = 45, .smooth = 0.8F});
        auto takeOff = co_await screen_->StartEvent(PHASE::JUMP);
        score *= takeOff.magnification;
        screen_->ShowPhaseResult(score > 0 ? takeOff.result : RESULT::MISS);
        screen_->UpdateSkiJumpState(STATE::JUMPING);
    }
    Look({.distance = 5, .height = 0.83F, .turn = 0, .down = 20, .smooth = 2});
    if (score > 0) {
        Stay().Animate("JUMP_START", "SkiJump/FX_Ski_Burst");
    } else {
        Stay().Animate("JUMP_FAIL_START");
    }
    if (auto* feature = RoomController::Find<SkiJump>()) feature->SendTakeOff(score);
}

void OwnSkiJump::OnTap(int count, engine::ScreenPoint where) {
    WorldSkiJumpObjectArea* area = Stay().Area();
    if (area) area->ShowWinds(count);
    auto point = engine::Canvas::PointOn(screen_->Object(), where);
    if (!point) return;
    Start(Misc::PlayEffect(
        "SkiJump/UIFX_Ski_TouchTap", screen_->Object(), 0, true,
        [at = *point](engine::SceneObject& tap) { tap.SetLocalPosition({at, 0}); }));
}

// --- In the air ------------------------------------------------------------------------------------

engine::Routine OwnSkiJump::Fly(float score) {
    auto* feature = RoomController::Find<SkiJump>();
    if (screen_) screen_->UpdateSkiJumpState(STATE::JUMPING);
    ShowFeedButton(true);
    Shake(0, 0, 0);
    Look({.distance = 5, .height = 0.83F});
    frame_.Clear();
    if (score <= 0) {
        co_await Seconds(SkiJumpStay::SKI_JUMP_FAILED_DURATION -
                         SkiJumpStay::SKI_JUMP_LAND_LATENCY_BUFFER);
        ShowFeedButton(false);
        if (feature) feature->SendLanding(0, RESULT::MISS, "fail");
        co_return;
    }
    ShowFrame("SkiJump/UIFX_WindFrame_B");
    WorldSkiJumpController::Outcome landing;
    if (screen_ && screen_->setting) {
        co_await Seconds(SkiJumpStay::SKI_JUMP_JUMPING_DURATION -
                         screen_->setting->landingDuration -
                         SkiJumpStay::SKI_JUMP_LAND_LATENCY_BUFFER);
        Stay().Animate("JUMP_END");
        ShowFeedButton(false);
        screen_->UpdateSkiJumpState(STATE::LAND);
        Look({.distance = 4.5F, .height = 0.83F, .turn = 0, .down = 23});
        landing = co_await screen_->StartEvent(PHASE::LAND);
        score *= landing.magnification;
        screen_->ShowPhaseResult(landing.result);
        screen_->UpdateSkiJumpState(STATE::RESULT);
    }
    frame_.Clear();
    if (feature) feature->SendLanding(score, landing.result, "success");
}

// --- Down again ------------------------------------------------------------------------------------

void OwnSkiJump::WaitForResult() {
    if (screen_) screen_->UpdateSkiJumpState(STATE::RESULT);
    ShowFeedButton(true);
}

engine::Routine OwnSkiJump::ShowResult(float score) {
    Shake(2, 1, 0.02F);
    Look({.distance = 4.5F, .height = 0.83F, .turn = 0, .down = 35});
    co_await Seconds(0.5);
    Shake(0, 0, 0);
    // Round him, to his face.
    Look({.distance = 4.5F, .height = 0.83F, .turn = 160, .down = 10, .smooth = 5});
    co_await Seconds(0.5);
    ShowScore(std::max(score, 0.0F));
    co_await Seconds(4);
    if (auto* feature = RoomController::Find<SkiJump>()) feature->SendEnd();
}

void OwnSkiJump::ShowScore(float score) {
    if (!screen_) return;
    score_.Show("SkiJump/UIFX_Ski_ScoreNumber", screen_->Object(),
                [text = engine::Format("{0:0.00}", score)](engine::SceneObject& effect) {
                    // Above the skier.
                    engine::UiRect::Of(effect).SetPosition({0, -60});
                    auto* player = effect.GetBelow<engine::ClipPlayer>(true);
                    if (!player) return;
                    // The last digit stands first.
                    auto places = player->Object().Children();
                    for (size_t i = 0; i < places.size(); ++i) {
                        bool isUsed = i < text.size();
                        places[i]->SetActive(isUsed);
                        auto* label = places[i]->GetBelow<engine::Label>(true);
                        if (isUsed && label) label->text = text.substr(text.size() - 1 - i, 1);
                    }
                });
}

}  // namespace QuveloWorld
