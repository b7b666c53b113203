#pragma once

#include "module/app/room-common/RoomController.h"

namespace MiniGame {

/// The zombie game. Its features do all that happens there.
class MiniGame4Controller : public VezeZurozu::Net::RoomController {
protected:
    std::span<const std::string_view> FeatureOrder() const override;
};

}  // namespace MiniGame
