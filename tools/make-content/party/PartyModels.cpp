/*
 * Builds the meshes of the party games and writes each under PartyGame/. The stage floor and the
 * light's pool and beam are put together vertex by vertex, with a color in each vertex. Everything
 * else goes to SavePieces as a list of pieces, each a function of a point that is negative inside
 * the shape, with its tone, and the corners of a box around them. Within a piece, min unites
 * shapes, max intersects them and field::Join blends them. Some functions share their names with
 * those in PartyClips.cpp, which the unnamed namespaces make possible.
 */
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Pieces.h"
#include "tools/make-content/party/Party.h"

using engine::Color;
using engine::Vector2;
using engine::Vector3;
using park::Tone;
using namespace pieces;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

const Color coral = Tone(0xF58D79);
const Color cream = Tone(0xFFF6EA);
const Color honey = Tone(0xF8CC74);
const Color wood = Tone(0xD9A877);
const Color ink = Tone(0x4A4368);
const Color slate = Tone(0xA7A4C4);
const Color white = Tone(0xFFFFFF);

// --- Flat things -----------------------------------------------------------------------------------

engine::Color32 Shade(Color tone) {
    // Adding 0.5 before the cast rounds instead of cutting off: 0.5 gives 128, not 127. Clamping
    // comes first because a byte cannot hold more than 255.
    auto byte = [](float share) { return uint8_t(std::clamp(share, 0.0F, 1.0F) * 255 + 0.5F); };
    return {byte(tone.r), byte(tone.g), byte(tone.b), byte(tone.a)};
}

/// A surface around the vertical axis, through these rings: each as far out and as high.
struct Rim {
    Vector2 at;
    Color tone;
};
// Rims listed from the outside in, or from the bottom up, give triangles that run
// counter-clockwise seen from above or outside; the reverse order turns them over. Normals point
// straight up whatever the slope.
void SaveTurned(const std::string& path, const std::vector<Rim>& rims) {
    constexpr uint32_t around = 48;
    engine::Geometry turned;
    turned.parts.resize(1);
    for (size_t ring = 0; ring < rims.size(); ++ring) {
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = 2 * pi * float(i) / around;
            Vector3 way(std::sin(turn), 0, std::cos(turn));
            turned.positions.push_back(way * rims[ring].at.x + Vector3(0, rims[ring].at.y, 0));
            turned.normals.emplace_back(0, 1, 0);
            turned.colors.push_back(Shade(rims[ring].tone));
            // The first ring has none before it to join, and the last vertex only repeats the
            // first to close the circle.
            if (ring == 0 || i == around) continue;
            // a lies on the ring before, b at the same angle on this one. With 49 vertices a ring,
            // ring 1 and i = 0 give 0 and 49, so the triangles are 0, 50, 49 and 0, 1, 50.
            auto a = uint32_t((ring - 1) * (around + 1) + i);
            uint32_t b = a + around + 1;
            for (uint32_t corner : {a, b + 1, b, a, a + 1, b + 1})
                turned.parts[0].push_back(corner);
        }
    }
    Save("PartyGame/" + path + ".mesh", engine::Mesh(std::move(turned)));
}

// --- Spotlight -------------------------------------------------------------------------------------

/// Tiles in two tones, with small gaps, as many and as large as the lights' cells.
void MakeStageFloor() {
    // The 2 and 3.5 below are half of columns - 1 and rows - 1 and center the floor, so they must
    // change with these counts.
    constexpr int columns = 5;
    constexpr int rows = 8;
    constexpr float side = 2.3F;
    constexpr float gap = 0.03F;
    engine::Geometry floor;
    floor.parts.resize(1);
    for (int x = 0; x < columns; ++x) {
        for (int z = 0; z < rows; ++z) {
            auto first = uint32_t(floor.positions.size());
            Vector3 middle((float(x) - 2) * side, 0, (float(z) - 3.5F) * side);
            for (Vector2 corner :
                 {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)}) {
                // The gap comes off each side: tiles are 2.24 wide, with 0.06 between neighbours.
                Vector2 reach = corner * (side / 2 - gap);
                floor.positions.push_back(middle + Vector3(reach.x, 0, reach.y));
                floor.normals.emplace_back(0, 1, 0);
                // A little brighter towards one corner, as if it shone.
                Color tone = (x + z) % 2 == 0 ? Tone(0x8C83C4) : Tone(0x7C72B6);
                float light = corner.x + corner.y > 1 ? 1.1F : 1;
                floor.colors.push_back(Shade({tone.r * light, tone.g * light, tone.b * light, 1}));
            }
            for (uint32_t corner : {0U, 1U, 2U, 0U, 2U, 3U})
                floor.parts[0].push_back(first + corner);
        }
    }
    Save("PartyGame/SpotLight/Floor.mesh", engine::Mesh(std::move(floor)));
}

