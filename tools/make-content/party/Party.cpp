/*
 * Makes motions, meshes and wall pictures for a party game. A motion is a function from a time
 * between 0 and 1 to a Pose; MakeMotions lists them and bakes each into a clip. The stand and the
 * pointer are profiles turned about the vertical axis, the arrow is put together face by face. A
 * wall picture is computed pixel by pixel from functions that give a colour for a place.
 * MakePartyThings runs these groups one after another.
 */
#include "tools/make-content/party/Party.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Pose.h"

using engine::Clip;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// --- Motions ---------------------------------------------------------------------------------------

/// From behind the shoulder, with a step ahead.
Pose Throwing(float t) {
    // Standing gets 0 instead of t, so nothing moves but what is keyed below.
    Pose pose = Standing(0);
    // The two overlap between 0.3 and 0.45: the arm already comes ahead while the swing back
    // fades. Both are 0 at the start and the end, where the figure just stands.
    float back = Keyed(t, {{0, 0}, {0.3F, 1}, {0.45F, 0}});
    float ahead = Keyed(t, {{0.3F, 0}, {0.48F, 1}, {0.65F, 0.9F}, {1, 0}});
    pose.turns["chest"] += Vector3(6 * ahead, 26 * back - 20 * ahead, 0);
    // At 0.3 this adds 64 degrees, at 0.48 it takes off 86: that is the whole swing of the throw.
    pose.turns["upperArm_R"] += Vector3(64 * back - 86 * ahead, 0, 30 * back);
    // The elbow is bent by 96 degrees at the back and by only 14 in front, so the arm stretches as
    // it throws.
    pose.turns["lowerArm_R"] += Vector3(-96 * back - 14 * ahead, 0, 0);
    pose.turns["upperArm_L"] += Vector3(-40 * back + 20 * ahead, 0, 0);
    pose.turns["upperLeg_L"] += Vector3(-20 * ahead, 0, 0);
    pose.turns["lowerLeg_L"] += Vector3(18 * ahead, 0, 0);
    return pose;
}

/// Down to let something pass overhead.
Pose Bending(float t) {
    Pose pose = Standing(0);
    // Fully down from 0.2 to 0.75 of the motion, the time in which something can pass.
    float deep = Keyed(t, {{0, 0}, {0.2F, 1}, {0.75F, 1}, {1, 0}});
    Crouch(pose, 62 * deep);
    pose.turns["spine"] += Vector3(34 * deep, 0, 0);
    pose.turns["head"] = {26 * deep, 0, 0};
    pose.Both("upperArm_L", "upperArm_R", {-120 * deep, 0, 18 * deep});
    pose.Both("lowerArm_L", "lowerArm_R", {-96 * deep, 0, 0});
    return pose;
}

/// The phone up in the right hand, two fingers of the left beside the face.
Pose TakingSelfie(float t) {
    // Here Standing gets t, so the body goes on moving gently under the fixed arms.
    Pose pose = Standing(t);
    pose.turns["upperArm_R"] = {-86, 0, 20};
    pose.turns["lowerArm_R"] = {-18, 0, 0};
    pose.turns["upperArm_L"] = {-36, 0, 10};
    pose.turns["lowerArm_L"] = {-118, 0, -10};
    // Folds only these two, which leaves the other fingers up.
    pose.Fingers('L', 74, {"ring", "little"});
    pose.turns["head"] = {-6, -6, 9 + 2 * Wave(t)};
    pose.turns["spine"] += Vector3(-3, 0, 5);
    return pose;
}

