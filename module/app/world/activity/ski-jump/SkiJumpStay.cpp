/*
 * Plays the jump of one player, the user or somebody else, on the hill and on the avatar. Stand
 * seats him and puts the skis on; then SlideDown, Fly and Land each go through Begin, which notes
 * how to repeat the step and when it began, and starts its routine. The routines shorten their
 * waits by the seconds already gone, so a latecomer joins at the right moment. Where an OwnSkiJump
 * is beside the stay, they hand the taps and the result to it; for others they run by the clock.
 * RunFlight leaves hasFailed_ for the landing.
 */
#include "module/app/world/activity/ski-jump/SkiJumpStay.h"

#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/master-data/Rankings.h"
#include "module/app/world/activity/ski-jump/OwnSkiJump.h"
#include "module/app/world/activity/ski-jump/SkiJump.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/avatar/AvatarShadow.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::SkiJumpStay, "QuveloWorld.SkiJumpStay")

namespace QuveloWorld {

using engine::Seconds;
using RESULT = WorldSkiJumpController::RESULT;

namespace {

constexpr auto onFeet = QuveloPropertyFlag::ClothesShoes;

/// What is left of a wait that began so long ago.
Seconds Left(float duration, float since) { return Seconds(std::max(0.0F, duration - since)); }

}  // namespace

void SkiJumpStay::Stand(int64_t seed, const std::string& ski) {
    course = {.seed = seed, .ski = ski};
    WorldSkiJumpObjectArea* area = Area();
    // Without the map nobody is seated. MissesHill later finds such a stay by its missing
    // CharacterSeat, and SkiJump::OnAvatar begins it anew.
    if (area) {
        area->GetReady();
        Object().Add<TakenPlace>([&](TakenPlace& seat) {
            seat.user = user;
            seat.place = area->container;
            seat.area = *area;
            seat.exits = area->exitPoints;
            seat.exitToGround = area->exitToGround;
        });
        if (area->shadowObject) area->shadowObject->SetActive(true);
    }
    const auto* setting = area ? area->skiJumpObjectSetting.Get() : nullptr;
    Object().Add<AvatarMode>([&](AvatarMode& mode) {
        mode.user = user;
        mode.mode = {"SkiJump", setting ? setting->Clips() : std::vector<engine::ClipOverride>()};
    });
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user)) {
        // The same seed gives everybody the same blend. The cast keeps the lower 32 bits, so 7 and
        // 7 + 2^32 look alike.
        motions->SetNumber("BlendSkiJump", engine::SeededRandom(uint32_t(seed)).Unit());
    }
    // The scope must exist before Hide gets it. LeaveHill ends it when the avatar takes off.
    onHill_.emplace();
    if (auto* shadow = WorldPlayerRegistry::Get<AvatarShadow>(user)) shadow->Hide(*onHill_);
    auto row = MasterData::Ski::Get(ski);
    auto* clothes = WorldPlayerRegistry::Get<AvatarClothes>(user);
    if (row && clothes) {
        CharacterMovementBase::ShowEffect("FX_Spawn_Change", clothes->GetPropertyTransform(onFeet),
                                          {});
    }
    PutOnSkis();
    // Added before a step begins, because the routines look for it to tell the user from others.
    // Skis without a row in the table are worth 1.
    if (isMe) {
        Object().Add<OwnSkiJump>([&](OwnSkiJump& own) { own.bonus = row ? row->bonus : 1; });
    }
    Animate("READY");
}

void SkiJumpStay::PutOnSkis() const {
    auto* clothes = WorldPlayerRegistry::Get<AvatarClothes>(user);
    if (clothes && MasterData::Ski::Get(course.ski))
        clothes->LoadDecorationObject(onFeet, course.ski);
}

void SkiJumpStay::OnDestroy() {
    if (WorldSkiJumpObjectArea* area = Area()) {
        LeaveHill();
        if (area->jumpEffect) area->jumpEffect->SetActive(false);
        area->GetReady();
    }
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player) return;
    // Skis and shoes share one slot, so the skis go first; the other way round, this would clear
    // the slot after the shoes are back.
    if (auto* clothes = player->Get<AvatarClothes>()) clothes->UnloadDecorationObject(onFeet);
    // What the player has tried on in the map comes back.
    if (auto* decorations = RoomController::Find<Decorations>()) decorations->OnAvatar(*player);
}

void SkiJumpStay::Animate(std::string_view name, std::string_view effect) const {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player || !player->object) return;
    if (auto* motions = player->Get<AvatarMotions>()) motions->PlayAnimation(name);
    if (effect.empty()) return;
    CharacterMovementBase::ShowEffect(effect, player->object->Position(),
                                      player->object->Rotation());
}

void SkiJumpStay::LeaveHill() {
    // Comes before the look for the area, so the scope ends even when the map is gone. Both the
    // flight and OnDestroy call this; a second reset does nothing.
    onHill_.reset();
    WorldSkiJumpObjectArea* area = Area();
    if (!area) return;
    if (area->shadowObject) area->shadowObject->SetActive(false);
    area->HideWinds();
}

// --- The jump --------------------------------------------------------------------------------------

void SkiJumpStay::Begin(float since, decltype(Course::step) step, engine::Routine run) {
    course.step = std::move(step);
    // Dated back by what is already over: at 100 s with since = 3 it began at 97, so a repeat at
    // 105 gets since = 8.
    course.began = engine::Time::Now() - since;
    Play(std::move(run));
}

void SkiJumpStay::SlideDown(float since) { Begin(since, &SkiJumpStay::SlideDown, RunDown(since)); }

