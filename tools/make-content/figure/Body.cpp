/*
 * Describes the bare figure as fields, below 0 inside and above 0 outside, and derives a mesh and
 * bone weights from them. The part fields melt together in BodyAt; paired parts are described
 * once, on the left, and reached through a mirrored point. MakeBodySurface samples BodyAt, cuts
 * lids and lips open, thins the mesh, refines it where it bends, and moves points last. WeightsAt
 * needs no mesh: it weighs the bones by a point's distance to their lines, then gives the head and
 * the face their own shares. Joints are looked up at first use and kept in function statics.
 */
#include "tools/make-content/figure/Body.h"

#include <array>
#include <map>

#include "tools/make-content/common/Skeleton.h"

using namespace field;
using engine::BoneWeights;

namespace {

/// The half that a symmetric part is described on: the left one, at -x.
Vector3 Left(Vector3 p) { return {-std::abs(p.x), p.y, p.z}; }

struct FingerRow {
    const char* name;
    float radius;
};
// ArmAt pairs these rows by index with the joints that it looks up by name, and its array holds
// five: another row needs a change there, too.
constexpr FingerRow fingers[] = {{"thumb", 0.0076F},
                                 {"index", 0.0062F},
                                 {"middle", 0.0064F},
                                 {"ring", 0.0061F},
                                 {"little", 0.0056F}};

}  // namespace

namespace {
/// The left one: wide above, with a rim around its hollow, and a small lobe. It leans back and stands off a little.
float EarAt(Vector3 l) {
    Vector3 q = l - Vector3(-0.0985F, 0.9130F, -0.0080F);
    // Beyond 0.06 from the ear's middle (0.06 squared is 0.0036) a ball of radius 0.030 stands in,
    // which spares the turns and eggs below. At that border it gives 0.030, far from any skin.
    if (glm::dot(q, q) > 0.0036F) return glm::length(q) - 0.030F;
    // The point is turned instead of the ear, about y first and then about x. The eggs below are
    // placed in this turned frame.
    q = engine::AngleAxis(12, {1, 0, 0}) * (engine::AngleAxis(-16, {0, 1, 0}) * q);
    float ear = Egg(q, {0, 0.0045F, 0}, {0.0075F, 0.0215F, 0.0158F});
    ear = Join(ear, Egg(q, {0.0010F, -0.0160F, 0.0035F}, {0.0062F, 0.0095F, 0.0078F}), 0.010F);
    // A rim runs around the hollow, with a fold inside.
    ear = Cut(ear, Egg(q, {-0.0078F, 0.0050F, 0.0020F}, {0.0068F, 0.0160F, 0.0112F}), 0.003F);
    return Join(ear, Egg(q, {-0.0030F, 0.0030F, -0.0045F}, {0.0034F, 0.0105F, 0.0026F}), 0.004F);
}
}  // namespace

// Parts on the middle take p, paired ones the mirrored l, so that one line makes both sides. The
// last number of each Join is the width of the seam: wide for the skull, narrow for nose and lips,
// which would otherwise melt away.
float FaceAt(Vector3 p) {
    Vector3 l = Left(p);
    float head = Egg(p, {0, 0.957F, -0.006F}, {0.0975F, 0.098F, 0.104F});
    head = Join(head, Egg(p, {0, 0.892F, 0.018F}, {0.0760F, 0.0575F, 0.0745F}), 0.045F);
    head = Join(head, Ball(l, {-0.0300F, 0.876F, 0.048F}, 0.0370F), 0.030F);
    head = Join(head, Ball(p, {0, 0.8430F, 0.0660F}, 0.0215F), 0.036F);
    // The lids lie around the eyes, the brow above them.
    head = Join(head, Ball(l, EyeCenter(false), eyeRadius + 0.0022F), 0.014F);
    head = Join(head, Limb(p, {0, 0.912F, 0.090F}, {0, 0.887F, 0.1010F}, 0.0040F, 0.0060F), 0.016F);
    head = Join(head, Egg(l, {-0.0055F, 0.8845F, 0.0975F}, {0.0050F, 0.0042F, 0.0060F}), 0.007F);
    // Lips, which thin out to their corners.
    head =
        Join(head, Limb(l, {-0.0155F, 0.8545F, 0.0885F}, {0, 0.8538F, 0.0923F}, 0.0012F, 0.0040F),
             0.010F);
    return Join(head,
                Limb(l, {-0.0135F, 0.8495F, 0.0880F}, {0, 0.8467F, 0.0913F}, 0.0012F, 0.0043F),
                0.010F);
}
float HeadAt(Vector3 p) { return Join(FaceAt(p), EarAt(Left(p)), 0.007F); }

