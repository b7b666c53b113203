/*
 * Decides frame by frame how a player's avatar moves: its playback speed, its manner and
 * direction, and the clips that a place or an item lays over the usual ones. Settings are added
 * and removed from outside; OnFrame lets Find pick one, and only a change of that choice rebuilds
 * the motion mode. The effect is looked up apart from that, since the state can change under the
 * same setting.
 */
#include "module/app/world/avatar/AvatarOverrides.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/room/IVehicles.h"

ENGINE_RECORD(QuveloWorld::KeyClipPair, key, clip)
ENGINE_RECORD(QuveloWorld::StateEffect, state, effectKey)
ENGINE_COMPONENT(QuveloWorld::AnimationOverrideSetting, "QuveloWorld.AnimationOverrideSetting",
                 area, priority, ignoreScale, keyClipPair, stateEffectPair)
ENGINE_COMPONENT(QuveloWorld::AvatarOverrides, "QuveloWorld.AvatarOverrides")

namespace QuveloWorld {

using Setting = engine::Shared<AnimationOverrideSetting>;
using engine::Vector3;
using VezeZurozu::Net::AvatarMotions;

namespace {
/// Who swims does so backwards, too: what the motions mix with a clip goes with it.
void AddMixed(std::vector<engine::ClipOverride>& clips) {
    auto graph = engine::Resources::Load<engine::MotionGraph>("figures/WorldMotions");
    if (!graph) return;
    // A copy, because the loop below appends to the list that it would otherwise walk through.
    const std::vector<engine::ClipOverride> own = clips;
    for (const engine::MotionState& state : graph->layers.front().states) {
        for (const engine::ClipOverride& each : own) {
            // If a state blends clips A and B and only A has a replacement, B gets the same one.
            // Otherwise the usual B would still show through in the blend.
            if (std::ranges::find(state.blends, each.clip, &engine::MotionBlend::clip) ==
                state.blends.end())
                continue;
            for (const engine::MotionBlend& blend : state.blends)
                clips.push_back({blend.clip, each.with});
        }
    }
}
}  // namespace

void AvatarOverrides::Add(Setting setting) {
    if (setting) settings_.push_back(std::move(setting));
}

void AvatarOverrides::Remove(const Setting& setting) {
    auto found = std::ranges::find(settings_, setting);
    if (found != settings_.end()) settings_.erase(found);
}

Setting AvatarOverrides::Find() const {
    auto* character = Object().Get<CharacterMovementBase>();
    // The area becomes a bit: value 2 gives 4, so a setting with area 5 (1 + 4) counts and one
    // with 3 doesn't. Without a character the flag is 0, and every area passes.
    int flag = character ? 1 << int(character->MoveArea()) : 0;
    Setting best;
    // From the newest back. Only a higher priority replaces the best, so of priorities 0, 5, 5 the
    // last one added stays.
    for (const Setting& setting : std::views::reverse(settings_)) {
        bool counts = setting && Object().LocalScale().y < setting->ignoreScale &&
                      (setting->area & flag) == flag;
        if (counts && setting->priority > (best ? best->priority : -1)) best = setting;
    }
    return best;
}

float AvatarOverrides::Pace() const {
    const auto* character = Object().Get<CharacterMovementBase>();
    const auto* states = Object().Get<QuveloStateController>();
    if (!character || !states) return 1;
    MovementParameters::Pace pace = character->Parameters().pace;
    // Falling and landing are asked first, so they set the pace whatever the state is.
    if (character->IsFalling()) return pace.fall;
    if (character->JumpState() == JUMP_STATE::LAND) return pace.land;
    switch (states->currState()) {
        case QUVELO_STATE::WALK: return pace.walk;
        case QUVELO_STATE::RUN: return pace.run;
        case QUVELO_STATE::JUMP_IDLE: return pace.jumpIdle;
        case QUVELO_STATE::JUMP_MOVE: return pace.jumpMove;
        default: return 1;
    }
}

void AvatarOverrides::ShowManner() {
    auto* motions = Object().Get<AvatarMotions>();
    const auto* container = Object().Get<VezeZurozu::Net::AvatarContainer>();
    if (!motions || !container) return;
    const Quvelo::QuveloContext* avatar = container->context();
    const Quvelo::QuveloMetadata& look = avatar ? avatar->Metadata : container->Metadata();
    motions->SetNumber("BlendIsMale", look.IsMale ? 1 : -1);

    auto seconds = float(engine::Time::Delta());
    Vector3 now = Object().Position();
    // The exchange also stores this frame's place, so it has to run every frame; after a gap the
    // way would span all that was missed.
    Vector3 way = now - std::exchange(last_, now);
    // Going up or down alone isn't walking.
    way.y = 0;
    constexpr float walking = 0.1F;
    constexpr float ahead = -90;  // 0 aside, 90 backwards
    // Below 0.1 metres a second one stands; at 60 frames that is under 1.7 millimetres a frame.
    bool walks = glm::length(way) > walking * seconds;
    // Straight ahead gives 0 - 90 = -90, aside 90 - 90 = 0, backwards 180 - 90 = 90. Who stands
    // goes back to ahead.
    float wanted = walks ? engine::AngleBetween(way, Object().Forward()) + ahead : ahead;
    // Soon, not at once: who turns round doesn't go backwards.
    constexpr float rate = 10;
    float shown = motions->Number("Forward");
    // The exponent makes this independent of the frame rate: one frame of 1/30 second closes 28%
    // of the gap, as two of 1/60 do together.
    motions->SetNumber("Forward", glm::mix(shown, wanted, 1 - std::exp(-rate * seconds)));
}

void AvatarOverrides::OnFrame() {
    ShowManner();
    auto* container = Object().Get<VezeZurozu::Net::AvatarContainer>();
    if (auto* animator = container ? container->Animator() : nullptr) animator->speed = Pace();
    // While current_ is set, one more pass is needed after the last setting has gone, to take away
    // its clips and its effect.
    if (settings_.empty() && !current_) return;
    Setting now = Find();
    auto* states = Object().Get<QuveloStateController>();
    if (now != current_) {
        current_ = now;
        std::vector<engine::ClipOverride> clips;
        for (const auto& [key, clip] : now ? now->keyClipPair : std::vector<KeyClipPair>()) {
            auto usual = engine::Resources::Load<engine::Clip>("figures/" + key);
            if (usual && clip) clips.push_back({usual, clip});
        }
        AddMixed(clips);
        if (auto* motions = Object().Get<AvatarMotions>()) {
            // A setting without clips that can be used leaves no mode, but its effects still show.
            clips.empty() ? motions->RemoveMode(*this) : motions->AddMode(*this, {"", clips});
        }
    }
    ShowEffect(states ? states->currState() : QUVELO_STATE::NONE);
}

void AvatarOverrides::ShowEffect(QUVELO_STATE state) {
    std::string key;
    if (current_) {
        auto found = std::ranges::find(current_->stateEffectPair, state, &StateEffect::state);
        if (found != current_->stateEffectPair.end()) key = found->effectKey;
    }
    // Who rides through water doesn't splash.
    auto* vehicles = key.empty() ? nullptr : VezeZurozu::Net::RoomController::Find<IVehicles>();
    if (vehicles && vehicles->Of(Object().name)) key.clear();
    // Without this the effect would start anew in every frame.
    if (key == effectKey_) return;
    effectKey_ = key;
    effect_.Clear();
    if (!key.empty()) effect_.Show(key, Object());
}

}  // namespace QuveloWorld