engine::Routine SkiJumpStay::RunDown(float since) {
    constexpr float start = SKI_JUMP_WAIT_READY_DURATION + SKI_JUMP_WAIT_START_DURATION;
    auto* own = Object().Get<OwnSkiJump>();
    if (own) own->Wait();
    if (auto* area = Area()) area->PlayState("DOWNHILL", since / SKI_JUMP_DOWNHILL_DURATION);
    co_await Left(SKI_JUMP_WAIT_READY_DURATION, since);
    Animate("START");
    // The larger value is the time already reached at this line, be it from `since` or from the
    // wait before. With since = 2 the first wait takes 2 s and this one 0.4 s; with since = 6 both
    // take none.
    co_await Left(start, std::max(since, SKI_JUMP_WAIT_READY_DURATION));
    if (own) {
        co_await own->SlideDown();
    } else {
        // Others crouch for the jump at 12.4 - 1 = 11.4 s. From the start that is 7 s after 4.4 s;
        // with since = 6 it is 5.4 s.
        co_await Left(SKI_JUMP_DOWNHILL_DURATION - SKI_JUMP_JUMP_LATENCY_BUFFER,
                      std::max(since, start));
        Animate("JUMP_START");
    }
}

void SkiJumpStay::Fly(float score, float since) {
    Begin(
        since, [score](SkiJumpStay& stay, float later) { stay.Fly(score, later); },
        RunFlight(score, since));
}

engine::Routine SkiJumpStay::RunFlight(float score, float since) {
    constexpr float rising = 0.9F;
    LeaveHill();
    co_await Left(rising, since);
    // Kept for RunLanding, which has just the score of the landing and can't tell a fall at the
    // edge from a missed landing by it.
    hasFailed_ = score <= 0;
    WorldSkiJumpObjectArea* area = Area();
    const auto* setting = area ? area->skiJumpObjectSetting.Get() : nullptr;
    if (area && area->animator && setting) {
        area->animator->SetNumber("BlendScore", setting->path.At(score));
    }
    if (area) {
        area->PlayState(hasFailed_ ? "FAIL" : "JUMP", since / SKI_JUMP_JUMPING_DURATION);
        if (area->jumpEffect) area->jumpEffect->SetActive(true);
    }
    // The curve's value is rounded down to the number of a figure: 2.7 plays JUMP_2. Without a
    // setting it is figure 1.
    int figure = setting ? int(std::floor(setting->anim.At(score))) : 1;
    Animate(hasFailed_ ? "JUMP_FAIL" : "JUMP_" + std::to_string(figure));
    if (auto* own = Object().Get<OwnSkiJump>()) {
        co_await own->Fly(score);
    } else if (!hasFailed_) {
        float landing = setting ? setting->landingDuration : 0;
        // Counted from the end of the rise, hence `since` less 0.9. Without a setting the wait is
        // 10.5 s, or 8.4 s with since = 3; both end 11.4 s after the step began.
        co_await Left(SKI_JUMP_JUMPING_DURATION - landing - SKI_JUMP_LAND_LATENCY_BUFFER,
                      std::max(since - rising, 0.0F));
        Animate("JUMP_END");
    }
}

void SkiJumpStay::Land(const std::string& landing, float score, float since) {
    Begin(
        since,
        [landing, score](SkiJumpStay& stay, float later) { stay.Land(landing, score, later); },
        RunLanding(landing, score, since));
}

// The name is taken by value: the routine outlives the call, and a reference to the event's text
// would dangle after the first wait.
engine::Routine SkiJumpStay::RunLanding(std::string landing, float score, float since) {
    constexpr float sinking = 0.4F;
    auto* own = Object().Get<OwnSkiJump>();
    if (own) own->WaitForResult();
    co_await Left(sinking, since);
    if (auto* area = Area()) {
        // After a fall the hill stays in its FAIL state.
        if (!hasFailed_) area->PlayState("LAND", since / SKI_JUMP_JUMPING_DURATION);
        if (area->jumpEffect) area->jumpEffect->SetActive(false);
    }
    ShowLanding(landing, score);
    if (auto* boards = RoomController::Find<IRankingBoards>()) {
        boards->RefreshRoomRanking(*RoomController::Find<SkiJump>());
    }
    if (own) co_await own->ShowResult(score);
}

void SkiJumpStay::ShowLanding(const std::string& landing, float score) const {
    // Read by the number of the RESULT without a check, so the order must follow the enum, and a
    // new result needs its entry here.
    constexpr const char* effects[] = {
        "SkiJump/FX_Ski_Landing_NotGood",   "SkiJump/FX_Ski_Landing_Good",
        "SkiJump/FX_Ski_Landing_Great",     "SkiJump/FX_Ski_Landing_Great",
        "SkiJump/FX_Ski_Landing_Excellent", "SkiJump/FX_Ski_Landing_Miss"};
    if (score > 0) {
        // Of others: only what has a name.
        for (auto result : engine::EnumValues<RESULT>()) {
            // A name that the enum lacks matches nothing and shows neither motion nor effect.
            if (engine::EnumName(result) != landing) continue;
            Animate("LANDING_" + std::to_string(int(result)), effects[size_t(result)]);
        }
    } else if (hasFailed_) {
        Animate("LAND_FAIL", "SkiJump/FX_Ski_Landing_Crash");
    } else {
        // He flew but got no points for the landing. Who is first met at the landing comes here
        // too, as hasFailed_ is still false without a flight.
        Animate("LANDING_0", effects[0]);
    }
    // The server doubts it.
    if (score < 0) {
        // Points never gives less than 0, so a negative score was set by the server.
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_SkiJump_AbusingUser");
    }
}

}  // namespace QuveloWorld
