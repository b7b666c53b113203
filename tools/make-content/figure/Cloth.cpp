/*
 * Gives the building blocks that clothes are made of: fields for trunk, sleeves, legs, skirt and
 * collar, openings that cut them, small trims, and bone weights. The solids start from the body's
 * own fields and are thickened by an offset, so they follow the figure when it changes. Openings
 * keep the cloth where they are above 0. The weight functions first bring a point of the cloth
 * back to the bare skin and take the bones from there, so that both move together; skirts and hems
 * then blend in shares of their own.
 */
#include "tools/make-content/figure/Cloth.h"

#include <algorithm>
#include <map>
#include <vector>

#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"

using namespace field;

namespace cloth {

// The inner sine bends the waves so that they don't look ruled. The result lies between -deep and
// deep, and is 0 within 0.02 of the middle, where the front stays smooth.
float Folds(Vector3 p, float deep) {
    float wave = std::sin(p.y * 95 + p.x * 40 + 1.5F * std::sin(p.x * 60 + p.z * 50));
    return deep * wave * Smooth(0.02F, 0.06F, std::abs(p.x));
}

float Creases(Vector3 p) {
    static const Vector3 shoulder = Joint("upperArm_L");
    static const Vector3 along = glm::normalize(Joint("hand_L") - shoulder);
    static const float elbow = glm::dot(Joint("lowerArm_L") - shoulder, along);
    static const float knee = Joint("lowerLeg_L").y;
    Vector3 l = Left(p);
    // Folds run aslant around a limb, closest where it bends.
    auto folds = [](float far, float reach, float around) {
        // Far is the distance from the bend along the limb. The folds are strongest near it and
        // end at reach.
        return std::sin(far * 210 + around + 1.2F * std::sin(around * 2 + far * 40)) *
               Smooth(reach, reach * 0.3F, std::abs(far));
    };
    if (p.y > 0.53F) {
        // Above the hips only the arms crease; this leaves out the trunk.
        if (l.x > -0.105F) return 0;
        return folds(glm::dot(l - shoulder, along) - elbow, 0.045F, p.z * 55);
    }
    float around = std::atan2(l.x + 0.054F, p.z) * 1.4F;
    // One set lies at the knee, a weaker one above the shoe. Its angle runs the other way around,
    // so the two slant against each other.
    return folds(p.y - knee, 0.055F, around) + 0.8F * folds(p.y - 0.120F, 0.045F, 1.5F - around);
}

// The body without its head, thicker by gap. The seams are the ones of BodyAt, so that with a gap
// of 0 this matches the skin below the neck.
float Under(Vector3 p, float gap, bool withArms) {
    float body = Join(TrunkAt(p), LegAt(p), 0.014F);
    return (withArms ? Join(body, ArmAt(p), 0.016F) : body) - gap;
}

float TrunkCloth(Vector3 p, float chest, float hips) {
    float loose = glm::mix(chest, hips, Smooth(0.70F, 0.52F, p.y));
    // Before the thighs of who runs.
    loose += 0.0050F * Smooth(0.555F, 0.515F, p.y) * Smooth(-0.010F, 0.035F, p.z);
    // From the hips on it hangs straight down.
    Vector3 at(p.x, std::max(p.y, 0.532F), p.z);
    // Towards the shoulders the cloth lies closer: a chest of 0.012 goes down to 0.0054 there, and
    // one of 0.020 to the limit of 0.0075.
    return TrunkAt(at) -
           glm::mix(loose, std::min(chest * 0.45F, 0.0075F), Smooth(0.715F, 0.760F, p.y));
}

float SleeveAt(Vector3 p, float shoulder, float elbow, float wrist) {
    // The sleeve starts a little inside of the joint and below it, which buries its round end in
    // the trunk.
    static const Vector3 top = Joint("upperArm_L") + Vector3(0.014F, -0.006F, 0);
    static const Vector3 middle = Joint("lowerArm_L");
    static const Vector3 end = Joint("hand_L");
    Vector3 l = Left(p);
    return Join(Limb(l, top, middle, shoulder, elbow), Limb(l, middle, end, elbow, wrist), 0.006F);
}

// How much a point belongs to the armpit, from 0 to 1. All three factors must agree: near the
// shoulder along the arm, below the arm's line, and far enough from the middle.
float ArmpitAt(Vector3 p) {
    static const Vector3 shoulder = Joint("upperArm_L");
    static const Vector3 along = glm::normalize(Joint("lowerArm_L") - shoulder);
    static const Vector3 below = glm::normalize(glm::cross(Vector3(0, 0, 1), along));
    const Vector3 gap = Left(p) - shoulder;
    // Farther in, a shirt below would come through.
    return Smooth(0.115F, 0.060F, glm::dot(gap, along)) * Smooth(0, 0.018F, glm::dot(gap, below)) *
           Smooth(0.064F, 0.074F, std::abs(p.x));
}

// Wide cloth would fill the armpit and join arm and trunk. There both are held close to the body,
// by taking the larger field, which is what the two solids have in common.
float Sleeved(Vector3 p, float trunk, float sleeve, float seam) {
    static const Vector3 shoulder = Joint("upperArm_L");
    static const Vector3 elbow = Joint("lowerArm_L");
    const float armpit = ArmpitAt(p);
    if (armpit <= 0) return Join(trunk, sleeve, seam);
    // The radii are those of the upper arm in ArmAt; change them together. The sleeve may stand
    // off by 0.0060 here, and the trunk by 0.0095.
    const float arm = Limb(Left(p), shoulder, elbow, 0.0265F, 0.0205F) - 0.0060F;
    const float side = TrunkAt(p) - 0.0095F;
    return Join(glm::mix(trunk, std::max(trunk, side), armpit),
                glm::mix(sleeve, std::max(sleeve, arm), armpit), glm::mix(seam, 0.0060F, armpit));
}

// Below 0 where a sleeve of that width is nearer than the trunk. In the armpit it is taken as
// 0.0230 at most, or a wide sleeve would claim the trunk's side.
float NearerToTrunk(Vector3 p, float sleeve) {
    const float wide = glm::mix(sleeve, std::min(sleeve, 0.0230F), ArmpitAt(p));
    return SleeveAt(p, wide, wide, wide) - TrunkAt(p);
}

namespace {
struct OnArm {
    float down;
    float around;
};
OnArm ArmPlace(Vector3 p) {
    static const Vector3 along = glm::normalize(Joint("hand_L") - Joint("upperArm_L"));
    static const Vector3 shoulder = Joint("upperArm_L");
    const Vector3 gap = Left(p) - shoulder;
    const float down = glm::dot(gap, along);
    const Vector3 aside = gap - along * down;
    const Vector3 side = glm::cross(along, Vector3(0, 0, 1));
    // The angle is 0 on the arm's upper side. Times 0.030 it becomes a length, as if the arm had
    // that radius, so it stays within about 0.094 either way.
    return {down, std::atan2(aside.z, glm::dot(aside, side)) * 0.030F};
}
}  // namespace

float AroundArm(Vector3 p) { return ArmPlace(p).around; }

// The 1 for trunk and shoulder lies far beyond the 0.094 that a place around the arm can reach, so
// it can't be mistaken for one.
engine::Vector2 OnSleeve(Vector3 p) {
    const auto [down, around] = ArmPlace(p);
    const bool isTrunk = NearerToTrunk(p, 0.0300F) > 0;
    // It begins where its part of the texture does.
    return {isTrunk || down < 0.040F ? 1 : around, down};
}

float SleeveLeft(Vector3 p, float length) {
    static const Vector3 along = glm::normalize(Joint("hand_L") - Joint("upperArm_L"));
    static const Vector3 shoulder = Joint("upperArm_L");
    Vector3 gap = Left(p) - shoulder;
    const bool isSleeve = NearerToTrunk(p, 0.0340F) < -0.004F;
    // What is left of the sleeve up to its hem: with a length of 0.10, a point 0.12 down the arm
    // gives -0.02 and is cut. The trunk gets 1 and is kept.
    return isSleeve ? length - glm::dot(gap, along) : 1;
}

Field Sleeves(float length) {
    return [length](Vector3 p) { return SleeveLeft(p, length); };
}

Field Above(float height) {
    return [height](Vector3 p) { return p.y - height; };
}

Field Below(float height) {
    return [height](Vector3 p) { return height - p.y; };
}

// An egg around the neck at 0.812, as tall to each side as it takes for its lowest point to lie at
// the height deep.
Field Neck(float wide, float deep) {
    return
        [=](Vector3 p) { return Egg(p, {0, 0.812F, 0.003F}, {wide, 0.812F - deep, wide * 1.10F}); };
}

float Collar(Vector3 p, float wide) {
    float round = glm::length(engine::Vector2(p.x, p.z + 0.005F)) - wide;
    // Cuts away everything above 0.812, and above 0.752 also what lies within wide of the neck's
    // axis. Below 0.752 all is kept.
    return std::min(std::max(round, 0.752F - p.y), 0.812F - p.y);
}

float LegsCloth(Vector3 p, float thigh, float knee, float ankle) {
    static const Vector3 top = Joint("upperLeg_L") + Vector3(0.003F, -0.034F, 0);
    static const Vector3 middle = Joint("lowerLeg_L") + Vector3(-0.002F, 0, 0);
    Vector3 l = Left(p);
    float leg = Limb(l, top, middle, thigh, knee);
    leg = Join(leg, Limb(l, middle, {-0.0585F, 0.060F, -0.010F}, knee, ankle), 0.010F);
    // The leg itself, 0.0055 thicker, is added so that the skin can't come through where the
    // straight limbs miss its shape.
    leg = Join(leg, LegAt(p) - 0.0055F, 0.006F);
    return p.y < 0.50F ? std::max(leg, l.x + 0.0046F) : leg;
}

float SkirtAt(Vector3 p, const Skirt& skirt) {
    // Share runs from 0 at the top to 1 at the bottom. Halfway, with widths of 0.069 and 0.121 and
    // a bend of 1.15, the width is 0.069 + 0.052 * 0.45 = 0.092, and the pleats have half of their
    // depth.
    float share = std::clamp((skirt.top - p.y) / (skirt.top - skirt.bottom), -0.3F, 1.1F);
    float wide =
        glm::mix(skirt.wideTop, skirt.wideBottom, std::pow(std::max(share, 0.0F), skirt.bend));
    float turn = std::atan2(p.x, p.z);
    wide += skirt.deep * std::max(share, 0.0F) * std::sin(turn * skirt.folds);
    float round = glm::length(engine::Vector2(p.x / wide, (p.z + 0.003F) / (wide * 0.77F)));
    // The shorter half of the oval turns the ratio back into a length. The solid has a top but no
    // bottom, so the hem must come from an opening.
    return std::max((round - 1) * wide * 0.77F, p.y - skirt.top);
}

// Slides the point down onto the bare body along the field's slope and takes the weights there.
// Cloth thus gets the bones of the skin below it, however far it stands off.
engine::BoneWeights SkinWeights(Vector3 p, bool withArms) {
    // Cuffs stay around the forearm, however the wrist bends.
    if (withArms && p.y > 0.53F) {
        static const Vector3 wrist = Joint("hand_L");
        static const Vector3 along = glm::normalize(wrist - Joint("lowerArm_L"));
        // From 0.020 before the wrist on, the point is drawn back along the forearm, so the hand
        // gets no say.
        const float beyond = glm::dot(Left(p) - wrist, along) + 0.020F;
        if (beyond > 0 && Left(p).x < -0.15F)
            p -= Vector3(std::copysign(along.x, p.x), along.y, along.z) * beyond;
    }
    for (int round = 0; round < 2; ++round) {
        constexpr float step = 0.001F;
        Vector3 slope;
        for (int axis = 0; axis < 3; ++axis) {
            Vector3 aside;
            aside[axis] = step;
            // Only the direction is needed, so the difference isn't divided by the step. Where it
            // is 0 the point stays put.
            slope[axis] = Under(p + aside, 0, withArms) - Under(p - aside, 0, withArms);
        }
        float length = glm::length(slope);
        if (length > 0) p -= slope / length * Under(p, 0, withArms);
    }
    return WeightsAt(p);
}

namespace {
using Shares = std::map<uint16_t, float>;

/// The four heaviest.
engine::BoneWeights MostOf(const Shares& shares) {
    // The map hands the bones over by number, and the stable sort keeps that order among equals.
    // Unused places stay at weight 0, and the rest is scaled to add up to 1.
    std::vector<std::pair<uint16_t, float>> most(shares.begin(), shares.end());
    std::ranges::stable_sort(most, std::greater(), &std::pair<uint16_t, float>::second);
    most.resize(std::min<size_t>(most.size(), 4));
    float sum = 0;
    for (const auto& [bone, weight] : most) sum += weight;
    engine::BoneWeights weights{{}, {0, 0, 0, 0}};
    for (size_t i = 0; i < most.size(); ++i) {
        weights.bones[i] = most[i].first;
        weights.weights[i] = most[i].second / sum;
    }
    return weights;
}

/// From the left leg to the right one over twice that width, which it follows by that share.
engine::BoneWeights AroundLegs(Vector3 p, float width, float follows) {
    engine::BoneWeights skin = SkinWeights(p, true);
    float legs = Smooth(0.532F, 0.480F, p.y);
    if (legs <= 0) return skin;
    const float right = Smooth(-width, width, p.x);
    // What hangs before the legs follows them only so far that it lies on the thighs of who sits.
    constexpr float thigh = 0.055F;
    float below = std::max(Joint("upperLeg_L").y - p.y, 0.0F);
    // The farther cloth hangs in front of the thigh, the less it turns with it: 0.10 below the hip
    // and at z = 0.08 the share is 0.155 / 0.18 = 0.86. At z = 0.055 it is 1, so there is no jump.
    float share = p.z > thigh ? (thigh + below) / (p.z + below) : 1.0F;
    // And what stands off their sides hangs down a little.
    const float behind = std::max(-p.z, 0.0F);
    float most = glm::mix(0.94F, 1.0F, Smooth(0.030F, 0.060F, behind));
    legs *= std::min(share, most - 0.26F * Smooth(0.095F, 0.145F, std::abs(p.x)));
    // Behind it hangs down when they are raised.
    legs *= 1 - 0.35F * Smooth(0.020F, 0.070F, behind);
    legs *= follows;
    // Half of the rest stays as wide as it was, whatever hips are below.
    const float hips = (1 - legs) / 2;
    const std::pair<const char*, float> own[] = {{"upperLeg_L_scale", legs * (1 - right)},
                                                 {"upperReg_R_scale", legs * right},
                                                 {"pelvis_scale", hips},
                                                 {"pelvis", hips}};
    // Behind, it lies on the seat of who sits.
    float seat = Smooth(0.045F, -0.030F, p.z);
    // Where the leg shares take over from the skin's weights: from 0.532 to 0.512 in front, but
    // only from 0.480 to 0.420 behind.
    float free = Smooth(glm::mix(0.532F, 0.480F, seat), glm::mix(0.512F, 0.420F, seat), p.y);
    Shares shares;
    for (size_t i = 0; i < 4; ++i) shares[skin.bones[i]] += skin.weights[i] * (1 - free);
    for (const auto& [bone, weight] : own) shares[uint16_t(BoneNumber(bone))] += weight * free;
    return MostOf(shares);
}
}  // namespace

engine::BoneWeights Mixed(const engine::BoneWeights& a, const engine::BoneWeights& b, float share) {
    Shares shares;
    for (size_t i = 0; i < 4; ++i) {
        shares[a.bones[i]] += a.weights[i] * (1 - share);
        shares[b.bones[i]] += b.weights[i] * share;
    }
    return MostOf(shares);
}

engine::BoneWeights SkirtWeights(Vector3 p) { return AroundLegs(p, 0.040F, 1); }

// Wider and looser than a skirt: the change from leg to leg is spread over 0.17, and the hem takes
// up only 0.65 of their movement.
engine::BoneWeights HemWeights(Vector3 p) { return AroundLegs(p, 0.085F, 0.65F); }

engine::BoneWeights TrouserWeights(Vector3 p) {
    // Down the legs the point is held at least 0.054 from the middle, so the inner side of one leg
    // isn't moved by the other.
    float aside = std::max(std::abs(p.x), 0.054F * Smooth(0.500F, 0.430F, p.y));
    // Their ends hang from the leg, whatever the foot does.
    return SkinWeights({p.x < 0 ? -aside : aside, std::max(p.y, 0.130F), p.z}, false);
}

Surface Buttons(const Field& solid, float x, std::initializer_list<float> heights, float size) {
    Surface buttons;
    for (float y : heights) {
        // Found from the front, so that the button sits on the cloth whatever its thickness. Each
        // is a small flat egg meshed in a box of its own.
        Vector3 at = OnOutside(solid, {x, y, 0}, {0, 0, 1});
        buttons.Add(SkinOf([=](Vector3 p) { return Egg(p, at, {size, size, size * 0.45F}); },
                           at - size * 1.6F, at + size * 1.6F, size * 0.55F));
    }
    return buttons;
}

Surface Cord(const Field& solid, Vector3 from, Vector3 to, float radius) {
    std::vector<Vector3> line;
    for (int i = 0; i <= 10; ++i) {
        Vector3 p = glm::mix(from, to, float(i) / 10);
        // Each of the 11 points is laid on the cloth and raised by 0.6 of the radius, so the cord
        // sinks in a little and shows no gap.
        line.push_back(OnOutside(solid, {p.x, p.y, 0}, {0, 0, 1}) + Vector3(0, 0, radius * 0.6F));
    }
    return Tube(line, radius, false);
}

// A ring around the neck whose height and thickness pass from the back's values to the front's
// between z = -0.045 and 0.050.
float NeckRing(Vector3 p, float wide, float thickBack, float thickFront, float back, float front) {
    float share = Smooth(-0.045F, 0.050F, p.z);
    float height = glm::mix(back, front, share);
    float thick = glm::mix(thickBack, thickFront, share);
    float around = glm::length(engine::Vector2(p.x, (p.z + 0.004F) * 0.95F)) - wide;
    return glm::length(engine::Vector2(around, p.y - height)) - thick;
}

// Thin shorts 0.0025 off the skin, to be worn below a skirt. Their upper edge lies at 0.478 behind
// and at 0.478 - 0.026 = 0.452 in front.
Pattern ShortsUnder(const std::string& name, Color color) {
    return {
        .name = name,
        .solid = [](Vector3 p) { return Under(p, 0.0025F, false); },
        // Lower in front, where who sits would lift it over the lap.
        .openings = {[](Vector3 p) { return 0.478F - 0.026F * Smooth(0.01F, 0.04F, p.z) - p.y; },
                     Above(0.400F)},
        .least = bottomLeast,
        .most = bottomMost,
        .paint = [color](Vector3, Vector3) { return color; },
        .hemColor = color,
        .hem = 0.0012F,
        .corners = 360,
        .lining = 0,
        // Nobody looks in so far that the skin's end shows.
        .shows = 0.026F,
        .isSlip = true,
        .hasArms = false,
        .weightsAt = TrouserWeights};
}

}  // namespace cloth
