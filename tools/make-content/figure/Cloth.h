#pragma once

#include <initializer_list>
#include <numbers>

#include "tools/make-content/figure/Tailor.h"

/// What clothes are put together from.
namespace cloth {

using engine::Color;
using field::Smooth;
using field::Vector3;

constexpr float pi = std::numbers::pi_v<float>;
inline const Color white{0.985F, 0.98F, 0.97F, 1};
inline const Color cream{0.985F, 0.955F, 0.90F, 1};
inline const Color coral{0.965F, 0.47F, 0.43F, 1};

inline Vector3 Left(Vector3 p) { return {-std::abs(p.x), p.y, p.z}; }

inline Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}
inline Color Dark(Color color, float share) {
    return {color.r * (1 - share), color.g * (1 - share), color.b * (1 - share), 1};
}
/// 1 on a line of that width.
inline float Line(float distance, float width) {
    return Smooth(width * 0.5F + 0.0006F, width * 0.5F - 0.0006F, std::abs(distance));
}

/// Soft folds that run down and across.
float Folds(Vector3 p, float deep);
/// How knees, elbows and feet fold cloth: 1 in a fold, -1 between two.
float Creases(Vector3 p);
/// Cloth never lies closer to the skin.
float Under(Vector3 p, float gap, bool withArms);
/// The trunk's cloth: close at the neck, wider towards the hips.
float TrunkCloth(Vector3 p, float chest, float hips);
/// From the shoulder over the elbow to the wrist.
float SleeveAt(Vector3 p, float shoulder, float elbow, float wrist);
/// From 0 to 1 where a sleeve's cloth and the trunk's face each other.
float ArmpitAt(Vector3 p);
/// A trunk's cloth with sleeves that begin close below the shoulders: an arm that is raised takes little of it along.
float Sleeved(Vector3 p, float trunk, float sleeve, float seam);
/// Above 0 for what belongs to the trunk and not to a sleeve of that radius.
float NearerToTrunk(Vector3 p, float sleeve);
/// Around an arm, in metres, also where it begins.
float AroundArm(Vector3 p);
/// Around and along a sleeve, in metres, for its pattern; x is far away on what isn't one.
engine::Vector2 OnSleeve(Vector3 p);
/// How far a sleeve's end is, from inside; a metre for what isn't a sleeve.
float SleeveLeft(Vector3 p, float length);
Field Sleeves(float length);
Field Above(float height);
Field Below(float height);
/// What a head goes through: a round neck.
Field Neck(float wide, float deep);
/// The same for a collar that stands up.
float Collar(Vector3 p, float wide);
/// Both legs, which never melt into one.
float LegsCloth(Vector3 p, float thigh, float knee, float ankle);
/// A cone that hangs from the waist, with folds that open downwards.
struct Skirt {
    float top;
    float bottom;
    float wideTop;
    float wideBottom;
    float folds = 0;
    float deep = 0;
    /// Above 1 it flares later.
    float bend = 1;
};
float SkirtAt(Vector3 p, const Skirt& skirt);
/// Cloth moves like the skin below it, so that none comes through.
engine::BoneWeights SkinWeights(Vector3 p, bool withArms);
/// Between both, that share of the way to the second.
engine::BoneWeights Mixed(const engine::BoneWeights& a, const engine::BoneWeights& b, float share);
/// Cloth around both legs: it follows them without tearing in the middle.
engine::BoneWeights SkirtWeights(Vector3 p);
/// The same for a top's hem, which follows them less: it stays one calm line over the thigh that is ahead.
engine::BoneWeights HemWeights(Vector3 p);
/// What is worn below a skirt, together with it: who sits shows it.
Pattern ShortsUnder(const std::string& name, Color color);
/// Each trouser leg follows its own leg only.
engine::BoneWeights TrouserWeights(Vector3 p);
/// Small round things in a row down the front.
Surface Buttons(const Field& solid, float x, std::initializer_list<float> heights, float size);
/// A cord that lies on the cloth.
Surface Cord(const Field& solid, Vector3 from, Vector3 to, float radius);
/// A ring around the neck that lies lower in front.
float NeckRing(Vector3 p, float wide, float thickBack, float thickFront, float back, float front);
/// Below a skirt's waist the legs move in it.
constexpr float legsFree = 0.440F;
inline const Vector3 topLeast(-0.29F, 0.42F, -0.15F);
inline const Vector3 topMost(0.29F, 0.88F, 0.15F);
inline const Vector3 bottomLeast(-0.19F, 0.00F, -0.17F);
inline const Vector3 bottomMost(0.19F, 0.64F, 0.17F);

}  // namespace cloth
