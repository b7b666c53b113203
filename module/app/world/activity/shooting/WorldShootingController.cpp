/*
 * Runs the local user's games at a booth. Begin sets up score and targets; a press starts Aim,
 * which ends in Shoot, and the score goes to the Shooting feature. The server's answer comes back
 * through OnShooting, after which GoOn allows the next press or ends in Finish. isReady_ is the
 * gate: taking a press closes it, and it opens when a game is set up, a tutorial has ended, a
 * press is given up or an answered shot has been shown. The booth is looked up anew by its place,
 * as it may go while a routine waits.
 */
#include "module/app/world/activity/shooting/WorldShootingController.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/ElapsedTime.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/shooting/Shooting.h"
#include "module/app/world/activity/shooting/WorldShootingResultPopup.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/room/WorldSounds.h"

ENGINE_COMPONENT(QuveloWorld::WorldShootingController,
                 "QuveloWorld.Shooting.WorldShootingController")

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;
using Judgement = ShootingScore::Judgement;
using UI = WorldShootingContollerUI;
using VezeZurozu::Audio::MusicManager;

namespace {

// Metres to the camera while waiting, and while aiming.
constexpr float fZoomOut = 3.8F;
constexpr float fZoomIn = 2.5F;

void PlaySound(const char* name) {
    VezeZurozu::Audio::SoundManager::instance().Play(std::string("Shooting/PWGAME_") + name);
}

/// None once it is lifted.
std::optional<Vector2> FingerAt(int finger) {
    for (const engine::Touch& touch : engine::Input::Touches()) {
        if (touch.finger == finger && touch.phase != engine::TouchPhase::Ended)
            return touch.position;
    }
    return std::nullopt;
}

/// What stands behind the corners of its box isn't hit.
bool IsTarget(const engine::CastHit& hit) {
    const engine::Collider& shape = *hit.collider;
    if (shape.Object().name != "Target") return false;
    // A box stands for a round disc: with a width of 2, a point 0.9 across and 0.9 up is 1.27 from
    // the middle and misses. The limit is the same half width at which the score reaches 0.
    return shape.kind != engine::Collider::Kind::Box ||
           glm::distance(hit.point, shape.Object().Position()) < shape.size.x / 2;
}

Shooting* Feature() { return RoomController::Find<Shooting>(); }

}  // namespace

// Null also when there is no setting, so whoever gets a booth may read its setting unchecked.
WorldShootingObjectArea* WorldShootingController::Booth() const {
    auto* stay = Object().Get<ShootingStay>();
    auto* booth = stay ? WorldShootingObjectArea::Find(stay->place) : nullptr;
    return booth && booth->setting ? booth : nullptr;
}

// --- A game ----------------------------------------------------------------------------------------

void WorldShootingController::OnCreate() {
    WorldFlags::Set(isShooting, true);
    if (auto* look = RoomController::Find<LookAt>()) look->LookAtSelectedUser("");
    using VezeZurozu::Net::Hovering;
    using VezeZurozu::Net::HoverKind;
    for (HoverKind kind : {HoverKind::State, HoverKind::Name}) Hovering::HideAll(kind, *this);
    Object().Add<Silence>();
    if (World::WorldSetting::BgmListenEnabled())
        MusicManager::instance().Play("Shooting/Sound_PindlewickGame");
    WorldShootingObjectArea* booth = Booth();
    if (booth && booth->goDimed) booth->goDimed->SetActive(true);
    SetUpCamera();
    ui_ = WorldBasePopup::Create<UI>(WorldBasePopup::LAYER::CONTENTS);
    // Without a screen the game isn't called off here; Prepare finds ui_ empty and leaves.
    if (!ui_) return;
    ui_->pressed.Add(*this, [this](int finger) { OnPress(finger); });
    ui_->Open();
    Object().Get<ShootingStay>()->Needs(*ui_);
}

void WorldShootingController::SetUpCamera() {
    WorldShootingObjectArea* booth = Booth();
    view_ = Object().Add<CameraView>([booth](CameraView& view) {
        view.mode = VIEW_MODE::TPS;
        view.distance = fZoomOut;
        view.height = view.rightOffset = view.rotateY = 0.0F;
        if (!booth || !booth->transCameraTarget) return;
        view.target = booth->transCameraTarget;
        view.rotateX = booth->transCameraTarget->Angles().y;
    });
}

void WorldShootingController::OnDestroy() {
    if (ui_) ui_->Close();
    if (result_) result_->Close();
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(false);
    if (WorldShootingObjectArea* booth = Booth()) {
        if (booth->goDimed) booth->goDimed->SetActive(false);
        // Targets go back under the booth, because one left on a spot would make that spot count
        // as taken in the next game.
        for (const auto& target : booth->listTarget) {
            if (!target) continue;
            target->Object().SetParent(&booth->Object(), engine::Keep::Local);
            target->Object().SetActive(false);
        }
    }
    MusicManager::instance().Stop(2);
    WorldFlags::Set(isShooting, false);
}

