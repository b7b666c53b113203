#pragma once

#include <functional>
#include <string>

#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Players look at each other, into the face or into the camera with which somebody takes a picture. The room sees it.
class LookAt : public PlayerFeature {
public:
    /// The user looks at somebody; "" and himself: at nobody.
    void LookAtSelectedUser(const std::string& target, bool isCameraLook = false);
    /// What the user looks at.
    qwpb::EnumLookDetail mySelfieDetail() const { return mine_; }

    void Init() override;
    void OnAvatar(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    /// Tells what it is that the player looks at from now on.
    qwpb::EnumLookDetail Look(PlayerInfo& player, const std::string& target, bool isCameraLook);
    void TellUser(const std::string& target, qwpb::EnumLookDetail detail);

    qwpb::EnumLookDetail mine_{};
};

}  // namespace QuveloWorld
