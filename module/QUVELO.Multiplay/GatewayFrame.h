#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Json.h"

namespace QUVELO::Multiplay::GatewayFrame {

/// What goes over the line to the gateway: "$GATEWAY$" and the tree in MessagePack.
std::string Write(const engine::Json& message);
/// None for anything else, and for trees deeper than ten.
std::optional<engine::Json> Read(std::string_view frame);

}  // namespace QUVELO::Multiplay::GatewayFrame
