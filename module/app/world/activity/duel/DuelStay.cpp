/*
 * Leads one player's avatar through a duel: sitting down, warming up, leaning with the tug and
 * acting out the result. Duels calls the steps as the server's messages arrive, and those that
 * take time run as routines. Each step sits the avatar down first if need be, since the map may
 * have come later than the message. At the end ActOut goes back to Duels, through Celebrate and
 * then End.
 */
#include "module/app/world/activity/duel/DuelStay.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/duel/Duels.h"
#include "module/app/world/activity/duel/OwnDuel.h"
#include "module/app/world/activity/duel/WorldGame.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/CharacterSeat.h"

ENGINE_COMPONENT(QuveloWorld::DuelStay, "QuveloWorld.DuelStay")

namespace QuveloWorld {

namespace {

using Setting = WorldGameObjectSetting;
using ClipOf = engine::Shared<engine::Clip> Setting::*;

/// How a result is taken, at once and a moment later.
struct Acting {
    // The name starts the animation, while the clip is only read for its length, to know how long
    // to wait.
    const char* result;
    ClipOf resultClip;
    const char* reaction;
    ClipOf reactionClip;
};
constexpr Acting winning{"GAME_WIN", &Setting::winAni, "GAME_HOORAY", &Setting::hoorayAni};
constexpr Acting tying{"GAME_TIE", &Setting::tieAni, "GAME_ENCOURAGE", &Setting::encourageAni};
constexpr Acting losing{"GAME_LOSE", &Setting::loseAni, "GAME_DEPRESSED", &Setting::depressedAni};

// Whatever is neither a win nor a tie is acted out as a loss.
const Acting& ActingOf(qwpb::GameResult result) {
    if (result == qwpb::GR_WIN) return winning;
    return result == qwpb::GR_TIE ? tying : losing;
}

float Length(const engine::Shared<engine::Clip>& clip) { return clip ? clip->length : 0; }

}  // namespace

// An area without its setting counts as none, so callers that have checked the area may use the
// setting.
WorldGameObjectArea* DuelStay::Area() const {
    auto* area = WorldGameObjectArea::Find(place);
    return area && area->setting ? area : nullptr;
}

void DuelStay::Animate(std::string_view name) const {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user)) motions->PlayAnimation(name);
}

void DuelStay::Sit() {
    WorldGameObjectArea* area = Area();
    if (isSeated_ || !area) return;
    // Set only once the area is found, so that without a map a later step can still seat the
    // player.
    isSeated_ = true;
    Object().Add<CharacterSeat>([&](CharacterSeat& seat) {
        seat.user = user;
        seat.place = area->Position(isFirst);
        seat.exits = isFirst ? area->exitPoints_white : area->exitPoints_black;
        seat.exitToGround = area->exitToGround;
        seat.ignoreShoesHeight = area->ignoreShoesHeight;
    });
    Object().Add<AvatarMode>([&](AvatarMode& mode) {
        mode.user = user;
        mode.mode = {"Game", area->setting->Clips()};
    });
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user)) {
        // The middle: equal taps give a rate of 0.5 as well.
        constexpr float balance = 0.5F;
        motions->SetNumber("BlendGame", balance);
    }
}

// Catches up for a stay that began before the avatar or the map was there. The pose comes from the
// state, as the messages that led to it have passed.
void DuelStay::Appear() {
    if (isSeated_) return;
    Sit();
    Animate(state == qwpb::GE_Ready ? "GAME_READY" : "GAME_PLAY");
}

// Told from here, so the tally and the icon are put right however the stay comes to its end.
void DuelStay::OnDestroy() {
    if (auto* duels = RoomController::Find<Duels>()) duels->OnLeft(*this);
}

void DuelStay::WaitForOpponent(Warming warming) {
    Sit();
    if (auto* own = Object().Get<OwnDuel>()) own->WaitForOpponent();
    // Ready by itself when it is warm.
    Animate(warming == Warming::Yes ? "GAME_WARMUP" : "GAME_READY");
}

void DuelStay::Begin(Warming warming) {
    Sit();
    if (auto* own = Object().Get<OwnDuel>()) own->Begin();
    Play(WarmUpAndPlay(warming));
}

