/*
 * Runs the local user's ski jump beside the SkiJumpStay on the same object: camera, buttons,
 * effects and points. SlideDown works out a score from taps and timing and sends it with the
 * take-off; Fly receives a score, applies the landing and sends the result; ShowResult displays
 * one and reports the end. The score travels as an argument and isn't kept in a field. The screen
 * may vanish while a routine waits, so it is tested again before its next use.
 */
#include "module/app/world/activity/ski-jump/OwnSkiJump.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiRect.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/ski-jump/SkiJump.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::OwnSkiJump, "QuveloWorld.OwnSkiJump", bonus)

namespace QuveloWorld {

using engine::Seconds;
using PHASE = WorldSkiJumpController::PHASE;
using RESULT = WorldSkiJumpController::RESULT;
using STATE = WorldSkiJumpController::STATE;

/// How the camera looks at the skier.
struct OwnSkiJump::Shot {
    float distance;
    /// Of the usual one.
    float height;
    /// Degrees from behind him, and down; none: from where it is the user may turn it.
    std::optional<float> turn;
    // Used only together with a turn.
    float down = 0;
    /// How fast it comes to its distance.
    float smoothFollow = 10;
};

namespace {

// Of the usual height of the camera: on the hill, and from the take-off on.
constexpr float low = 0.5833333F;
constexpr float high = 0.8333333F;
/// From far off it comes back to him as slowly.
constexpr float back = 0.7F;

/// Each letter on its place, of which the last one stands first. How wide the board has to be.
float WriteScore(engine::SceneObject& board, const std::string& text) {
    // Letters are read from the end of the text and placed leftwards. For "1.50" in places 80
    // wide, the positions are 0, -80, -142 and -204: the point is narrower, so half of the spare
    // 36 shifts it. The letters take 284, and both margins make it 364.
    constexpr float digit = 80, point = 44, margin = 40;
    float width = 0;
    auto* player = board.GetBelow<engine::ClipPlayer>(true);
    if (!player) return width;
    auto places = player->Object().Children();
    for (size_t i = 0; i < places.size(); ++i) {
        // Places beyond the text are hidden. A text with more letters than places would lose its
        // first ones.
        places[i]->SetActive(i < text.size());
        auto* label = places[i]->GetBelow<engine::Label>(true);
        if (i >= text.size() || !label) continue;
        char letter = text[text.size() - 1 - i];
        label->text = letter;
        float own = letter == '.' ? point : digit;
        auto& place = engine::UiRect::Of(*places[i]);
        place.SetPosition({(place.Width() - own) / 2 - width, 0});
        width += own;
    }
    return width + 2 * margin;
}

void ShowFeedButton(bool isShown) {
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(isShown);
}

}  // namespace

// The same object must carry a SkiJumpStay.
SkiJumpStay& OwnSkiJump::Stay() const { return *Object().Get<SkiJumpStay>(); }

void OwnSkiJump::OnCreate() {
    WorldFlags::Set(isSkiJumpMode, true);
    WorldPopupUIController::ClosePanels();
    if (auto* look = RoomController::Find<LookAt>()) look->LookAtSelectedUser("");
    // There stand the words for how well he does it.
    VezeZurozu::Net::Hovering::HideAll(VezeZurozu::Net::HoverKind::Name, *this);
    view_ = Object().Add<CameraView>([](CameraView& view) { view.mode = VIEW_MODE::TPS; });
    screen_ = WorldBasePopup::Create<WorldSkiJumpController>(WorldBasePopup::LAYER::CONTENTS);
    // Without a screen the jump still goes on; the phases leave out what needs buttons and taps.
    if (!screen_) return;
    screen_->onUpdate.Add(*this,
                          [this](int count, engine::ScreenPoint where) { OnTap(count, where); });
    screen_->Open();
    Stay().Needs(*screen_);
}

void OwnSkiJump::OnDestroy() {
    // The effects were shown on the screen's object, so they are cleared before it closes.
    frame_.Clear();
    score_.Clear();
    ShowFeedButton(false);
    if (screen_) {
        screen_->UpdateSkiJumpState(STATE::RESULT);
        screen_->CloseAfterTaps();
    }
    WorldFlags::Set(isSkiJumpMode, false);
}

void OwnSkiJump::Look(const Shot& shot) {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    auto* camera = ThirdPersonCamera::instance();
    if (!view_ || !user || !user->object) return;
    view_->distance = shot.distance;
    view_->heightRatio = shot.height;
    view_->smoothFollow = shot.smoothFollow;
    if (shot.turn) {
        // Counted from the skier's heading at this moment. It doesn't follow him if he turns
        // later, until Look is called again.
        view_->rotateX = user->object->Angles().y + *shot.turn;
        view_->rotateY = shot.down;
    } else if (view_->rotateX && camera) {
        // The camera takes over the last fixed angles before they are cleared, so the view doesn't
        // jump when the user may turn it again. Both angles are set and cleared as a pair, which
        // is why testing one is enough.
        camera->SetCameraRotation(*view_->rotateX, *view_->rotateY);
        view_->rotateX.reset();
        view_->rotateY.reset();
    }
}

// Has no end of its own, so the caller must stop it. A shot with a turn must be in force all the
// while, because rotateY is read in each frame.
engine::Routine OwnSkiJump::LookUp() {
    co_await Seconds(0.8);
    constexpr float speed = 15;
    while (true) {
        // Scaled by the frame time: after two seconds a down of 45 has become 15.
        view_->rotateY = *view_->rotateY - speed * float(engine::Time::Delta());
        co_await engine::NextFrame();
    }
}

// Replaces the shake before it, so two never add up. An interval of 0 just stops it.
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
    Look({.distance = 4.5F, .height = low, .turn = 0, .down = 35});
}

