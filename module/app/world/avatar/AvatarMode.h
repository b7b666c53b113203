#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

#include "module/app/room-common/AvatarMotions.h"

namespace QuveloWorld {

/// A player moves as somebody who fishes, as long as this is there:
///
///     stay.Object().Add<AvatarMode>([&](auto& mode) { mode.user = user; mode.mode = {"Fishing", setting.Clips()}; });
///
/// `docs/rooms.md` has the layers with their states and clips.
class AvatarMode : public engine::Component {
public:
    std::string user;
    VezeZurozu::Net::AvatarMotions::Mode mode;
    /// Nothing is seen in the hands meanwhile.
    bool freesHands = true;

    /// An activity's own clips by the names of those that they replace: `Clips({{"fishing_idle", setting.fishing_idle}})`.
    /// Missing ones leave the usual ones.
    static std::vector<engine::ClipOverride> Clips(
        std::initializer_list<std::pair<std::string_view, engine::Shared<engine::Clip>>> clips);

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace QuveloWorld