engine::Routine DuelStay::WarmUpAndPlay(Warming warming) {
    WorldGameObjectArea* area = Area();
    // Without an area there is no clip to wait for, and the play begins at once.
    if (warming == Warming::Yes && area) {
        // The first one is warm already, and waits for the other.
        if (!isFirst) Animate("GAME_WARMUP");
        co_await engine::Seconds(Length(area->setting->warmUpAni));
    }
    Animate("GAME_PLAY");
    // Only the user's own stay has an OwnDuel, so others see no countdown.
    if (auto* own = Object().Get<OwnDuel>()) co_await own->CountDown();
}

void DuelStay::ShowTug(const WorldGame& tally) {
    WorldGameObjectArea* area = Area();
    if (!area) return;
    // Two blends at a time would both write the same number.
    blending_.Stop();
    blending_ = Start(Blend(tally.GetRate(user), area->setting->Interval()));
}

// Goes in a straight line from the present lean to the new one. From 0.5 to 0.75 in 1 s, it stands
// at 0.5 + 0.25 * 0.4 = 0.6 after 0.4 s. With an interval of 0 it is there in the first step.
engine::Routine DuelStay::Blend(float rate, float seconds) {
    double began = engine::Time::Now();
    auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user);
    float from = motions ? motions->Number("BlendGame") : rate;
    float share = 0;
    while (share < 1) {
        share = seconds > 0 ? std::min(float(engine::Time::Now() - began) / seconds, 1.0F) : 1;
        // Looked up again after each wait, since the avatar can go between two frames.
        motions = WorldPlayerRegistry::Get<AvatarMotions>(user);
        if (motions) motions->SetNumber("BlendGame", from + (rate - from) * share);
        if (share < 1) co_await engine::NextFrame();
    }
}

void DuelStay::ShowPhase(const WorldGame& tally) {
    WorldGameObjectArea* area = Area();
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!area || !player || !player->object) return;
    int64_t taps = tally.GetIntervalCount(user);
    const std::string* effect = area->setting->PhaseEffect(taps);
    if (taps < 1) {
        // With the key gone too, the same effect can show again once the taps come back.
        effectKey_.clear();
        effect_.Clear();
    } else if (effect && *effect != effectKey_) {
        effectKey_ = *effect;
        effect_.Show(*effect, *player->object);
    }
}

// --- The end ---------------------------------------------------------------------------------------

void DuelStay::ShowResult(const Result& result) {
    blending_.Stop();
    effect_.Clear();
    if (auto* own = Object().Get<OwnDuel>()) own->End();
    Play(ActOut(result));
}

// The result is taken by value, because the routine lives on after the caller's reference has
// ended.
engine::Routine DuelStay::ActOut(Result result) {
    constexpr double pause = 0.5;
    auto* duels = RoomController::Find<Duels>();
    WorldGameObjectArea* area = Area();
    if (!duels) co_return;
    // Nothing to see, but nobody stays for ever.
    if (!area) co_return duels->End(std::string(user));
    // Shared, so the clips outlive the waits even if the area goes in the meantime.
    engine::Shared<Setting> setting = area->setting;
    const Acting& acting = ActingOf(result.result);
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    Animate(acting.result);
    if (result.result == qwpb::GR_WIN && player && player->object) {
        // Offset and angles are relative to the way the avatar faces.
        engine::Quaternion turn = player->object->Rotation();
        CharacterMovementBase::ShowEffect(
            setting->winImpactParticle,
            player->object->Position() + turn * setting->winImpactParticleOffset,
            turn * engine::FromAngles(setting->winImpactParticleRotation));
    }
    co_await engine::Seconds(Length((*setting).*acting.resultClip));
    if (auto* own = Object().Get<OwnDuel>()) own->LookFromAfar();
    co_await engine::Seconds(pause);

    duels->Celebrate(*this, result);
    Animate(acting.reaction);
    // The stay ends one second before the reaction does: a clip of 3 s is waited for 2 s, and one
    // of 1 s or less not at all.
    co_await engine::Seconds(std::max(0.0F, Length((*setting).*acting.reactionClip) - 1));
    duels->End(std::string(user));
}

}  // namespace QuveloWorld
