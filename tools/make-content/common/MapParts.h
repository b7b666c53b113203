#pragma once

#include <string>

#include "engine/base/Json.h"
#include "engine/base/Math.h"

/// What maps are put together from, as objects of their scenes.
namespace mapparts {

using engine::Json;
using engine::Vector3;

Json Object(const std::string& name, Vector3 at, Json components, Json children = Json::List());
Json Component(const char* type);
Json Listed(Json only);
/// Its upper side lies at that place.
Json Block(const char* name, Vector3 top, Vector3 size, const char* material, float turn = 0);
Json Tracked(const std::string& kind, Vector3 at, Json children = Json::List());
/// A zone of that size which stands on the ground.
Json Zone(const char* name, Vector3 at, Vector3 size, Json area);
Json Music(const char* kind, const char* sound);

}  // namespace mapparts
