#pragma once

#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Math.h"

/// The middle of the playground: a square with stairs, a slope, walls, water, snow and trees around a plaza.
/// Everything that stands still brings its light and shade along.
namespace park {

/// From the middle to the edge, in metres.
constexpr float half = 28;

/// Writes meshes, textures and materials; answers with the park's objects.
engine::Json Make();

/// The way the sun shines, as an object's angles.
engine::Vector3 SunAngles();

/// A box that stands on the ground, as high as told, with the park's light on it.
struct Brick {
    engine::Vector3 least;
    engine::Vector3 most;
    engine::Color tone;
    /// Rises from its front edge, the one with the lesser z, to its height at the back.
    bool isSlope = false;
    /// Stairs are steps that one sees and a slope that one walks on.
    bool isSeen = true;
    bool isSolid = true;
};
/// Writes a mesh of bricks, and answers with an object that shows it and is solid. Light and shade are told for each
/// `cell`, in metres.
engine::Json Build(const std::string& name, const std::vector<Brick>& bricks, float cell = 2);

engine::Color Tone(uint32_t rgb);
/// Soft hills between 0 and 1, one each metre; the same after `period` of them.
float Noise(engine::Vector2 at, int period = 1 << 20);
engine::Json ToJson(engine::Vector3 vector);

}  // namespace park
