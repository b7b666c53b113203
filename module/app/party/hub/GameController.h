#pragma once

#include "module/app/room-common/RoomController.h"

namespace QuveloParty {

/// The party's scene. Its .cpp holds the order of the features, nothing else.
class GameController : public VezeZurozu::Net::RoomController {
public:
    std::string_view UrlSchemeHost() const override { return "game"; }

protected:
    std::span<const std::string_view> FeatureOrder() const override;
};

}  // namespace QuveloParty
