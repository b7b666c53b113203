/*
 * Describes tops, bottoms, dresses and shoes as distance fields, negative inside the cloth, and
 * turns them into garments. Each maker function returns a Pattern: a solid joined from trunk,
 * sleeve, leg, skirt or foot shapes, openings that trim it, a box around it and a paint function
 * that colours a point by its position. Wardrobe runs the makers as jobs, pads the solids that
 * have openings so that they clear the skin, fills in bone weights and sews each piece.
 * Neighbouring pieces of the same name are then put together. Heights are absolute and repeated in
 * shapes, openings, paint and weights, so a hem that moves takes several numbers with it.
 */
#include "tools/make-content/Clothes.h"

#include <array>
#include <numbers>

#include "engine/jobs/Jobs.h"
#include "tools/make-content/Body.h"
#include "tools/make-content/Skeleton.h"
#include "tools/make-content/Tailor.h"

using engine::Color;
using namespace field;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
const Color white{0.985F, 0.98F, 0.97F, 1};
const Color cream{0.985F, 0.955F, 0.90F, 1};
const Color coral{0.965F, 0.47F, 0.43F, 1};

// Mirrors a point to negative x, where the _L joints lie. Shapes and patterns are written for that
// side alone and come out the same on the other.
Vector3 Left(Vector3 p) { return {-std::abs(p.x), p.y, p.z}; }

// The share isn't clamped, so callers keep it within 0 and 1. Alpha is always 1.
Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}
Color Dark(Color color, float share) {
    return {color.r * (1 - share), color.g * (1 - share), color.b * (1 - share), 1};
}
/// 1 on a line of that width.
float Line(float distance, float width) {
    // The edges are given from outside to inside, so the result falls from 1 to 0 over 0.0012
    // around half the width. A line of 0.0016 is full only within 0.0002 of its middle; one
    // narrower than 0.0012 would never reach 1.
    return Smooth(width * 0.5F + 0.0006F, width * 0.5F - 0.0006F, std::abs(distance));
}

// --- Parts of clothes ------------------------------------------------------------------------------

/// Soft folds that run down and across.
float Folds(Vector3 p, float deep) {
    // This is added to a distance, so a positive wave draws the cloth in and a negative one pushes
    // it out, by at most deep. It fades to nothing within 0.02 of the middle, which keeps the
    // front flat where buttons and cords lie.
    float wave = std::sin(p.y * 95 + p.x * 40 + 1.5F * std::sin(p.x * 60 + p.z * 50));
    return deep * wave * Smooth(0.02F, 0.06F, std::abs(p.x));
}

/// Cloth never lies closer to the skin.
float Under(Vector3 p, float gap, bool withArms) {
    // The distance to the bare body less the gap: zero lies that far outside the skin. With a gap
    // of 0 it is the skin itself, which is how SkinWeights uses it. Without arms, cloth near a
    // hand isn't drawn to it.
    float body = Join(TrunkAt(p), LegAt(p), 0.014F);
    return (withArms ? Join(body, ArmAt(p), 0.016F) : body) - gap;
}

/// The trunk's cloth: close at the neck, wider towards the hips.
float TrunkCloth(Vector3 p, float chest, float hips) {
    // The room grows from chest to hips between the heights 0.70 and 0.52. For the tee, 0.0075 and
    // 0.0200 give about 0.0138 halfway, at 0.61.
    float loose = glm::mix(chest, hips, Smooth(0.70F, 0.52F, p.y));
    // From the hips on it hangs straight down.
    Vector3 at(p.x, std::max(p.y, 0.532F), p.z);
    // Above 0.715 the room shrinks to 0.45 of the chest's, at most 0.0075, so that even a thick
    // jacket lies close at the neck: 0.0165 becomes 0.0074 from 0.760 up.
    return TrunkAt(at) -
           glm::mix(loose, std::min(chest * 0.45F, 0.0075F), Smooth(0.715F, 0.760F, p.y));
}

/// From the shoulder over the elbow to the wrist.
float SleeveAt(Vector3 p, float shoulder, float elbow, float wrist) {
    // The joints are looked up once, on the first call. The upper end is moved towards the body
    // and a little down, so that the sleeve starts inside the trunk's cloth and the two can be
    // joined without a notch.
    static const Vector3 top = Joint("upperArm_L") + Vector3(0.014F, -0.006F, 0);
    static const Vector3 middle = Joint("lowerArm_L");
    static const Vector3 end = Joint("hand_L");
    Vector3 l = Left(p);
    return Join(Limb(l, top, middle, shoulder, elbow), Limb(l, middle, end, elbow, wrist), 0.006F);
}
/// Around and along a sleeve, in metres, for its pattern; x is far away on what isn't one.
engine::Vector2 OnSleeve(Vector3 p) {
    static const Vector3 along = glm::normalize(Joint("hand_L") - Joint("upperArm_L"));
    static const Vector3 shoulder = Joint("upperArm_L");
    Vector3 gap = Left(p) - shoulder;
    float down = glm::dot(gap, along);
    // A point counts as trunk when it is nearer to the trunk than to a thin arm, or closer than
    // 0.096 to the middle. The 1 then marks it: a real value is an angle times 0.030 and stays
    // within 0.095, so callers can test for x < 1.
    bool isTrunk = SleeveAt(p, 0.030F, 0.030F, 0.030F) > TrunkAt(p);
    if (isTrunk || std::abs(p.x) < 0.096F) return {1, down};
    Vector3 aside = gap - along * down;
    // Stands across the arm in the plane of x and y, and the angle is counted from it. The angle
    // jumps on the opposite side of the arm, so a pattern closes there only if it repeats a whole
    // number of times.
    Vector3 side = glm::cross(along, Vector3(0, 0, 1));
    return {std::atan2(aside.z, glm::dot(aside, side)) * 0.030F, down};
}
/// How far a sleeve's end is, from inside; a metre for what isn't a sleeve.
float SleeveLeft(Vector3 p, float length) {
    static const Vector3 along = glm::normalize(Joint("hand_L") - Joint("upperArm_L"));
    static const Vector3 shoulder = Joint("upperArm_L");
    Vector3 gap = Left(p) - shoulder;
    // Only points clearly nearer to the arm than to the trunk are measured. The trunk gets 1, so
    // the cut at a sleeve's end can't reach the body, however short the sleeve is.
    bool isSleeve = SleeveAt(p, 0.034F, 0.034F, 0.034F) < TrunkAt(p) - 0.004F;
    return isSleeve ? length - glm::dot(gap, along) : 1;
}
// Like the other openings, this is positive where cloth stays and negative where it is cut away.
// The length runs from the upper arm's joint along the straight line to the hand.
Field Sleeves(float length) {
    return [length](Vector3 p) { return SleeveLeft(p, length); };
}
Field Above(float height) {
    return [height](Vector3 p) { return p.y - height; };
}
Field Below(float height) {
    return [height](Vector3 p) { return height - p.y; };
}
/// What a head goes through: a round neck.
Field Neck(float wide, float deep) {
    // The egg's centre is at 0.812 and its half height is 0.812 - deep, so its lowest point lies
    // exactly at deep. Neck(0.047F, 0.742F) has a half height of 0.070 and ends at 0.742.
    return
        [=](Vector3 p) { return Egg(p, {0, 0.812F, 0.003F}, {wide, 0.812F - deep, wide * 1.10F}); };
}

