#pragma once

#include "module/app/room-common/AvatarContainer.h"

namespace QuveloWorld {

/// Where a player's avatar stands in a world.
class QuveloLoadingContainer : public VezeZurozu::Net::AvatarContainer {
protected:
    Kind GetKind() const override;
};

}  // namespace QuveloWorld
