#pragma once

#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Math.h"
#include "module/app/room-common/AvatarContainer.h"

namespace MiniGame {

/// How a player is seen and heard besides its avatar, and what its role makes of that. An avatar that comes late gets
/// the look of its role.
class PlayerLook : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    engine::Shared<engine::SoundClip> stepAudio;
    engine::Shared<engine::SoundClip> beZombieAudio;
    engine::Shared<engine::SoundClip> zombieAudio;

    void BecomeZombie();
    /// Without changing its role: the last one to be bitten looks so.
    void BecomeHuman();
    void SetSteps(bool runs) const;
    void ShowBody(bool isShown);
    bool IsBodyShown() const { return isShown_; }
    void ShowLabel(bool isShown) const;
    /// For its picture: it runs, and nothing lies about it.
    void Pose();

    void OnStart() override;
    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    /// Below the player; null without its template.
    engine::SceneObject* AddEffect(const char* name, engine::Vector3 place);
    void AddZombieVoice();
    void Paint();
    void LoadZombieClips();

    engine::Ref<engine::SoundSource> steps_;
    /// Over its head.
    engine::Ref<engine::SceneObject> label_;
    /// Below the user's own feet.
    engine::Ref<engine::SceneObject> footCircle_;
    /// How far a zombie reaches.
    engine::Ref<engine::SceneObject> zombieEffect_;
    std::vector<engine::ClipOverride> zombieClips_;
    engine::Ref<Quvelo::QuveloContext> avatar_;
    engine::Color skin_;
    bool isZombie_ = false;
    bool isShown_ = true;
};

}  // namespace MiniGame
