#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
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

// --- What moves

struct Key {
    float time;
    float value;
};
/// Straight from key to key.
engine::Curve Line(std::initializer_list<Key> keys);
engine::ClipTrack Sized(const char* path, std::initializer_list<Key> keys);
engine::ClipTrack Faded(std::initializer_list<Key> keys);
/// There between the two moments.
engine::ClipTrack Shown(const char* path, float from, float until);
engine::ClipTrack Moved(const char* path, engine::Curve x, engine::Curve y, engine::Curve z);
/// About that axis, which has the length 1; degrees.
engine::ClipTrack Turned(const char* path, Vector3 axis, std::initializer_list<Key> keys);
void SaveClip(const char* path, const char* name, float length, bool loops,
              std::vector<engine::ClipTrack> tracks);

}  // namespace mapparts
