#pragma once

#include <string>
#include <vector>

#include "module/app/world/avatar/AvatarMode.h"

namespace QuveloWorld {

/// A player who rides or fishes stands like all others as long as this is there. Then the modes go on in the states that
/// they had.
class PausedModes : public engine::Component {
public:
    std::string user;

    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Paused {
        engine::Ref<AvatarMode> mode;
        /// Of its layer.
        std::string state;
    };
    std::vector<Paused> modes_;
};

}  // namespace QuveloWorld