/// The same for a collar that stands up.
float Collar(Vector3 p, float wide) {
    float round = glm::length(engine::Vector2(p.x, p.z + 0.005F)) - wide;
    // Cuts a round shaft of radius wide, but only above 0.752, so the chest below stays whole.
    // Everything over 0.812 goes too, which gives the collar its upper edge.
    return std::min(std::max(round, 0.752F - p.y), 0.812F - p.y);
}

/// Both legs, which never melt into one.
float LegsCloth(Vector3 p, float thigh, float knee, float ankle) {
    static const Vector3 top = Joint("upperLeg_L") + Vector3(0.003F, -0.034F, 0);
    static const Vector3 middle = Joint("lowerLeg_L") + Vector3(-0.002F, 0, 0);
    Vector3 l = Left(p);
    float leg = Limb(l, top, middle, thigh, knee);
    leg = Join(leg, Limb(l, middle, {-0.0585F, 0.060F, -0.006F}, knee, ankle), 0.010F);
    // Joins in the leg itself with 0.0055 of room, so that narrow radii can't let the skin
    // through.
    leg = Join(leg, LegAt(p) - 0.0055F, 0.006F);
    // Below 0.50 a gap of 0.0046 is kept on each side of the middle. Wide legs need it: with a
    // radius of 0.059 around x = -0.0585 they would otherwise cross the middle and join. Above
    // 0.50 the legs may meet in the crotch.
    return p.y < 0.50F ? std::max(leg, l.x + 0.0046F) : leg;
}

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
float SkirtAt(Vector3 p, const Skirt& skirt) {
    // 0 at the top and 1 at the bottom. It may run on to 1.1, so the cone goes a little past its
    // bottom and the opening makes the hem, not the end of the shape.
    float share = std::clamp((skirt.top - p.y) / (skirt.top - skirt.bottom), -0.3F, 1.1F);
    // A negative share has no fractional power, hence the max before pow. For the pleated skirt,
    // half way down is 0.5 to the power of 1.25, or 0.42, so it is 0.096 wide there, where a
    // straight cone would have 0.101.
    float wide =
        glm::mix(skirt.wideTop, skirt.wideBottom, std::pow(std::max(share, 0.0F), skirt.bend));
    float turn = std::atan2(p.x, p.z);
    // Folds grow with the share: none at the waist, full depth at the hem. Half way down, the
    // summer dress is 0.106 wide, give or take 0.003.
    wide += skirt.deep * std::max(share, 0.0F) * std::sin(turn * skirt.folds);
    // The skirt is an ellipse, 0.77 times as deep as it is wide. Scaling by that smaller half axis
    // keeps the result from overstating the distance at the sides.
    float round = glm::length(engine::Vector2(p.x / wide, (p.z + 0.003F) / (wide * 0.77F)));
    return std::max((round - 1) * wide * 0.77F, p.y - skirt.top);
}
/// Cloth moves like the skin below it, so that none comes through.
engine::BoneWeights SkinWeights(Vector3 p, bool withArms) {
    // Moves the point onto the skin and reads the weights there. The slope gives only the
    // direction and the field's value the length of the step. Joined fields aren't exact
    // distances, so a second round corrects what the first one missed.
    for (int round = 0; round < 2; ++round) {
        constexpr float step = 0.001F;
        Vector3 slope;
        for (int axis = 0; axis < 3; ++axis) {
            Vector3 aside;
            aside[axis] = step;
            slope[axis] = Under(p + aside, 0, withArms) - Under(p - aside, 0, withArms);
        }
        float length = glm::length(slope);
        // Where the field has no slope there is no direction to go, and dividing by it would give
        // no number; the point then stays where it is.
        if (length > 0) p -= slope / length * Under(p, 0, withArms);
    }
    return WeightsAt(p);
}
/// Cloth around both legs: it follows them without tearing in the middle.
engine::BoneWeights SkirtWeights(Vector3 p) {
    engine::BoneWeights weights = SkinWeights(p, true);
    // Starts at 0.532 and is complete at 0.480. Above that the cloth belongs to the trunk and
    // takes the weights of the skin below it.
    float legs = Smooth(0.532F, 0.480F, p.y);
    if (legs <= 0) return weights;
    // Changes slowly from one side to the other and is a half in the middle, so that neighbouring
    // points get nearly equal weights and the cloth stretches between the legs.
    float right = Smooth(-0.055F, 0.055F, p.x);
    // What hangs before the legs follows them only so far that it lies on the thighs of who sits.
    constexpr float thigh = 0.056F;
    float below = std::max(Joint("upperLeg_L").y - p.y, 0.0F);
    // When a thigh lifts to the level, a point z before the hip and below it by some depth rises
    // to z, while the pelvis would leave it at minus that depth. This share makes the mix come out
    // at thigh. With z = 0.112 and below = 0.1 it is 0.736, and 0.736 * 0.112 - 0.264 * 0.1 gives
    // 0.056.
    float share = p.z > thigh ? (thigh + below) / (p.z + below) : 1.0F;
    // And what stands off their sides hangs down a little.
    legs *= std::min(share, 0.94F - 0.26F * Smooth(0.095F, 0.145F, std::abs(p.x)));
    return {{uint16_t(BoneNumber("upperLeg_L_scale")), uint16_t(BoneNumber("upperReg_R_scale")),
             uint16_t(BoneNumber("pelvis_scale")), 0},
            {legs * (1 - right), legs * right, 1 - legs, 0}};
}

