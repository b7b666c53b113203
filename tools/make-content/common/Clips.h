#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"

/// Small motions of things, put together from tracks.
namespace clips {

struct Key {
    float time;
    float value;
};
/// Straight from key to key.
engine::Curve Line(std::initializer_list<Key> keys);
/// From rest to rest.
engine::Curve Soft(std::initializer_list<Key> keys);

engine::ClipTrack Sized(const char* path, std::initializer_list<Key> keys);
engine::ClipTrack Faded(std::initializer_list<Key> keys);
/// There between the two moments.
engine::ClipTrack Shown(const char* path, float from, float until);
engine::ClipTrack Moved(const char* path, engine::Curve x, engine::Curve y, engine::Curve z);
/// About that axis, which has the length 1; degrees.
engine::ClipTrack Turned(const char* path, engine::Vector3 axis, std::initializer_list<Key> keys);
/// Once around, as fast all the time.
engine::ClipTrack Spun(const char* path, engine::Vector3 axis, float seconds);

void Save(const char* path, const char* name, float length, bool loops,
          std::vector<engine::ClipTrack> tracks, std::vector<engine::ClipEvent> events = {});

}  // namespace clips
