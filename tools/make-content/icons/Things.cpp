/*
 * Models things to hold or wear as distance fields and saves them as coloured meshes. A field is
 * negative inside the solid, so std::min unites shapes and std::max keeps what they share.
 * MakeThings lists each thing with its field, box, cell and tone; SaveThing makes a skin from the
 * field, simplifies it, colours its points and turns it into the axes of the bone.
 */
#include "tools/make-content/icons/Things.h"

#include <functional>
#include <string>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Surface.h"

using engine::Color;
using engine::Quaternion;
using engine::Vector3;

namespace {

// The text must be a colour that Parse accepts, for the result is dereferenced at once.
Color Hex(const char* text) { return *Color::Parse(text); }

/// In metres from what holds it, as it looks on a figure that faces +Z.
struct Thing {
    std::string name;
    /// Of what holds it.
    Quaternion turn;
    Field solid;
    // The box has to enclose the whole solid with some room. The balloon reaches from about -0.034
    // to 0.632 in height, its box from -0.06 to 0.70.
    Vector3 least;
    Vector3 most;
    // Also the distance at which SaveThing compares tones. The balloon's string is 7 mm thick, so
    // its cell is 6 mm.
    float cell;
    size_t corners;
    std::function<Color(Vector3 at)> tone;
};

/// A hand that is held ahead, as those do who hold something.
Quaternion HandAhead() {
    // The right factor applies first. SaveThing applies the inverse, so a thing modelled upright
    // is upright again once the hand is turned like this.
    return engine::FromAngles({-20, 0, 20}) * engine::FromAngles({-88, 0, 30});
}

void SaveThing(const Thing& thing) {
    Surface skin = SkinOf(thing.solid, thing.least, thing.most, thing.cell);
    skin = Simplify(skin, thing.corners, [&thing](Vector3 p) {
        // Edges between colours stay sharp.
        Color here = thing.tone(p);
        // A step along all three axes at once. On the balloon, points up to 6 mm below the border
        // at 0.376 get the high weight.
        Color beside = thing.tone(p + thing.cell);
        // The two reds of the balloon differ by 25 in red and 19 in blue, 44 / 255 = 0.17, just
        // enough to count as an edge.
        return std::abs(here.r - beside.r) + std::abs(here.b - beside.b) > 0.15F ? 40.0F : 1.0F;
    });
    engine::Geometry geometry;
    geometry.positions = skin.points;
    geometry.normals = NormalsOf(thing.solid, skin.points);
    geometry.parts = {skin.triangles};
    for (Vector3 point : skin.points) {
        Color tone = thing.tone(point);
        // Adding a half rounds to the nearest; a share of 1 gives 255.5 and is cut to 255.
        auto byte = [](float share) { return uint8_t(share * 255 + 0.5F); };
        geometry.colors.push_back({byte(tone.r), byte(tone.g), byte(tone.b), 255});
    }
    // Only the copies in the geometry turn. The points in skin keep the figure's axes, in which
    // solid and tone are defined.
    for (auto* vectors : {&geometry.positions, &geometry.normals}) {
        for (Vector3& each : *vectors) each = engine::Inverse(thing.turn) * each;
    }
    ::Save("things/" + thing.name + ".mesh", engine::Mesh(std::move(geometry)));
}

// --- Balloon

float Balloon(Vector3 p) {
    float body = field::Egg(p, {0, 0.52F, 0}, {0.092F, 0.112F, 0.092F});
    float knot = field::Limb(p, {0, 0.410F, 0}, {0, 0.388F, 0}, 0.005F, 0.014F);
    float string = field::Limb(p, {0, 0.39F, 0}, {0, -0.03F, 0}, 0.0035F, 0.0035F);
    // The knot melts into the body, while plain min leaves the string thin.
    return std::min(field::Join(body, knot, 0.03F), string);
}
Color BalloonTone(Vector3 p) {
    if (p.y < 0.376F) return Hex("#F4F1EA");
    return p.y < 0.405F ? Hex("#D93A5C") : Hex("#F2566F");
}

// --- A toy that shoots bubbles

float Blaster(Vector3 p) {
    float barrel = field::Limb(p, {0, 0.035F, -0.02F}, {0, 0.035F, 0.15F}, 0.024F, 0.020F);
    float mouth = field::Limb(p, {0, 0.035F, 0.15F}, {0, 0.035F, 0.175F}, 0.030F, 0.034F);
    // The hollow runs on past the front of the mouth, so that it stays open. Only the mouth is
    // cut; the barrel still closes it at the back.
    mouth = field::Cut(
        mouth, field::Limb(p, {0, 0.035F, 0.16F}, {0, 0.035F, 0.22F}, 0.020F, 0.024F), 0.004F);
    float grip = field::Limb(p, {0, 0.02F, 0.01F}, {0, -0.055F, -0.012F}, 0.016F, 0.019F);
    float tank = field::Ball(p, {0, 0.080F, 0.035F}, 0.033F);
    return std::min({field::Join(barrel, grip, 0.012F), mouth, tank});
}
Color BlasterTone(Vector3 p) {
    if (p.z > 0.145F) return Hex("#FFC94D");
    if (p.y > 0.056F) return Hex("#7FD6F7");
    return p.y < 0.008F ? Hex("#FFC94D") : Hex("#8A66E3");
}

// --- What one flies with

float Rocket(Vector3 p) {
    float solid = 1;
    for (float side : {-1.0F, 1.0F}) {
        // Folds both sides onto one tank: x = 0.062 with side 1 and x = -0.062 with side -1 both
        // give 0.
        Vector3 q(p.x * side - 0.062F, p.y, p.z + 0.125F);
        float tank = field::Limb(q, {0, -0.07F, 0}, {0, 0.08F, 0}, 0.048F, 0.048F);
        float tip = field::Limb(q, {0, 0.08F, 0}, {0, 0.165F, 0}, 0.040F, 0.006F);
        float nozzle = field::Limb(q, {0, -0.10F, 0}, {0, -0.15F, 0}, 0.024F, 0.040F);
        solid = std::min({solid, field::Join(tank, tip, 0.03F), nozzle});
    }
    return std::min(solid,
                    field::Limb(p, {-0.05F, 0.01F, -0.09F}, {0.05F, 0.01F, -0.09F}, 0.02F, 0.02F));
}
Color RocketTone(Vector3 p) {
    if (p.y < -0.118F) return Hex("#5A5F7E");
    if (p.y > 0.10F) return Hex("#F2566F");
    return std::abs(p.y - 0.01F) < 0.022F ? Hex("#FFC94D") : Hex("#F7F7FB");
}

float Parachute(Vector3 p) {
    const Vector3 top(0, 1.02F, 0);
    // The absolute value makes a shell of the solid egg, 3.6 cm thick.
    float dome = std::abs(field::Egg(p, top, {0.62F, 0.42F, 0.62F})) - 0.018F;
    // Waves along the edge.
    float turn = std::atan2(p.z, p.x);
    // Eight arches around, between 1.02 and 1.07 high. Their low points lie at multiples of 45
    // degrees, just where the lines below are tied on. The max in the next line takes away what is
    // under the edge.
    float edge = top.y + 0.05F * std::abs(std::sin(turn * 4));
    float solid = std::max(dome, edge - p.y);
    for (int i = 0; i < 8; ++i) {
        float angle = float(i) * 0.7853982F;
        Vector3 rim(0.61F * std::cos(angle), top.y + 0.02F, 0.61F * std::sin(angle));
        solid = std::min(solid, field::Limb(p, rim, {0, 0.10F, -0.06F}, 0.010F, 0.010F));
    }
    return std::min(solid, field::Egg(p, {0, 0.02F, -0.09F}, {0.09F, 0.11F, 0.05F}));
}
Color ParachuteTone(Vector3 p) {
    if (p.y < 0.20F) return Hex("#8A66E3");
    if (p.y < 1.0F) return Hex("#E9E6F2");
    // Floor and the lowest bit also alternate below zero: -0.5 becomes -1 and odd, 0.5 becomes 0
    // and even. Cutting towards zero would make one stripe twice as wide.
    int gore = int(std::floor(std::atan2(p.z, p.x) / 0.7853982F)) & 1;
    return gore == 0 ? Hex("#F2566F") : Hex("#FFF3F0");
}

}  // namespace