void WorldShootingController::Begin() { Start(Prepare()); }

engine::Routine WorldShootingController::Prepare() {
    isReady_ = false;
    std::vector<std::string> costumes = co_await FindOwnedCostumes();
    WorldShootingObjectArea* booth = Booth();
    if (!booth || !ui_) {
        // Nothing to shoot with.
        if (Feature()) Feature()->Leave();
        co_return;
    }
    bonus_ = ShootingBonus::Of(int(costumes.size()));
    score_ = ShootingScore(*booth->setting, bonus_);
    ui_->Reset();
    ui_->ShowMostShots(score_.MostShots());
    ShowNumbers();
    // Needs the new score, as MovingChance reads its setting; with no hits yet the chance is 0 and
    // nothing moves. PingTarget has to follow, since it searches the spots that are filled here.
    SpawnTargets(false);
    PingTarget();
    auto* tutorial = ui_->tutorial.Get();
    isReady_ = !tutorial || !tutorial->HasTutorial();
    if (isReady_) co_return;
    // A page below 0 is the end; until then presses belong to the tutorial.
    tutorial->onChangePage.Add(*this, [this](int page) { isReady_ = page < 0; });
    tutorial->Open();
}

void WorldShootingController::ShowNumbers() const {
    // A shot won back is in the score at once but is shown when its bullet lands: 10 left with one
    // flying reads 9.
    if (ui_) ui_->ShowNumbers(score_.Total(), score_.ShotsLeft() - flying_);
}

// --- A shot ----------------------------------------------------------------------------------------

void WorldShootingController::OnPress(int finger) {
    // Closing the gate while reading it keeps a second finger from starting another aim.
    if (std::exchange(isReady_, false)) Start(Aim(finger));
}

engine::Routine WorldShootingController::Aim(int finger) {
    // A shared hold, so the timings stay valid through the waits below even if the booth goes.
    engine::Shared<const WorldShootingObjectSetting> setting = Booth()->setting;
    std::optional<Vector2> from;
    double until = engine::Time::Real() + setting->zoomDelay_ms / 1000;
    // A finger lifted before the delay is over costs no shot. `from` ends up as its last place in
    // this wait, and later moves are measured from there.
    do {
        from = FingerAt(finger);
        if (!from) {
            isReady_ = true;
            co_return;
        }
        co_await engine::NextFrame();
    } while (engine::Time::Real() < until);

    ui_->ShowHelpTop(true);
    view_->distance = fZoomIn;
    // Not for ever where frames are slow.
    constexpr int frames = 5;
    constexpr double longest = 0.25;
    double began = engine::Time::Real();
    // Gives the camera time to move in before the aim is placed by its view. Five frames at 60 a
    // second last about 0.08 seconds; at 10 a second the limit ends it after three.
    for (int i = 0; i < frames && engine::Time::Real() < began + longest; ++i) {
        co_await engine::NextFrame();
        if (FingerAt(finger)) continue;
        ui_->ShowHelpTop(false);
        view_->distance = fZoomOut;
        isReady_ = true;
        co_return;
    }

    PlaceAim();
    VezeZurozu::Net::ElapsedTime clock;
    clock.Start();
    float time = float(setting->timeout_ms) / 1000 + bonus_.time;
    // Lifting the finger fires, and so does running out of time; from here on the shot can't be
    // taken back. A timeout of 5000 with a bonus of 2 gives 7 seconds.
    while (clock.Seconds() < time) {
        auto now = FingerAt(finger);
        if (!now) break;
        ui_->SetTimer(1 - clock.Seconds() / time);
        FollowFinger(*now - *from);
        co_await engine::NextFrame();
    }
    Shoot();
    ui_->ShowAim(false);
}

void WorldShootingController::PlaceAim() {
    auto* camera = ThirdPersonCamera::instance();
    ShootingTargetController* target = NextTarget();
    moved_ = {};
    if (!target || !target->collider_target || !camera) {
        return Debug::Log("Fail to find target");
    }
    const auto& places = Booth()->setting->listInitAimPosition;
    Vector3 at = target->collider_target->Object().Position();
    // The places are offsets in the world, so they are added before the point is turned into
    // canvas units. aim_ then stays fixed, and FollowFinger adds its moves to it.
    if (!places.empty()) at += places[size_t(engine::Random::Range(0, int(places.size())))];
    aim_ = ui_->FromView(Vector2(camera->Camera().ToViewport(at)));
    ui_->MoveAim(aim_);
    ui_->ShowAim(true);
}