/// Each trouser leg follows its own leg only.
engine::BoneWeights TrouserWeights(Vector3 p) {
    // Weights are looked up further from the middle than the point lies: from 0.430 down by at
    // least 0.054, well inside one leg. A point at x = 0.01 and y = 0.40 is read at 0.054, so the
    // inner side of a leg isn't pulled by the other one. The shift fades out towards 0.500, where
    // the legs become one.
    float aside = std::max(std::abs(p.x), 0.054F * Smooth(0.500F, 0.430F, p.y));
    return SkinWeights({p.x < 0 ? -aside : aside, p.y, p.z}, false);
}

/// Small round things in a row down the front.
Surface Buttons(const Field& solid, float x, std::initializer_list<float> heights, float size) {
    Surface buttons;
    for (float y : heights) {
        // Finds the cloth's front at that place. The solid is the maker's own, before Wardrobe
        // pads it, so the maker must give it enough room itself wherever something is to lie on
        // it.
        Vector3 at = OnOutside(solid, {x, y, 0}, {0, 0, 1});
        // The egg is flattened towards the front. Its box reaches 1.6 sizes each way, which leaves
        // room around it so that its surface closes.
        buttons.Add(SkinOf([=](Vector3 p) { return Egg(p, at, {size, size, size * 0.45F}); },
                           at - size * 1.6F, at + size * 1.6F, size * 0.55F));
    }
    return buttons;
}
/// A cord that lies on the cloth.
Surface Cord(const Field& solid, Vector3 from, Vector3 to, float radius) {
    std::vector<Vector3> line;
    for (int i = 0; i <= 10; ++i) {
        Vector3 p = glm::mix(from, to, float(i) / 10);
        // Each of the 11 points is set on the cloth separately, so the cord follows folds and
        // belly; the z of both ends is ignored. Raised by 0.6 of its radius, it sinks in a little
        // and doesn't seem to float.
        line.push_back(OnOutside(solid, {p.x, p.y, 0}, {0, 0, 1}) + Vector3(0, 0, radius * 0.6F));
    }
    return Tube(line, radius, false);
}

/// A ring around the neck that lies lower in front.
float NeckRing(Vector3 p, float wide, float thickBack, float thickFront, float back, float front) {
    // 0 behind the neck and 1 before it; height and thickness both go by it. The ring is then
    // measured as a tube: first the distance from its circle seen from above, then from its
    // height.
    float share = Smooth(-0.045F, 0.050F, p.z);
    float height = glm::mix(back, front, share);
    float thick = glm::mix(thickBack, thickFront, share);
    float around = glm::length(engine::Vector2(p.x, (p.z + 0.004F) * 0.95F)) - wide;
    return glm::length(engine::Vector2(around, p.y - height)) - thick;
}

/// Below a skirt's waist the legs move in it.
constexpr float legsFree = 0.440F;

// Corners of the boxes for tops and bottoms. They must hold the whole piece with its hems: the
// lowest hem of a top is at 0.494 and the highest waist of a bottom at 0.588, both well inside.
const Vector3 topLeast(-0.29F, 0.42F, -0.15F);
const Vector3 topMost(0.29F, 0.88F, 0.15F);
const Vector3 bottomLeast(-0.19F, 0.00F, -0.17F);
const Vector3 bottomMost(0.19F, 0.64F, 0.17F);

// --- Tops ------------------------------------------------------------------------------------------

Pattern Tee() {
    Field solid = [](Vector3 p) {
        return Join(TrunkCloth(p, 0.0075F, 0.0200F), SleeveAt(p, 0.0315F, 0.0350F, 0.035F),
                    0.016F) +
               Folds(p, 0.0010F);
    };
    // The tee shows the usual make-up: a hem, a neck, a lid at 0.82 over what the neck's egg
    // leaves, and the ends of the sleeves. Its hangs of 0.0150 lets it fall outside the bottoms,
    // whose waists have 0.0065 to 0.0085 of room.
    return {.name = "TOP_00",
            .solid = solid,
            .openings = {Above(0.508F), Neck(0.047F, 0.742F), Below(0.82F), Sleeves(0.080F)},
            .least = topLeast,
            .most = topMost,
            .paint =
                [](Vector3 p, Vector3) {
                    // Stripes go all around, over the sleeves too.
                    float stripes =
                        std::max(Line(p.y - 0.656F, 0.013F), Line(p.y - 0.632F, 0.006F));
                    return Mix(cream, coral, stripes);
                },
            .hemColor = coral,
            .hangs = 0.0150F};
}

