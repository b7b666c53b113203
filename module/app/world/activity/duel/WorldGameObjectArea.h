#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// How a duel goes and looks. Texts are keys.
class WorldGameObjectSetting : public engine::DataAsset {
public:
    /// Seconds from one report of the taps to the next.
    float SyncInterval = 0.5F;
    /// Seconds of tapping.
    float GameLength = 5;
    /// So many taps in an interval show the effect of the same number.
    std::vector<int32_t> phaseCount;
    std::vector<std::string> phaseParticleName;
    /// Of the winner; from the avatar, turned with it.
    std::string winImpactParticle;
    engine::Vector3 winImpactParticleOffset;
    engine::Vector3 winImpactParticleRotation;

    engine::Shared<engine::Clip> warmUpAni, readyAni, neutralAni, weakAni, strongAni;
    engine::Shared<engine::Clip> winAni, loseAni, tieAni, hoorayAni, depressedAni, encourageAni;

    std::string enterText;
    /// In place of it when somebody else's question is open, which ends with the duel.
    std::string inviteCancelEnterText;
    std::string exitText;
    std::string enterFailText;

    // Of these two, what can be played: maps may say anything.
    float Interval() const { return std::max(SyncInterval, 0.1F); }
    float Length() const { return std::clamp(GameLength, 0.0F, 60.0F); }
    /// In place of the usual motions.
    std::vector<engine::ClipOverride> Clips() const;
    /// Null when so many taps change nothing.
    const std::string* PhaseEffect(int64_t taps) const;
};

/// A place for two who tap against each other.
class WorldGameObjectArea : public WorldObjectArea {
public:
    /// The kind of game; "" for none.
    std::string gameId;
    /// Where the first player stands, and the second.
    std::vector<engine::Ref<engine::SceneObject>> positions;
    std::vector<engine::Ref<engine::SceneObject>> exitPoints_white, exitPoints_black;
    engine::Shared<WorldGameObjectSetting> setting;
    bool exitToGround = true;
    bool ignoreShoesHeight = true;

    /// By its path, which the server knows it by; null for an unknown one.
    static WorldGameObjectArea* Find(std::string_view path);
    /// Null when the map has left it out.
    engine::SceneObject* Position(bool isFirst) const;

    ICON_TYPE Icon() const override { return ICON_TYPE::SHOOTING; }
    void OnClick() override;
    void OnCreate() override;
};

}  // namespace QuveloWorld