void WorldShootingController::FollowFinger(Vector2 way) {
    const auto& setting = *Booth()->setting;
    float step = std::clamp(setting.smoothStep, 0.0F, 1.0F);
    // Goes part of the remaining way each frame, which smooths a shaky finger. The weight rises
    // gently at both ends: a step of 0.25 gives about 0.16, 0.5 gives 0.5 and 1 follows at once.
    moved_ += (way - moved_) * (3 * step * step - 2 * step * step * step);
    float sway = 0;
    // A breath time of 0 means no sway and mustn't be divided by. With 2 seconds the aim is lowest
    // at 0, highest at 2 and lowest again at 4; a bonus of 0.25 takes a quarter off the amplitude.
    if (setting.breath_time > 0) {
        // Up and down, slowest at both ends.
        auto breath = float(std::fmod(engine::Time::Now() / setting.breath_time, 2.0));
        sway = -std::cos(std::numbers::pi_v<float> * breath) * setting.amplitude * (1 - bonus_.aim);
    }
    ui_->MoveAim(aim_ + moved_ + Vector2(0, sway));
}

void WorldShootingController::Shoot() {
    PlaySound("FIRE");
    auto* camera = ThirdPersonCamera::instance();
    PlayerInfo* user = WorldPlayerRegistry::Local();
    std::optional<engine::CastHit> hit;
    // The ray meets only what is on the layer of the user's own avatar, so targets have to be on
    // it. Without a camera or an avatar the shot counts as a miss.
    if (camera && user && user->object) {
        constexpr float farthest = 10000;
        hit = engine::Physics::Ray(camera->Camera().ViewportRay(ui_->AimInView()), farthest,
                                   1 << user->object->Layer());
    }
    if (hit && IsTarget(*hit)) return Hit(*hit);
    ShowShot(score_.Miss(), {});
    // A miss is reported too, since the answer is what lets the game go on.
    Feature()->Report(0);
}

void WorldShootingController::Hit(const engine::CastHit& hit) {
    WorldShootingObjectArea* booth = Booth();
    const engine::Collider& shape = *hit.collider;
    Vector3 way = hit.point - shape.Object().Position();
    bool isBox = shape.kind == engine::Collider::Kind::Box;
    ShootingScore::Shot shot = score_.Hit(glm::length(way), isBox ? shape.size.x : 0);

    // As the user sees it, the farther out the fewer points.
    Vector2 seen(glm::dot(way, ThirdPersonCamera::instance()->Object().Right()), way.y);
    // At least 1, as it is divided by. 60 of 100 points put the mark 0.4 of the way out.
    float most = float(std::max(booth->setting->perfectShot_point, 1));
    float out = 1 - float(shot.points) / most;
    // A hit right in the middle has no direction, and normalizing it would divide by zero.
    ui_->ShowHit(glm::length(seen) > 0 ? glm::normalize(seen) * out : Vector2());
    for (const auto& target : booth->listTarget) {
        if (target && target->collider_target.Get() == &shape) target->Hit();
    }
    ping_.Clear();
    ShowShot(shot, hit.point);
    ui_->ShowPoints(shot.score);
    Feature()->Report(shot.score);
}

void WorldShootingController::ShowShot(const ShootingScore::Shot& shot, Vector3 place) {
    // In the order of Judgement, whose value is the index.
    constexpr const char* judgements[] = {"Shooting/UIFX_PW_MISS", "Shooting/UIFX_PW_NOTBAD",
                                          "Shooting/UIFX_PW_NICE", "Shooting/UIFX_PW_PERFECT"};
    bool isPerfect = shot.judgement == Judgement::Perfect;
    if (shot.isChain) {
        ui_->ShowJudgement("Shooting/UIFX_PW_CHAIN", std::to_string(shot.chain));
    } else {
        ui_->ShowJudgement(judgements[size_t(shot.judgement)]);
    }
    ShowNumbers();
    // A miss hands in a zero place and ends here, with no effect in the world.
    if (place == Vector3()) return;
    const char* effect = isPerfect ? "Shooting/FX_Target_Hit_Critical" : "Shooting/FX_Target_Hit";
    CharacterMovementBase::ShowEffect(effect, place, {});
    PlaySound(isPerfect ? "PERFECTHIT" : "HIT");
    if (!isPerfect) return;
    if (shot.isFree) Start(GetFreeShot());
    engine::After(*this, 0.4, [] { PlaySound("ADDSHOT"); });
    auto& shake = Object().Add<CameraShake>(
        [](CameraShake& jolt) { jolt.powerX = jolt.powerY = jolt.interval = 0.4F; });
    Destroy(shake, 0.1);
}