/// A hand comes down on a button before the hips.
Pose Pressing(float t) {
    Pose pose = Standing(0);
    // Begins and ends at 0.35, so that the end meets the start. At 1 the upper arm is at -100
    // degrees and the lower at -78; at 0, on the button, both are at -34.
    float up = Keyed(t, {{0, 0.35F}, {0.3F, 1}, {0.5F, 0}, {0.75F, 0}, {1, 0.35F}});
    pose.turns["upperArm_R"] = {-34 - 66 * up, 0, -10};
    pose.turns["lowerArm_R"] = {-34 - 44 * up, 0, 0};
    // Leans in as the hand comes down: 12 degrees on the button, none at the top.
    pose.turns["spine"] += Vector3(12 * (1 - up), 0, 0);
    pose.turns["head"] = {14, 0, 0};
    return pose;
}

/// On the knees, the face in both hands.
Pose Despairing(float t) {
    Pose pose = Standing(0);
    Crouch(pose, 70);
    pose.turns["spine"] += Vector3(26, 0, 0);
    // The shaking head is the only thing that moves; the rest is the same at each t.
    pose.turns["head"] = {30, 6 * Wave(t, 2), 0};
    pose.Both("upperArm_L", "upperArm_R", {-70, 0, 20});
    pose.Both("lowerArm_L", "lowerArm_R", {-116, 0, 20});
    return pose;
}

/// Flat on the air, arms and legs spread.
Pose Gliding(float t) {
    Pose pose = Standing(0);
    float sway = Wave(t);
    pose.turns["hips"] = {74, 0, 7 * sway};
    // Bends back against the 74 degrees of the hips, so that the face looks ahead rather than
    // down.
    pose.turns["head"] = {-38, 0, 0};
    pose.Both("upperArm_L", "upperArm_R", {0, 0, -74});
    pose.Both("lowerArm_L", "lowerArm_R", {0, 0, -24});
    pose.turns["upperLeg_L"] = {6 + 4 * sway, 0, -16};
    pose.turns["upperReg_R"] = {6 - 4 * sway, 0, 16};
    pose.Both("lowerLeg_L", "lowerReg_R", {24, 0, 0});
    return pose;
}

/// Up with both feet, the knees drawn in.
Pose Hurdling(float t) {
    Pose pose = Standing(0);
    float air = Keyed(t, {{0, 0}, {0.12F, 0.1F}, {0.42F, 1}, {0.6F, 1}, {0.92F, 0}, {1, 0}});
    // Two dips, at 0.1 before the feet leave the ground and at 0.93 after landing, when air is 0
    // again.
    float low = Keyed(t, {{0, 0}, {0.1F, 1}, {0.22F, 0}, {0.84F, 0}, {0.93F, 1}, {1, 0}});
    Crouch(pose, 22 * low);
    // Added after Crouch, so the jump comes on top of whatever that did to the hips.
    pose.hips.y += 0.5F * air;
    pose.Both("upperLeg_L", "upperReg_R", {-62 * air, 0, 0});
    pose.Both("lowerLeg_L", "lowerReg_R", {88 * air, 0, 0});
    pose.Both("upperArm_L", "upperArm_R", {-20 * air, 0, -92 * air});
    pose.turns["head"] = {-8 * air, 0, 0};
    return pose;
}

/// Something small in both hands, before the chest.
Pose HoldingWatch(float t) {
    Pose pose = Standing(t);
    pose.Both("upperArm_L", "upperArm_R", {-30, 0, 12});
    pose.Both("lowerArm_L", "lowerArm_R", {-84, 0, 40});
    pose.turns["head"] = {16, 3 * Wave(t), 0};
    return pose;
}
/// And the right one presses.
Pose PushingWatch(float t) {
    // Starts from the first moment of HoldingWatch and adds offsets that are 0 at both ends, so
    // the two motions join without a jerk. A change to that pose changes this one too.
    Pose pose = HoldingWatch(0);
    // The hand first lifts, 12 * -0.8 = -9.6 degrees, then presses by 12 and stays down until 0.7.
    float down = Keyed(t, {{0, 0}, {0.25F, -0.8F}, {0.45F, 1}, {0.7F, 1}, {1, 0}});
    pose.turns["lowerArm_R"] += Vector3(12 * down, 0, 0);
    pose.turns["head"] += Vector3(6 * down, 0, 0);
    return pose;
}