float TrunkAt(Vector3 p) {
    Vector3 l = Left(p);
    float trunk = Egg(p, {0, 0.700F, -0.004F}, {0.0745F, 0.072F, 0.050F});
    trunk = Join(trunk, Limb(l, {0, 0.752F, -0.008F}, {-0.074F, 0.744F, -0.006F}, 0.026F, 0.027F),
                 0.030F);
    trunk = Join(trunk, Egg(p, {0, 0.614F, 0.001F}, {0.0580F, 0.060F, 0.0425F}), 0.040F);
    trunk = Join(trunk, Egg(p, {0, 0.536F, -0.002F}, {0.0795F, 0.050F, 0.057F}), 0.040F);
    trunk = Join(trunk, Ball(l, {-0.034F, 0.514F, -0.022F}, 0.044F), 0.030F);
    trunk = Join(trunk, Ball(l, {-0.030F, 0.694F, 0.026F}, 0.026F), 0.026F);
    // The shoulders rise softly to a neck that is slimmest in its middle.
    trunk = Join(trunk,
                 Limb(l, {-0.008F, 0.783F, -0.014F}, {-0.070F, 0.752F, -0.009F}, 0.0150F, 0.0200F),
                 0.020F);
    // This limb and the next one share the end at y = 0.812 and its radius of 0.0250, the neck's
    // slimmest place. Change one and the other must follow, or a step shows.
    trunk =
        Join(trunk, Limb(p, {0, 0.742F, -0.010F}, {0, 0.812F, -0.006F}, 0.0310F, 0.0250F), 0.022F);
    return Join(trunk, Limb(p, {0, 0.812F, -0.006F}, {0, 0.872F, 0.000F}, 0.0250F, 0.0270F),
                0.010F);
}

float LegAt(Vector3 p) {
    static const Vector3 hip = Joint("upperLeg_L");
    static const Vector3 knee = Joint("lowerLeg_L");
    static const Vector3 ankle = Joint("foot_L");
    Vector3 l = Left(p);
    float leg = Limb(l, hip, knee, 0.0475F, 0.0325F);
    // A plain minimum will do: both limbs have the radius 0.0325 at the knee, so they meet without
    // a step. ArmAt does the same at the elbow.
    leg = std::min(leg, Limb(l, knee, ankle, 0.0325F, 0.0210F));
    leg = Join(leg, Egg(l, {-0.053F, 0.215F, -0.012F}, {0.0295F, 0.062F, 0.030F}), 0.020F);
    float foot = Egg(l, {-0.058F, 0.022F, 0.020F}, {0.0265F, 0.024F, 0.060F});
    foot = Join(foot, Ball(l, {-0.056F, 0.024F, -0.020F}, 0.024F), 0.020F);
    // Flat soles.
    foot = Cut(foot, p.y - 0.004F, 0.006F);
    return Join(leg, foot, 0.024F);
}

