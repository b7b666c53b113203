#pragma once

#include <functional>
#include <string>

#include "engine/base/Json.h"
#include "module/app/room-common/AvatarContainer.h"

namespace MiniGame {

/// Where a player's avatar stands. It knows its user by the service.
class MiniGame4PlayerFastLoader : public VezeZurozu::Net::AvatarContainer {
public:
    /// The graph of all players; zombies have other clips in it. Null when it is missing.
    static engine::Shared<engine::MotionGraph> playerAnimator();

    /// `user` is what the service tells of him; without it he is asked for by his code. Calls once, when the avatar is
    /// dressed, or won't be.
    void Initialize(const std::string& hashCode, const engine::Json& user,
                    std::function<void()> onInitialized);

protected:
    Kind GetKind() const override;

private:
    engine::Routine DownloadCharacter(std::string hashCode, engine::Json user,
                                      std::function<void()> onInitialized);
    engine::Routine GetUserInfo(std::string hashCode);
};

}  // namespace MiniGame