void MakeMotions() {
    constexpr Mood glad{85, 40};
    // The names become file names under PartyGame/.
    static const Motion motions[] = {
        {"throw", 1.1F, Throwing, {40, 20}, false},
        {"bend", 0.8F, Bending, {0, 30, 40}, false},
        {"selfie", 3, TakingSelfie, {90, 15}},
        {"press", 0.5F, Pressing, glad},
        {"despair", 2, Despairing, {0, 30, 0, 80}},
        {"glide", 1.6F, Gliding, {20, 60, 60}},
        {"hurdle", 0.7F, Hurdling, {60, 40}, false},
        {"hold_watch", 3, HoldingWatch, {20, 0, 30}},
        {"push_watch", 0.7F, PushingWatch, glad, false},
    };
    for (const Motion& motion : motions) {
        Save(std::string("PartyGame/") + motion.name + ".clip", *Bake(motion));
    }
}

// --- What stands around ----------------------------------------------------------------------------

/// A round stand, a metre across and high, with a soft rim; darker towards its foot.
void MakeStand() {
    constexpr uint32_t around = 40;
    // Distance from the axis and height, from the foot to the middle of the top. The normals below
    // belong to the same places. There is no face underneath.
    constexpr Vector2 rim[] = {{0.5F, 0}, {0.5F, 0.93F}, {0.485F, 0.98F}, {0.45F, 1}, {0, 1}};
    constexpr Vector2 normals[] = {{1, 0}, {1, 0}, {0.7F, 0.7F}, {0, 1}, {0, 1}};
    engine::Geometry stand;
    stand.parts.resize(1);
    for (size_t ring = 0; ring < std::size(rim); ++ring) {
        // One corner more than there are sides: the last lies on the first, so the faces need no
        // wrapping around, and a ring takes 41 places.
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = 2 * pi * float(i) / around;
            Vector3 way(std::sin(turn), 0, std::cos(turn));
            // Only the foot is darker; the shade fades out up to the next ring, at 0.93.
            auto shade = uint8_t(ring == 0 ? 205 : 255);
            stand.positions.push_back(way * rim[ring].x + Vector3(0, rim[ring].y, 0));
            stand.normals.push_back(way * normals[ring].x + Vector3(0, normals[ring].y, 0));
            stand.colors.push_back({shade, shade, shade, 255});
            // The first ring has none below it to join, and the last corner has no neighbour to
            // its right.
            if (ring == 0 || i == around) continue;
            // The same corner on the ring below, and b on this one. For ring 1 and i = 0 they are
            // 0 and 41, which gives the triangles 0, 42, 41 and 0, 1, 42.
            auto a = uint32_t((ring - 1) * (around + 1) + i);
            uint32_t b = a + around + 1;
            for (uint32_t corner : {a, b + 1, b, a, a + 1, b + 1}) stand.parts[0].push_back(corner);
        }
    }
    Save("PartyGame/Stand.mesh", engine::Mesh(std::move(stand)));
}