float ArmAt(Vector3 p) {
    static const Vector3 shoulder = Joint("upperArm_L");
    static const Vector3 elbow = Joint("lowerArm_L");
    static const Vector3 wrist = Joint("hand_L");
    static const Vector3 palm = Joint("middlePro_L");
    // The middle finger's root is missing here because the palm's first limb already runs to it.
    // The thumb gets no limb in the palm.
    static const std::array<Vector3, 3> roots = {Joint("indexPro_L"), Joint("ringPro_L"),
                                                 Joint("littlePro_L")};
    static const std::array<std::array<Vector3, 3>, 5> joints = [] {
        std::array<std::array<Vector3, 3>, 5> made;
        for (size_t i = 0; i < made.size(); ++i) {
            std::string name = fingers[i].name;
            made[i] = {Joint(name + "Pro_L"), Joint(name + "Int_L"), Joint(name + "Dis_L")};
        }
        return made;
    }();
    Vector3 l = Left(p);
    float arm = Limb(l, shoulder, elbow, 0.0265F, 0.0205F);
    arm = std::min(arm, Limb(l, elbow, wrist, 0.0205F, 0.0150F));
    // The fingers are costly, so they are left out away from the hand. Nothing of the hand may
    // reach farther than 0.12 from the wrist, or it would be cut off there.
    if (glm::distance(l, wrist) > 0.12F) return arm;
    float hand = Limb(l, wrist, palm, 0.0135F, 0.0110F);
    for (const Vector3& root : roots)
        hand = Join(hand, Limb(l, wrist, root, 0.0120F, 0.0085F), 0.012F);
    for (size_t i = 0; i < joints.size(); ++i) {
        const FingerRow& finger = fingers[i];
        const auto& [a, b, c] = joints[i];
        // No joint marks a fingertip, so the last stretch goes on in its direction for three
        // quarters of its length: with b and c 0.020 apart, the tip lies 0.015 beyond c.
        Vector3 tip = c + (c - b) * 0.75F;
        float one = Limb(l, a, b, finger.radius * 1.05F, finger.radius);
        one = Join(one, Limb(l, b, c, finger.radius, finger.radius * 0.95F), 0.003F);
        one = Join(one, Limb(l, c, tip, finger.radius * 0.95F, finger.radius * 0.85F), 0.003F);
        // The seam is kept this narrow so that neighbouring fingers stay apart.
        hand = Join(hand, one, 0.0015F);
    }
    return Join(arm, hand, 0.010F);
}

// The left eye is the one at -x. Callers choose with p.x > 0, so a point right on the middle goes
// to the left eye.
engine::Vector3 EyeCenter(bool right) {
    static const Vector3 centers[] = {Joint("eye_L"), Joint("eye_R")};
    return centers[int(right)];
}
engine::Vector3 MouthCenter() {
    static const Vector3 center = Joint("mouth");
    return center;
}

float LidsAt(Vector3 p, bool right) {
    Vector3 center = EyeCenter(right);
    // x grows towards the outer corner.
    float x = (right ? p.x - center.x : center.x - p.x) / lidsWide;
    float y = p.y - center.y;
    // Behind the eye's middle nothing counts as opening; without this the clip would also cut
    // through the back of the head.
    if (p.z < center.z) return 1;
    float arch = std::sqrt(std::max(1 - x * x, 0.0F));
    float upper = lidsUp * std::pow(arch, 0.80F) + 0.0010F * x;
    float lower = -lidsDown * std::pow(arch, 0.95F) + 0.0010F * x;
    // Past the corners both arches are 0 and the edges fall together on y = 0.001 * x, where the
    // maximum below would be 0 and leave a slit. This grows with the distance from the corner
    // instead, and the 1e-5 keeps it above 0 at the corner itself.
    if (std::abs(x) >= 1)
        return (std::abs(x) - 1) * lidsWide + std::abs(y - 0.001F * x) * 0.3F + 1e-5F;
    return std::max(y - upper, lower - y);
}

Opening OpeningAt(float outward) {
    float x = (outward - 0.00265F) / 0.0207F;
    float arch = std::sqrt(std::max(1 - x * x, 0.0F));
    return {x, 0.0181F * std::pow(arch, 0.80F) + 0.0010F * x,
            -0.0141F * std::pow(arch, 0.95F) + 0.0010F * x};
}

