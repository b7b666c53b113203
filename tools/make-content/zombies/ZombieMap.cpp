/*
 * Builds a square garden map and writes its models, ground picture and template. One list of
 * bricks and one list of placed models feed both the objects in the template and the shadows
 * painted on the ground, so what stands there and what is drawn beneath it agree. MakeZombieMap
 * gathers all solids and lamps first and only then calls SaveGround, which bakes their light into
 * the picture. Models are shapes given as distance functions, below 0 inside, and are found again
 * by name when they are placed. In flat positions, the y of a Vector2 is the z of the world.
 */
#include "tools/make-content/zombies/ZombieMap.h"

#include <array>
#include <cmath>
#include <cstring>
#include <numbers>

#include "engine/graphics/Mesh.h"
#include "engine/jobs/Jobs.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Pieces.h"

using engine::Color;
using engine::Json;
using engine::Vector2;
using engine::Vector3;
using field::Smooth;
using park::Brick;
using park::Tone;

namespace {

/// From the middle to the wall, in metres.
constexpr float half = 20;
/// As far as the ground's picture goes.
constexpr float seen = 24;

const Color stone = Tone(0xD9CFE6);
const Color darkStone = Tone(0xA99BC4);
const Color leaves = Tone(0x5FAF86);
const Color wood = Tone(0xC08A66);
const Color orange = Tone(0xFF9A4A);
const Color night = Tone(0x3A2C6E);

// The result has an alpha of 1 whatever a and b hold. On the ground alpha tells grass from paving,
// so callers there keep the old alpha and put it back after mixing.
Color Mix(Color a, Color b, float share) {
    share = std::clamp(share, 0.0F, 1.0F);
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

/// Whoever steps into one comes out of another. The game's table has the same places.
constexpr std::array<Vector2, 4> doors = {
    Vector2(-18.8F, 3.4F), {18.8F, 3.4F}, {18.8F, -3.4F}, {-18.8F, -3.4F}};

// --- What stands there -----------------------------------------------------------------------------

/// A model that stands in several places, by its middle, its turn and size.
struct Spot {
    float x;
    float z;
    // In degrees around the upright axis. Placed leaves out a turn of 0 and a size of 1.
    float turn = 0;
    float size = 1;
};
struct Kind {
    // Must equal the name of a mesh that SaveModels writes, as Placed builds the path from it.
    // "Lamp" and "Lantern" also get a light, both as a model and on the ground.
    const char* name;
    /// What one bumps into.
    float radius;
    // Of the unscaled model, in metres. Shadows use it times the size of the spot, while the
    // collider takes twice the height.
    float height;
    std::vector<Spot> spots;
};

std::vector<Kind> Kinds() {
    std::vector<Kind> kinds{
        {"Lamp",
         0.14F,
         1.5F,
         {{-4.4F, 4.4F},
          {4.4F, 4.4F},
          {-4.4F, -4.4F},
          {4.4F, -4.4F},
          {-13, 2.2F},
          {13, 2.2F},
          {-2.2F, 13},
          {2.2F, -13},
          {14.4F, -12.8F},
          {8.4F, 10.8F},
          {-10, 13.4F},
          {-19, 19},
          {19, 19},
          {-19, -19},
          {19, -19}}},
        {"DeadTree",
         0.2F,
         1.5F,
         {{4.9F, 17.4F, 20}, {19, 10.6F, 200}, {-18, -5.4F, 90}, {18.6F, -18.4F, 10}}},
        {"Lantern",
         0.42F,
         0.8F,
         {{4.9F, 2.9F, 160}, {-4.9F, 2.9F, 200}, {-17.6F, -17.6F, 130, 1.3F}, {6, 5, 180}}},
        {"Barrel", 0.34F, 0.8F, {{7, -6.4F}, {7.8F, -6.2F}, {17.4F, -7.6F}, {16.9F, -8.3F}}}};
    // Both share one grid of five by five and are told apart only in the loop. With one place left
    // free, that makes 16 graves and 8 crosses.
    Kind graves{"Grave", 0.3F, 0.75F, {}};
    Kind crosses{"Cross", 0.2F, 0.85F, {}};
    for (int row = 0; row < 5; ++row) {
        for (int i = 0; i < 5; ++i) {
            // Odd rows are shifted by 0.8, so the stones don't stand in straight files. The grid
            // spans x from 7.2 to 18 and z from 7.8 to 17.4, which stays inside the wall at 20.
            float x = 7.2F + 2.5F * float(i) + (row % 2 ? 0.8F : 0);
            float z = 7.8F + 2.4F * float(row);
            // One is free, to meet at.
            if (row == 2 && i == 2) continue;
            // The remainder is 0, 1 or 2, so a stone is turned by 172, 180 or 188 degrees: nearly
            // straight, but not all alike.
            Spot spot{x, z, 172 + 8 * float((row * 3 + i * 5) % 3)};
            ((row + i) % 3 == 2 ? crosses : graves).spots.push_back(spot);
        }
    }
    Kind pumpkins{"Pumpkin", 0.42F, 0.6F, {}};
    Kind hay{"Hay", 0.5F, 0.8F, {{-5, -17.6F, 15}, {-4.6F, -16.4F, 70}, {-18, -8.6F, 40}}};
    for (int row = 0; row < 4; ++row) {
        for (int i = 0; i < 5; ++i) {
            if (row == 1 && i == 2) continue;
            // Four sizes from 0.75 to 1.35. Row 1 with i 3 gives 2 + 9 = 11, the remainder 3 and
            // so 1.35.
            float size = 0.75F + 0.2F * float((row * 2 + i * 3) % 4);
            // These places have to stay on the soil that GroundAt paints around (-11.6, -12). They
            // span x from -16.5 to -6.5 and z from -8.2 to -15.7.
            pumpkins.spots.push_back({-16.5F + 2.3F * float(i) + (row % 2 ? 0.8F : 0),
                                      -8.2F - 2.5F * float(row), float(i * 77 % 360), size});
        }
    }
    // Moved only now, since the loops above were still filling them.
    kinds.push_back(std::move(graves));
    kinds.push_back(std::move(crosses));
    kinds.push_back(std::move(pumpkins));
    kinds.push_back(std::move(hay));
    return kinds;
}

void AddBox(std::vector<Brick>& bricks, Vector2 least, Vector2 most, float from, float to,
            Color tone) {
    bricks.push_back({{least.x, from, least.y}, {most.x, to, most.y}, tone});
}

/// Cut by hand: each half metre is a little different.
void AddHedge(std::vector<Brick>& bricks, Vector2 from, Vector2 to) {
    // Half the width. It is added at the ends too, so an opening is 0.56 narrower than the
    // distance between the ends of its hedges.
    constexpr float wide = 0.28F;
    constexpr float piece = 0.55F;
    Vector2 way = to - from;
    // At least one piece, which also keeps the divisions below from dividing by 0. A hedge of 0.8
    // m gives 0.8 / 0.55 = 1.45, so one piece of the full length.
    int count = std::max(1, int(glm::length(way) / piece));
    for (int i = 0; i < count; ++i) {
        // Both ends are worked out from the count and not by adding up steps, so each piece starts
        // exactly where the one before it stopped.
        Vector2 a = from + way * (float(i) / float(count));
        Vector2 b = from + way * (float(i + 1) / float(count));
        float chance = park::Noise(a * 3.1F + 7.0F);
        // A hedge may run towards smaller x or z, as half of those in the maze do. Taking the min
        // and max puts the corners in the order that AddBox needs.
        AddBox(bricks, glm::min(a, b) - wide - 0.05F * chance, glm::max(a, b) + wide, 0,
               0.72F + 0.16F * chance, Mix(leaves, Tone(0x7CCB8E), chance));
    }
}

/// Two squares, one in the other, with ways through them.
void AddMaze(std::vector<Brick>& bricks) {
    const Vector2 middle(-11.5F, 11.5F);
    auto hedge = [&](Vector2 a, Vector2 b) { AddHedge(bricks, middle + a, middle + b); };
    constexpr float outer = 6.2F;
    constexpr float inner = 3.1F;
    constexpr float gap = 0.9F;
    for (float side : {-1.0F, 1.0F}) {
        for (float part : {-1.0F, 1.0F}) {
            // Leaves an opening from -0.9 to 0.9 in the middle of the front and back sides, 1.8
            // between the ends of the hedges.
            hedge({part * outer, side * outer}, {part * gap, side * outer});
            // Stops at 2.6 from the middle. With the short block from 0.4 to -0.4 added below,
            // each of these sides gets two ways through, between 0.4 and 2.6.
            hedge({side * outer, part * outer}, {side * outer, part * 2.6F});
            hedge({side * inner, part * inner}, {side * inner, part * gap});
        }
        // The inner square is closed here and open only to the left and right, so one has to walk
        // around it after coming in from the front or back.
        hedge({-inner, side * inner}, {inner, side * inner});
        hedge({side * outer, 0.4F}, {side * outer, -0.4F});
    }
    // A short block from 3.7 to 4.5 between the squares, right behind the opening of the outer
    // one, so that nobody walks straight through. The next line does the same on the other side.
    hedge({0, inner + 0.6F}, {0, outer - 1.7F});
    hedge({0, -inner - 0.6F}, {0, -outer + 1.7F});
}

void AddWall(std::vector<Brick>& bricks) {
    // Low in front, where the camera looks over it.
    auto wall = [&](Vector2 least, Vector2 most, float high) {
        AddBox(bricks, least, most, 0, high, stone);
        // The cap juts out by 0.07 on each side and adds 0.12 to the height given.
        AddBox(bricks, least - 0.07F, most + 0.07F, high, high + 0.12F, darkStone);
    };
    wall({-half - 0.4F, half}, {half + 0.4F, half + 0.4F}, 1);
    wall({-half - 0.4F, -half - 0.4F}, {half + 0.4F, -half}, 0.4F);
    // The back and front walls already cover the corners, so the side walls end at half and don't
    // overlap them.
    wall({-half - 0.4F, -half}, {-half, half}, 0.8F);
    wall({half, -half}, {half + 0.4F, half}, 0.8F);
    for (float x : {-1.0F, 1.0F}) {
        for (float z : {-1.0F, 1.0F}) {
            // The wall is 0.4 thick, so adding 0.2 puts the post on its middle line.
            Vector2 at(x * (half + 0.2F), z * (half + 0.2F));
            AddBox(bricks, at - 0.36F, at + 0.36F, 0, z < 0 ? 0.8F : 1.4F, darkStone);
        }
    }
}

/// Tables with cloth over them, boxes and benches.
void AddMarket(std::vector<Brick>& bricks) {
    const std::array<Color, 4> cloths = {Tone(0xF28CA6), Tone(0x8CC7F2), Tone(0xF7D070),
                                         Tone(0xB59CF0)};
    const Vector2 stalls[] = {{8.4F, -9.8F}, {12.8F, -9.2F}, {16.6F, -11},
                              {8.2F, -14},   {12, -15.4F},   {16, -16}};
    for (size_t i = 0; i < std::size(stalls); ++i) {
        Vector2 at = stalls[i];
        AddBox(bricks, at - Vector2(0.95F, 0.4F), at + Vector2(0.95F, 0.4F), 0, 0.7F, wood);
        for (int stripe = 0; stripe < 5; ++stripe) {
            // Five stripes of 0.4 make a cloth 2 m wide, from at.x - 1 to at.x + 1. The table is
            // 1.9 wide, so the cloth hangs over by 0.05 at each end.
            float left = at.x - 1 + 0.4F * float(stripe);
            AddBox(bricks, {left, at.y - 0.5F}, {left + 0.4F, at.y + 0.5F}, 0.7F, 0.78F,
                   stripe % 2 ? Tone(0xFFF6EA) : cloths[i % 4]);
        }
        for (int ware = 0; ware < 3; ++ware) {
            Vector2 ours = at + Vector2(-0.6F + 0.6F * float(ware), 0.1F * float(ware - 1));
            // The three wares take the three colours that the cloth of this stall doesn't have.
            // Stall 0 has cloth 0 and wares in 1, 2 and 3.
            AddBox(bricks, ours - 0.17F, ours + 0.17F, 0.78F, 1,
                   cloths[(i + size_t(ware) + 1) % 4]);
        }
    }
    for (Vector2 at :
         {Vector2(10.6F, -7.2F), {11.4F, -7}, {9.4F, -17.6F}, {18, -13.6F}, {10.4F, -11.9F}})
        AddBox(bricks, at - 0.36F, at + 0.36F, 0, 0.66F, Mix(wood, orange, 0.2F));
}

void AddFountain(std::vector<Brick>& bricks) {
    // Eight sides would need turned bricks: two squares make a star.
    for (float side : {-1.0F, 1.0F}) {
        AddBox(bricks, {-1.9F, side > 0 ? 1.5F : -1.9F}, {1.9F, side > 0 ? 1.9F : -1.5F}, 0, 0.42F,
               stone);
        // Fits between the two long sides, from -1.5 to 1.5, so no two bricks fill the same place
        // at the corners.
        AddBox(bricks, {side > 0 ? 1.5F : -1.9F, -1.5F}, {side > 0 ? 1.9F : -1.5F, 1.5F}, 0, 0.42F,
               stone);
    }
    AddBox(bricks, {-1.5F, -1.5F}, {1.5F, 1.5F}, 0, 0.06F, Tone(0x6F8FD8));
    AddBox(bricks, {-0.5F, -0.5F}, {0.5F, 0.5F}, 0.06F, 0.38F, stone);
    // Its top at 0.48 is the height at which MakeZombieMap puts the great lantern. Both have to
    // change together.
    AddBox(bricks, {-0.62F, -0.62F}, {0.62F, 0.62F}, 0.38F, 0.48F, darkStone);
}

std::vector<Brick> Bricks() {
    std::vector<Brick> bricks;
    AddWall(bricks);
    AddMaze(bricks);
    AddMarket(bricks);
    AddFountain(bricks);
    return bricks;
}

// --- Models ----------------------------------------------------------------------------------------

float PumpkinBody(Vector3 p) {
    float turn = std::atan2(p.z, p.x);
    // The cosine runs through four waves around the body and abs folds them into eight ribs.
    // Taking the ribs from the distance swells the body by up to 0.028, with grooves where the
    // cosine is 0.
    float ribs = 0.028F * std::abs(std::cos(turn * 4));
    return field::Egg(p, {0, 0.3F, 0}, Vector3(0.42F, 0.32F, 0.42F)) - ribs;
}
float Stalk(Vector3 p) {
    // Starts at 0.58, below the top of the body at 0.62, so that no gap shows between them.
    return field::Limb(p, {0, 0.58F, 0}, {0.06F, 0.74F, 0.02F}, 0.055F, 0.035F);
}

/// Eyes and a grin, cut into the front.
float Grin(Vector3 p) {
    auto eye = [&](float x) { return field::Ball(p, {x, 0.38F, 0.38F}, 0.075F); };
    // Max keeps what is in both shapes: the ball, but only below 0.235. That cuts it flat on top
    // and leaves the curve of a grin.
    float mouth = std::max(field::Ball(p, {0, 0.26F, 0.38F}, 0.17F), p.y - 0.235F);
    return std::min({eye(-0.15F), eye(0.15F), mouth});
}

void SaveModels() {
    using pieces::Box;
    using pieces::Rod;
    const std::string folder = "minigame/Map/";
    pieces::SavePieces(folder + "Pumpkin", {{PumpkinBody, orange}, {Stalk, Tone(0x6E9A57)}},
                       {-0.6F, -0.1F, -0.6F}, {0.6F, 0.9F, 0.6F}, 0.05F);
    pieces::SavePieces(folder + "Lantern", {{PumpkinBody, orange}, {Stalk, Tone(0x6E9A57)}},
                       {-0.6F, -0.1F, -0.6F}, {0.6F, 0.9F, 0.6F}, 0.04F);
    // The face is a mesh of its own because it gets another material than the body. Max keeps the
    // part of the grin that lies within the body grown by 0.012, so the face stands just proud of
    // the skin and isn't hidden by it.
    pieces::SavePieces(folder + "LanternLight",
                       {{[](Vector3 p) { return std::max(Grin(p), PumpkinBody(p) - 0.012F); },
                         Tone(0xFFFFFF), true}},
                       {-0.5F, 0, 0.1F}, {0.5F, 0.7F, 0.6F}, 0.04F);
    pieces::SavePieces(
        folder + "Lamp",
        {{[](Vector3 p) { return Rod(p, {0, 0, 0}, {0, 1.2F, 0}, 0.04F); }, night},
         {[](Vector3 p) { return pieces::Plate(p, {0, 0.05F, 0}, 0.16F, 0.06F, 0.03F); }, night},
         {[](Vector3 p) { return Box(p, {0, 1.54F, 0}, {0.14F, 0.03F, 0.14F}, 0.02F); }, night},
         {[](Vector3 p) { return Box(p, {0, 1.22F, 0}, {0.1F, 0.025F, 0.1F}, 0.02F); }, night}},
        {-0.3F, -0.1F, -0.3F}, {0.3F, 2.4F, 0.3F}, 0.05F);
    // Kept apart from the lamp for its own material. Its middle at 1.38 lies between the plate at
    // 1.22 and the lid at 1.54 of the lamp above.
    pieces::SavePieces(
        folder + "LampLight",
        {{[](Vector3 p) { return Box(p, {0, 1.38F, 0}, {0.09F, 0.13F, 0.09F}, 0.04F); },
          Tone(0xFFFFFF)}},
        {-0.3F, 1.1F, -0.3F}, {0.3F, 1.7F, 0.3F}, 0.05F);
    pieces::SavePieces(
        folder + "Grave",
        {{[](Vector3 p) {
              // Swapping x and z turns the disc by a quarter, so its round side faces the front.
              // The middle is 0 in both and needs no swap. The radius of 0.27 matches the box
              // below it.
              float top = pieces::Disc({p.z, p.y, p.x}, {0, 0.46F, 0}, 0.27F, 0.08F, 0.03F);
              return std::min(top, Box(p, {0, 0.2F, 0}, {0.27F, 0.28F, 0.08F}, 0.03F));
          },
          darkStone},
         {[](Vector3 p) { return Box(p, {0, 0.03F, 0.1F}, {0.36F, 0.06F, 0.26F}, 0.03F); }, stone},
         {[](Vector3 p) {
              return std::min(Box(p, {0, 0.46F, 0.07F}, {0.03F, 0.14F, 0.025F}, 0.01F),
                              Box(p, {0, 0.5F, 0.07F}, {0.09F, 0.03F, 0.025F}, 0.01F));
          },
          Tone(0xF2EBFA), true}},
        {-0.5F, -0.1F, -0.3F}, {0.5F, 0.9F, 0.5F}, 0.045F);
    pieces::SavePieces(
        folder + "Cross",
        {{[](Vector3 p) {
              return std::min(Box(p, {0, 0.42F, 0}, {0.08F, 0.44F, 0.07F}, 0.03F),
                              Box(p, {0, 0.56F, 0}, {0.26F, 0.08F, 0.07F}, 0.03F));
          },
          stone},
         {[](Vector3 p) { return field::Egg(p, {0, 0, 0.06F}, {0.34F, 0.12F, 0.3F}); },
          Tone(0x6BA583)}},
        {-0.5F, -0.1F, -0.4F}, {0.5F, 1, 0.5F}, 0.045F);
    pieces::SavePieces(
        folder + "Hay",
        {{[](Vector3 p) { return pieces::Disc(p, {0, 0.44F, 0}, 0.46F, 0.42F, 0.06F); },
          Tone(0xF3D27A)},
         {[](Vector3 p) {
              // Abs turns the smaller disc into a thin skin, 0.012 to each side of its surface. It
              // is a little longer than the roll, 0.44 against 0.42, so the darker tone shows at
              // the ends.
              return std::abs(pieces::Disc(p, {0, 0.44F, 0}, 0.3F, 0.44F, 0.02F)) - 0.012F;
          },
          Tone(0xD9AE55)}},
        {-0.6F, -0.1F, -0.6F}, {0.6F, 1, 0.6F}, 0.05F);
    pieces::SavePieces(folder + "Barrel",
                       {{[](Vector3 p) {
                             // The belly: 0.05 wider at the middle height of 0.4, and about 0.014
                             // at 0 and 0.8, where the cosine of 1.28 is near 0.29.
                             float round = 0.05F * std::cos((p.y - 0.4F) * 3.2F);
                             return pieces::Plate(p, {0, 0.4F, 0}, 0.27F + round, 0.4F, 0.03F);
                         },
                         wood},
                        {[](Vector3 p) {
                             // Below 0 in two bands, 0.06 high, around 0.18 and 0.62. At 0.62 this
                             // is 0.22 - 0.22 - 0.03 = -0.03. The plate of 0.325 is wider there
                             // than the wood, at about 0.308, so the hoops stand out.
                             float hoop = std::abs(std::abs(p.y - 0.4F) - 0.22F) - 0.03F;
                             return std::max(pieces::Plate(p, {0, 0.4F, 0}, 0.325F, 0.4F, 0.03F),
                                             hoop);
                         },
                         darkStone}},
                       {-0.5F, -0.1F, -0.5F}, {0.5F, 0.95F, 0.5F}, 0.05F);
    pieces::SavePieces(
        folder + "DeadTree",
        {{[](Vector3 p) {
              auto branch = [&](Vector3 a, Vector3 b, float from, float to) {
                  return field::Limb(p, a, b, from, to);
              };
              // Starts below the ground so that no gap shows at the foot. The limbs that follow
              // begin on the trunk or on another limb, and Join rounds the places where they meet.
              float tree = branch({0, -0.1F, 0}, {0.06F, 1.2F, 0}, 0.19F, 0.12F);
              for (float limb :
                   {branch({0.06F, 1.1F, 0}, {0.7F, 2, 0.1F}, 0.1F, 0.05F),
                    branch({0.04F, 1.15F, 0}, {-0.5F, 2.1F, -0.1F}, 0.1F, 0.05F),
                    branch({0.7F, 2, 0.1F}, {0.75F, 2.6F, 0.3F}, 0.05F, 0.02F),
                    branch({0.45F, 1.65F, 0.06F}, {1.1F, 1.8F, 0.2F}, 0.05F, 0.02F),
                    branch({-0.5F, 2.1F, -0.1F}, {-0.9F, 2.5F, 0}, 0.05F, 0.02F),
                    branch({-0.3F, 1.75F, -0.07F}, {-0.2F, 2.6F, -0.2F}, 0.05F, 0.02F)})
                  tree = field::Join(tree, limb, 0.08F);
              return tree;
          },
          Tone(0x8A6E94)}},
        {-1.2F, -0.2F, -0.5F}, {1.3F, 2.8F, 0.6F}, 0.06F);
}

// --- The ground ------------------------------------------------------------------------------------

/// Below 0 on paved ways.
float Paved(Vector2 p) {
    auto way = [&](Vector2 a, Vector2 b, float wide) {
        // A limb in space with z at 0 and the same radius at both ends serves as a flat way with
        // round ends.
        return field::Limb({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0}, wide, wide);
    };
    float nearest = glm::length(p) - 5.2F;
    nearest = std::min(nearest, way({0, 1.4F - half}, {0, half - 1.4F}, 1.3F));
    nearest = std::min(nearest, way({1.4F - half, 0}, {half - 1.4F, 0}, 1.3F));
    for (float x : {-1.0F, 1.0F}) {
        for (float z : {-1.0F, 1.0F})
            nearest = std::min(nearest, way({0, 0}, {5.6F * x, 5.6F * z}, 0.8F));
    }
    // Distance to a rectangle, made rounder and larger by 0.8 on the next line. Within it both
    // parts are clamped to 0, so the value is -0.8. At (19, -12.4) it is 1.2 - 0.8 = 0.4, outside.
    Vector2 market = glm::abs(p - Vector2(12.4F, -12.4F)) - Vector2(5.4F, 5.2F);
    nearest = std::min(nearest, glm::length(glm::max(market, Vector2(0))) - 0.8F);
    // Makes the edges uneven. For noise from 0 to 1 they move by at most 0.125.
    return nearest + 0.25F * (park::Noise(p * 1.3F) - 0.5F);
}

/// Uneven plates: how far it is to the nearest joint, and which one it is.
std::pair<float, float> PlateAt(Vector2 p) {
    float first = 9;
    float second = 9;
    float number = 0;
    Vector2 cell = glm::floor(p);
    // Each cell has one plate, whose middle is moved at random but stays in the cell. The nearest
    // ones are looked for in this cell and the eight around it.
    for (int i = -1; i <= 1; ++i) {
        for (int j = -1; j <= 1; ++j) {
            Vector2 at = cell + Vector2(i, j);
            Vector2 middle =
                at + 0.5F +
                0.55F * (Vector2(park::Noise(at * 7.3F), park::Noise(at * 5.1F + 9.0F)) - 0.5F);
            float away = glm::length(p - middle);
            // The order of these three lines matters, as the first two need the old nearest
            // distance. With 0.6 and 0.9 so far, a middle at 0.4 makes 0.6 the second and then 0.4
            // the first. One at 0.7 replaces only the second.
            second = std::min(second, std::max(first, away));
            if (away < first) number = park::Noise(at * 3.7F + 30.0F);
            first = std::min(first, away);
        }
    }
    // The difference is 0 where two plates are equally near, which is the joint, and grows towards
    // the middle of a plate.
    return {second - first, number};
}

/// One that has fallen, or a flower, in some places of the meadow.
Color WithLeaf(Vector2 p, Color ground) {
    // One chance for each square of 0.8 m. Below 0.56 on the first number, it stays bare.
    Vector2 cell = glm::floor(p * 1.25F);
    Vector2 chance(park::Noise(cell * 11.3F + 3.0F), park::Noise(cell * 7.7F + 60.0F));
    if (chance.x < 0.56F) return ground;
    // The leaf lies between 0.2 and 0.8 of its square, so at least 0.16 m from the border. It
    // reaches out 0.1 at most and so is never cut off there.
    Vector2 q = p - (cell + 0.2F + 0.6F * Vector2(chance.y, chance.x)) / 1.25F;
    float turn = chance.y * 40;
    q = {q.x * std::cos(turn) + q.y * std::sin(turn), q.y * std::cos(turn) - q.x * std::sin(turn)};
    // Squeezing y harder the further out x is makes the ends pointed: by 1.9 in the middle and by
    // 3.5 at 0.09.
    float leaf = glm::length(q * Vector2(1, 1.9F + 1.6F * std::abs(q.x) / 0.09F));
    constexpr uint32_t tones[] = {0xFFB35C, 0xF2826B, 0xFFD97A, 0xE7A6E0};
    Color tone = Tone(tones[size_t(chance.y * 40) % 4]);
    Color mixed = Mix(ground, tone, 0.85F * Smooth(0.1F, 0.075F, leaf));
    mixed.a = ground.a;
    return mixed;
}

Color GroundAt(Vector2 p) {
    Color grass = Mix(Tone(0x78B58F), Tone(0x5B9A86), 0.2F + 0.8F * park::Noise(p * 0.35F));
    float paved = Paved(p);
    float isField =
        Smooth(0.4F, -0.4F,
               glm::length(
                   glm::max(glm::abs(p - Vector2(-11.6F, -12)) - Vector2(5.6F, 4.6F), Vector2(0))) -
                   0.6F);
    // The furrows repeat every 2.51 m along z, nearly the 2.5 m between the rows of pumpkins in
    // Kinds. Each row lies on a stripe of the first tone: at -8.2 the sine is close to -1.
    Color soil = Mix(Tone(0x9A7A86), Tone(0x84677C), Smooth(-0.3F, 0.3F, std::sin(p.y * 2.5F)));
    Color color = Mix(grass, soil, isField * 0.9F);
    color.a = 1;
    if (paved < 0.12F) {
        auto [joint, number] = PlateAt(p * 1.15F);
        Color plate = Mix(Tone(0xD8CBE4), Tone(0xBDB0D6), number);
        // Darker in the joints, up to 0.03, and fully the plate's own colour from 0.09 on. The
        // outer Mix fades the paving into the grass at its edge.
        color = Mix(color, Mix(Tone(0x8E82AE), plate, Smooth(0.03F, 0.09F, joint)),
                    Smooth(0.12F, 0.02F, paved));
        // 0 on the paving and 1 on grass and soil, with a soft step at the edge.
        color.a = Smooth(0, 0.12F, paved);
    }
    color = WithLeaf(p, color);
    for (Vector2 door : doors) {
        float away = glm::length(p - door);
        // A soft glow of up to half strength plus a thin ring at 0.7 m. The sum may pass 1 on the
        // ring, where Mix clamps it.
        float magic = 0.5F * Smooth(0.75F, 0.2F, away) + Smooth(0.1F, 0.05F, std::abs(away - 0.7F));
        float grown = color.a;
        color = Mix(color, Tone(0xC79CFF), magic);
        color.a = grown;
    }
    // Beyond the wall it grows dark.
    float out = std::max(std::abs(p.x), std::abs(p.y)) - half;
    float grassiness = color.a;
    color = Mix(color, Tone(0x4B6E80), Smooth(0, 3, out));
    color.a = grassiness;
    return color;
}

struct Ground {
    // The bricks of the map and a rough box for each model placed by Kinds. Only the outline and
    // the top are read, so a solid shades as if it stood on the ground.
    std::vector<Brick> solids;
    // Middles of the warm spots of light, without regard to what stands between.
    std::vector<Vector2> lamps;

    /// What moon, sky and lamps leave on it.
    Vector3 LightAt(Vector2 p) const {
        // Away from the moon for each metre of height, as on the bricks.
        const Vector2 shift(-0.55F, -0.45F);
        float shade = 0;
        float close = 0;
        for (const Brick& solid : solids) {
            Vector2 least(solid.least.x, solid.least.z);
            Vector2 most(solid.most.x, solid.most.z);
            auto gap = [&](Vector2 q) {
                // Distance to the outline of the solid as seen from above, 0 within it.
                return glm::length(glm::max(glm::max(least - q, q - most), Vector2(0)));
            };
            // Saves the work for solids too far away to matter. A shadow reaches about 0.71 m for
            // each metre of height, so this holds up to about 3.3 m high. Something taller would
            // have its shadow cut off and needs a larger number here.
            if (gap(p) > 2.5F) continue;
            close = std::max(close, 1 - gap(p) / 0.35F);
            constexpr int steps = 6;
            for (int i = 0; i <= steps; ++i) {
                float high = solid.most.y * float(i) / steps;
                // The spot is shaded at this height if, moved by the shift, it lands within the
                // outline. So the top of a box 1 m high throws its shadow 0.55 further along x and
                // 0.45 along z. The 0.14 softens the edge and closes the gaps between the seven
                // steps.
                shade = std::max(shade, 1 - gap(p + shift * high) / 0.14F);
            }
        }
        // Takes the most from red and the least from blue, so shadows turn bluish.
        Vector3 light = Vector3(1) - Vector3(0.34F, 0.30F, 0.18F) * std::clamp(shade, 0.0F, 1.0F);
        light *= 1 - 0.3F * std::clamp(close, 0.0F, 1.0F);
        for (Vector2 lamp : lamps) {
            float near = Smooth(4.2F, 0, glm::length(p - lamp));
            // Squared to fall off faster away from the lamp, and 0 from 4.2 m on. Light may pass 1
            // here; SaveGround clamps it after multiplying by the colour.
            light += Vector3(0.62F, 0.40F, 0.05F) * near * near;
        }
        return light;
    }
};

void SaveGround(const Ground& ground) {
    constexpr int size = 1536;
    // Light looks at every solid for each point, so it is worked out on a grid four times coarser,
    // with points 0.125 m apart. The picture itself has 0.031 m to a pixel.
    constexpr int coarse = 384;
    auto place = [](float share) { return (share * 2 - 1) * seen; };
    std::vector<Vector3> light(size_t(coarse) * coarse);
    // A job writes only the row it was given, so rows can be worked on at the same time without a
    // lock.
    engine::Jobs::Each(coarse, [&](size_t y) {
        for (size_t x = 0; x < coarse; ++x)
            light[y * coarse + x] = ground.LightAt(
                {place((float(x) + 0.5F) / coarse), place((float(y) + 0.5F) / coarse)});
    });
    engine::Image image(size, size);
    engine::Jobs::Each(size, [&](size_t y) {
        for (size_t x = 0; x < size; ++x) {
            float u = (float(x) + 0.5F) / size;
            float v = (float(y) + 0.5F) / size;
            // The light was taken at the middles of the coarse squares, hence the 0.5. The upper
            // limit keeps i at or below 382.999, so that the neighbour at 383 still exists; the
            // same holds for the rows.
            float i = std::clamp(u * coarse - 0.5F, 0.0F, coarse - 1.001F);
            float j = std::clamp(v * coarse - 0.5F, 0.0F, coarse - 1.001F);
            const Vector3* row = &light[size_t(j) * coarse + size_t(i)];
            Vector3 lit = glm::mix(glm::mix(row[0], row[1], i - std::floor(i)),
                                   glm::mix(row[coarse], row[coarse + 1], i - std::floor(i)),
                                   j - std::floor(j));
            Color color = GroundAt({place(u), place(v)});
            uint8_t* pixel = &image.pixels[(y * size + x) * 4];
            // Alpha isn't lit, as it holds how grassy the place is.
            const float parts[] = {color.r * lit.x, color.g * lit.y, color.b * lit.z, color.a};
            for (float part : parts) *pixel++ = uint8_t(std::clamp(part, 0.0F, 1.0F) * 255 + 0.5F);
        }
    });
    SavePicture("minigame/Map/Ground.png", std::move(image));
    Write(
        "minigame/Map/Ground.material",
        R"({"shader": "Ground", "_MainTex": {"texture": "minigame/Map/Ground"}, "_Detail": {"texture": "maps/Grass", "wrap": "Repeat"}})");
    engine::Geometry plate;
    plate.parts = {{0, 1, 2, 0, 2, 3}};
    // The corner is both the place in the picture and, through the same function as the pixels,
    // the place in the world. This keeps the painted doors and shadows beneath the real things.
    // The triangles above count on this order.
    for (Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        plate.positions.emplace_back(place(corner.x), 0, place(corner.y));
        plate.normals.emplace_back(0, 1, 0);
        plate.uv.push_back(corner);
    }
    Save("minigame/Map/Ground.mesh", engine::Mesh(std::move(plate)));
}

// --- The map ---------------------------------------------------------------------------------------

Json Model(const std::string& mesh, const std::string& material) {
    Json model = mapparts::Component("Model");
    model.Set("mesh", "minigame/Map/" + mesh);
    // Set gives back a reference to the local, so the move spares a copy on return.
    return std::move(model.Set("materials", mapparts::Listed(material)));
}

Json Sun(const char* name, Vector3 angles, const char* color, double intensity) {
    Json light = mapparts::Component("Light");
    light.Set("color", color).Set("intensity", intensity);
    Json object = mapparts::Object(name, {0, 0, 0}, mapparts::Listed(std::move(light)));
    return std::move(object.Set("turn", park::ToJson(angles)));
}

Json Placed(const Kind& kind, const Spot& spot) {
    Json shape = mapparts::Component("Collider");
    // No centre is set for the capsule, which is why its height is twice that of the model.
    shape.Set("kind", "Capsule").Set("radius", kind.radius).Set("height", kind.height * 2);
    // Whoever runs against it glides along.
    shape.Set("friction", 0).Set("frictionRule", "Minimum");
    Json components = Json::List().Add(Model(kind.name, "maps/Toy")).Add(std::move(shape));
    std::string name = kind.name;
    if (name == "Lamp" || name == "Lantern")
        components.Add(Model(name + "Light", "maps/BlockLight"));
    Json object = mapparts::Object(name, {spot.x, 0, spot.z}, std::move(components));
    if (spot.turn != 0) object.Set("turn", park::ToJson({0, spot.turn, 0}));
    if (spot.size != 1) object.Set("scale", spot.size);
    return std::move(object.Set("layer", "Environment"));
}

}  // namespace

void MakeZombieMap() {
    SaveModels();
    std::vector<Brick> bricks = Bricks();
    // A copy, since the boxes added below are only for shadows. The bricks themselves are still
    // needed for the walls further down.
    Ground ground{bricks, {}};
    Json objects = Json::List();
    for (const Kind& kind : Kinds()) {
        for (const Spot& spot : kind.spots) {
            objects.Add(Placed(kind, spot));
            // A square somewhat smaller than the round model, so that its corners don't make the
            // shadow too wide.
            float wide = kind.radius * spot.size * 0.8F;
            ground.solids.push_back({{spot.x - wide, 0, spot.z - wide},
                                     {spot.x + wide, kind.height * spot.size, spot.z + wide},
                                     stone});
            // The same two names as in Placed. A new kind that shines has to be added in both.
            if (std::string_view(kind.name) == "Lamp" || std::string_view(kind.name) == "Lantern")
                ground.lamps.emplace_back(spot.x, spot.z);
        }
    }
    // On the fountain.
    Json great = Placed({"Lantern", 0.42F, 0.8F, {}}, {0, 0, 180, 1.25F});
    // Placed puts things on the ground, so the height is set afterwards, replacing the place it
    // gave. The fountain's bricks already give the shadow, so only a lamp is added.
    objects.Add(std::move(great.Set("at", park::ToJson({0, 0.48F, 0}))));
    ground.lamps.emplace_back(0, 0);
    // Has to come after the last solid and lamp, as the picture isn't touched again.
    SaveGround(ground);
    for (Vector2 door : doors) {
        Json magic = mapparts::Object("Door", {door.x, 0, door.y}, Json::List());
        objects.Add(std::move(magic.Set("from", "minigame/Fx/EFF_CSM")));
    }
    objects.Add(park::Build("ZombieWalls", bricks, 0.7F));
    Json floor = mapparts::Component("Collider");
    // A box 1 m thick with its middle at -0.5, so its top is level with the ground at 0. It is as
    // wide as the picture, 48 m.
    floor.Set("center", park::ToJson({0, -0.5F, 0}))
        .Set("size", park::ToJson({seen * 2, 1, seen * 2}));
    Json plate = mapparts::Object(
        "Ground", {0, 0, 0},
        std::move(Json::List().Add(Model("Ground", "minigame/Map/Ground")).Add(std::move(floor))));
    objects.Add(std::move(plate.Set("layer", "Environment")));
    objects.Add(Sun("Moon", park::SunAngles(), "#E9E4FF", 0.95));
    // Shines from the side opposite the moon and much weaker, so that faces turned away from the
    // moon aren't flat.
    objects.Add(Sun("Dusk", {20, park::SunAngles().y + 180, 0}, "#FFB8A0", 0.35));
    Json map = Json::Object();
    map.Set("name", "MAP_1")
        .Set("components",
             mapparts::Listed(mapparts::Component("MiniGame.MiniGame4MapController")));
    Write("minigame/Prefab/MAP_1.template", map.Set("children", std::move(objects)).WritePretty());
}
