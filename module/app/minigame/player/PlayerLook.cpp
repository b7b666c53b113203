/*
 * Gives a player its step sound, label, ground effects and skin colour, and changes them with its
 * role. OnStart prepares the sound and the zombie clips, which BecomeZombie later lays over the
 * avatar's motions. The avatar may be bound before or after a change of role: isZombie_ and
 * isShown_ keep the wanted state, and OnAvatarBound applies it to whatever avatar comes.
 * OnAvatarUnbound gives the avatar its own colour back before letting go of it.
 */
#include "module/app/minigame/player/PlayerLook.h"

#include <set>

#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/player/MiniGame4PlayerBase.h"
#include "module/app/minigame/player/MiniGame4PlayerFastLoader.h"
#include "module/app/minigame/screen/UIHead.h"
#include "module/app/room-common/AvatarMotions.h"

ENGINE_COMPONENT(MiniGame::PlayerLook, "MiniGame.PlayerLook", stepAudio, beZombieAudio, zombieAudio)

namespace MiniGame {

using engine::SceneObject;
using engine::SoundSource;
using engine::Vector3;
using VezeZurozu::Net::AvatarContainer;
using VezeZurozu::Net::AvatarMotions;
using VezeZurozu::Net::RoomController;

namespace {

/// Blue, and a little pale.
constexpr engine::Color zombieSkin{11 / 255.F, 113 / 255.F, 156 / 255.F, 218 / 255.F};

// Sounds and the zombie's ring are sized by this. With a reach of 1.5, steps are heard up to 6
// away, a zombie's voice up to 3, and the ring is scaled by 3.
float Reach() { return RoomController::Find<GameRoad>()->gameConfig().reach; }

/// Heard from its place, until so far away.
SoundSource& AddSound(SceneObject& object, const engine::Shared<engine::SoundClip>& clip,
                      float nearest, float farthest, bool isMuted) {
    return object.Add<SoundSource>([&](SoundSource& source) {
        source.clip = clip;
        // The source loops from the beginning, so `muted` alone decides whether it is heard.
        // SetSteps relies on that and never starts or stops it.
        source.playsAtOnce = source.loops = true;
        source.muted = isMuted;
        source.spatial = 1;
        source.nearest = nearest;
        source.farthest = farthest;
    });
}

}  // namespace

void PlayerLook::OnStart() {
    constexpr float nearest = 0.5F;
    steps_ = AddSound(Object(), stepAudio, nearest, Reach() * 4, true);
    auto& player = *Object().Get<MiniGame4PlayerBase>();
    label_ = UIHead::Add(player);
    if (player.isLocalPlayer) {
        footCircle_ = AddEffect("EFF_ME_down", {0, 0.02F, 0});
    }
    LoadZombieClips();
}

void PlayerLook::LoadZombieClips() {
    auto graph = MiniGame4PlayerFastLoader::playerAnimator();
    if (!graph) return;
    std::set<std::string> names;
    auto add = [&](const engine::Shared<engine::Clip>& clip) {
        // Several states may share a clip. The set of full names lets each be looked up and
        // overridden once.
        if (!clip || !names.insert(clip->name).second) return;
        // "Body/Run" becomes "Run", which leads to "Animation/zombie/Run_zombie". Without a slash
        // rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept.
        std::string name = clip->name.substr(clip->name.rfind('/') + 1);
        auto zombie = MsResourceMgr::Load<engine::Clip>("Animation/zombie/" + name + "_zombie");
        if (zombie) zombieClips_.push_back({clip, zombie});
    };
    for (const auto& layer : graph->layers) {
        for (const auto& state : layer.states) {
            add(state.clip);
            for (const auto& blend : state.blends) add(blend.clip);
        }
    }
}

SceneObject* PlayerLook::AddEffect(const char* name, Vector3 place) {
    auto original = MsResourceMgr::Load<engine::Template>("Fx/" + std::string(name));
    if (!original) return nullptr;
    SceneObject& effect = Instantiate(*original, &Object());
    effect.SetLocalPosition(place);
    return &effect;
}

// --- Roles -----------------------------------------------------------------------------------------

void PlayerLook::BecomeZombie() {
    // Set before Paint, which chooses the colour by it. If no avatar is bound yet, the flag is
    // what gets a later one painted.
    isZombie_ = true;
    if (beZombieAudio) SoundSource::PlayAt(beZombieAudio, Object().Position());
    if (footCircle_) Destroy(*footCircle_);
    zombieEffect_ = AddEffect("Game4_EFF_001", {0, 0.03F, 0});
    if (zombieEffect_) zombieEffect_->SetLocalScale(Vector3(Reach() * 2));
    AddZombieVoice();
    if (auto* motions = Object().Get<AvatarMotions>()) {
        // The mode is filed under this component, the same key with which BecomeHuman removes it.
        motions->AddMode(*this, {"", zombieClips_});
        motions->PlayAnimation("PlayerDie");
    }
    Paint();
    if (SceneObject* burst = AddEffect("Game4_EFF_002", {0, 0.28F, 0})) engine::Destroy(*burst, 1);
}

void PlayerLook::AddZombieVoice() {
    // Nobody hears himself.
    if (Object().Get<MiniGame4PlayerBase>()->isLocalPlayer) return;
    constexpr float nearest = 0.3F;
    // The voice gets a child object, so the player's own object keeps the step sound as its one
    // source from here.
    AddSound(SceneObject::Create("zombieVoice", Object()), zombieAudio, nearest, Reach() * 2,
             false);
}

void PlayerLook::BecomeHuman() {
    isZombie_ = false;
    if (zombieEffect_) Destroy(*zombieEffect_);
    if (auto* motions = Object().Get<AvatarMotions>()) motions->RemoveMode(*this);
    Paint();
}

void PlayerLook::Paint() {
    if (!avatar_) return;
    avatar_->Metadata.SetColor(QuveloPropertyFlag::Skin, isZombie_ ? zombieSkin : skin_);
}

// --- What is seen ----------------------------------------------------------------------------------

void PlayerLook::OnAvatarBound(AvatarContainer& container) {
    avatar_ = container.context();
    if (!avatar_) return;
    // Read before Paint. Afterwards the avatar would answer with the zombie's colour, and neither
    // BecomeHuman nor unbinding could restore its own.
    skin_ = avatar_->Metadata.GetColor(QuveloPropertyFlag::Skin);
    if (isZombie_) Paint();
    avatar_->SetVisible(isShown_);
}

void PlayerLook::OnAvatarUnbound(AvatarContainer& /*container*/) {
    if (!avatar_) return;
    // The avatar may be used again elsewhere, so it leaves with its own skin and visible, whatever
    // role or cloak the player has.
    avatar_->Metadata.SetColor(QuveloPropertyFlag::Skin, skin_);
    avatar_->SetVisible(true);
    avatar_ = nullptr;
}

void PlayerLook::SetSteps(bool runs) const {
    if (steps_) steps_->muted = !runs;
}

void PlayerLook::ShowBody(bool isShown) {
    isShown_ = isShown;
    if (avatar_) avatar_->SetVisible(isShown);
    if (footCircle_) footCircle_->SetActive(isShown);
}

void PlayerLook::ShowLabel(bool isShown) const {
    if (label_) label_->SetActive(isShown);
}

void PlayerLook::Pose() {
    if (zombieEffect_) Destroy(*zombieEffect_);
    if (auto* motions = Object().Get<AvatarMotions>()) {
        motions->PlayAnimation("Run");
        motions->SetNumber("aniParam", 2);
    }
}

}  // namespace MiniGame