Pattern Hoodie() {
    const Color lilac{0.74F, 0.69F, 0.90F, 1};
    Field solid = [](Vector3 p) {
        float cloth =
            Join(TrunkCloth(p, 0.0150F, 0.0250F), SleeveAt(p, 0.0365F, 0.0330F, 0.0285F), 0.022F) +
            Folds(p, 0.0016F);
        // Ribs hold it at the hem and the wrists.
        float hem = Smooth(0.525F, 0.500F, p.y) * 0.004F;
        float wrist = Smooth(0.205F, 0.222F, std::abs(p.x)) * 0.006F;
        // Adding to the field draws the surface in: by up to 0.004 at the hem and 0.006 at the
        // wrists.
        cloth += hem + wrist;
        // The hood lies on the back.
        float hood = NeckRing(p, 0.047F, 0.0215F, 0.0120F, 0.790F, 0.757F);
        hood = Join(hood, Egg(p, {0, 0.762F, -0.062F}, {0.052F, 0.036F, 0.026F}), 0.020F);
        // A pocket on the belly.
        float pocket = std::max({TrunkCloth(p, 0.0150F, 0.0290F), std::abs(p.x) - 0.052F,
                                 std::abs(p.y - 0.575F) - 0.028F, -p.z});
        return Join(std::min(cloth, pocket), hood, 0.010F);
    };
    auto neck = [](Vector3 p) { return Egg(p, {0, 0.815F, 0.004F}, {0.0415F, 0.078F, 0.0435F}); };
    Pattern made{.name = "TOP_01",
                 .solid = solid,
                 .openings = {Above(0.494F), neck, Sleeves(0.236F)},
                 .least = topLeast,
                 .most = topMost,
                 .paint =
                     [=](Vector3 p, Vector3) {
                         Color color = lilac;
                         engine::Vector2 sleeve = OnSleeve(p);
                         bool isSleeve = sleeve.x < 1;
                         // 900 times 0.030 makes 27 ribs around a sleeve, and there are 70 around
                         // the trunk. Both are whole numbers, so no rib is broken where the angle
                         // jumps.
                         float ribs = 0.5F + 0.5F * std::sin(isSleeve ? sleeve.x * 900
                                                                      : std::atan2(p.x, p.z) * 70);
                         if (isSleeve ? sleeve.y > 0.207F : p.y < 0.515F)
                             color = Dark(color, 0.05F + 0.08F * ribs);
                         // The pocket's sides slant: the line is at 0.045 from the middle at its
                         // lower edge and at 0.059 at its upper one.
                         float side = std::abs(std::abs(p.x) - 0.052F - 0.25F * (p.y - 0.575F));
                         if (p.z > 0 && std::abs(p.y - 0.575F) < 0.029F)
                             color = Mix(color, Dark(lilac, 0.2F), Line(side, 0.0022F));
                         if (p.z > 0 && std::abs(p.x) < 0.05F)
                             color = Mix(color, Dark(lilac, 0.2F), Line(p.y - 0.603F, 0.0022F));
                         return color;
                     },
                 .hemColor = Dark(lilac, 0.08F),
                 .corners = 1900,
                 .hangs = 0.0150F};
    made.trims = {{Cord(solid, {-0.017F, 0.742F, 0}, {-0.020F, 0.680F, 0}, 0.0020F), white},
                  {Cord(solid, {0.017F, 0.742F, 0}, {0.019F, 0.690F, 0}, 0.0020F), white}};
    return made;
}

Pattern Shirt() {
    const Color blue{0.66F, 0.80F, 0.94F, 1};
    Field solid = [](Vector3 p) {
        float cloth =
            Join(TrunkCloth(p, 0.0095F, 0.0180F), SleeveAt(p, 0.0325F, 0.0290F, 0.0240F), 0.016F) +
            Folds(p, 0.0011F);
        // The collar stands around the neck and opens in front.
        float collar = NeckRing(p, 0.0385F, 0.0095F, 0.0110F, 0.789F, 0.766F);
        // Half the width of the gap between the collar's two points: 0.002 at a height of 0.800
        // and about 0.021 at 0.770, so they nearly meet at the top and spread downwards.
        float gap = 0.62F * (0.800F - p.y) + 0.002F - std::abs(p.x);
        // Where the gap is positive the collar is taken away; behind, the -1 leaves it alone. The
        // slant makes the gap's slope 1.18, and 0.8 brings it to 0.94, so that it doesn't
        // overstate distances.
        collar = std::max(collar, p.z > 0.01F ? gap * 0.8F : -1);
        return Join(cloth, collar, 0.003F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0385F); };
    Pattern made{
        .name = "TOP_02",
        .solid = solid,
        .openings = {Above(0.500F), neck, Sleeves(0.226F)},
        .least = topLeast,
        .most = topMost,
        .paint =
            [=](Vector3 p, Vector3) {
                engine::Vector2 sleeve = OnSleeve(p);
                // 45 stripes go around the trunk.
                float across = sleeve.x < 1 ? sleeve.x : std::atan2(p.x, p.z + 0.004F) * 0.0752F;
                float stripe = std::sin(across * 2 * pi / 0.0105F);
                Color color = Mix(white, blue, Smooth(-0.25F, 0.25F, stripe));
                bool isCollar = p.y > 0.755F && glm::length(engine::Vector2(p.x, p.z)) < 0.051F;
                if (isCollar || (sleeve.x < 1 && sleeve.y > 0.205F)) color = white;
                // The strip for the buttons comes after the stripes and the collar because it
                // paints over them.
                if (p.z > 0 && p.y < 0.762F && std::abs(p.x) < 0.012F) {
                    color = white;
                    color = Mix(color, Dark(blue, 0.15F), Line(std::abs(p.x) - 0.0105F, 0.0016F));
                }
                return color;
            },
        .hemColor = white,
        .hem = 0.0018F,
        .corners = 1600,
        .hangs = 0.0150F};
    made.trims = {{Buttons(solid, 0, {0.735F, 0.695F, 0.655F, 0.615F, 0.575F, 0.535F}, 0.0034F),
                   {0.90F, 0.91F, 0.95F, 1}}};
    return made;
}