engine::Routine WorldShootingController::GetFreeShot() {
    // A counter rather than a flag, so that flights that overlap hold back one shot each.
    ++flying_;
    ShowNumbers();
    co_await ui_->PlayBullet();
    --flying_;
    ShowNumbers();
}

// --- After a shot ----------------------------------------------------------------------------------

void WorldShootingController::OnShooting(const qwpb::ResShooting& answer) {
    // Has to come before GoOn, which decides by the corrected number of shots whether the game is
    // over.
    score_.Correct(answer.score(), answer.remain_shooting_coin());
    allPoints_ = answer.total_score();
    ShowNumbers();
    Start(GoOn(answer.rankupworld()));
}

engine::Routine WorldShootingController::GoOn(bool isNewRecord) {
    WorldShootingObjectArea* booth = Booth();
    if (!booth || !ui_) co_return;
    ui_->point->Object().SetActive(true);
    co_await engine::Seconds(booth->setting->time_shot_result);
    ui_->point->Object().SetActive(false);
    ui_->HideHit();
    ui_->ShowHelpTop(false);
    view_->distance = fZoomOut;
    if (score_.ShotsLeft() <= 0) co_return co_await Finish(isNewRecord);
    // Fallen targets stay down until none is standing; then all get up together, and the mark
    // waits 0.7 seconds for them. The next press is allowed without that wait.
    if (!NextTarget()) {
        constexpr double gettingUp = 0.7;
        SpawnTargets(true);
        engine::After(*this, gettingUp, [this] { PingTarget(); });
    } else {
        PingTarget();
    }
    isReady_ = true;
}

engine::Routine WorldShootingController::Finish(bool isNewRecord) {
    PlaySound("FINISH");
    ui_->ShowFinish();
    co_await engine::Seconds(2);
    PlaySound("RESULT");
    // The server may not have heard of the last shot.
    int64_t allPoints = std::max(allPoints_, score_.Total());
    auto* popup = WorldShootingResultPopup::Create({score_.Total(), allPoints, isNewRecord});
    bool goesOn = false;
    if (popup) {
        // Kept so that OnDestroy can close it if the stay ends while the user is still choosing.
        result_ = popup;
        auto* capture = RoomController::Find<Capture>();
        auto end = popup->Open();
        // Above the result, whose shade would take its touches.
        if (capture) capture->ShowSimpleFeedButton(true);
        // Waits for the user's choice. Without a popup goesOn stays false, and the user leaves.
        goesOn = co_await end;
        if (capture) capture->ShowSimpleFeedButton(false);
    }
    if (!Feature()) co_return;
    goesOn ? Feature()->Retry() : Feature()->Leave();
}

// --- Targets ---------------------------------------------------------------------------------------

void WorldShootingController::SpawnTargets(bool returning) {
    WorldShootingObjectArea* booth = Booth();
    for (const auto& target : booth->listTarget) {
        if (!target) continue;
        // Collected again for each target, because the one before has just taken a spot. Its own
        // spot counts as taken too, so a target that gets up again moves elsewhere if it can.
        std::vector<SceneObject*> free;
        for (const auto& spot : booth->listSpawnParent) {
            if (spot && spot->ChildCount() == 0) free.push_back(spot.Get());
        }
        SceneObject& object = target->Object();
        // Without a free place it stays where it is.
        if (!free.empty()) {
            object.SetParent(free[size_t(engine::Random::Range(0, int(free.size())))],
                             engine::Keep::Local);
            object.SetLocalPosition({0, 0, 0});
        }
        object.SetActive(true);
        returning ? target->Return() : target->Init();
        constexpr int all = 100;
        // Follows Init and Return, which leave the movement alone. The draw is 0 to 99: a chance
        // of 49 moves the target on 0 to 48, 0 never does and 100 always does.
        target->SetMoving(engine::Random::Range(0, all) < score_.MovingChance());
    }
}

// The first one standing in the order of the spots, not of listTarget, seen through the first
// child of each. PlaceAim and PingTarget share it, so the mark is on the target where the next aim
// starts. GoOn takes null as the sign that all are down.
ShootingTargetController* WorldShootingController::NextTarget() const {
    for (const auto& spot : Booth()->listSpawnParent) {
        if (!spot || spot->ChildCount() == 0) continue;
        auto* target = spot->Child(size_t(0)).Get<ShootingTargetController>();
        if (target && !target->isDamaged()) return target;
    }
    return nullptr;
}

void WorldShootingController::PingTarget() {
    ShootingTargetController* target = NextTarget();
    if (target && target->collider_target)
        ping_.Show("Shooting/FX_Target_Point", target->collider_target->Object());
}

}  // namespace QuveloWorld