void MakeSpotlight() {
    MakeStageFloor();
    // What a light shows of itself: where it falls, and its way through the air.
    auto glow = [](float alpha) { return Color(1, 0.95F, 0.72F, alpha); };
    // From the outside in: clear at 1.1, strongest at 1, then weaker towards the middle, so the
    // pool has a bright edge that fades softly outwards. The last rim, of radius 0, closes the
    // disc.
    SaveTurned("SpotLight/Pool", {{{1.1F, 0}, glow(0)},
                                  {{1, 0}, glow(0.95F)},
                                  {{0.92F, 0}, glow(0.8F)},
                                  {{0, 0}, glow(0.62F)}});
    SaveTurned("SpotLight/Beam", {{{1, 0}, glow(0.26F)}, {{0.25F, 5}, glow(0)}});
    SavePieces(
        "PartyGame/SpotLight/Crate",
        {{[](Vector3 p) { return Box(p, {0, 0.42F, 0}, {0.46F, 0.40F, 0.46F}, 0.03F); }, wood},
         {[](Vector3 p) {
              // Boards along all edges.
              Vector3 q = glm::abs(p - Vector3(0, 0.42F, 0));
              // The absolute value folds the crate's eight corners into one, so three beams stand
              // for all twelve edges.
              float frame = Box(q, {0.45F, 0.39F, 0}, {0.05F, 0.05F, 0.50F}, 0.02F);
              frame = std::min(frame, Box(q, {0.45F, 0, 0.45F}, {0.05F, 0.42F, 0.05F}, 0.02F));
              return std::min(frame, Box(q, {0, 0.39F, 0.45F}, {0.50F, 0.05F, 0.05F}, 0.02F));
          },
          honey}},
        {-0.6F, -0.1F, -0.6F}, {0.6F, 1, 0.6F}, 0.03F);
}

// --- Obstacles -------------------------------------------------------------------------------------

