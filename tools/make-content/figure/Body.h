#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Surface.h"

/// The bare figure as a solid; clothes are offsets of it.
float BodyAt(engine::Vector3 p);

float HeadAt(engine::Vector3 p);
/// The head without its ears.
float FaceAt(engine::Vector3 p);
float TrunkAt(engine::Vector3 p);
float LegAt(engine::Vector3 p);
float ArmAt(engine::Vector3 p);

constexpr float eyeRadius = 0.0312F;
/// The lids' opening, from its middle.
constexpr float lidsWide = 0.0248F;
constexpr float lidsUp = 0.0212F;
constexpr float lidsDown = 0.0168F;
engine::Vector3 EyeCenter(bool right);
/// Above 0 outside of the lids' opening; about metres.
float LidsAt(engine::Vector3 p, bool right);
/// Where the lids' edges lie on the eye, so far towards the temple from its middle.
struct Opening {
    /// -1 at the inner corner, 1 at the outer one.
    float x;
    float upper;
    float lower;
};
Opening OpeningAt(float outward);
constexpr float lipsWide = 0.0165F;
/// The height at which the lips meet: the corners point up, for a friendly face.
float LipLineAt(float x);
/// Whether a corner of the body is on the edge of a lip.
bool IsLipEdge(engine::Vector3 p);
/// Above 0 outside of the closed mouth's slit.
float LipsAt(engine::Vector3 p);
engine::Vector3 MouthCenter();

/// Up to four bones for a point of the figure or of what it wears.
engine::BoneWeights WeightsAt(engine::Vector3 p);

/// Lids lie closer to the eyes than the solid does.
engine::Vector3 OnTheEye(engine::Vector3 p);

Surface MakeBodySurface();
