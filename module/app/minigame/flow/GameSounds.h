#pragma once

#include "engine/audio/SoundSource.h"
#include "module/app/minigame/flow/GameFeature.h"

namespace MiniGame {

/// The music while one plays, and the alarm between the warning and the first zombie.
class GameSounds : public GameFeature {
public:
    engine::Shared<engine::SoundClip> bgAudio;
    engine::Shared<engine::SoundClip> alarmAudio;

    void Init() override;
    void OnPlay() override;
    void OnGameStart() override { SetAlarm(false); }
    void OnGameOver() override { SetAlarm(false); }

private:
    void SetAlarm(bool rings);
    engine::SoundSource& Loop(const engine::Shared<engine::SoundClip>& clip, float volume);

    engine::Ref<engine::SoundSource> alarm_;
};

}  // namespace MiniGame
