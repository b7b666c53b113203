/*
 * Repeats a player's first clip from a routine while `continuePlay_` is set. `PlayAreaAnimation`
 * sets the flag and starts the routine; `StopAreaAnimation` merely clears it, which the routine
 * notices when the present length is over. Nothing plays unless `OnCreate` has found a player with
 * a first clip.
 */
#include "module/app/world/area/show/ResponsiveAreaAnimation.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloWorld::ResponsiveAreaAnimation, "QuveloWorld.ResponsiveAreaAnimation",
                 stopAndPlayable)
ENGINE_COMPONENT(QuveloWorld::LegacyResponsiveAreaAnimation,
                 "QuveloWorld.LegacyResponsiveAreaAnimation")
ENGINE_COMPONENT(QuveloWorld::MirrorScript, "QuveloWorld.MirrorScript", MaximumPerPixelLights,
                 TextureSize, ClipPlaneOffset, FarClipPlane, ReflectLayers, AddFlareLayer,
                 NormalIsForward, AspectRatio, MirrorRecursion)

namespace QuveloWorld {

void ResponsiveAreaAnimation::OnCreate() {
    auto* player = Object().Get<engine::ClipPlayer>();
    if (!player || player->clips.empty() || !player->clips.front()) return;
    player_ = player;
    player->playsAtOnce = false;
}

void ResponsiveAreaAnimation::PlayAreaAnimation() {
    // Set before the early return: who comes back during the last run keeps the running loop
    // going, though no new one starts.
    continuePlay_ = true;
    if (!player_ || (isRunning_ && !stopAndPlayable)) return;
    // Ends the old loop, or two of them would restart the same player.
    StopRoutines();
    isRunning_ = true;
    Start(RepeatAreaAnimation());
}

void ResponsiveAreaAnimation::StopAreaAnimation() { continuePlay_ = false; }

engine::Routine ResponsiveAreaAnimation::RepeatAreaAnimation() {
    while (continuePlay_ && player_) {
        player_->Stop();
        player_->Play();
        // One without a length must not run for ever within a frame.
        co_await engine::Seconds(std::max(0.01F, player_->clips.front()->length));
    }
    if (player_) player_->Stop();
    isRunning_ = false;
}

}  // namespace QuveloWorld
