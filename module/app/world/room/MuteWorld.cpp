/*
 * Sets the muted flag on the sound sources and videos found in the scenes, in both directions.
 * Objects in the singleton's scene keep theirs, as do sources with a VoicePlayback beside them.
 */
#include "module/app/world/room/MuteWorld.h"

#include "engine/audio/SoundSource.h"
#include "engine/scene/Scenes.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/voice/VoiceComms.h"

namespace QuveloWorld {

void MuteWorld(bool isMute) {
    auto isOfScene = [](const engine::Component& component) {
        return component.Object().Scene() != VezeZurozu::Net::SingletonObject().Scene();
    };
    // The user's setting wins: with background music switched off, MuteWorld(false) still leaves
    // everything quiet.
    bool isQuiet = isMute || !VezeZurozu::Net::World::WorldSetting::BgmListenEnabled();
    for (auto* sound : engine::Scenes::All<engine::SoundSource>()) {
        bool isVoice = sound->Object().Get<VezeZurozu::Net::VoicePlayback>() != nullptr;
        if (isOfScene(*sound) && !isVoice) sound->muted = isQuiet;
    }
    for (auto* video : engine::Scenes::All<engine::VideoPlayer>()) {
        if (isOfScene(*video)) video->muted = isQuiet;
    }
}

}  // namespace QuveloWorld
