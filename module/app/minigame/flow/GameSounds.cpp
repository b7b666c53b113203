/*
 * Loops background music at low volume and rings an alarm when a game start arrives in the Warning
 * state. Init subscribes to the server's event, while OnPlay starts the music. Both sounds are
 * SoundSource components added to this object; the alarm's is kept in alarm_, which also tells
 * whether it rings.
 */
#include "module/app/minigame/flow/GameSounds.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/minigame/screen/UINotice.h"

ENGINE_COMPONENT(MiniGame::GameSounds, "MiniGame.GameSounds", bgAudio, alarmAudio)

namespace MiniGame {

using engine::SoundSource;

void GameSounds::Init() {
    Find<IGameServer>()->onGameStart.Add(*this, [this](const GameStart& start) {
        if (start.state != GameStart::Warning) return;
        constexpr float seconds = 2;
        constexpr int fontSize = 40;
        UINotice::Show(Localization::Get("MINIGAME4_WARNING"), seconds, true, fontSize);
        SetAlarm(true);
    });
}

void GameSounds::OnPlay() {
    constexpr float quiet = 0.08F;
    Loop(bgAudio, quiet);
}

void GameSounds::SetAlarm(bool rings) {
    // Repeated calls change nothing, so no second alarm starts and the else branch never
    // dereferences an empty alarm_.
    if (rings == bool(alarm_)) return;
    if (rings) {
        alarm_ = Loop(alarmAudio, 1);
    } else {
        DestroyNow(*alarm_);
    }
}

SoundSource& GameSounds::Loop(const engine::Shared<engine::SoundClip>& clip, float volume) {
    return Object().Add<SoundSource>([&](SoundSource& source) {
        source.clip = clip;
        source.volume = volume;
        source.loops = source.playsAtOnce = true;
    });
}

}  // namespace MiniGame