engine::Routine OwnSkiJump::SlideDown() {
    // Without a screen this goes out unchanged as the score.
    float score = bonus;
    if (screen_) {
        screen_->UpdateSkiJumpState(STATE::DOWNHILL);
        Look({.distance = 4.5F, .height = low, .turn = 0, .down = 45, .smoothFollow = 0.1F});
        ShowFrame("SkiJump/UIFX_WindFrame_A");
        auto taps = co_await screen_->StartEvent(PHASE::DOWN);
        // Without it the user leaves the hill.
        if (!screen_) co_return;
        auto count = float(taps.touchCount);
        // Taps count squared: with a bonus of 1, a resultConstValue of 2 and 10 taps this gives
        // 50, and twice the taps give 200. No taps give 0, which no later factor can raise.
        score *= screen_->resultConstValue * count * count * 0.25F;

        screen_->UpdateSkiJumpState(STATE::READY);
        co_await Seconds(0.5);
        if (!screen_) co_return;
        screen_->UpdateSkiJumpState(STATE::JUMP);
        Shake(0.01F, 0.005F, 0.01F);
        // Away from him, slowly.
        Look({.distance = 23, .height = low, .turn = 0, .down = 45, .smoothFollow = 0.3F});
        engine::RoutineHandle looking = Start(LookUp());
        auto takeOff = co_await screen_->StartEvent(PHASE::JUMP);
        // Must stop before the next Look: that one has no turn and may clear the rotateY that
        // LookUp reads.
        looking.Stop();
        if (!screen_) co_return;
        score *= takeOff.magnification;
        // Without points from the slide even a well-timed take-off shows as a miss.
        screen_->ShowPhaseResult(score > 0 ? takeOff.result : RESULT::MISS);
        screen_->UpdateSkiJumpState(STATE::JUMPING);
    }
    Look({.distance = 5, .height = high, .smoothFollow = back});
    if (score > 0) {
        Stay().Animate("JUMP_START", "SkiJump/FX_Ski_Burst");
    } else {
        Stay().Animate("JUMP_FAIL_START");
    }
    // A failed take-off is sent too; a score not above 0 is what marks it.
    if (auto* feature = RoomController::Find<SkiJump>()) feature->SendTakeOff(score);
}