/// Points down at whom it hangs over.
void MakeArrow() {
    constexpr uint32_t around = 4;
    engine::Geometry arrow;
    arrow.parts.resize(1);
    // Two pyramids share a square at height 0.22: one has its tip at 0 and points down, the other
    // closes the top at 0.34.
    for (float end : {0.0F, 0.34F}) {
        for (uint32_t i = 0; i < around; ++i) {
            float turn = 2 * pi * float(i) / around;
            Vector3 way(std::sin(turn) * 0.11F, 0.22F, std::cos(turn) * 0.11F);
            // The next corner, a quarter turn on. This fits only as long as around is 4.
            Vector3 next(std::sin(turn + pi / 2) * 0.11F, 0.22F, std::cos(turn + pi / 2) * 0.11F);
            Vector3 point(0, end, 0);
            Vector3 normal = glm::normalize(glm::cross(next - point, way - point));
            if (glm::dot(normal, way + next) < 0) normal = -normal;
            auto first = uint32_t(arrow.positions.size());
            // Faces share no corners, so each has its own normal and the edges stay hard. That
            // makes 2 * 4 * 3 = 24 corners.
            for (Vector3 corner : {point, way, next}) {
                arrow.positions.push_back(corner);
                arrow.normals.push_back(normal);
            }
            // The tip lies on the other side of the square in the upper half, so two corners
            // change places to keep the triangles turning the same way seen from outside.
            bool isTop = end > 0;
            for (uint32_t corner : {0U, isTop ? 1U : 2U, isTop ? 2U : 1U})
                arrow.parts[0].push_back(first + corner);
        }
    }
    Save("PartyGame/Arrow.mesh", engine::Mesh(std::move(arrow)));
}

/// An arrow that is one from steeply above, too: there its head must be much longer than wide, and its shaft stand out
/// behind it. It is round, for it turns.
void MakePointer() {
    constexpr uint32_t around = 20;
    struct Row {
        // Distance from the axis; up is the height above the tip.
        float out;
        float up;
        // Outwards and up. The head goes 0.13 out over 0.46 up, so its normal is (0.46, -0.13)
        // divided by its length 0.478, which is (0.96, -0.27).
        Vector2 normal;
        uint8_t light;
    };
    // From the tip over the head's rim to the shaft's end; each face has both its rows.
    constexpr Row rows[] = {{0, 0, {0.96F, -0.27F}, 255}, {0.13F, 0.46F, {0.96F, -0.27F}, 255},
                            {0.13F, 0.46F, {0, 1}, 225},  {0.05F, 0.46F, {0, 1}, 225},
                            {0.05F, 0.46F, {1, 0}, 255},  {0.05F, 0.92F, {1, 0}, 255},
                            {0.05F, 0.92F, {0, 1}, 255},  {0, 0.92F, {0, 1}, 255}};
    engine::Geometry pointer;
    pointer.parts.resize(1);
    for (size_t row = 0; row < std::size(rows); ++row) {
        const Row& own = rows[row];
        for (uint32_t i = 0; i <= around; ++i) {
            const float turn = 2 * pi * float(i) / around;
            const Vector3 way(std::sin(turn), 0, std::cos(turn));
            pointer.positions.push_back(way * own.out + Vector3(0, own.up, 0));
            pointer.normals.push_back(way * own.normal.x + Vector3(0, own.normal.y, 0));
            pointer.colors.push_back({own.light, own.light, own.light, 255});
            // Only odd rows make faces, each with the row before it. Rows 1 and 2 lie in the same
            // place with different normals, which keeps that edge hard. Rows must therefore come
            // in pairs, and in this order, or faces would turn inwards.
            if (row % 2 == 0 || i == around) continue;
            const auto a = uint32_t((row - 1) * (around + 1) + i);
            const uint32_t b = a + around + 1;
            for (uint32_t corner : {a, b + 1, b, a, a + 1, b + 1})
                pointer.parts[0].push_back(corner);
        }
    }
    Save("PartyGame/Pointer.mesh", engine::Mesh(std::move(pointer)));
}

// --- Walls -----------------------------------------------------------------------------------------

/// The colour of a place between 0 and 1, to the right and up.
using Look = Vector3 (*)(float across, float up);

// Shares outside 0 to 1 give the nearer end. Party relies on this: its ceiling colour is reached
// at about 0.65 of the height.
Vector3 Mix(Vector3 a, Vector3 b, float share) {
    return a + (b - a) * std::clamp(share, 0.0F, 1.0F);
}