float LipLineAt(float x) {
    float share = x / lipsWide;
    // Nearly straight, and up in the corners: at rest it is about to smile.
    const float square = share * share;
    // In the middle this is 0.0010 below the mouth's center; at a corner, where share is 1, it is
    // 0.0030 + 0.0007 - 0.0010 = 0.0027 above it.
    return MouthCenter().y + 0.0030F * square + 0.0007F * square * square - 0.0010F;
}

// MakeBodySurface leaves the lips' edges 0.00005 off the line, within the 0.0001 allowed here.
// Widen that gap and this finds them no more.
bool IsLipEdge(Vector3 p) {
    return std::abs(p.y - LipLineAt(p.x)) < 0.0001F && std::abs(p.x) <= lipsWide &&
           p.z > MouthCenter().z - 0.015F;
}

// A flat ellipse around the lip line, only 0.00045 high to each side. The result is a ratio, not a
// length: -1 on the line in the middle, 0 on the slit's edge.
float LipsAt(Vector3 p) {
    if (p.z < MouthCenter().z - 0.03F) return 1;
    return std::hypot(p.x / lipsWide, (p.y - LipLineAt(p.x)) / 0.00045F) - 1;
}

float BodyAt(Vector3 p) {
    float body = Join(TrunkAt(p), LegAt(p), 0.014F);
    body = Join(body, ArmAt(p), 0.016F);
    return Join(body, HeadAt(p), 0.014F);
}

Vector3 OnTheEye(Vector3 p) {
    const Vector3 center = EyeCenter(p.x > 0);
    const Vector3 gap = p - center;
    const float out = glm::length(
        engine::Vector2(gap.x / (lidsWide * 1.03F), (gap.y - 0.0020F) / (lidsUp * 0.93F)));
    // 1 over the opening and just around it, falling to 0 at 1.75 times its size, so that moved
    // skin passes into unmoved skin without an edge.
    const float near = Smooth(1.75F, 1.02F, out);
    const float distance = glm::length(gap);
    constexpr float wanted = eyeRadius + 0.0011F;
    // This also catches a point on the eye's middle, so distance is above 0 in the division below.
    if (p.z <= center.z || distance >= eyeRadius + 0.025F) return p;
    // With near at 1 the point lands at the wanted 0.0323 from the eye's middle: from 0.040 the
    // factor is 0.8075. With near at 0.5 it goes half of the way, to 0.03615.
    return center + gap * (1 + (wanted / distance - 1) * near);
}

