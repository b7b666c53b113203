#pragma once

#include <vector>

#include "engine/graphics/Model.h"
#include "module/app/room-common/Hovering.h"

namespace QuveloWorld {

/// On a player's object: as long as it is there, this device shows neither the avatar nor what hovers over it.
class UnseenPlayer : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::vector<engine::Ref<engine::Model>> models_;
    std::vector<engine::Ref<VezeZurozu::Net::Hovering>> signs_;
};

}  // namespace QuveloWorld
