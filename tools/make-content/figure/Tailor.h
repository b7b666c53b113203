#pragma once

#include <string>
#include <vector>

#include "tools/make-content/figure/Clothes.h"

/// Small parts of one colour: hems, buttons, cords.
struct Trim {
    Surface surface;
    engine::Color color;
};

/// How a garment is cut: a solid around the body, open where one of the openings is below 0.
struct Pattern {
    std::string name;
    Field solid;
    std::vector<Field> openings;
    engine::Vector3 least;
    engine::Vector3 most;
    Paint paint;
    engine::Color hemColor{1, 1, 1, 1};
    float hem = 0.0024F;
    /// Besides those on its edges.
    size_t corners = 1400;
    float cell = 0.0042F;
    /// How far in from its edges the cloth has an inside.
    float lining = 0.035F;
    /// Above that height it lies close on a shirt and has no inside, which would come through that.
    float linedBelow = 1;
    std::vector<Trim> trims = {};
    std::vector<Garment::Mark> marks = {};
    /// How far tops hang off the hips, over what is worn below them.
    float hangs = 0;
    /// How far in the body is still there: who looks into a wide opening sees it.
    float shows = 0.014F;
    /// Where it stops to lie on the legs.
    float lowest = -1;
    /// Others hang over it around the hips.
    bool isUnder = false;
    /// Worn below a skirt.
    bool isSlip = false;
    /// Wide legs lie on the thighs of who sits.
    bool hasShortLegs = false;
    /// Whether it reaches over the arms.
    bool hasArms = true;
    /// Up to where shoes hide the feet.
    float feet = 0;
    std::function<engine::BoneWeights(engine::Vector3)> weightsAt = {};
};

Garment Sew(Pattern pattern);
/// Two pieces that are worn as one.
Garment Together(Garment first, Garment second);

/// The point of a solid's outside that lies that way from a point inside.
engine::Vector3 OnOutside(const Field& solid, engine::Vector3 from, engine::Vector3 way);