void MakeThings() {
    Write("things/Thing.material",
          R"({"shader": "Lit", "_Wrap": 0.5, "_Rim": 0.1, "_Shade": "#FFE6E2"})");
    // Cells grow with the box, since their number rises with the cube: the parachute has about 100
    // by 116 by 100 of 14 mm, and 6 mm would make nearly 13 times as many.
    const Thing things[] = {
        {"Balloon",
         HandAhead(),
         Balloon,
         {-0.16F, -0.06F, -0.16F},
         {0.16F, 0.70F, 0.16F},
         0.006F,
         900,
         BalloonTone},
        {"Blaster",
         HandAhead(),
         Blaster,
         {-0.06F, -0.10F, -0.07F},
         {0.06F, 0.14F, 0.23F},
         0.005F,
         1200,
         BlasterTone},
        {"Rocket",
         {},
         Rocket,
         {-0.15F, -0.22F, -0.20F},
         {0.15F, 0.20F, -0.05F},
         0.007F,
         1100,
         RocketTone},
        {"Parachute",
         {},
         Parachute,
         {-0.70F, -0.12F, -0.70F},
         {0.70F, 1.50F, 0.70F},
         0.014F,
         2600,
         ParachuteTone},
    };
    for (const Thing& thing : things) SaveThing(thing);
}
