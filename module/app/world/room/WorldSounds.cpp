/*
 * Decides in each late frame whether the sound sources and videos it finds are muted. The answer
 * rests on whether the user is in the registry, on the music setting and on the Silence components
 * present. It is written straight into the muted flag, so nothing has to be restored when a
 * silence ends.
 */
#include "module/app/world/room/WorldSounds.h"

#include <algorithm>

#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldBasePopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldSounds, "QuveloWorld.WorldSounds")
ENGINE_COMPONENT(QuveloWorld::Silence, "QuveloWorld.Silence")

namespace QuveloWorld {

using engine::Scenes;

namespace {

bool IsOfMap(const engine::SceneObject& object) {
    // Until there is a map with a loader, nothing counts as the map's. A thing belongs to it when
    // it is one of the loader's roots or lies under one.
    auto* map = VezeZurozu::Net::RoomController::Find<IWorldMap>();
    if (!map || !map->mapLoader()) return false;
    return std::ranges::any_of(map->mapLoader()->roots(), [&object](const auto& root) {
        return root && (&*root == &object || object.IsUnder(*root));
    });
}

}  // namespace

/// Each time anew: things are switched on, come out of the pool and are built while the world is silent.
void WorldSounds::OnLateFrame() {
    const auto silences = Scenes::All<Silence>();
    // With no Silence at all, all_of is true and mutes nothing. A single one without isOfMap is
    // enough to mute everything.
    const bool isSilent = !WorldPlayerRegistry::Local() ||
                          !World::WorldSetting::BgmListenEnabled() ||
                          !std::ranges::all_of(silences, &Silence::isOfMap);
    const engine::Scene survivors = VezeZurozu::Net::SingletonObject().Scene();
    auto set = [&](auto& sound) {
        const engine::SceneObject& object = sound.Object();
        if (object.Scene() == survivors || object.GetAbove<WorldBasePopup>()) return;
        // The second part matters when each Silence has isOfMap: then only the map's own things
        // are muted.
        sound.muted = isSilent || (!silences.empty() && IsOfMap(object));
    };
    for (auto* sound : Scenes::All<engine::SoundSource>()) {
        if (!sound->Object().Get<VezeZurozu::Net::VoicePlayback>()) set(*sound);
    }
    for (auto* video : Scenes::All<engine::VideoPlayer>()) set(*video);
}

}  // namespace QuveloWorld
