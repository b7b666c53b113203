#pragma once

#include "module/app/room-common/RoomController.h"

namespace QuveloWorld {

/// The world's scene. Its .cpp holds the order of the features, nothing else.
class WorldController : public VezeZurozu::Net::RoomController {
public:
    std::string_view UrlSchemeHost() const override { return "world"; }

protected:
    std::span<const std::string_view> FeatureOrder() const override;
};

}  // namespace QuveloWorld
