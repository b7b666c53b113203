/*
 * Puts a clip at a moment worked out from a shared clock instead of letting the player run. In
 * each frame the base class asks SecondsInClip for the time, sets the player to it and raises the
 * events it has passed. The two derived classes differ in the clock: the time since the room was
 * made, or the server time since a told start.
 */
#include "module/app/world/area/motion/SyncAnimations.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/connection/RoomElapsed.h"

ENGINE_COMPONENT(QuveloWorld::NetworkSyncAnimation, "QuveloWorld.NetworkSyncAnimation")
ENGINE_COMPONENT(QuveloWorld::TriggerSyncAnimation, "QuveloWorld.TriggerSyncAnimation")

namespace QuveloWorld {

namespace {
// One start for all TriggerSyncAnimations; empty until an activity tells one.
engine::Global<std::optional<double>> triggerTime;
}  // namespace

void SyncedAnimation::OnCreate() {
    auto* player = Object().Get<engine::ClipPlayer>();
    if (!player) return;
    if (player->clips.empty() || !player->clips.front()) {
        return VezeZurozu::Net::Debug::LogError("[" + Object().name + "] anim.clip is null!!");
    }
    // It only shows what it is told to.
    player->playsAtOnce = false;
    player->speed = 0;
    // Set just when there is a first clip, which OnFrame relies on.
    player_ = player;
}

void SyncedAnimation::OnFrame() {
    if (!player_) return;
    engine::Shared<engine::Clip> clip = player_->clips.front();
    std::optional<double> time = SecondsInClip(*clip);
    if (!time) return;
    bool repeats = clip->loops && clip->length > 0;
    double shown = repeats ? std::fmod(*time, clip->length) : std::min<double>(*time, clip->length);
    // shown_ is empty at first, so the first moment gets through even if it is 0.
    if (shown != shown_) {
        // One that had come to its end has stopped.
        if (!player_->Playing()) player_->Play();
        player_->SetTimeInClip(float(shown));
        shown_ = shown;
    }
    RaiseEvents(*clip, *time);
}

void SyncedAnimation::RaiseEvents(const engine::Clip& clip, double time) {
    // Time that went back means a new run, or a new start, and the events begin again.
    if (time < heardUntil_) nextEvent_ = 0;
    heardUntil_ = time;
    // Stops at the first event that is not due, so events must be sorted by time. Whoever comes at
    // second 3 of a run gets all the events up to there at once, in order.
    while (nextEvent_ < clip.events.size() && time >= clip.events[nextEvent_].time) {
        const engine::ClipEvent& event = clip.events[nextEvent_++];
        Object().Call(event.operation, event.text);
    }
}

std::optional<double> NetworkSyncAnimation::SecondsInClip(const engine::Clip& clip) const {
    double elapsed = VezeZurozu::Net::RoomElapsed();
    // A clip without length would leave nothing to divide by.
    if (std::isnan(elapsed) || clip.length <= 0) return std::nullopt;
    return std::fmod(std::max(elapsed, 0.0), clip.length);
}

void TriggerSyncAnimation::SetTriggerTime(std::optional<double> start) { *triggerTime = start; }

std::optional<double> TriggerSyncAnimation::SecondsInClip(const engine::Clip& /*clip*/) const {
    if (!*triggerTime) return 0;
    // Before the start it stays at 0: with a start at 100, a clock of 98 gives 0 and one of 103
    // gives 3.
    return std::max(0.0, VezeZurozu::Net::Misc::ServerTime() - **triggerTime);
}

}  // namespace QuveloWorld
