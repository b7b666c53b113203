#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-network/connection/StreamListener.h"
#include "module/app/world-network/events/ActionEvents.h"

namespace QuveloWorld {

/// Short effects that others put on a player's avatar: one for each bone and group, and of each group only so many at
/// once.
class ActionEffectListener
    : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::World::ActionEvent>,
      public VezeZurozu::Net::AvatarPart {
public:
    /// No bone: the player's place.
    static constexpr int noBone = 55;
    struct BoneAndOffset {
        int bone = noBone;
        engine::Vector3 offset;
    };

    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
    /// What nobody should have sent changes nothing.
    void Attach(const ActionEffect& effect);
    /// Which of the targets is free, the last first; -1 for none. Looks once more among the shuffled ones, which are in
    /// `targets` then.
    int FindBone(const std::string& group, int most, std::vector<BoneAndOffset>& targets,
                 const std::function<std::vector<BoneAndOffset>()>& shuffle);

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& /*container*/) override {}
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& /*container*/) override;

private:
    struct Effect {
        VezeZurozu::Net::PoolSlot slot;
        engine::Connection end;
    };
    struct Group {
        int most = 0;
        /// By bone.
        std::map<int, Effect> playing;
    };
    Group* GetOrCreateGroup(const std::string& name, int most);
    /// Frees the bone when so much time has passed.
    void EndLater(const std::string& group, int bone, float seconds);

    std::map<std::string, Group> groups_;
};

}  // namespace QuveloWorld