void MakeObstacles() {
    SavePieces("PartyGame/Obstacle/Log",
               {{[](Vector3 p) { return Disc(p, {}, 0.17F, 1.75F, 0.03F); }, coral},
                {[](Vector3 p) {
                     // Rings around it show that it rolls, with a knot on each.
                     float across = std::abs(std::fmod(p.x + 10, 0.5F) - 0.25F);
                     // across is the distance to the middle of the nearest band, one every 0.5: at
                     // x = 0.25 fmod gives 0.25, so across is 0. The 10 keeps fmod's input
                     // positive; its result takes the input's sign, and the bands left of 0 would
                     // vanish. The radius of 0.185 lifts the rings above the log's 0.17.
                     float ring = std::max(Disc(p, {}, 0.185F, 1.72F, 0.01F), across - 0.06F);
                     // The knots are one limb along the whole log, cut by the same bands. It
                     // reaches 0.2 from the axis, past the rings.
                     return std::min(ring, std::max(field::Limb(p, {-1.7F, 0.15F, 0},
                                                                {1.7F, 0.15F, 0}, 0.05F, 0.05F),
                                                    across - 0.06F));
                 },
                 cream}},
               {-1.8F, -0.25F, -0.25F}, {1.8F, 0.25F, 0.25F}, 0.03F);
    // It looks where it goes: towards the players.
    SavePieces("PartyGame/Obstacle/Stone",
               {{[](Vector3 p) { return Box(p, {}, {1.8F, 0.2F, 0.2F}, 0.09F); }, slate},
                {[](Vector3 p) {
                     // Two folds of x turn one egg into four: faces at x = -0.9 and 0.9, each with
                     // an eye 0.13 to either side. At x = 1.03 the folded x is 0, the middle of an
                     // eye.
                     return field::Egg({std::abs(std::abs(p.x) - 0.9F) - 0.13F, p.y, p.z},
                                       {0, 0.03F, -0.2F}, {0.09F, 0.11F, 0.04F});
                 },
                 white, true},
                {[](Vector3 p) {
                     float pupil = field::Egg({std::abs(std::abs(p.x) - 0.9F) - 0.12F, p.y, p.z},
                                              {0, 0.02F, -0.235F}, {0.045F, 0.06F, 0.03F});
                     float brow = Rod({std::abs(std::abs(p.x) - 0.9F), p.y, p.z},
                                      {0.05F, 0.12F, -0.21F}, {0.25F, 0.17F, -0.2F}, 0.018F);
                     return std::min(pupil, brow);
                 },
                 ink, true}},
               {-1.9F, -0.3F, -0.32F}, {1.9F, 0.3F, 0.3F}, 0.04F);
    SavePieces("PartyGame/Obstacle/Fence",
               {{[](Vector3 p) {
                     // Boards side by side, some a little higher, above a gap.
                     float number = std::floor(p.x / 0.34F);
                     // Depends on the board's number alone, so a board is equally high over all
                     // its width. The middle rises by the same half height, so all boards begin at
                     // 0.48 and end between 1.94 and 2.14.
                     float high = 0.78F + 0.05F * std::sin(number * 2.4F);
                     // Boards of 0.31 at a spacing of 0.34 leave slits of 0.03. The pattern has no
                     // end in x; only the box given to SavePieces limits it.
                     return Box({p.x - (number + 0.5F) * 0.34F, p.y, p.z}, {0, 0.48F + high, 0},
                                {0.155F, high, 0.03F}, 0.02F);
                 },
                 wood},
                {[](Vector3 p) {
                     return std::min(Box(p, {0, 0.72F, 0.05F}, {3.4F, 0.06F, 0.03F}, 0.02F),
                                     Box(Both(p), {3.3F, 1, 0.05F}, {0.09F, 1.1F, 0.09F}, 0.03F));
                 },
                 honey}},
               {-3.5F, -0.2F, -0.2F}, {3.5F, 2.3F, 0.2F}, 0.05F);
}

// --- Aliens ----------------------------------------------------------------------------------------

/// Two dark eyes on the face of somebody who looks along +Z.
Piece Eyes(Vector3 at, float size) {
    // Captures by value, as the piece is used after Eyes has returned and its arguments are gone.
    return {[=](Vector3 p) { return field::Ball(Both(p), at, size); }, ink, true};
}

