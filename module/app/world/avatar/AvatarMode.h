#pragma once

#include <string>

#include "module/app/room-common/AvatarMotions.h"

namespace QuveloWorld {

/// A player moves as somebody who fishes, as long as this is there:
///
///     stay.Object().Add<AvatarMode>([&](auto& mode) { mode.user = user; mode.mode = {"Fishing", clips}; });
class AvatarMode : public engine::Component {
public:
    std::string user;
    VezeZurozu::Net::AvatarMotions::Mode mode;

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace QuveloWorld