void OwnSkiJump::OnTap(int count, engine::ScreenPoint where) {
    WorldSkiJumpObjectArea* area = Stay().Area();
    if (area) area->ShowWinds(count);
    auto point = engine::Canvas::PointOn(screen_->Object(), where);
    // The winds have already answered the tap; only the effect needs a point on the canvas.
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
    Look({.distance = 5, .height = high, .smoothFollow = back});
    frame_.Clear();
    // A failed jump has no landing phase. It waits out the fall, less the latency buffer, and
    // reports 0 points and a miss.
    if (score <= 0) {
        co_await Seconds(SkiJumpStay::SKI_JUMP_FAILED_DURATION -
                         SkiJumpStay::SKI_JUMP_LAND_LATENCY_BUFFER);
        ShowFeedButton(false);
        if (feature) feature->SendLanding(0, RESULT::MISS, "fail");
        co_return;
    }
    ShowFrame("SkiJump/UIFX_WindFrame_B");
    // Without a screen or its setting this keeps its defaults, and the score is sent at once and
    // unmultiplied.
    WorldSkiJumpController::Outcome landing;
    if (screen_ && screen_->setting) {
        // "Land!" comes where the other button was.
        constexpr double fading = 0.5;
        // Leaves just the landing phase and the latency buffer at the end. With a flight of 5
        // seconds, a landing of 1.5 and a buffer of 0.5, it waits 2.5, then 0.5 for the fading,
        // and 2 remain.
        co_await Seconds(SkiJumpStay::SKI_JUMP_JUMPING_DURATION -
                         screen_->setting->landingDuration -
                         SkiJumpStay::SKI_JUMP_LAND_LATENCY_BUFFER - fading);
        ShowFeedButton(false);
        co_await Seconds(fading);
        if (!screen_) co_return;
        Stay().Animate("JUMP_END");
        screen_->UpdateSkiJumpState(STATE::LAND);
        Look({.distance = 4.5F, .height = high, .turn = 0, .down = 23, .smoothFollow = back});
        landing = co_await screen_->StartEvent(PHASE::LAND);
        if (!screen_) co_return;
        score *= landing.magnification;
        screen_->ShowPhaseResult(landing.result);
        screen_->UpdateSkiJumpState(STATE::RESULT);
    }
    frame_.Clear();
    // "success" refers to the take-off: it is sent even when the landing's magnification has
    // brought the score down to 0.
    if (feature) feature->SendLanding(score, landing.result, "success");
}

// --- Down again ------------------------------------------------------------------------------------

void OwnSkiJump::WaitForResult() {
    if (screen_) screen_->UpdateSkiJumpState(STATE::RESULT);
    ShowFeedButton(true);
}

engine::Routine OwnSkiJump::ShowResult(float score) {
    constexpr Shot close{.distance = 4.5F, .height = high, .turn = 0, .down = 35};
    Shake(2, 1, 0.02F);
    Look(close);
    co_await Seconds(0.5);
    Shake(0, 0, 0);
    // Round him, to his face.
    constexpr double round = 0.5;
    for (double began = engine::Time::Now(), share = 0; share < 1;
         share = (engine::Time::Now() - began) / round) {
        // Cubed, so the turn starts gently and speeds up. Halfway through the time the camera has
        // gone 20 of the 160 degrees, and down has only come from 35 to about 33.
        auto way = float(share * share * share);
        Shot shot = close;
        shot.turn = 160 * way;
        shot.down = std::lerp(close.down, 20.0F, way);
        Look(shot);
        co_await engine::NextFrame();
    }
    // The loop stops short of its end, so the first call sets the final angles. The second has no
    // turn and leaves the camera to the user from there; swapped, the angles would stay fixed.
    Look({.distance = close.distance, .height = high, .turn = 160, .down = 10});
    Look({.distance = close.distance, .height = high});
    // A score below zero is shown as 0.00.
    ShowScore(std::max(score, 0.0F));
    co_await Seconds(4);
    if (auto* feature = RoomController::Find<SkiJump>()) feature->SendEnd();
}

void OwnSkiJump::ShowScore(float score) {
    if (!screen_) return;
    score_.Show("SkiJump/UIFX_Ski_ScoreNumber", screen_->Object(),
                [this, text = engine::Format("{0:0.00}", score)](engine::SceneObject& effect) {
                    auto& board = engine::UiRect::Of(effect);
                    // Beside the skier, where no buttons are now.
                    constexpr engine::Vector2 corner{-28, -24};
                    board.SetPosition(corner);
                    // The width must be set before the scale is worked out from it.
                    board.SetWidth(WriteScore(effect, text));
                    // At the left stands the room's title: on tablets there is less room between them.
                    constexpr float title = 500;
                    // On a screen 1200 wide, 672 are free: a board of 840 shrinks to 0.8, while
                    // one that fits keeps its size.
                    float free = engine::UiRect::Of(screen_->Object()).Width() + corner.x - title;
                    effect.SetLocalScale(engine::Vector3(std::min(1.0F, free / board.Width())));
                });
}

}  // namespace QuveloWorld