void MakeVisitors() {
    const Vector3 least(-0.32F, -0.05F, -0.3F);
    const Vector3 most(0.32F, 0.75F, 0.32F);
    const Color green = Tone(0x9BDB7B);
    SavePieces(
        "PartyGame/VisiterAlien/Alien",
        {{[](Vector3 p) {
              // Limbs measured from q come in pairs; what is measured from p, like the single eye,
              // stays in the middle.
              Vector3 q = Both(p);
              float body = field::Egg(p, {0, 0.15F, 0}, {0.12F, 0.16F, 0.11F});
              float head = field::Egg(p, {0, 0.38F, 0}, {0.19F, 0.15F, 0.16F});
              float arm = Rod(q, {0.10F, 0.20F, 0}, {0.21F, 0.11F, 0.05F}, 0.03F);
              float feeler = Rod(q, {0.07F, 0.48F, 0}, {0.12F, 0.62F, 0}, 0.016F);
              return std::min(field::Join(field::Join(body, head, 0.05F), arm, 0.03F), feeler);
          },
          green},
         {[](Vector3 p) { return field::Ball(Both(p), {0.12F, 0.63F, 0}, 0.038F); }, honey, true},
         {[](Vector3 p) { return field::Egg(p, {0, 0.39F, 0.13F}, {0.085F, 0.08F, 0.05F}); }, white,
          true},
         {[](Vector3 p) { return field::Ball(p, {0, 0.385F, 0.165F}, 0.036F); }, ink, true}},
        least, most);
    SavePieces("PartyGame/VisiterAlien/Dog",
               {{[](Vector3 p) {
                     float body = field::Egg(p, {0, 0.15F, 0}, {0.13F, 0.16F, 0.13F});
                     float head = field::Egg(p, {0, 0.38F, 0.01F}, {0.155F, 0.14F, 0.14F});
                     return field::Join(body, head, 0.05F);
                 },
                 Tone(0xE0B184)},
                {[](Vector3 p) {
                     float ear = field::Egg(Both(p), {0.17F, 0.37F, 0}, {0.045F, 0.12F, 0.07F});
                     return std::min(ear, field::Ball(p, {0, 0.385F, 0.20F}, 0.03F));
                 },
                 Tone(0x8A5F48), true},
                {[](Vector3 p) { return field::Egg(p, {0, 0.34F, 0.13F}, {0.07F, 0.055F, 0.07F}); },
                 cream, true},
                Eyes({0.065F, 0.42F, 0.13F}, 0.022F)},
               least, most);
    SavePieces(
        "PartyGame/VisiterAlien/Penguin",
        {{[](Vector3 p) {
              float body = field::Egg(p, {0, 0.25F, 0}, {0.155F, 0.26F, 0.14F});
              float wing = field::Egg(Both(p), {0.165F, 0.23F, 0}, {0.035F, 0.12F, 0.07F});
              return std::min(body, wing);
          },
          Tone(0x5C7CB8)},
         {[](Vector3 p) {
              // The belly reaches z = 0.155, just past the body's 0.14, so it shows in front and
              // stays hidden behind.
              return std::min(field::Egg(p, {0, 0.19F, 0.045F}, {0.115F, 0.18F, 0.11F}),
                              field::Egg(Both(p), {0.05F, 0.39F, 0.06F}, {0.06F, 0.06F, 0.07F}));
          },
          white, true},
         {[](Vector3 p) {
              return std::min(field::Egg(p, {0, 0.345F, 0.15F}, {0.04F, 0.022F, 0.06F}),
                              field::Egg(Both(p), {0.07F, 0.01F, 0.05F}, {0.06F, 0.025F, 0.08F}));
          },
          honey, true},
         Eyes({0.05F, 0.405F, 0.125F}, 0.02F)},
        least, most);
}

/// An open bus with three rows of seats, one above the other, that drives to the right. Its body is tinted.
void MakeBus() {
    const Vector3 least(-2.4F, -0.1F, -0.9F);
    const Vector3 most(2.9F, 1.6F, 1);
    SavePieces("PartyGame/VisiterAlien/Bus",
               {{[](Vector3 p) {
                     float body = Box(p, {0, 0.42F, 0.05F}, {2.15F, 0.2F, 0.72F}, 0.08F);
                     for (float row : {0.0F, 1.0F}) {
                         // The top of the body, at 0.62, is the lowest row; these two blocks make
                         // the others. Raising the middle by the half height starts both at 0.6,
                         // sunk into the body, and ends them at 0.92 and 1.22.
                         float high = 0.16F + 0.15F * row;
                         body = std::min(body, Box(p, {-0.1F, 0.6F + high, 0.2F + 0.45F * row},
                                                   {1.95F, high, 0.24F}, 0.04F));
                     }
                     float cab = Box(p, {2.25F, 0.62F, 0.05F}, {0.42F, 0.42F, 0.7F}, 0.16F);
                     return field::Join(body, cab, 0.05F);
                 },
                 white}},
               least, most, 0.045F);
    SavePieces(
        "PartyGame/VisiterAlien/Wheels",
        {{[](Vector3 p) {
              // Swapping x and z turns the disc's axis across the bus. This fold sets axles 1.5 to
              // either side of x = 0.35, at -1.15 and 1.85; the next, about z = 0.05 like the
              // body, puts a wheel at both ends. Height and radius are both 0.24, so the wheels
              // touch the ground at 0.
              Vector3 q(p.z, p.y, std::abs(p.x - 0.35F));
              return Disc({std::abs(q.x - 0.05F), q.y, q.z}, {0.66F, 0.24F, 1.5F}, 0.24F, 0.09F,
                          0.05F);
          },
          ink},
         {[](Vector3 p) {
              // The hub's outer face lies at 0.7 + 0.08 = 0.78, past the tyre's 0.75, so it shows.
              Vector3 q(p.z, p.y, std::abs(p.x - 0.35F));
              return Disc({std::abs(q.x - 0.05F), q.y, q.z}, {0.7F, 0.24F, 1.5F}, 0.11F, 0.08F,
                          0.03F);
          },
          cream},
         {[](Vector3 p) { return Box(p, {2.36F, 0.78F, 0.05F}, {0.33F, 0.15F, 0.72F}, 0.05F); },
          Tone(0xCFEAF6)},
         {[](Vector3 p) {
              return field::Ball({p.x, p.y, std::abs(p.z - 0.05F)}, {2.66F, 0.42F, 0.45F}, 0.08F);
          },
          honey}},
        least, most, 0.03F);
}

