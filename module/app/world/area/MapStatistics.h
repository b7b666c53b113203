#pragma once

#include <string>

#include "engine/base/Json.h"

namespace QuveloWorld {

/// Tells the own log service what the user has done with a thing of the map; adds where that was.
void SendMapStatistics(const std::string& event, engine::Json data);
/// "public" or "private", for the events that tell it.
std::string PublicOrPrivate();

}  // namespace QuveloWorld