/// A stage at night under two beams.
Vector3 Night(float across, float up) {
    Vector3 tone = Mix({0.33F, 0.24F, 0.52F}, {0.15F, 0.11F, 0.32F}, up);
    for (float foot : {0.44F, 0.56F}) {
        // The beams part on their way up: the left goes from 0.44 to 0.398, the right from 0.56 to
        // 0.602.
        float middle = foot + (0.5F - foot) * up * -0.7F;
        // A soft bell across the beam, whose width grows from 0.012 at the foot to 0.062 at the
        // top.
        float beam = std::exp(-std::pow((across - middle) / (0.012F + 0.05F * up), 2.0F));
        tone += Vector3(0.4F, 0.34F, 0.42F) * beam * (1 - 0.6F * up);
    }
    return tone;
}

/// Rays from a warm glow behind the players up to a lilac ceiling.
Vector3 Party(float across, float up) {
    // Measured from a point in the middle at a fifth of the height. Halving the height stretches
    // the glow upwards.
    const Vector2 way(across - 0.5F, (up - 0.2F) / 2);
    const float far = glm::length(way);
    // Multiplied by 6 and cut to half a unit below, the wave turns into 18 flat rays with narrow
    // soft edges.
    const float ray = std::sin(std::atan2(way.x, way.y) * 18) * 6;
    Vector3 tone = Mix({1, 0.72F, 0.62F}, {0.62F, 0.50F, 0.88F}, up * 1.7F - 0.1F);
    tone += Vector3(0.09F) * std::clamp(ray, -0.5F, 0.5F) * std::exp(-far * 3);
    return Mix(tone, {1, 0.93F, 0.76F}, std::exp(-far * far * 90) * 0.9F);
}

/// With broad soft rays from below.
Vector3 Morning(float across, float up) {
    // The centre lies a quarter of the height below the picture, so that the rays come up from
    // outside it. They fade to nothing at the top.
    const float turn = std::atan2(across - 0.5F, up + 0.25F);
    return Mix({1, 0.93F, 0.86F}, {0.66F, 0.86F, 0.98F}, up * 1.2F) +
           Vector3(0.05F) * (0.5F + 0.5F * std::sin(turn * 22)) * (1 - up);
}

/// Looks side by side.
void SaveWall(const char* path, const std::vector<Look>& looks) {
    constexpr int side = 512;
    engine::Image wall(side * int(looks.size()), side);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < wall.width; ++x) {
            // The row 0 is the foot of the wall. With two looks, x = 700 falls into the second, at
            // 188 / 512 = 0.37 across.
            const Vector3 tone = looks[size_t(x / side)](float(x % side) / side, float(y) / side);
            uint8_t* pixel = &wall.pixels[size_t(y * wall.width + x) * 4];
            // Tones may pass 1, as at the foot of Morning where a ray adds 0.05 to a full red;
            // without the clamp they would not fit a byte.
            for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(std::clamp(tone[i], 0.0F, 1.0F) * 255);
            pixel[3] = 255;
        }
    }
    SavePicture(path, std::move(wall));
}

void MakeWalls() {
    // Night fills the left half of the picture and Party the right.
    SaveWall("PartyGame/Wall.png", {Night, Party});
    SaveWall("PartyGame/Sky.png", {Morning});

    engine::Geometry plane;
    // The triangles turn so that they face -Z, as the normals do.
    plane.parts = {{0, 1, 2, 0, 2, 3}};
    // Each corner serves as place and as picture coordinate, so the picture stands upright on a
    // plane one metre wide and high, with its foot at 0.
    for (Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        plane.positions.emplace_back(corner.x - 0.5F, corner.y, 0);
        plane.normals.emplace_back(0, 0, -1);
        plane.uv.push_back(corner);
    }
    Save("PartyGame/Wall.mesh", engine::Mesh(std::move(plane)));
}

}  // namespace

void MakePartyThings() {
    MakePartySounds();
    MakePartyModels();
    MakeMotions();
    MakePartyClips();
    MakeStand();
    MakeArrow();
    MakePointer();
    MakeWalls();
}