// --- Stopwatch -------------------------------------------------------------------------------------

/// Faces -Z; its case is tinted.
void MakeWatch() {
    const Vector3 least(-0.2F, -0.2F, -0.1F);
    const Vector3 most(0.2F, 0.26F, 0.1F);
    // A disc's axis runs along x; swapping x and z makes it face along z. Point and middle must
    // both be swapped, or the shape lands elsewhere.
    auto round = [](Vector3 p, Vector3 middle, float radius, float half, float soft) {
        return Disc({p.z, p.y, p.x}, {middle.z, middle.y, middle.x}, radius, half, soft);
    };
    SavePieces("PartyGame/StopWatch/Case",
               {{[=](Vector3 p) {
                     float body = round(p, {}, 0.15F, 0.035F, 0.03F);
                     // Hollows the front from -0.035 back to -0.02. The dial in Parts fills it up
                     // to -0.024, and its radius of 0.124 runs a little into the wall, so no slit
                     // is left around it.
                     return field::Cut(body, round(p, {0, 0, -0.04F}, 0.122F, 0.02F, 0.005F),
                                       0.006F);
                 },
                 white}},
               least, most, 0.008F);
    SavePieces("PartyGame/StopWatch/Parts",
               {{[=](Vector3 p) { return round(p, {0, 0, -0.012F}, 0.124F, 0.012F, 0.004F); }, ink},
                {[](Vector3 p) {
                     float button = Plate(p, {0, 0.19F, 0}, 0.032F, 0.02F, 0.01F);
                     return std::min(button, Rod(p, {0, 0.14F, 0}, {0, 0.18F, 0}, 0.016F));
                 },
                 cream}},
               least, most, 0.008F);
    // From its outer edge to the middle.
    SavePieces(
        "PartyGame/StopWatch/Shutter",
        {{[=](Vector3 p) {
              // The disc begins at x = 0, and the cut just short of its middle leaves half of it.
              // With the origin on the outer edge, that edge stays in place when a clip scales x.
              float disc = round(p, {0.122F, 0, 0}, 0.122F, 0.006F, 0.003F);
              return std::max(disc, p.x - 0.1215F);
          },
          slate},
         {[](Vector3 p) { return Box(p, {0.10F, 0, -0.006F}, {0.010F, 0.03F, 0.006F}, 0.004F); },
          cream}},
        {-0.02F, -0.14F, -0.02F}, {0.14F, 0.14F, 0.02F}, 0.006F);
}

// --- Rings -----------------------------------------------------------------------------------------

void MakeRings() {
    constexpr uint32_t slots[] = {0xFF8A7A, 0xA98BFF, 0x4FB3E8, 0x4CC488};
    auto ring = [](Vector3 p) {
        return glm::length(Vector2(glm::length(Vector2(p.x, p.z)) - 0.14F, p.y)) - 0.042F;
    };
    // Candy: stripes around it.
    auto stripes = [](Vector3 p) { return 0.06F * std::sin(6 * std::atan2(p.z, p.x) + 18 * p.y); };
    for (size_t slot = 0; slot < std::size(slots); ++slot) {
        // One piece takes the part where stripes is negative, the other where it is positive, so
        // together they fill the ring without overlap.
        SavePieces("PartyGame/ThrowRing/Ring" + std::to_string(slot),
                   {{[=](Vector3 p) { return std::max(ring(p), stripes(p)); }, Tone(slots[slot])},
                    {[=](Vector3 p) { return std::max(ring(p), -stripes(p)); }, cream}},
                   {-0.2F, -0.06F, -0.2F}, {0.2F, 0.06F, 0.2F}, 0.012F);
    }
    // A ring's opening is 0.14 - 0.042 = 0.098, wide enough for the knob of 0.06, while the foot
    // of 0.2 stops it.
    SavePieces("PartyGame/ThrowRing/Stick",
               {{[](Vector3 p) { return Rod(p, {0, 0, 0}, {0, 0.42F, 0}, 0.035F); }, cream},
                {[](Vector3 p) { return Plate(p, {0, 0.02F, 0}, 0.2F, 0.025F, 0.02F); }, honey},
                {[](Vector3 p) { return field::Ball(p, {0, 0.46F, 0}, 0.06F); }, coral}},
               {-0.25F, -0.05F, -0.25F}, {0.25F, 0.55F, 0.25F}, 0.02F);
}

