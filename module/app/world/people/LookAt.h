#pragma once

#include <map>
#include <string>
#include <string_view>

#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Players look at each other, into the face or into the camera with which somebody takes a picture. The room sees it.
class LookAt : public PlayerFeature {
public:
    /// The user looks at somebody; "" and himself: at nobody.
    void LookAtSelectedUser(const std::string& target, bool isCameraLook = false);
    /// Of somebody else, as long as it is held up; "": anybody's.
    bool IsLookingIntoCamera(std::string_view user = {}) const;
    /// At whom the user looks; "" for nobody.
    const std::string& Target() const { return target_; }

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    void OnFrame() override;

private:
    struct Seen {
        std::string user;
        bool isCamera = false;
    };
    static qwpb::EnumLookDetail Turn(const PlayerInfo& player, const Seen& seen);
    /// Tells what it is that the player looks at from now on.
    qwpb::EnumLookDetail Look(PlayerInfo& player, const std::string& target, bool isCameraLook);
    void TellUser(const std::string& target, qwpb::EnumLookDetail detail);

    /// By who looks.
    std::map<std::string, Seen> looks_;
    /// What the user looks at, and whose.
    qwpb::EnumLookDetail mine_{};
    std::string target_;
};

}  // namespace QuveloWorld