Pattern Jacket() {
    const Color denim{0.36F, 0.47F, 0.66F, 1};
    Field solid = [](Vector3 p) {
        float cloth =
            Join(TrunkCloth(p, 0.0165F, 0.0235F), SleeveAt(p, 0.0375F, 0.0335F, 0.0280F), 0.020F) +
            Folds(p, 0.0014F);
        return Join(cloth, NeckRing(p, 0.0450F, 0.0120F, 0.0120F, 0.786F, 0.758F), 0.005F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0440F); };
    auto front = [](Vector3 p) {
        // Half the width of the open front: 0.024 up to a height of 0.66, then wider, with 0.034
        // at 0.76. The back returns 1 and so isn't cut.
        float open = 0.024F + 0.10F * std::max(p.y - 0.66F, 0.0F);
        return p.z > 0 ? std::abs(p.x) - open : 1;
    };
    Pattern made{.name = "TOP_03",
                 .solid = solid,
                 .openings = {Above(0.515F), neck, Sleeves(0.226F), front},
                 .least = topLeast,
                 .most = topMost,
                 .paint =
                     [=](Vector3 p, Vector3) {
                         float worn = 0.5F + 0.5F * std::sin(p.y * 60 + 3 * std::sin(p.x * 30));
                         Color color = Mix(denim, {0.50F, 0.61F, 0.78F, 1}, 0.30F * worn);
                         const Color thread{0.87F, 0.72F, 0.48F, 1};
                         float seam = Line(p.y - 0.694F, 0.0022F);
                         if (std::abs(p.x) < 0.095F) color = Mix(color, thread, 0.8F * seam);
                         // Two seams that spread downwards, from 0.047 beside the middle at 0.69
                         // to about 0.065 at the hem's seam.
                         seam = Line(std::abs(p.x) - 0.047F - 0.12F * (0.69F - p.y), 0.0020F);
                         if (p.y < 0.69F && std::abs(p.x) < 0.09F)
                             color = Mix(color, thread, 0.7F * seam);
                         color = Mix(color, thread, 0.7F * Line(p.y - 0.538F, 0.0020F));
                         return color;
                     },
                 .hemColor = Dark(denim, 0.10F),
                 .corners = 1700,
                 .hangs = 0.0150F};
    // The buttons sit beside the opening, which must not reach them. At 0.715 it is 0.0295 wide on
    // each side, and the highest button begins at 0.0304.
    made.trims = {{Buttons(solid, -0.034F, {0.715F, 0.665F, 0.615F, 0.565F}, 0.0036F),
                   {0.88F, 0.74F, 0.52F, 1}}};
    return made;
}
/// The shirt that shows under it: only a panel.
Pattern JacketFront() {
    // The panel reaches 0.064 to each side and so stays well under the jacket's edges. With less
    // room than the jacket, a hem 0.005 higher and a smaller hangs, it stays inside it. It takes
    // the jacket's name so that Wardrobe joins the two.
    auto panel = [](Vector3 p) { return std::min(0.064F - std::abs(p.x), p.z); };
    return {.name = "TOP_03",
            .solid = [](Vector3 p) { return TrunkCloth(p, 0.0075F, 0.0130F); },
            .openings = {Above(0.520F), Neck(0.047F, 0.742F), panel},
            .least = topLeast,
            .most = topMost,
            .paint = [](Vector3, Vector3) { return white; },
            .hemColor = white,
            .corners = 300,
            .lining = 0,
            .hangs = 0.0100F,
            .hasArms = false};
}

Pattern Knit() {
    const Color mustard{0.93F, 0.76F, 0.42F, 1};
    auto around = [](Vector3 p) { return std::atan2(p.x, p.z) * 0.075F; };
    Field solid = [=](Vector3 p) {
        float cloth =
            Join(TrunkCloth(p, 0.0140F, 0.0240F), SleeveAt(p, 0.0380F, 0.0360F, 0.0290F), 0.024F) +
            Folds(p, 0.0012F);
        // Draws the hem in by up to 0.008, like the ribs on it.
        cloth += Smooth(0.540F, 0.510F, p.y) * 0.008F;
        // A high, soft collar.
        return Join(cloth, NeckRing(p, 0.0365F, 0.0130F, 0.0130F, 0.793F, 0.780F), 0.012F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0375F); };
    return {.name = "TOP_04",
            .solid = solid,
            .openings = {Above(0.502F), neck, Sleeves(0.235F)},
            .least = topLeast,
            .most = topMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    engine::Vector2 sleeve = OnSleeve(p);
                    float u = sleeve.x < 1 ? sleeve.x : around(p);
                    float v = sleeve.x < 1 ? sleeve.y : p.y;
                    // Ribs at the ends, cables between.
                    bool isRib = sleeve.x < 1 ? v > 0.205F : v < 0.530F || v > 0.772F;
                    float rib = 0.5F + 0.5F * std::sin(u * 2 * pi / 0.0075F);
                    // The inner sine bends each cable from side to side as it runs along the
                    // cloth, by about 0.003. Squaring it below leaves narrow dark grooves between
                    // broad light strands.
                    float cable = 0.5F + 0.5F * std::sin(u * 2 * pi / 0.026F +
                                                         0.8F * std::sin(v * 2 * pi / 0.022F));
                    float stitch = 0.5F + 0.5F * std::sin(v * 2 * pi / 0.0048F);
                    float deep = isRib ? 0.20F * rib : 0.17F * cable * cable + 0.05F * stitch;
                    return Dark(mustard, deep);
                },
            .hemColor = Dark(mustard, 0.08F),
            .hem = 0.0032F,
            .corners = 1700,
            .hangs = 0.0150F};
}

// --- Bottoms ---------------------------------------------------------------------------------------

Pattern Jeans() {
    const Color light{0.62F, 0.72F, 0.88F, 1};
    return {
        .name = "BTM_00",
        .solid =
            [](Vector3 p) {
                // Trunk and legs are joined into one solid, so the trousers have no seam at the
                // hips. The leg goes on past the cuff, and the opening at 0.094 ends it.
                return Join(TrunkAt(p) - 0.0065F, LegsCloth(p, 0.0530F, 0.0420F, 0.0385F), 0.014F);
            },
        .openings = {Below(0.585F), Above(0.094F)},
        .least = bottomLeast,
        .most = bottomMost,
        .paint =
            [=](Vector3 p, Vector3) {
                Vector3 l = Left(p);
                // Washed out along the front of the legs, with seams and a turned-up cuff.
                float worn = Smooth(0.036F, 0.0F, std::abs(l.x + 0.054F)) *
                             Smooth(0.0F, 0.04F, p.z) * Smooth(0.12F, 0.30F, p.y) *
                             Smooth(0.52F, 0.38F, p.y);
                Color denim = Mix({0.33F, 0.43F, 0.62F, 1}, {0.49F, 0.60F, 0.78F, 1}, 0.6F * worn);
                const Color thread{0.85F, 0.70F, 0.47F, 1};
                if (p.y > 0.49F && p.z > 0) {
                    // Part of a circle around the upper outer corner of the hip draws the curved
                    // edge of a pocket, on both sides through Left.
                    float pocket = glm::length(engine::Vector2(l.x + 0.075F, p.y - 0.572F));
                    denim = Mix(denim, thread, 0.7F * Line(pocket - 0.034F, 0.0018F));
                    denim = Mix(denim, Dark(denim, 0.25F), Line(p.x, 0.0020F));
                }
                return p.y < 0.118F ? Mix(light, denim, Line(p.y - 0.118F, 0.002F)) : denim;
            },
        .hemColor = light,
        .corners = 1400,
        .hasArms = false,
        .weightsAt = TrouserWeights};
}

