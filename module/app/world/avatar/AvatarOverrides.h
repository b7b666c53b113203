#pragma once

#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/scene/DataAsset.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/movement/QuveloStateController.h"

namespace QuveloWorld {

/// A clip in place of the one that has that name: "swim", "figures/swim" being the usual one.
struct KeyClipPair {
    std::string key;
    engine::Shared<engine::Clip> clip;
};
struct StateEffect {
    QUVELO_STATE state{};
    std::string effectKey;
};

/// How avatars move in some place, or with some item.
class AnimationOverrideSetting : public engine::DataAsset {
public:
    /// Where it counts: 1 on the ground, 2 in water, 4 in snow, added.
    int32_t area = 7;
    /// Below 0 it never counts.
    int32_t priority = 0;
    /// Only for avatars that are smaller than that.
    float ignoreScale = 10;
    std::vector<KeyClipPair> keyClipPair;
    std::vector<StateEffect> stateEffectPair;
};

/// Of all ways to move that places and items give a player, the one with the highest priority counts; of equal ones the
/// newest.
class AvatarOverrides : public engine::Component {
public:
    void Add(engine::Shared<AnimationOverrideSetting> setting);
    /// Once as often as it was added.
    void Remove(const engine::Shared<AnimationOverrideSetting>& setting);
    /// Null for none.
    const AnimationOverrideSetting* CurrentOverrideSetting() const { return current_.Get(); }

    void OnFrame() override;

private:
    engine::Shared<AnimationOverrideSetting> Find() const;
    void ShowEffect(QUVELO_STATE state);
    /// Of its motions, as the place says.
    float Pace() const;
    /// A woman's or a man's, and to which side of itself it goes.
    void ShowManner();

    std::vector<engine::Shared<AnimationOverrideSetting>> settings_;
    engine::Shared<AnimationOverrideSetting> current_;
    engine::Vector3 last_;
    std::string effectKey_;
    VezeZurozu::Net::PoolSlot effect_;
};

}  // namespace QuveloWorld
