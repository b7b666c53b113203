#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Field.h"
#include "tools/make-content/common/Skeleton.h"

struct HairStyle {
    std::string name;
    /// Weights count the body's bones first, then the loose ones.
    engine::Geometry geometry;
    bool hidesEars = false;
    /// From all around to a knot.
    bool isCombedUp = false;
    /// These corners are tucked up under a hat.
    size_t tail = 0;
    size_t tailEnd = 0;
    std::vector<LooseBone> loose = {};
    /// How close to the head it lies below a hat, from 0 for full hair to 1.
    float isClose = 0;
};

/// All styles; the first is the starter's.
std::vector<HairStyle> HairStyles();
/// Light and dark only: the colour comes from the description.
engine::Image HairTexture();
/// Metres over the line where hats begin. The alpha of hair's corners tells it, from 1 far below to 0 above, so that
/// each hat can say from where on hair isn't drawn.
constexpr float hatReach = 0.10F;
float AboveHat(engine::Vector3 p);
/// Behind, that line goes down by so much; how far it has done so tells the way from the head's middle, to the front.
constexpr float hatDip = 0.046F;
float BehindAt(float ahead);
/// Below 0 where hair hides the head.
float HairCovers(engine::Vector3 p);