Pattern PleatedSkirt() {
    const Color navy{0.30F, 0.34F, 0.50F, 1};
    const Skirt skirt{0.590F, 0.375F, 0.0690F, 0.1330F, 22, 0.0050F, 1.25F};
    return {.name = "BTM_01",
            .solid =
                [=](Vector3 p) {
                    // The close waistband ends at 0.53. Further down it would follow the body
                    // inside the skirt.
                    float waist = std::max(TrunkAt(p) - 0.0070F, 0.53F - p.y);
                    return Join(SkirtAt(p, skirt), waist, 0.008F);
                },
            .openings = {Below(0.583F), Above(0.380F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    // Checked, with light lines.
                    float turn = std::atan2(p.x, p.z) * 22;
                    Color color = Dark(navy, 0.20F * Smooth(0.0F, -0.9F, std::sin(turn)) *
                                                 Smooth(0.56F, 0.45F, p.y));
                    const Color line{0.86F, 0.62F, 0.60F, 1};
                    color = Mix(color, line, 0.75F * Line(p.y - 0.408F, 0.005F));
                    color = Mix(color, line, 0.55F * Line(p.y - 0.420F, 0.0022F));
                    return p.y > 0.566F ? Dark(navy, 0.12F) : color;
                },
            .hemColor = Dark(navy, 0.12F),
            .hem = 0.0016F,
            .corners = 2000,
            .lining = 1,
            .lowest = legsFree,
            .hasArms = false,
            .weightsAt = SkirtWeights};
}

Pattern Shorts() {
    const Color sand{0.90F, 0.82F, 0.70F, 1};
    return {.name = "BTM_02",
            .solid =
                [](Vector3 p) {
                    // The knee is wider than the thigh, so the legs open downwards. The form runs
                    // on to the ankle, and the opening at 0.368 makes shorts of it.
                    return Join(TrunkAt(p) - 0.0075F, LegsCloth(p, 0.0560F, 0.0600F, 0.05F),
                                0.014F);
                },
            .openings = {Below(0.585F), Above(0.368F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Color color = sand;
                    Vector3 l = Left(p);
                    if (p.z > 0) {
                        float crease = Line(l.x + 0.052F, 0.0018F) * Smooth(0.56F, 0.52F, p.y);
                        color = Mix(color, Dark(sand, 0.16F), crease);
                        if (p.y > 0.49F) color = Mix(color, Dark(sand, 0.25F), Line(p.x, 0.0020F));
                    }
                    color = Mix(color, Dark(sand, 0.18F), Line(p.y - 0.390F, 0.0018F));
                    return Mix(color, Dark(sand, 0.18F), Line(p.y - 0.562F, 0.0018F));
                },
            .hemColor = Dark(sand, 0.06F),
            .lining = 0.20F,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}

Pattern WideTrousers() {
    const Color black{0.27F, 0.27F, 0.31F, 1};
    return {.name = "BTM_03",
            .solid =
                [](Vector3 p) {
                    // The legs widen from thigh to ankle. They would touch in the middle if
                    // LegsCloth didn't keep them apart.
                    return Join(TrunkAt(p) - 0.0070F, LegsCloth(p, 0.0540F, 0.0560F, 0.0590F),
                                0.016F);
                },
            .openings = {Below(0.588F), Above(0.034F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    Color color = black;
                    if (p.z > 0) {
                        float crease = Line(l.x + 0.054F, 0.0022F) * Smooth(0.55F, 0.50F, p.y);
                        color = Mix(color, {0.40F, 0.40F, 0.45F, 1}, crease);
                    }
                    return Mix(color, Dark(black, 0.3F), Line(p.y - 0.564F, 0.0022F));
                },
            .hemColor = black,
            .hem = 0.0018F,
            .corners = 1400,
            .lining = 0.05F,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}

// --- Dresses ---------------------------------------------------------------------------------------

Pattern SummerDress() {
    const Color rose{0.98F, 0.74F, 0.76F, 1};
    const Skirt skirt{0.640F, 0.330F, 0.0620F, 0.1500F, 14, 0.0060F};
    auto daisy = [](Vector3 p) {
        // Flowers on a grid that goes around the body.
        float u = std::atan2(p.x, p.z) * 0.095F / 0.030F;
        float v = p.y / 0.030F;
        float row = std::floor(v);
        u += 0.5F * std::fmod(std::abs(row), 2.0F);
        engine::Vector2 at(u - std::floor(u) - 0.5F, v - row - 0.5F);
        float turn = std::atan2(at.y, at.x);
        // Negative inside a flower. Its edge swings between 0.10 and 0.20 of a cell, five times
        // around, which makes five petals of up to 0.006.
        return glm::length(at) - 0.20F * (0.75F + 0.25F * std::cos(turn * 5));
    };
    return {.name = "DRS_00",
            .solid =
                [=](Vector3 p) {
                    float sleeve = SleeveAt(p, 0.0315F, 0.0360F, 0.04F);
                    float cloth = Join(TrunkCloth(p, 0.0070F, 0.0070F), sleeve, 0.014F);
                    // The bodice stops at 0.56, inside the skirt, which begins at 0.640. The
                    // ribbon painted around 0.636 covers the place where the two meet.
                    return Join(p.y > 0.56F ? cloth : std::max(cloth, 0.56F - p.y),
                                SkirtAt(p, skirt), 0.014F);
                },
            .openings = {Above(0.335F), Neck(0.052F, 0.726F), Below(0.82F), Sleeves(0.072F)},
            .least = {-0.24F, 0.29F, -0.17F},
            .most = {0.24F, 0.86F, 0.17F},
            .paint =
                [=](Vector3 p, Vector3) {
                    float far = daisy(p);
                    Color color = Mix(rose, white, Smooth(0.03F, -0.03F, far));
                    // The yellow takes only points deep inside the flower and must come after the
                    // white, which it paints over.
                    color = Mix(color, {0.98F, 0.80F, 0.36F, 1}, Smooth(-0.09F, -0.13F, far));
                    return Mix(color, {0.90F, 0.50F, 0.55F, 1}, Line(p.y - 0.636F, 0.010F));
                },
            .hemColor = white,
            .corners = 2200,
            .lining = 1,
            .lowest = legsFree,
            .weightsAt = SkirtWeights};
}

Pattern Pinafore() {
    const Color green{0.42F, 0.58F, 0.50F, 1};
    const Skirt skirt{0.620F, 0.300F, 0.0760F, 0.1450F, 8, 0.0050F};
    // A bib with two straps that spread towards the shoulders.
    auto bib = [](Vector3 p) {
        // The middle of a strap: 0.036 up to a height of 0.700 and 0.048 at 0.75. A strap's outer
        // edge starts at 0.036 + 0.0095 = 0.0455, just the bib's half width, so there is no step
        // between them.
        float middle = 0.036F + 0.24F * std::max(p.y - 0.700F, 0.0F);
        float strap = 0.0095F - std::abs(std::abs(p.x) - middle);
        bool isStrap = p.y > (p.z > 0 ? 0.700F : 0.660F);
        float inside = isStrap ? strap : 0.0455F - std::abs(p.x);
        // Below 0.612 everything stays, all around, because the skirt has to remain whole. Bib and
        // straps are cut out only above that.
        return std::max(0.612F - p.y, inside);
    };
    Field solid = [=](Vector3 p) {
        // The arm is used only above 0.700, as a shoulder for the straps to run over. With 0.0125
        // of room the pinafore lies outside the blouse, which has 0.0065 at the trunk.
        float shoulders = std::max(ArmAt(p), 0.700F - p.y);
        float cloth = std::max(Join(TrunkAt(p), shoulders, 0.020F) - 0.0125F, 0.57F - p.y);
        return Join(cloth, SkirtAt(p, skirt), 0.010F);
    };
    Pattern made{.name = "DRS_01",
                 .solid = solid,
                 .openings = {Above(0.305F), bib},
                 .least = {-0.16F, 0.26F, -0.17F},
                 .most = {0.16F, 0.84F, 0.17F},
                 .paint =
                     [=](Vector3 p, Vector3) {
                         float rib = 0.5F + 0.5F * std::sin(std::atan2(p.x, p.z) * 90);
                         return Dark(green, 0.07F * rib);
                     },
                 .hemColor = Dark(green, 0.12F),
                 .hem = 0.0016F,
                 .corners = 1600,
                 .cell = 0.0036F,
                 .lining = 1,
                 .lowest = legsFree,
                 .hasArms = false,
                 .weightsAt = SkirtWeights};
    made.trims = {{Buttons(solid, -0.036F, {0.694F}, 0.0050F), {0.90F, 0.74F, 0.46F, 1}},
                  {Buttons(solid, 0.036F, {0.694F}, 0.0050F), {0.90F, 0.74F, 0.46F, 1}}};
    return made;
}
Pattern Blouse() {
    auto neck = [](Vector3 p) { return Collar(p, 0.0380F); };
    return {.name = "DRS_01",
            .solid =
                [](Vector3 p) {
                    float cloth = Join(TrunkCloth(p, 0.0065F, 0.0065F),
                                       SleeveAt(p, 0.0340F, 0.0340F, 0.0250F), 0.018F);
                    cloth += Smooth(0.202F, 0.214F, std::abs(p.x)) * 0.006F;
                    return Join(cloth, NeckRing(p, 0.0380F, 0.0080F, 0.0090F, 0.787F, 0.768F),
                                0.004F);
                },
            .openings = {[](Vector3 p) { return std::abs(p.x) > 0.11F ? 1 : p.y - 0.580F; }, neck,
                         Sleeves(0.228F)},
            .least = topLeast,
            .most = topMost,
            .paint = [](Vector3, Vector3) { return cream; },
            .hemColor = cream,
            .hem = 0.0018F,
            .corners = 1200};
}

// --- Shoes -----------------------------------------------------------------------------------------

const Vector3 shoesLeast(-0.13F, -0.03F, -0.10F);
const Vector3 shoesMost(0.13F, 0.17F, 0.12F);

/// A foot's form with a sole: round in front, flat below.
float ShoeAt(Vector3 p, float ankle, float shaft, float soleHeight) {
    Vector3 l = Left(p);
    float shoe = Egg(l, {-0.058F, 0.026F, 0.022F}, {0.0325F, 0.031F, 0.067F});
    shoe = Join(shoe, Egg(l, {-0.056F, 0.030F, -0.018F}, {0.0300F, 0.034F, 0.032F}), 0.020F);
    shoe =
        Join(shoe, Limb(l, {-0.055F, 0.040F, -0.014F}, {-0.0545F, ankle, -0.012F}, 0.0285F, shaft),
             0.018F);
    // The sole's egg is wider and longer than the shoe, so its rim stands out. It is cut level at
    // soleHeight, and the small radius in the next Join keeps that edge visible.
    float sole =
        Egg(l, {-0.058F, soleHeight * 0.4F, 0.014F}, {0.0360F, soleHeight + 0.012F, 0.0790F});
    shoe = Join(shoe, std::max(sole, p.y - soleHeight), 0.002F);
    // Cut takes away what is below -0.003, which makes the sole flat. The eggs above reach deeper
    // than that on purpose.
    return Cut(shoe, p.y + 0.003F, 0.003F);
}

Pattern Sneakers() {
    return {
        .name = "SHO_00",
        .solid =
            [](Vector3 p) { return Cut(ShoeAt(p, 0.074F, 0.0265F, 0.014F), 0.070F - p.y, 0.003F); },
        .openings = {},
        .least = shoesLeast,
        .most = shoesMost,
        .paint =
            [](Vector3 p, Vector3) {
                Color color = Mix(white, {0.93F, 0.91F, 0.87F, 1}, Smooth(0.0145F, 0.0135F, p.y));
                color = Mix(color, coral, Line(p.y - 0.0165F, 0.0030F));
                color = Mix(color, coral, Smooth(0.0619F, 0.0631F, p.y));
                // Laces.
                Vector3 l = Left(p);
                // A strip over the instep with about five laces: the sine repeats every 0.0079
                // along a length of 0.040.
                if (l.z > 0.012F && l.z < 0.052F && std::abs(l.x + 0.058F) < 0.011F &&
                    p.y > 0.03F) {
                    color = Mix(color, {0.80F, 0.80F, 0.82F, 1},
                                Smooth(0.5F, 0.7F, std::sin(l.z * 800)));
                }
                return color;
            },
        .cell = 0.0030F,
        .feet = 0.060F};
}

Pattern Boots() {
    const Color brown{0.52F, 0.35F, 0.27F, 1};
    return {.name = "SHO_01",
            .solid =
                [](Vector3 p) {
                    float boot = ShoeAt(p, 0.128F, 0.0325F, 0.020F);
                    return Cut(boot, 0.124F - p.y, 0.003F);
                },
            .openings = {},
            .least = shoesLeast,
            .most = shoesMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    // The sole is painted first and returns at once, so neither the elastic nor
                    // the edge can colour it. The limit is a little under its height of 0.020.
                    if (p.y < 0.0185F) return Color{0.24F, 0.19F, 0.18F, 1};
                    Color color = brown;
                    Vector3 l = Left(p);
                    // Elastic at the ankle's sides, a lighter edge.
                    if (std::abs(l.z + 0.012F) < 0.014F && p.y > 0.055F && p.y < 0.112F)
                        color = Dark(brown, 0.35F + 0.1F * std::sin(l.z * 2400));
                    return Mix(color, {0.72F, 0.52F, 0.40F, 1}, Line(p.y - 0.119F, 0.004F));
                },
            .cell = 0.0032F,
            .feet = 0.112F};
}

Pattern Loafers() {
    const Color black{0.22F, 0.19F, 0.22F, 1};
    return {.name = "SHO_02",
            .solid =
                [](Vector3 p) {
                    // Sock and shoe are one solid, and only the paint tells them apart. The sock's
                    // limb is what stands above the low shoe, up to the cut at 0.114.
                    float sock = Limb(Left(p), {-0.0555F, 0.040F, -0.010F},
                                      {-0.0545F, 0.118F, -0.012F}, 0.0265F, 0.0275F);
                    float shoe = Join(ShoeAt(p, 0.050F, 0.0250F, 0.015F), sock, 0.006F);
                    return Cut(shoe, 0.114F - p.y, 0.003F);
                },
            .openings = {},
            .least = shoesLeast,
            .most = shoesMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    // The shoe leaves the instep free, where the sock shows, and has a strap over it.
                    float open = glm::length(engine::Vector2((l.x + 0.057F) / 0.022F,
                                                             (l.z - 0.010F) / 0.034F)) -
                                 1;
                    bool isSock = p.y > 0.050F || (open < 0 && p.y > 0.030F);
                    // Must follow the test for the sock: the strap crosses the free oval and turns
                    // that part back into shoe.
                    if (l.z > 0.006F && l.z < 0.020F && p.y < 0.062F) isSock = false;
                    if (!isSock) return p.y < 0.014F ? Dark(black, 0.4F) : black;
                    float rib = 0.5F + 0.5F * std::sin(std::atan2(l.x + 0.055F, l.z + 0.012F) * 30);
                    return Dark(white, 0.06F * rib + 0.05F * Smooth(0.104F, 0.106F, p.y));
                },
            .cell = 0.0030F,
            .feet = 0.104F};
}

}  // namespace

std::vector<Garment> Wardrobe() {
    using Maker = Pattern (*)();
    // What follows with the same name is worn together with it.
    constexpr Maker makers[] = {Tee,    Hoodie,       Shirt,  Jacket,       JacketFront, Knit,
                                Jeans,  PleatedSkirt, Shorts, WideTrousers, SummerDress, Pinafore,
                                Blouse, Sneakers,     Boots,  Loafers};
    std::vector<Garment> pieces(std::size(makers));
    // Each job writes only its own place in pieces, which has its full size beforehand. So they
    // need no lock, and the order of makers is kept whichever ends first.
    engine::Jobs::Each(pieces.size(), [&](size_t i) {
        Pattern pattern = makers[i]();
        if (!pattern.openings.empty()) {
            // Pads the solid after its maker is done. The old solid is copied into the new one,
            // which calls it, so the pattern can be moved away afterwards.
            pattern.solid = [cut = pattern.solid, lowest = pattern.lowest, hangs = pattern.hangs,
                             hasArms = pattern.hasArms](Vector3 p) {
                // Cloth that doesn't follow the legs needs more room.
                float gap = lowest > 0 ? 0.0085F : 0.0045F;
                // A layer around the skin, ending at lowest. Joined to the cloth, it guarantees
                // room even where the maker's shape is too tight. It runs over the whole body, so
                // the openings decide where a piece ends.
                float skin = std::max(Under(p, gap, hasArms), lowest - p.y);
                float cloth = Join(cut(p), skin, 0.006F);
                // Below 0.56 a top is pushed out to at least hangs from trunk and legs, so that it
                // falls over the waist of what is worn with it. The jacket's panel has 0.0100 and
                // the jacket 0.0150, which keeps them in order there as well.
                return hangs > 0
                           ? Join(cloth, std::max(Under(p, hangs, false), p.y - 0.56F), 0.010F)
                           : cloth;
            };
        }
        // Skirts and trousers bring their own weights and keep them; shoes are left without.
        if (!pattern.weightsAt && pattern.feet == 0) {
            pattern.weightsAt = [hasArms = pattern.hasArms, hangs = pattern.hangs](Vector3 p) {
                // Hems lie on the lap of who sits, also on a skirt's.
                bool isHem = hangs > 0 && p.y < 0.532F;
                return isHem ? SkirtWeights(p) : SkinWeights(p, hasArms);
            };
        }
        pieces[i] = Sew(std::move(pattern));
    });
    std::vector<Garment> garments;
    for (Garment& piece : pieces) {
        // Only the last garment is compared, so pieces of one name must stand next to each other
        // in makers; otherwise they would become two garments with the same name. The first of
        // them comes first in Together.
        if (garments.empty() || garments.back().name != piece.name) {
            garments.push_back(std::move(piece));
        } else {
            garments.back() = Together(std::move(garments.back()), std::move(piece));
        }
    }
    return garments;
}