Surface MakeBodySurface() {
    // The box must hold the whole figure with some room, since only what lies in it is sampled.
    Surface body = SkinOf(BodyAt, {-0.33F, -0.02F, -0.16F}, {0.33F, 1.09F, 0.15F}, 0.0022F);
    // The function gives the longest edge wanted at a place; 1.0 is longer than any edge here and
    // leaves the mesh as it is. The mouth needs 0.0005 because the slit cut below is less than
    // 0.001 high.
    body = Refine(body, [](Vector3 p) {
        if (p.z < 0.05F) return 1.0F;
        // Lips open along a thin line, lids along a clean one.
        if (glm::length((p - MouthCenter()) / Vector3(0.020F, 0.006F, 0.03F)) < 1) return 0.0005F;
        return 0.0028F;
    });
    for (bool right : {false, true}) {
        // Clip keeps what is above 0, so the skin inside each opening goes.
        body = Clip(body, [right](Vector3 p) { return LidsAt(p, right); });
    }
    body = Clip(body, LipsAt);
    // Thinning comes after the cuts, which need the fine mesh, and before the other refinements,
    // whose edges it would take away again. The weights spare the detail of face, ears, neck and
    // hands: where only the ear's share is full, a point counts 1 + 16 = 17.
    body = Simplify(body, 9200, [](Vector3 p) {
        float face = p.z > 0.03F ? Smooth(0.11F, 0.03F, glm::distance(p, {0, 0.885F, 0.08F})) : 0;
        float hand = Smooth(0.09F, 0.05F, glm::distance(Left(p), Joint("middlePro_L")));
        float ear = Smooth(0.036F, 0.024F, glm::distance(Left(p), {-0.0990F, 0.9130F, -0.0080F}));
        float neck = Smooth(0.060F, 0.045F, glm::distance(p, {0, 0.815F, 0.010F}));
        return 1 + face * 60 + hand * 2 + ear * 16 + neck * 5;
    });
    // Lids bend around the eyes when they close.
    body = Refine(body, [](Vector3 p) {
        bool right = p.x > 0;
        bool near =
            p.z > EyeCenter(right).z && glm::distance(p, EyeCenter(right)) < eyeRadius + 0.024F;
        if (!near || LidsAt(p, right) > 0.020F) return 1.0F;
        // What the upper lid draws down is stretched most.
        return p.y > EyeCenter(right).y + 0.014F ? 0.0026F : 0.0036F;
    });
    // The chin's shade fades down the neck without streaks.
    body = Refine(body, [](Vector3 p) {
        const bool isNeck = p.y > 0.800F && p.y < 0.850F &&
                            glm::distance(engine::Vector2(p.x, p.z), {0, -0.004F}) < 0.050F;
        return isNeck ? 0.0055F : 1.0F;
    });
    // Lips open along all of their edge.
    body = Refine(body, [](Vector3 p) {
        Vector3 gap = (p - MouthCenter()) / Vector3(lipsWide * 1.1F, 0.006F, 0.02F);
        return glm::dot(gap, gap) < 1 ? 0.0018F : 1.0F;
    });
    // After the last Refine, so that the points which it added are laid on the eye, too.
    for (Vector3& point : body.points) point = OnTheEye(point);
    // Closed lips touch.
    for (const std::vector<uint32_t>& hole : Edges(body)) {
        for (uint32_t corner : hole) {
            Vector3& p = body.points[corner];
            float line = LipLineAt(p.x);
            if (glm::distance(p, MouthCenter()) > lipsWide * 1.3F) continue;
            p.y = line + (p.y > line ? 0.00005F : -0.00005F);
            // Steps in z by the field's own value until the point lies on the uncut body. Both
            // lips are measured at the height of the line, so they end up at the same depth.
            for (int round = 0; round < 6; ++round) p.z -= BodyAt({p.x, line, p.z});
        }
    }
    return body;
}

// --- Weights ---------------------------------------------------------------------------------------