// --- Where players wait ----------------------------------------------------------------------------

constexpr uint32_t festive[] = {0xFF8A7A, 0xF9C85C, 0x55C495, 0x58B2EC, 0xAC8CFF};

/// On a line that hangs in a bow, with its lowest point in the middle.
void MakeFlags() {
    constexpr float bow = 1.6F;
    constexpr float step = 0.32F;
    // Rises to 0.2 * 1.6 * 1.6 = 0.512 at the ends, which the top of the box, 0.56, has to cover.
    auto line = [](float x) { return 0.2F * x * x; };
    std::vector<Piece> pieces{
        {[=](Vector3 p) { return glm::length(Vector2(p.y - line(p.x), p.z)) - 0.012F; }, cream,
         true}};
    for (size_t tone = 0; tone < std::size(festive); ++tone) {
        pieces.push_back({[=](Vector3 p) {
                              // Each fifth one.
                              const float first = -bow + (float(tone) + 0.5F) * step;
                              // Ten flags share five tones, so each piece holds two, five steps
                              // apart, and a point is measured against the nearer. For tone 0 they
                              // hang at -1.44 and 0.16, with the change at -0.64.
                              const float x = p.x < first + 2.5F * step ? first : first + 5 * step;
                              const Vector2 q(std::abs(p.x - x), p.y - line(x));
                              const float side = glm::dot(q - Vector2(0.13F, 0), {0.92F, -0.39F});
                              return std::max({side, q.y, std::abs(p.z) - 0.012F});
                          },
                          Tone(festive[tone]), true});
    }
    SavePieces("PartyGame/Flags", pieces, {-bow, -0.36F, -0.04F}, {bow, 0.56F, 0.04F});
}

/// A bunch, on strings that meet at the ground.
void MakeBalloons() {
    struct Balloon {
        Vector3 at;
        float size;
    };
    // The same index picks the tone from festive, so there can be no more balloons than tones
    // there.
    constexpr Balloon bunch[] = {{{0, 1.75F, 0}, 0.25F},
                                 {{0.34F, 1.45F, 0.12F}, 0.23F},
                                 {{-0.30F, 1.03F, 0}, 0.19F},
                                 {{0.02F, 1.22F, -0.12F}, 0.22F},
                                 {{-0.36F, 1.5F, 0.1F}, 0.23F}};
    std::vector<Piece> pieces;
    for (size_t i = 0; i < std::size(bunch); ++i) {
        const auto [at, size] = bunch[i];
        // Just below the egg, which reaches 1.12 * size down, so the limb blended into it narrows
        // to a neck.
        const Vector3 knot = at - Vector3(0, 1.18F * size, 0);
        pieces.push_back({[=](Vector3 p) {
                              const float end = field::Limb(p, at, knot, size * 0.5F, 0.02F);
                              return field::Join(field::Egg(p, at, {size, size * 1.12F, size}), end,
                                                 size * 0.4F);
                          },
                          Tone(festive[i])});
        pieces.push_back({[=](Vector3 p) { return Rod(p, knot, {}, 0.012F); }, cream, true});
        // A window's light.
        const Vector3 shine = at + Vector3(-0.42F, 0.55F, -0.72F) * size;
        pieces.push_back(
            {[=](Vector3 p) { return field::Egg(p, shine, Vector3(0.13F, 0.2F, 0.1F) * size); },
             white, true});
    }
    SavePieces("PartyGame/Balloons", pieces, {-0.7F, -0.05F, -0.45F}, {0.7F, 2.1F, 0.5F}, 0.03F);
}

}  // namespace

void MakePartyModels() {
    MakeFlags();
    MakeBalloons();
    MakeSpotlight();
    MakeObstacles();
    MakeVisitors();
    MakeBus();
    MakeWatch();
    MakeRings();
}
