/*
 * Builds a park out of code: boxes and distance fields go in, and meshes, pictures, materials and
 * templates under "maps/" come out, with a Json list of the objects that use them. Make runs it
 * all: it collects bricks and toys and joins what is seen into one Solids, and LightAt asks that
 * solid how much shade falls on the ground's picture and on the corners of the walls. Shade is
 * thus baked into colours, and moving a brick or a toy changes ground and walls alike. Build does
 * the same for a single set of bricks, without ground or toys.
 */
#include "tools/make-content/common/Park.h"

#include <cmath>
#include <cstring>
#include <functional>
#include <numbers>

#include "engine/graphics/Mesh.h"
#include "engine/jobs/Jobs.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Surface.h"

using engine::Color;
using engine::Json;
using engine::Vector2;
using engine::Vector3;
using field::Smooth;

namespace park {

namespace {

// Angles below are in radians; what goes into Json is turned into degrees first.
constexpr float pi = std::numbers::pi_v<float>;
// A unit vector from a surface towards the sun, about (-0.45, 0.82, -0.37). LightAt walks along it
// and SunAngles derives the lamp's angles from it, so baked shade and lamp agree as long as both
// read it here.
const Vector3 toSun = glm::normalize(Vector3(-0.55F, 1, -0.45F));

// Tones that go with each other.
const Color lawn = Tone(0xA9D795);
const Color darkLawn = Tone(0x98CC8A);
const Color stone = Tone(0xF4E9DA);
const Color joint = Tone(0xDCCBB6);
const Color plaster = Tone(0xFFF7EC);
const Color coral = Tone(0xF4A48F);
const Color wood = Tone(0xDDAE82);
const Color sand = Tone(0xF1DDBF);
const Color snow = Tone(0xF9FCFF);

// The share is clamped, and callers count on it: Leaves and GroundAt pass values below 0 or above
// 1. The result's alpha is 1 whatever the inputs had, which is why GroundAt sets its alpha last.
Color Mix(Color a, Color b, float share) {
    share = std::clamp(share, 0.0F, 1.0F);
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}
Color Times(Color a, Vector3 light) { return {a.r * light.x, a.g * light.y, a.b * light.z, 1}; }

// The same two numbers give the same result in each run, so the park comes out alike each time.
// Unsigned arithmetic wraps, which makes negative cells fine. 24 bits are kept because a float
// holds them exactly; so the result is at least 0 and stays below 1.
float Hash(int x, int y) {
    auto n = uint32_t(x) * 374761393U + uint32_t(y) * 668265263U;
    n = (n ^ (n >> 13)) * 1274126177U;
    return float((n ^ (n >> 16)) & 0xFFFFFF) / float(0x1000000);
}

// --- What stands there

const Vector2 plaza(0, 0);
constexpr float plazaRadius = 7.5F;
const Vector2 drift(14.5F, -13);
constexpr float driftRadius = 6.5F;
/// Left, bottom, right and top of the basin.
constexpr float basin[] = {-20, -17, -10, -10};
// Depth of the floor below the ground at height 0. Steps and stepping stones start down there, and
// Water puts both the tub's floor and its collider at that height.
constexpr float basinDepth = 0.45F;

// Heights count from the ground at y = 0, and z grows from the front to the back. Paved leads its
// ways to the stairs, the slope and the door by numbers of its own, so whoever moves those here
// has to move the ways too.
std::vector<Brick> Bricks() {
    std::vector<Brick> bricks;
    auto add = [&](Vector3 least, Vector3 most, Color tone) {
        bricks.push_back({least, most, tone});
    };
    // A terrace with stairs and a slope.
    constexpr float top = 1.44F;
    add({7, 0, 11}, {21, top, 21}, stone);
    // Climbs towards +z. The steps are for the eye and don't collide; one unseen slope takes their
    // place for walking, so that characters glide up instead of bumping into each step.
    auto stairs = [&](Vector3 least, Vector3 most, int steps) {
        for (int i = 0; i < steps; ++i) {
            float front = least.z + (most.z - least.z) * float(i) / float(steps);
            float high = least.y + (most.y - least.y) * float(i + 1) / float(steps);
            bricks.push_back({{least.x, least.y, front},
                              {most.x, high, front + (most.z - least.z) / float(steps)},
                              i % 2 ? stone : sand,
                              false,
                              true,
                              false});
        }
        // The slope begins half a tread before the first step, which lets it pass close to the
        // middle of each. With 8 steps from z = 8.28 to 11 and 1.44 high, a tread is 0.34 and a
        // rise 0.18; the slope is at 0.169 in the middle of the first step and at 1.355 in the
        // middle of the last, whose top is 1.44.
        float tread = (most.z - least.z) / float(steps);
        bricks.push_back({{least.x, least.y, least.z - tread / 2}, most, stone, true, false, true});
    };
    stairs({9, 0, 8.28F}, {12.4F, top, 11}, 8);
    bricks.push_back({{15.2F, 0, 6}, {18.4F, top, 11}, sand, true});
    // A low wall around it, with a lid.
    auto rail = [&](Vector3 least, Vector3 most) {
        // Only x and z of the far corner count: the heights come from the terrace's top, so
        // callers pass 0 for most.y. With top at 1.44 the wall ends at 2.06 and its lid at 2.18.
        add(least, {most.x, top + 0.62F, most.z}, plaster);
        add({least.x - 0.06F, top + 0.62F, least.z - 0.06F},
            {most.x + 0.06F, top + 0.74F, most.z + 0.06F}, coral);
    };
    rail({7, top, 20.7F}, {21, 0, 21});
    rail({7, top, 11}, {7.3F, 0, 20.7F});
    rail({20.7F, top, 11}, {21, 0, 20.7F});
    // The three front pieces leave gaps from 8.9 to 12.5 and from 15.1 to 18.5, a tenth wider on
    // each side than the stairs (9 to 12.4) and the slope (15.2 to 18.4). The lids stick out by
    // 0.06 and so still leave the way free.
    rail({7.3F, top, 11}, {8.9F, 0, 11.3F});
    rail({12.5F, top, 11}, {15.1F, 0, 11.3F});
    rail({18.5F, top, 11}, {20.7F, 0, 11.3F});
    // A pergola.
    for (float x : {11.0F, 17.0F}) {
        for (float z : {14.5F, 18.5F}) {
            add({x - 0.14F, top, z - 0.14F}, {x + 0.14F, top + 2.6F, z + 0.14F}, wood);
        }
    }
    for (float z : {14.5F, 18.5F}) {
        add({10.3F, top + 2.6F, z - 0.1F}, {17.7F, top + 2.82F, z + 0.1F}, wood);
    }
    for (int i = 0; i < 9; ++i) {
        float x = 10.6F + 0.8F * float(i);
        add({x, top + 2.82F, 13.9F}, {x + 0.16F, top + 2.98F, 19.1F}, wood);
    }
    // Walls with doors and windows, open to the sky.
    auto wall = [&](Vector2 least, Vector2 most, float from, float to) {
        add({least.x, from, least.y}, {most.x, to, most.y}, plaster);
    };
    auto lid = [&](Vector2 least, Vector2 most) {
        add({least.x - 0.08F, 2.6F, least.y - 0.08F}, {most.x + 0.08F, 2.74F, most.y + 0.08F},
            coral);
    };
    constexpr float thick = 0.3F;
    wall({-21, 20}, {-9, 20 + thick}, 0, 2.6F);
    wall({-21, 10}, {-21 + thick, 20}, 0, 2.6F);
    lid({-21, 20}, {-9, 20 + thick});
    lid({-21, 10}, {-21 + thick, 20});
    // The front has a door between two windows.
    for (auto [left, right] :
         {std::pair(-21 + thick, -19.5F), {-18, -16}, {-14, -12}, {-10.5F, -9}}) {
        wall({left, 10}, {right, 10 + thick}, 0, 2.6F);
    }
    // Between the four full pieces lie three gaps. Those at -19.5 to -18 and -12 to -10.5 get a
    // sill of 0.9 and become windows; the one at -16 to -14 stays open down to the ground as the
    // door. The beam below spans them all from 2.2 up.
    for (auto [left, right] : {std::pair(-19.5F, -18.0F), {-12, -10.5F}}) {
        wall({left, 10}, {right, 10 + thick}, 0, 0.9F);
    }
    add({-21 + thick, 2.2F, 10}, {-9, 2.6F, 10 + thick}, plaster);
    lid({-21 + thick, 10}, {-9, 10 + thick});
    // One more inside, to go around.
    wall({-15 - thick, 13.5F}, {-15, 20}, 0, 2.6F);
    lid({-15 - thick, 13.5F}, {-15, 20});
    // The basin's edge.
    const auto [left, front, right, back] = basin;
    auto edge = [&](Vector2 least, Vector2 most) {
        add({least.x, 0, least.y}, {most.x, 0.06F, most.y}, stone);
    };
    // The front and back strips run past the corners by half a metre; the two at the sides end
    // between them, so that no two strips overlap and flicker.
    edge({left - 0.5F, front - 0.5F}, {right + 0.5F, front});
    edge({left - 0.5F, back}, {right + 0.5F, back + 0.5F});
    edge({left - 0.5F, front}, {left, back});
    edge({right, front}, {right + 0.5F, back});
    // Three steps of 0.17 lead from the floor at -0.45 up to the edge's 0.06. They are part of the
    // same helper, so here too an unseen slope is what one walks on.
    stairs({right - 3.5F, -basinDepth, back - 1.2F}, {right - 0.5F, 0.06F, back}, 3);
    // Stones to cross it.
    for (int i = 0; i < 4; ++i) {
        // The middles are at x = -18.9, -17.15, -15.4 and -13.65, which leaves 0.75 between stones
        // one metre wide. They zigzag by half a metre around the basin's middle line and end at
        // 0.1, above the water at -0.06.
        float x = left + 1.1F + 1.75F * float(i);
        float z = (front + back) / 2 + (i % 2 ? 0.5F : -0.5F);
        add({x - 0.5F, -basinDepth, z - 0.5F}, {x + 0.5F, 0.1F, z + 0.5F}, sand);
    }
    return bricks;
}

/// Something round that may stand in several places.
struct Toy {
    std::string name;
    // Distance to the surface in the toy's own space, negative inside, with the foot at the
    // origin. It serves twice: SaveToy makes the mesh from it, and Solids asks it for the shade on
    // ground and walls.
    Field solid;
    Vector3 least;
    // Besides bounding the mesh, most.y is taken as the toy's height, for the capsule in Make and
    // for the sphere that Solids::At tests first. It has to stay close to the real height.
    Vector3 most;
    float cell;
    /// How many its mesh keeps.
    size_t corners;
    std::function<Color(Vector3 at, Vector3 normal)> tone;
    /// What one bumps into; 0 for nothing.
    float radius;
    std::vector<Vector3> places;
};

// Five balls melted into each other, with 0.25 as the width of the seam. Leaves compares this with
// Trunk to tell leaf from wood, so the two stay separate functions.
float Crown(Vector3 p) {
    float leaves = field::Ball(p, {0, 3.1F, 0}, 1.25F);
    leaves = field::Join(leaves, field::Ball(p, {0.85F, 2.6F, 0.35F}, 0.85F), 0.25F);
    leaves = field::Join(leaves, field::Ball(p, {-0.8F, 2.7F, 0.5F}, 0.9F), 0.25F);
    leaves = field::Join(leaves, field::Ball(p, {-0.1F, 2.6F, -0.9F}, 0.9F), 0.25F);
    return field::Join(leaves, field::Ball(p, {0.2F, 3.9F, -0.1F}, 0.8F), 0.25F);
}
float Trunk(Vector3 p) { return field::Limb(p, {0, -0.2F, 0}, {0.05F, 2.2F, 0}, 0.24F, 0.14F); }
float Tree(Vector3 p) { return std::min(Crown(p), Trunk(p)); }

std::function<Color(Vector3, Vector3)> Leaves(Color low, Color high) {
    return [=](Vector3 p, Vector3) {
        // Whichever part is nearer to the point owns it, so the bark ends just where the crown
        // begins. Above it the tone runs from low at a height of 1.8 to high at 4.4.
        if (Trunk(p) < Crown(p)) return Tone(0xB98C6B);
        return Mix(low, high, (p.y - 1.8F) / 2.6F);
    };
}

float Cone(Vector3 p, float bottom, float top, float radius) {
    float share = std::clamp((p.y - bottom) / (top - bottom), 0.0F, 1.0F);
    // At the tip 8 percent of the radius remain, so that the cone doesn't end in a point too thin
    // for the mesh's cells.
    float side = glm::length(Vector2(p.x, p.z)) - radius * (1 - share * 0.92F);
    // The distance to a slanted side, measured level, is too long. For the widest tier, which
    // loses 1.06 over a height of 1.4, it grows by about 1.25 per metre; 0.8 brings that back to
    // 1. Without it, whoever steps along a ray by this distance could jump through. The 0.06 at
    // the end fattens the whole cone.
    return std::max(side * 0.8F, std::max(bottom - p.y, p.y - top)) - 0.06F;
}
float Pine(Vector3 p) {
    float needles = std::min(
        {Cone(p, 0.7F, 2.1F, 1.15F), Cone(p, 1.5F, 2.9F, 0.9F), Cone(p, 2.3F, 3.8F, 0.65F)});
    return std::min(needles, field::Limb(p, {0, -0.2F, 0}, {0, 1, 0}, 0.16F, 0.14F));
}

float Snowman(Vector3 p) {
    float body = field::Join(field::Ball(p, {0, 0.42F, 0}, 0.5F),
                             field::Ball(p, {0, 1.08F, 0}, 0.36F), 0.06F);
    body = field::Join(body, field::Ball(p, {0, 1.57F, 0}, 0.26F), 0.05F);
    float nose = field::Limb(p, {0, 1.57F, 0.22F}, {0, 1.55F, 0.5F}, 0.05F, 0.012F);
    float hat = std::min(field::Limb(p, {0, 1.79F, 0}, {0, 1.8F, 0}, 0.24F, 0.24F),
                         field::Limb(p, {0, 1.8F, 0}, {0.03F, 2.0F, 0}, 0.17F, 0.16F));
    // Cuts the hat off flat below 1.75: the greater of two distances keeps what lies in both.
    // SnowmansTone uses the same height to tell hat from head, so change both together.
    hat = std::max(hat, 1.75F - p.y);
    return std::min({body, nose, hat});
}
Color SnowmansTone(Vector3 p, Vector3) {
    if (p.y > 1.75F) return coral;
    // The head's ball reaches to z = 0.26, so what lies beyond 0.27 at this height is the nose.
    // The nose runs from z = 0.22 to 0.5 in the field.
    if (p.z > 0.27F && std::abs(p.x) < 0.08F && std::abs(p.y - 1.56F) < 0.07F)
        return Tone(0xF59A4B);
    auto dot = [&](float x, float y, float size) {
        return glm::length(Vector2(p.x - x, p.y - y)) < size;
    };
    // The dots are measured in x and y alone and would show on the back as well, hence the test
    // for z below. The first two sit on the belly, the two at a height of 1.64 are the eyes.
    bool isButton = dot(0, 1.2F, 0.045F) || dot(0, 1.02F, 0.045F) || dot(0.09F, 1.64F, 0.034F) ||
                    dot(-0.09F, 1.64F, 0.034F);
    if (p.z > 0 && isButton) return Tone(0x5A5060);
    return snow;
}

std::vector<Toy> Toys() {
    std::vector<Toy> toys = {
        {"Tree",
         Tree,
         {-2.3F, 0, -2.3F},
         {2.3F, 5, 2.3F},
         0.14F,
         700,
         Leaves(Tone(0x7FBF83), Tone(0xB6E09A)),
         0.25F,
         {}},
        {"Blossom",
         Tree,
         {-2.3F, 0, -2.3F},
         {2.3F, 5, 2.3F},
         0.14F,
         700,
         Leaves(Tone(0xF2A6BC), Tone(0xFFDCE4)),
         0.25F,
         {}},
        {"Pine",
         Pine,
         {-1.5F, 0, -1.5F},
         {1.5F, 4.1F, 1.5F},
         0.12F,
         700,
         [](Vector3 p, Vector3 normal) {
             // The lowest tier of needles ends at about 0.64, so below 0.68 it is mostly trunk.
             // Higher up snow lies where the surface faces upwards; a little noise frays its
             // border.
             if (p.y < 0.68F) return Tone(0xA97F62);
             return Mix(Tone(0x79B39B), snow,
                        Smooth(0.25F, 0.55F, normal.y + 0.1F * Noise({p.x * 5, p.z * 5})));
         },
         0.3F,
         {{11, 0, -17.5F}, {18.2F, 0, -16.4F}, {19.4F, 0, -10.6F}}},
        {"Snowman",
         Snowman,
         {-0.7F, 0, -0.7F},
         {0.7F, 2.2F, 0.7F},
         0.035F,
         2600,
         SnowmansTone,
         0.45F,
         {{15.4F, 0, -14}}},
    };
    // Places of the first two are filled in by index, so Tree and Blossom have to stay at the
    // front of the list.
    toys[0].places = {{-25, 0, 24},    {-25.2F, 0, 6}, {-24.6F, 0, -7}, {-23.5F, 0, -21},
                      {25, 0, 25},     {24.6F, 0, 7},  {25, 0, -3},     {-3, 0, 25},
                      {24.4F, 0, -22}, {-12, 0, 25.4F}};
    toys[1].places = {{-11.5F, 0, 2.4F}, {12, 0, 1},   {-13.5F, 0, -5}, {4, 0, 18}, {-4.5F, 0, 14},
                      {13, 0, 25.2F},    {-6, 0, -21}, {6, 0, -22},     {5, 0, -13}};
    return toys;
}

// --- Light

/// All that throws shade, as one solid; without the ground.
class Solids {
public:
    explicit Solids(const std::vector<Brick>& bricks) : bricks_(bricks) {}
    Solids(const std::vector<Brick>& bricks, const std::vector<Toy>& toys) : bricks_(bricks) {
        for (const Toy& toy : toys) {
            for (Vector3 place : toy.places) placed_.push_back({toy.solid, place, toy.most.y});
        }
    }
    /// Only those that can shade something between the two.
    Solids Near(Vector3 least, Vector3 most) const {
        // Has to cover how far LightAt looks. Its ray is up to 9 long, which is about 4 sideways
        // in x; there a solid still dims the sun from 0.9 away. Together that is some 5 metres, so
        // 6 is enough. Whoever lengthens the ray or lowers the sun has to raise this, or shade
        // breaks off at the borders of tiles and bricks.
        constexpr float reach = 6;
        auto isNear = [&](Vector3 from, Vector3 to) {
            return from.x < most.x + reach && to.x > least.x - reach && from.z < most.z + reach &&
                   to.z > least.z - reach;
        };
        Solids near({});
        for (const Brick& brick : bricks_) {
            if (isNear(brick.least, brick.most)) near.bricks_.push_back(brick);
        }
        for (const Placed& toy : placed_) {
            // Toys count as squares of 5 metres around their place, a little more than the widest
            // of them, the trees with 2.3 to each side.
            if (isNear(toy.place - 2.5F, toy.place + 2.5F)) near.placed_.push_back(toy);
        }
        return near;
    }
    // Signed distance to the nearest solid, negative inside one. Nothing is reported as farther
    // than 5, which is also the answer for an empty set; LightAt takes that as fully lit.
    float At(Vector3 p) const {
        float nearest = 5;
        for (const Brick& brick : bricks_) {
            Vector3 middle = (brick.least + brick.most) / 2.0F;
            // By symmetry one corner of the box stands for all eight: q tells how far the point is
            // beyond each pair of sides. Outside, the positive parts make up the distance; inside,
            // all are negative and the greatest names the nearest side.
            Vector3 q = glm::abs(p - middle) - (brick.most - brick.least) / 2.0F;
            float gap =
                glm::length(glm::max(q, Vector3(0))) + std::min(std::max({q.x, q.y, q.z}), 0.0F);
            // Keeps the part of the box below the slanted top. The height above a slope is more
            // than the distance to it; for the park's ramp, 1.44 high and 5 long, the factor would
            // be 0.96, so 0.95 stays just below.
            if (brick.isSlope) gap = std::max(gap, (p.y - TopOf(brick, p.z)) * 0.95F);
            nearest = std::min(nearest, gap);
        }
        for (const Placed& toy : placed_) {
            Vector3 middle = toy.place + Vector3(0, toy.height / 2, 0);
            // The toy's field is costly, so a sphere around it is asked first: if even that is no
            // nearer than what was found, the toy can't be either. For a tree of height 5 it has
            // its middle at 2.5 and a radius of 3.75. A toy much wider than high would stick out
            // of it and lose shade.
            if (glm::length(p - middle) - toy.height * 0.75F < nearest)
                nearest = std::min(nearest, toy.solid(p - toy.place));
        }
        return nearest;
    }
    // Top of the brick at that z. A slope rises from least.y at the front to most.y at the back;
    // beyond its ends the height stays level because the share is clamped.
    static float TopOf(const Brick& brick, float z) {
        if (!brick.isSlope) return brick.most.y;
        float share = (z - brick.least.z) / (brick.most.z - brick.least.z);
        return brick.least.y + (brick.most.y - brick.least.y) * std::clamp(share, 0.0F, 1.0F);
    }

private:
    struct Placed {
        Field solid;
        Vector3 place;
        float height;
    };
    std::vector<Brick> bricks_;
    std::vector<Placed> placed_;
};

/// What the light of sky and sun is multiplied by, where a surface lies among others.
Vector3 LightAt(const Solids& solids, Vector3 p, Vector3 normal) {
    float hidden = 0;
    // Three probes along the normal, each with a third of the weight. In the open the nearest
    // solid is as far away as the surface itself, so a probe adds nothing. With a wall only 0.07
    // from the probe at 0.35, it adds (1 - 0.2) / 3, about 0.27.
    for (float reach : {0.12F, 0.35F, 0.9F}) {
        Vector3 q = p + normal * reach;
        // The ground is no part of Solids, so its distance is simply the height.
        float gap = std::min(solids.At(q), q.y);
        // For surfaces that face up at or below the ground the height says nothing: on a step in
        // the basin it would be negative, and the step would count as buried.
        if (normal.y > 0.9F && p.y < 0.01F) gap = solids.At(q);
        hidden += std::clamp(1 - gap / reach, 0.0F, 1.0F) / 3;
    }
    float sun = 1;
    // Surfaces turned away from the sun keep a sun of 1 and are dimmed by their surroundings
    // alone; walking a ray from them would only hit their own solid.
    if (glm::dot(normal, toSun) > 0.05F) {
        for (float way = 0.1F; way < 9 && sun > 0;) {
            float gap = solids.At(p + normal * 0.04F + toSun * way);
            // Gives shade a soft border that widens with the distance to what throws it. A ray
            // that just grazes gets 0.5; full light needs a gap of a tenth of the way, and
            // darkness the same depth inside. At 4 metres that is a border from -0.4 to 0.4. The
            // darkest spot on the way counts.
            sun = std::min(sun, 0.5F + 5 * gap / way);
            // The gap is how far one can go without hitting anything. At least 0.06 keeps the walk
            // from standing still at a surface or inside a solid, at most 0.8 keeps it from
            // striding past the soft border.
            way += std::clamp(gap, 0.06F, 0.8F);
        }
        sun = Smooth(0, 1, sun);
    }
    Vector3 shade(0.74F, 0.79F, 0.90F);
    // Shade is bluish and never black: with no sun and all probes hidden, 0.58 of the shade's tone
    // remains.
    return (shade + (Vector3(1) - shade) * sun) * (1 - 0.42F * hidden);
}

engine::Color32 ToBytes(Color color) {
    // Adding 0.5 before the cut rounds to the nearest step; clamping first keeps the cast within 0
    // to 255.
    auto byte = [](float share) { return uint8_t(std::clamp(share, 0.0F, 1.0F) * 255 + 0.5F); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

// --- Meshes

/// A four-sided patch in cells of that size, each corner with its light.
void AddPatch(engine::Geometry& geometry, const Solids& solids, float cell, Color tone,
              Vector3 normal, const std::function<Vector3(float s, float t)>& at) {
    // Rounds down, so cells may be longer than asked for, but there is at least one: an edge of
    // 0.3 in cells of 0.5 stays whole. Below, the longer of two opposite edges decides, since the
    // sides of a slope are higher at one end.
    auto cells = [&](Vector3 a, Vector3 b) { return std::max(1, int(glm::length(b - a) / cell)); };
    int wide = std::max(cells(at(0, 0), at(1, 0)), cells(at(0, 1), at(1, 1)));
    int high = std::max(cells(at(0, 0), at(0, 1)), cells(at(1, 0), at(1, 1)));
    // Corners are added behind those already there and not shared with other patches, so each face
    // keeps its own normal and hard edges. The geometry needs its first part before the call.
    auto first = uint32_t(geometry.positions.size());
    for (int j = 0; j <= high; ++j) {
        for (int i = 0; i <= wide; ++i) {
            Vector3 p = at(float(i) / float(wide), float(j) / float(high));
            geometry.positions.push_back(p);
            geometry.normals.push_back(normal);
            geometry.colors.push_back(ToBytes(Times(tone, LightAt(solids, p, normal))));
        }
    }
    // Measured through the middle of the patch, because an edge may have shrunk to a point, as at
    // the low end of a slope's side. The sign then tells whether the triangles must be wound the
    // other way to face along the normal, so callers may give their corners in either direction.
    Vector3 across = at(1, 0.5F) - at(0, 0.5F);
    Vector3 along = at(0.5F, 1) - at(0.5F, 0);
    bool isTurned = glm::dot(glm::cross(along, across), normal) < 0;
    for (int j = 0; j < high; ++j) {
        for (int i = 0; i < wide; ++i) {
            uint32_t a = first + uint32_t(j * (wide + 1) + i);
            uint32_t b = a + uint32_t(wide) + 1;
            if (isTurned) {
                for (uint32_t corner : {a, b + 1, b, a, a + 1, b + 1})
                    geometry.parts[0].push_back(corner);
            } else {
                for (uint32_t corner : {a, b, b + 1, a, b + 1, a + 1})
                    geometry.parts[0].push_back(corner);
            }
        }
    }
}

engine::Geometry MeshOf(const std::vector<Brick>& bricks, const Solids& solids, float cell) {
    std::vector<engine::Geometry> pieces(bricks.size());
    // Bricks are lit at the same time. Each job writes to its own piece alone, and the pieces are
    // joined in the bricks' order afterwards, so the mesh doesn't depend on which job ends first.
    engine::Jobs::Each(bricks.size(), [&](size_t index) {
        const Brick& brick = bricks[index];
        engine::Geometry& piece = pieces[index];
        piece.parts.resize(1);
        Vector3 a = brick.least;
        Vector3 b = brick.most;
        Solids near = solids.Near(a, b);
        auto top = [&](float z) { return Solids::TopOf(brick, z); };
        auto patch = [&](Vector3 normal, const std::function<Vector3(float, float)>& at) {
            AddPatch(piece, near, cell, brick.tone, normal, at);
        };
        auto mix = [](float from, float to, float share) { return from + (to - from) * share; };
        // Upright for a flat brick, where both tops are equal. For a slope it leans back towards
        // the front: a rise of 1.44 over 5 gives about (0, 0.96, -0.28).
        Vector3 up = glm::normalize(Vector3(0, b.z - a.z, top(a.z) - top(b.z)));
        patch(up, [&](float s, float t) {
            float z = mix(a.z, b.z, t);
            return Vector3(mix(a.x, b.x, s), top(z), z);
        });
        for (float side : {-1.0F, 1.0F}) {
            patch({side, 0, 0}, [&](float s, float t) {
                float z = mix(a.z, b.z, s);
                return Vector3(side < 0 ? a.x : b.x, mix(a.y, top(z), t), z);
            });
            float z = side < 0 ? a.z : b.z;
            // A slope has no height at its front end, so there is no face to build there.
            if (top(z) <= a.y) continue;
            patch({0, 0, side}, [&](float s, float t) {
                return Vector3(mix(a.x, b.x, s), mix(a.y, top(z), t), z);
            });
        }
        // Undersides near the ground can't be seen and are left out; beams and lids get theirs.
        if (a.y > 0.3F) {
            patch({0, -1, 0}, [&](float s, float t) {
                return Vector3(mix(a.x, b.x, s), a.y, mix(a.z, b.z, t));
            });
        }
    });
    engine::Geometry whole;
    whole.parts.resize(1);
    for (const engine::Geometry& piece : pieces) {
        auto first = uint32_t(whole.positions.size());
        whole.positions.insert(whole.positions.end(), piece.positions.begin(),
                               piece.positions.end());
        whole.normals.insert(whole.normals.end(), piece.normals.begin(), piece.normals.end());
        whole.colors.insert(whole.colors.end(), piece.colors.begin(), piece.colors.end());
        // Each piece counts its corners from 0, so they are shifted by those already in the whole.
        for (uint32_t corner : piece.parts[0]) whole.parts[0].push_back(first + corner);
    }
    return whole;
}

void SaveToy(const Toy& toy) {
    Surface skin = SkinOf(toy.solid, toy.least - 0.3F, toy.most + 0.3F, toy.cell);
    // Small marks need their corners.
    skin = Simplify(skin, toy.corners, [&](Vector3 p) {
        Color here = toy.tone(p, {0, 0, 1});
        Color beside = toy.tone(p + toy.cell, {0, 0, 1});
        return std::abs(here.r - beside.r) + std::abs(here.b - beside.b) > 0.2F ? 60.0F : 1.0F;
    });
    engine::Geometry geometry;
    geometry.positions = skin.points;
    geometry.normals = NormalsOf(toy.solid, skin.points);
    geometry.parts = {skin.triangles};
    for (size_t i = 0; i < skin.points.size(); ++i) {
        Vector3 p = skin.points[i];
        Vector3 normal = geometry.normals[i];
        float hidden = 0;
        // The mesh is shared by all places, so just the toy itself and the ground below it may
        // darken it, not its neighbours or the sun. Fully hidden corners keep 0.66 of red but 0.80
        // of blue.
        for (float reach : {0.15F, 0.5F}) {
            Vector3 q = p + normal * reach;
            hidden += std::clamp(1 - std::min(toy.solid(q), q.y) / reach, 0.0F, 1.0F) / 2;
        }
        Vector3 light = Vector3(1) - Vector3(0.34F, 0.30F, 0.20F) * hidden;
        geometry.colors.push_back(ToBytes(Times(toy.tone(p, normal), light)));
    }
    Save("maps/" + toy.name + ".mesh", engine::Mesh(std::move(geometry)));
}

Json Model(const std::string& mesh, const std::string& material) {
    Json model = Json::Object();
    model.Set("type", "Model").Set("mesh", "maps/" + mesh);
    model.Set("materials", std::move(Json::List().Add("maps/" + material)));
    return model;
}
Json Object(const std::string& name, Vector3 at, Json components) {
    Json object = Json::Object();
    // What characters stand on.
    object.Set("name", name).Set("layer", "Environment");
    // Without "at" the object stays at the origin, where meshes with park coordinates belong.
    if (at != Vector3(0)) object.Set("at", ToJson(at));
    return std::move(object.Set("components", std::move(components)));
}
Json Box(Vector3 least, Vector3 most) {
    Json box = Json::Object();
    box.Set("type", "Collider").Set("center", ToJson((least + most) / 2.0F));
    return std::move(box.Set("size", ToJson(most - least)));
}

// --- The ground's picture

/// Below 0 on paved ways.
float Paved(Vector2 p) {
    auto way = [&](Vector2 a, Vector2 b, float wide) {
        return field::Limb({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0}, wide, wide);
    };
    // The nearest shape wins, so overlapping ways and the plaza merge into one area. The ends fit
    // Bricks: the stairs, the slope, the door of the walls and the basin's right side, in that
    // order after the long way to the front.
    float nearest = glm::length(p - plaza) - plazaRadius;
    nearest = std::min(nearest, way({0, 0}, {0, -half + 2.4F}, 1.8F));
    nearest = std::min(nearest, way({4, 3}, {10.7F, 7.4F}, 1.3F));
    nearest = std::min(nearest, way({10.7F, 6.8F}, {16.8F, 5.2F}, 1.3F));
    nearest = std::min(nearest, way({-4, 3}, {-15, 9}, 1.3F));
    nearest = std::min(nearest, way({-4, -3}, {-9, -12}, 1.3F));
    return std::min(nearest, way({4, -3}, {10, -9}, 1.3F));
}

Color Stones(Vector2 p) {
    Vector2 gap = p - plaza;
    float radius = glm::length(gap);
    float line = 1;  // distance to the nearest joint
    float number = 0;
    if (radius < plazaRadius) {
        float ring = std::floor(radius / 1.25F);
        // Ring 0 is one round stone. Farther out each ring has eight more than the one before,
        // which keeps them of similar length: 8 in the first, 24 in the third. Odd rings are
        // turned by half a stone so that joints don't line up.
        float stones = std::max(1.0F, ring * 8);
        float turn =
            (std::atan2(gap.y, gap.x) / (2 * pi) + 0.5F) * stones + 0.5F * std::fmod(ring, 2.0F);
        // Turns the gap from a share of a stone into metres, so that joints are equally wide in
        // all rings. In ring 3 at a radius of 4.4, a tenth of a stone is 0.1 / 24 of the way
        // around, about 0.115.
        float aside = std::abs(turn - std::round(turn)) / stones * 2 * pi * radius;
        float along = std::abs(radius / 1.25F - std::round(radius / 1.25F)) * 1.25F;
        line = ring > 0 ? std::min(aside, along) : along;
        number = Hash(int(std::floor(turn)), int(ring));
        if (ring == 0) return Mix(coral, joint, Smooth(0.05F, 0.02F, line));
        if (ring == 3)
            return Mix(Mix(sand, coral, 0.28F + 0.1F * number), joint, Smooth(0.05F, 0.02F, line));
    } else {
        float row = std::floor(p.y / 0.8F);
        // Stones of 1.2 by 0.8, with every other row shifted by half a stone.
        float x = p.x / 1.2F + 0.5F * std::fmod(std::abs(row), 2.0F);
        line = std::min(std::abs(p.y / 0.8F - std::round(p.y / 0.8F)) * 0.8F,
                        std::abs(x - std::round(x)) * 1.2F);
        number = Hash(int(std::floor(x)), int(row));
    }
    return Mix(Mix(stone, sand, 0.55F * number), joint, 0.8F * Smooth(0.05F, 0.02F, line));
}

/// With an alpha that tells how much grass grows there.
Color GroundAt(Vector2 p) {
    float stripe = Smooth(-0.25F, 0.25F, std::sin((p.x + p.y) * pi / 4));
    // The sum runs from -0.1 to 1, and Mix cuts off what is below 0; so some spots are pure lawn
    // in spite of the stripes.
    Color color = Mix(lawn, darkLawn, 0.35F * stripe + 0.75F * Noise(p * 0.22F) - 0.1F);
    // Flowers in the meadow, away from where one walks.
    Vector2 cell = glm::floor(p * 1.6F);
    // One number per cell of 0.625 metres decides twice: whether a flower grows, in at most 16
    // percent of the cells, and further down its tone. Where the meadow thins out and the limit
    // falls below 0.05, only the first tone is left.
    float chance = Hash(int(cell.x), int(cell.y));
    float paved = Paved(p);
    if (chance < 0.16F * Smooth(0.45F, 0.65F, Noise(p * 0.13F + 40.0F)) && paved > 0.8F) {
        // The middle stays between 0.3 and 0.7 of the cell. A flower's radius of 0.1 metres is
        // 0.16 of a cell, so it never reaches the border; it would be cut off there, as a point
        // looks at its own cell alone.
        Vector2 middle =
            (cell + 0.3F + 0.4F * Vector2(Hash(int(cell.y), 7), Hash(int(cell.x), 3))) / 1.6F;
        float away = glm::length(p - middle);
        Color petal = chance < 0.05F ? Tone(0xFFD9E2) : (chance < 0.1F ? Tone(0xFFF3B8) : snow);
        color = Mix(color, petal, Smooth(0.1F, 0.07F, away));
        color = Mix(color, Tone(0xF7C35F), Smooth(0.045F, 0.025F, away));
    }
    float grass = 1;
    if (paved < 0.25F) {
        // From 0.25 down to 0.02 lies a pale kerb, blended into the lawn over its outer 5
        // centimetres; the stones begin inside it.
        color = Mix(color, paved < 0.02F ? Stones(p) : Tone(0xFFF9F0), Smooth(0.25F, 0.2F, paved));
        grass = 0.25F;
    }
    // Below 0 inside the drift. Noise moves the border by up to 0.8 in or out, so that it isn't a
    // circle; snow then fades in from 0.5 outside to 0.35 inside.
    float white = glm::length(p - drift) - driftRadius + 1.6F * (Noise(p * 0.6F) - 0.5F);
    float share = Smooth(0.5F, -0.35F, white);
    color = Mix(color, Mix(snow, Tone(0xE3EEFA), Noise(p * 0.9F) * 0.8F), share);
    // Has to come last, since each Mix sets alpha to 1. Lawn has 1, paving 0.25, and full snow
    // leaves 0.15 of either.
    color.a = grass * (1 - share * 0.85F);
    return color;
}

void SaveGround(const Solids& solids) {
    // Light changes slowly: a pixel for each decimetre is enough.
    constexpr int coarse = 560;
    std::vector<Vector3> light(size_t(coarse) * coarse);
    // From a share of the picture to metres, -half to half. Ground computes the opposite for its
    // uv, so the two must change together.
    auto place = [](float share) { return (share * 2 - 1) * half; };
    constexpr size_t tile = 28;
    // The tile has to divide the picture evenly, or a strip at the far sides would stay black.
    // Here 20 by 20 tiles cover all 560 pixels.
    constexpr size_t tiles = coarse / tile;
    engine::Jobs::Each(tiles * tiles, [&](size_t index) {
        auto at = [&](size_t x, size_t y) {
            return Vector3(place((float(x) + 0.5F) / coarse), 0, place((float(y) + 0.5F) / coarse));
        };
        size_t left = index % tiles * tile;
        size_t front = index / tiles * tile;
        // Solids are sorted out once per tile, not per pixel, which is what makes so many rays
        // affordable. Tiles don't overlap, so jobs never write to the same pixel.
        Solids near = solids.Near(at(left, front), at(left + tile, front + tile));
        for (size_t y = front; y < front + tile; ++y) {
            for (size_t x = left; x < left + tile; ++x)
                light[y * coarse + x] = LightAt(near, at(x, y), {0, 1, 0});
        }
    });
    auto lightAt = [&](float u, float v) {
        // Light was taken at the middles of pixels, hence the half. The upper limit of 558.999
        // makes 558 the last whole number, so that the neighbours at i + 1 and j + 1 still exist.
        float x = std::clamp(u * coarse - 0.5F, 0.0F, coarse - 1.001F);
        float y = std::clamp(v * coarse - 0.5F, 0.0F, coarse - 1.001F);
        auto i = size_t(x);
        auto j = size_t(y);
        const Vector3* row = &light[j * coarse + i];
        Vector3 low = glm::mix(row[0], row[1], x - float(i));
        return glm::mix(low, glm::mix(row[coarse], row[coarse + 1], x - float(i)), y - float(j));
    };
    constexpr int size = 2048;
    engine::Image image(size, size);
    engine::Jobs::Each(size, [&](size_t y) {
        for (size_t x = 0; x < size; ++x) {
            float u = (float(x) + 0.5F) / size;
            float v = (float(y) + 0.5F) / size;
            Color color = GroundAt({place(u), place(v)});
            Color lit = Times(color, lightAt(u, v));
            // Times sets alpha to 1, so the amount of grass is put back.
            lit.a = color.a;
            engine::Color32 bytes = ToBytes(lit);
            std::memcpy(&image.pixels[(y * size + x) * 4], &bytes, 4);
        }
    });
    SavePicture("maps/Park.png", std::move(image));
}

/// A ground with a hole for the basin; the whole park is one picture.
Json Ground() {
    const auto [left, front, right, back] = basin;
    engine::Geometry geometry;
    geometry.parts.resize(1);
    Json components = Json::List().Add(Model("Ground", "Park"));
    // Two strips over the full width in front of and behind the basin, and two short ones beside
    // it. Each also gets a collider one metre thick with its top at 0; their sides serve as the
    // basin's walls.
    for (const engine::Rect& rect : {engine::Rect{-half, -half, half * 2, front + half},
                                     engine::Rect{-half, back, half * 2, half - back},
                                     engine::Rect{-half, front, left + half, back - front},
                                     engine::Rect{right, front, half - right, back - front}}) {
        auto first = uint32_t(geometry.positions.size());
        for (Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            Vector2 p = Vector2(rect.x, rect.y) + corner * Vector2(rect.width, rect.height);
            geometry.positions.emplace_back(p.x, 0, p.y);
            geometry.normals.emplace_back(0, 1, 0);
            geometry.uv.push_back(p / (half * 2) + 0.5F);
        }
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) geometry.parts[0].push_back(first + corner);
        components.Add(Box({rect.x, -1, rect.y}, {rect.x + rect.width, 0, rect.y + rect.height}));
    }
    Save("maps/Ground.mesh", engine::Mesh(std::move(geometry)));
    return Object("Ground", {}, std::move(components));
}

Json Water() {
    const auto [left, front, right, back] = basin;
    std::vector<Brick> walls;
    engine::Geometry tub;
    tub.parts.resize(1);
    // An empty set, because AddPatch wants one; the light it computes is replaced further down.
    Solids nothing({});
    Color tile = Tone(0xBFE6EC);
    // Spans a patch from corner a towards b and c. The normals point into the basin, and AddPatch
    // winds the triangles to match them.
    auto patch = [&](Vector3 normal, Vector3 a, Vector3 b, Vector3 c) {
        AddPatch(tub, nothing, 0.5F, tile, normal,
                 [=](float s, float t) { return a + (b - a) * s + (c - a) * t; });
    };
    float deep = -basinDepth;
    patch({0, 1, 0}, {left, deep, front}, {right, deep, front}, {left, deep, back});
    patch({1, 0, 0}, {left, deep, front}, {left, 0, front}, {left, deep, back});
    patch({-1, 0, 0}, {right, deep, front}, {right, 0, front}, {right, deep, back});
    patch({0, 0, 1}, {left, deep, front}, {left, 0, front}, {right, deep, front});
    patch({0, 0, -1}, {left, deep, back}, {left, 0, back}, {right, deep, back});
    // Light is caught in it; towards the ground it darkens.
    for (size_t i = 0; i < tub.positions.size(); ++i) {
        Vector3 p = tub.positions[i];
        float edge = std::min({p.x - left, right - p.x, p.z - front, back - p.z});
        // Full tone from one metre inside, 0.86 at the edge. Corners on the walls have a distance
        // of 0, so the walls are dark from top to bottom.
        tub.colors[i] = ToBytes(Times(tile, Vector3(0.86F + 0.14F * Smooth(0, 1, edge))));
    }
    Save("maps/Basin.mesh", engine::Mesh(std::move(tub)));

    engine::Geometry surface;
    surface.positions = {{left, 0, front}, {left, 0, back}, {right, 0, back}, {right, 0, front}};
    surface.normals = std::vector<Vector3>(4, {0, 1, 0});
    surface.parts = {{0, 1, 2, 0, 2, 3}};
    Save("maps/Water.mesh", engine::Mesh(std::move(surface)));

    // The mesh lies at 0 and the object lowers it, so the water's height is set in this one place.
    // It is a child of the basin and has no collider: one wades on the floor below.
    Json water = Object("Water", {0, -0.06F, 0}, Json::List().Add(Model("Water", "Water")));
    Json basinObject = Object("Basin", {},
                              Json::List()
                                  .Add(Model("Basin", "Toy"))
                                  .Add(Box({left, deep - 1, front}, {right, deep, back})));
    return std::move(basinObject.Set("children", std::move(Json::List().Add(std::move(water)))));
}

void SaveMaterials() {
    Write("maps/Toy.material",
          R"({"shader": "Lit", "_Wrap": 0.5, "_Rim": 0.1, "_Shade": "#FFF3F0"})");
    Write(
        "maps/Park.material",
        R"({"shader": "Ground", "_MainTex": {"texture": "maps/Park"}, "_Detail": {"texture": "maps/Grass", "wrap": "Repeat"}})");
    Write("maps/Water.material",
          R"({"shader": "Water", "_MainTex": {"texture": "maps/Ripples", "wrap": "Repeat"}})");
    constexpr int size = 256;
    engine::Image grass(size, size);
    engine::Image ripples(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Blades stand up: the noise is four times as high as wide.
            Vector2 p(float(x) / size, float(y) / size);
            float blades =
                0.6F * Noise(p * Vector2(64, 16), 64) + 0.4F * Noise(p * Vector2(128, 32), 128);
            // Bright lines where two drops' circles would meet.
            float first = 9;
            float second = 9;
            for (int i = -1; i <= 1; ++i) {
                for (int j = -1; j <= 1; ++j) {
                    // The nearest drop may lie in a neighbouring cell, so all nine around the
                    // point are looked at.
                    Vector2 cell = glm::floor(p * 6.0F) + Vector2(i, j);
                    // Cells beyond the border take their drop from the opposite side, so that the
                    // picture repeats without a seam: cell -1 becomes 5 and cell 6 becomes 0. The
                    // drop's place still counts from the cell as it was.
                    int u = (int(cell.x) + 6) % 6;
                    int v = (int(cell.y) + 6) % 6;
                    Vector2 drop = cell + Vector2(Hash(u, v), Hash(v + 9, u));
                    float away = glm::length(p * 6.0F - drop);
                    // Has to come before first changes, as the old nearest becomes the second.
                    // With first 0.4, second 0.9 and a new drop at 0.3, second becomes 0.4 and
                    // then first 0.3.
                    second = std::min(second, std::max(first, away));
                    first = std::min(first, away);
                }
            }
            // Both distances are equal halfway between two drops: there the line is brightest, and
            // it fades out at a difference of 0.22.
            float line = Smooth(0.22F, 0, second - first);
            uint8_t* pixel = &grass.pixels[size_t(y * size + x) * 4];
            std::fill_n(pixel, 3, uint8_t(blades * 255));
            pixel[3] = 255;
            pixel = &ripples.pixels[size_t(y * size + x) * 4];
            std::fill_n(pixel, 3, uint8_t(line * 255));
            pixel[3] = 255;
        }
    }
    SavePicture("maps/Grass.png", std::move(grass));
    SavePicture("maps/Ripples.png", std::move(ripples));
}

}  // namespace

// Takes red from the highest of three bytes: 0xF4A48F gives about 0.957, 0.643 and 0.561, with an
// alpha of 1.
Color Tone(uint32_t rgb) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
}

// Random values at whole coordinates, blended in between; the result is at least 0 and below 1. It
// repeats after the period, which must be above 0, in both directions.
float Noise(Vector2 at, int period) {
    Vector2 cell = glm::floor(at);
    Vector2 share = at - cell;
    // Eases the share in and out, so that the slope is 0 at each whole coordinate and the cells
    // don't show as creases.
    share = share * share * (3.0F - 2.0F * share);
    auto corner = [&](int i, int j) {
        // The remainder of a negative number is negative in C++, so the period is added and taken
        // off again: with 64, a value of -1 becomes 63 and 64 becomes 0.
        auto wrapped = [&](float value) { return (int(value) % period + period) % period; };
        return Hash(wrapped(cell.x + float(i)), wrapped(cell.y + float(j)));
    };
    float low = corner(0, 0) + (corner(1, 0) - corner(0, 0)) * share.x;
    float high = corner(0, 1) + (corner(1, 1) - corner(0, 1)) * share.x;
    return low + (high - low) * share.y;
}

Json ToJson(Vector3 vector) {
    return std::move(Json::List().Add(vector.x).Add(vector.y).Add(vector.z));
}

Vector3 SunAngles() {
    // Angles for a lamp that shines along its +z, away from toSun: about 54.6 degrees down and
    // 50.7 around.
    return {glm::degrees(std::asin(toSun.y)), glm::degrees(std::atan2(-toSun.x, -toSun.z)), 0};
}

// For plain boxes: isSeen and isSolid aren't asked here, and each brick collides as its whole box,
// slopes too. Bricks shade each other and the ground at height 0 darkens them.
Json Build(const std::string& name, const std::vector<Brick>& bricks, float cell) {
    Save("maps/" + name + ".mesh", engine::Mesh(MeshOf(bricks, Solids(bricks), cell)));
    Json components = Json::List().Add(Model(name, "Toy"));
    for (const Brick& brick : bricks) components.Add(Box(brick.least, brick.most));
    return Object(name, {}, std::move(components));
}

Json Make() {
    SaveMaterials();
    std::vector<Brick> bricks = Bricks();
    std::vector<Brick> seen;
    std::ranges::copy_if(bricks, std::back_inserter(seen), &Brick::isSeen);
    std::vector<Toy> toys = Toys();
    // Made from seen bricks only, so the hidden slopes over the stairs throw no shade on the
    // steps.
    Solids solids(seen, toys);
    SaveGround(solids);
    Save("maps/Walls.mesh", engine::Mesh(MeshOf(seen, solids, 0.5F)));

    Json objects = Json::List().Add(Ground()).Add(Water());
    Json walls = Json::List().Add(Model("Walls", "Toy"));
    for (const Brick& brick : bricks) {
        if (brick.isSolid && !brick.isSlope) walls.Add(Box(brick.least, brick.most));
    }
    objects.Add(Object("Walls", {}, std::move(walls)));
    int slopes = 0;
    for (const Brick& brick : bricks) {
        // Slopes get objects of their own, because a box collider can only be slanted by turning
        // its object.
        if (!brick.isSolid || !brick.isSlope) continue;
        // A plate below its surface.
        Vector3 size = brick.most - brick.least;
        // The plate is as long as the slanted surface: for 1.44 over 5 that is 5.2, turned by 16
        // degrees. Its top passes through the object's origin at the slope's lower front edge, so
        // turning around that point lays it right onto the surface. The turn is negative to lift
        // the end at +z.
        float length = std::hypot(size.y, size.z);
        Json plate =
            Object("Slope " + std::to_string(++slopes),
                   {(brick.least.x + brick.most.x) / 2, brick.least.y, brick.least.z},
                   Json::List().Add(Box({-size.x / 2, -0.5F, 0}, {size.x / 2, 0, length})));
        float rise = glm::degrees(std::atan2(size.y, size.z));
        objects.Add(std::move(plate.Set("turn", ToJson({-rise, 0, 0}))));
    }
    for (const Toy& toy : toys) {
        SaveToy(toy);
        Json components = Json::List().Add(Model(toy.name, "Toy"));
        Json capsule = Json::Object();
        capsule.Set("type", "Collider").Set("kind", "Capsule").Set("radius", toy.radius);
        components.Add(std::move(
            capsule.Set("height", toy.most.y).Set("center", ToJson({0, toy.most.y / 2, 0}))));
        // Mesh and collider are written once per toy; each place below only refers to this
        // template, with a name, position and turn of its own.
        Write("maps/" + toy.name + ".template",
              Object(toy.name, {}, std::move(components)).WritePretty());
        int number = 0;
        for (Vector3 place : toy.places) {
            Json object = Json::Object();
            object.Set("from", "maps/" + toy.name);
            // Turns a toy's +z, where the snowman has his face, towards the middle of the park.
            // From (15.4, -14) that is about -48 degrees.
            float towardsPlaza = glm::degrees(std::atan2(-place.x, -place.z));
            object.Set("name", toy.name + " " + std::to_string(++number)).Set("at", ToJson(place));
            objects.Add(std::move(object.Set("turn", ToJson({0, towardsPlaza, 0}))));
        }
    }
    return objects;
}

}  // namespace park