namespace {

/// A stretch of the figure that a bone moves.
struct Reach {
    const char* bone;
    const char* from;
    // Empty for the last bone of a chain, which has no joint at its end.
    const char* to;
    // Distances are divided by this, so a thick part's bone reaches farther than a thin one's.
    float radius;
};
// Only the left side is listed; MakeSegments adds the right one.
const Reach reaches[] = {
    {"hips_scale", "hips", "hips", 0.060F},
    {"pelvis_scale", "pelvis", "pelvis", 0.060F},
    {"spine_scale", "spine", "chest", 0.050F},
    {"chest_scale", "chest", "chestUpper", 0.052F},
    {"chestUpper_scale", "chestUpper", "neck", 0.050F},
    {"neck_scale", "neck", "head", 0.028F},
    {"head", "head", "headUpper", 0.085F},
    {"shoulder_L_scale", "shoulder_L", "upperArm_L", 0.026F},
    {"upperArm_L_scale", "upperArm_L", "upperArmTwist_L", 0.025F},
    {"upperArmTwist_L_scale", "upperArmTwist_L", "lowerArm_L", 0.022F},
    {"lowerArm_L_scale", "lowerArm_L", "lowerArmTwist_L", 0.020F},
    {"lowerArmTwist_L_scale", "lowerArmTwist_L", "hand_L", 0.017F},
    {"hand_L", "hand_L", "middlePro_L", 0.013F},
    {"thumbPro_L", "thumbPro_L", "thumbInt_L", 0.008F},
    {"thumbInt_L", "thumbInt_L", "thumbDis_L", 0.008F},
    {"thumbDis_L", "thumbDis_L", "", 0.008F},
    {"indexPro_L", "indexPro_L", "indexInt_L", 0.007F},
    {"indexInt_L", "indexInt_L", "indexDis_L", 0.007F},
    {"indexDis_L", "indexDis_L", "", 0.007F},
    {"middlePro_L", "middlePro_L", "middleInt_L", 0.007F},
    {"middleInt_L", "middleInt_L", "middleDis_L", 0.007F},
    {"middleDis_L", "middleDis_L", "", 0.007F},
    {"ringPro_L", "ringPro_L", "ringInt_L", 0.007F},
    {"ringInt_L", "ringInt_L", "ringDis_L", 0.007F},
    {"ringDis_L", "ringDis_L", "", 0.007F},
    {"littlePro_L", "littlePro_L", "littleInt_L", 0.006F},
    {"littleInt_L", "littleInt_L", "littleDis_L", 0.006F},
    {"littleDis_L", "littleDis_L", "", 0.006F},
    {"upperLeg_L_scale", "upperLeg_L", "upperLegTwist_L", 0.044F},
    {"upperLegTwist_L_scale", "upperLegTwist_L", "lowerLeg_L", 0.036F},
    {"lowerLeg_L_scale", "lowerLeg_L", "lowerLegTwist_L", 0.032F},
    {"lowerLegTwist_L_scale", "lowerLegTwist_L", "foot_L", 0.024F},
    {"foot_L", "foot_L", "toes_L", 0.026F},
    {"toes_L", "toes_L", "", 0.022F},
};

struct Segment {
    int bone;
    Vector3 a;
    Vector3 b;
    float radius;
};

// Turns the table into lines between joints, with each sided row made twice.
std::vector<Segment> MakeSegments() {
    std::vector<Segment> segments;
    for (const Reach& reach : reaches) {
        for (bool right : {false, true}) {
            std::string name = right ? OnTheRight(reach.bone) : reach.bone;
            // Bones on the middle keep their name when mirrored. A second entry would count them
            // double.
            if (right && name == reach.bone) continue;
            Vector3 a = Joint(right ? OnTheRight(reach.from) : reach.from);
            Vector3 b;
            if (*reach.to) {
                b = Joint(right ? OnTheRight(reach.to) : reach.to);
            } else {
                const Bone& bone =
                    Skeleton()[size_t(BoneNumber(right ? OnTheRight(reach.from) : reach.from))];
                // The last bone goes on in the direction from its parent, for 0.9 of that length.
                b = a + (a - Skeleton()[size_t(bone.parent)].at) * 0.9F;
            }
            segments.push_back({BoneNumber(name), a, b, reach.radius});
        }
    }
    return segments;
}

/// Parts of the face that have bones of their own take their share from the head's.
struct FacePart {
    const char* bone;
    Vector3 center;
    // Within inner a part takes its full share, beyond outer nothing.
    float inner;
    float outer;
    float share;
};

}  // namespace

engine::BoneWeights WeightsAt(Vector3 p) {
    static const std::vector<Segment> segments = MakeSegments();
    static const FacePart parts[] = {
        {"nose", Joint("nose") + Vector3(0, -0.004F, 0.008F), 0.008F, 0.022F, 1},
        // With all skin that lies on the eye: it would come through.
        {"iScale_L", EyeCenter(false) + Vector3(-0.010F, -0.006F, 0.020F), 0.031F, 0.046F, 1},
        {"iScale_R", EyeCenter(true) + Vector3(0.010F, -0.006F, 0.020F), 0.031F, 0.046F, 1},
        {"mouth", MouthCenter(), 0.018F, 0.034F, 1},
        {"jBone", {0, 0.845F, 0.030F}, 0.030F, 0.062F, 0.7F},
        {"foreHead", {0, 0.985F, 0.085F}, 0.020F, 0.060F, 0.6F},
        {"headUpper", {0, 1.010F, -0.010F}, 0.050F, 0.120F, 0.8F},
    };
    std::map<int, float> weights;
    // Shoulders turn the farthest: the skin goes from bone to bone slowly there.
    static const Vector3 shoulder = Joint("upperArm_L");
    // The power by which weight falls with distance. At 8, a bone twice as far counts 256 times
    // less; at 3.2, near the shoulder, only about 9 times less, so that more bones share the skin.
    float sharp = glm::mix(3.2F, 8.0F, Smooth(0.030F, 0.085F, glm::distance(Left(p), shoulder)));
    for (const Segment& segment : segments) {
        Vector3 along = segment.b - segment.a;
        float length = glm::dot(along, along);
        // The nearest place on the line. The hips and pelvis rows start and end at one joint, so
        // their length is 0 and they act as balls.
        float share =
            length > 0 ? std::clamp(glm::dot(p - segment.a, along) / length, 0.0F, 1.0F) : 0;
        // Counted in radii. The floor of 0.3 below keeps a point on the bone itself from dividing
        // by zero.
        float distance = glm::distance(p, segment.a + along * share) / segment.radius;
        // The head is one piece: only its own neck bends beside it.
        weights[segment.bone] += 1 / std::pow(std::max(distance, 0.3F), sharp);
    }
    int head = BoneNumber("head");
    // Behind, the border lies higher: at z = -0.06 it is lifted by 0.009, so the head begins to
    // take over at 0.841 instead of 0.832.
    float headShare = Smooth(0.832F, 0.862F, p.y - std::max(-p.z, 0.0F) * 0.15F);
    // The jaw is the head's, too: only what is as narrow as the neck bends below it.
    const float jaw = Smooth(0.028F, 0.042F, glm::length(engine::Vector2(p.x, p.z))) *
                      Smooth(-0.035F, -0.005F, p.z);
    const float under = glm::mix(0.818F, 0.805F, Smooth(0.010F, 0.040F, p.z));
    headShare = std::max(headShare, jaw * Smooth(under, under + 0.024F, p.y));
    float sum = 0;
    for (auto& [bone, weight] : weights) {
        // The head's own weight from the loop above is dropped for headShare, and the others are
        // scaled to fill the rest. With headShare 0.25, weights of 3 and 1 become 0.5625 and
        // 0.1875, and all add up to 1.
        if (bone != head) sum += weight;
    }
    for (auto& [bone, weight] : weights)
        weight = bone == head ? headShare : weight / sum * (1 - headShare);
    if (headShare > 0) {
        // Each part takes from what the ones before it left, so their order matters: two that take
        // half each get 0.5 and 0.25 of the head's share.
        for (const FacePart& part : parts) {
            float taken =
                part.share * Smooth(part.outer, part.inner, glm::distance(p, part.center));
            // This reference outlives the insertion on the next line because a std::map never
            // moves its entries. An unordered or flat container would need care here.
            float& from = weights[head];
            weights[BoneNumber(part.bone)] += from * taken;
            from *= 1 - taken;
        }
    }
    std::vector<std::pair<float, int>> sorted;
    // Negated, so that the plain ascending sort puts the heaviest first; equal weights go by bone
    // number.
    for (const auto& [bone, weight] : weights) sorted.emplace_back(-weight, bone);
    std::ranges::sort(sorted);
    BoneWeights best;
    float total = 0;
    // The table yields far more than four bones, so four entries exist. Dividing by their total
    // makes up for the dropped ones.
    for (size_t i = 0; i < 4; ++i) total -= sorted[i].first;
    for (size_t i = 0; i < 4; ++i) {
        best.bones[i] = uint16_t(sorted[i].second);
        best.weights[i] = -sorted[i].first / total;
    }
    return best;
}
