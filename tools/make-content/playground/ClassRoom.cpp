/*
 * Builds the classroom from coloured bricks and writes it as a scene on the shared lawn. Furnished
 * collects the bricks in a plan with the board at positive z, with the help of the functions for
 * walls, board, shelf and desks, and gives the finished room a half turn. MakeClassRoom then adds
 * what is already given in the turned room's directions: the points where players appear and a
 * ring of trees.
 */
#include "tools/make-content/playground/ClassRoom.h"

#include <cmath>
#include <numbers>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/playground/JumpMaps.h"

using engine::Color;
using engine::Json;
using engine::Vector3;
using park::Tone;

namespace {

const Color plaster = Tone(0xFFF7EC);
const Color coral = Tone(0xF4A48F);
const Color wood = Tone(0xDDAE82);
const Color paleWood = Tone(0xEBCBA2);
const Color slate = Tone(0x5C7F78);
const Color mint = Tone(0xA9DCC3);
const Color honey = Tone(0xF8D38A);
const Color sky = Tone(0xA9CFF0);
const Color white = Tone(0xFFFFFF);

/// The floor lies so high.
constexpr float floorHeight = 0.1F;
constexpr float halfWidth = 6.5F;
// Front and back as in the plan, before Furnished turns the room. In the scene the board's side
// lies at -6.
constexpr float front = -6;
constexpr float back = 6;

using Bricks = std::vector<park::Brick>;

/// What stands on the floor, by its middle, its lower side and its size.
void Add(Bricks& bricks, Vector3 at, Vector3 size, Color tone) {
    // Callers count heights from the floor's surface, so a chair at 0 stands on it and not in it.
    // A size of 1.6 at a height of 0.85 reaches from 0.95 to 2.55 in the end.
    at.y += floorHeight;
    Vector3 half = Vector3(size.x, 0, size.z) / 2.0F;
    bricks.push_back({at - half, at + half + Vector3(0, size.y, 0), tone});
}

void AddWalls(Bricks& bricks) {
    constexpr float high = 3;
    // The wall's outer face is flush with `back`, and its inner one lies at 5.7. The side walls
    // are 9.7 long around 0.85, from -4 to 5.7, so they meet it without overlapping and leave the
    // front open.
    Add(bricks, {0, 0, back - 0.15F}, {2 * halfWidth, high, 0.3F}, plaster);
    Add(bricks, {0, high, back - 0.15F}, {2 * halfWidth + 0.16F, 0.14F, 0.46F}, coral);
    for (float side : {-1.0F, 1.0F}) {
        float x = side * (halfWidth - 0.15F);
        // Windows without panes, between posts that carry a beam.
        Add(bricks, {x, 0, 0.85F}, {0.3F, 0.9F, 9.7F}, plaster);
        // The sill ends at a height of 1, where the posts begin; these are 2 high and so reach the
        // beam at 3.
        Add(bricks, {x, 0.9F, 0.85F}, {0.42F, 0.1F, 9.7F}, wood);
        for (float z : {-3.85F, -0.6F, 2.6F}) Add(bricks, {x, 1, z}, {0.24F, 2, 0.24F}, wood);
        Add(bricks, {x, high, 0.85F}, {0.46F, 0.14F, 9.7F}, coral);
    }
    // Little flags along the wall.
    constexpr int flags = 13;
    for (int i = 0; i < flags; ++i) {
        const Color tones[] = {coral, honey, mint, sky};
        // The index less 6 centres the row, from -5.7 to 5.7. The flags end 0.01 before the wall's
        // face, so the two surfaces don't coincide.
        Add(bricks, {(float(i) - (flags - 1) / 2.0F) * 0.95F, 2.62F, back - 0.33F},
            {0.34F, 0.26F, 0.04F}, tones[i % 4]);
    }
}

void AddBoard(Bricks& bricks) {
    // The frame's back touches the wall at 5.7, and everything else on the board is placed from
    // here towards the room. The slate's face stands 0.03 before the frame's and leaves a rim of
    // 0.1 around it.
    constexpr float z = back - 0.34F;
    Add(bricks, {0, 0.85F, z}, {4.6F, 1.6F, 0.08F}, wood);
    Add(bricks, {0, 0.95F, z - 0.03F}, {4.4F, 1.4F, 0.08F}, slate);
    Add(bricks, {0, 0.8F, z - 0.12F}, {4.6F, 0.05F, 0.22F}, wood);
    Add(bricks, {-1.2F, 0.85F, z - 0.14F}, {0.16F, 0.04F, 0.05F}, white);
    Add(bricks, {-0.9F, 0.85F, z - 0.14F}, {0.12F, 0.04F, 0.05F}, honey);
    // A house with a sun, in chalk.
    auto chalk = [&](Vector3 at, Vector3 size, Color tone) {
        // Only x and y of what is passed count. The strokes sink a little into the slate and stand
        // 0.015 out of it, enough to keep both faces apart.
        Add(bricks, {at.x, at.y, z - 0.075F}, {size.x, size.y, 0.02F}, tone);
    };
    chalk({-1.2F, 1.2F, 0}, {0.8F, 0.04F, 0}, white);
    chalk({-1.2F, 1.7F, 0}, {0.8F, 0.04F, 0}, white);
    for (float x : {-1.58F, -0.82F}) chalk({x, 1.2F, 0}, {0.04F, 0.5F, 0}, white);
    chalk({-1.2F, 1.2F, 0}, {0.18F, 0.32F, 0}, coral);
    for (int i = 0; i < 5; ++i) {
        // The roof is a stack of ever shorter strokes, from 0.84 down to 0.12. A sixth would have
        // a negative width.
        chalk({-1.2F, 1.74F + 0.07F * float(i), 0}, {0.84F - 0.18F * float(i), 0.04F, 0}, coral);
    }
    chalk({1.4F, 1.75F, 0}, {0.34F, 0.34F, 0}, honey);
    for (int i = 0; i < 3; ++i) {
        chalk({0.5F, 1.2F + 0.22F * float(i), 0}, {1.1F - 0.25F * float(i), 0.04F, 0}, white);
    }
}

/// A table with two chairs, whose users look at the board.
void AddDesk(Bricks& bricks, Vector3 at, Color tone) {
    Add(bricks, at + Vector3(0, 0.62F, 0), {1.5F, 0.07F, 0.6F}, paleWood);
    for (float x : {-0.66F, 0.66F}) Add(bricks, at + Vector3(x, 0, 0), {0.08F, 0.62F, 0.5F}, wood);
    Add(bricks, at + Vector3(0.3F, 0.69F, 0.05F), {0.26F, 0.04F, 0.2F}, tone);
    for (float x : {-0.38F, 0.38F}) {
        // The chairs stand on the side away from the board, with their backs farther away still.
        // This holds before and after the turn, as desk and board turn together.
        Vector3 chair = at + Vector3(x, 0, -0.62F);
        Add(bricks, chair + Vector3(0, 0.36F, 0), {0.44F, 0.06F, 0.42F}, tone);
        Add(bricks, chair + Vector3(0, 0, 0), {0.34F, 0.36F, 0.32F}, wood);
        Add(bricks, chair + Vector3(0, 0.42F, -0.19F), {0.44F, 0.4F, 0.05F}, tone);
    }
}

void AddShelf(Bricks& bricks) {
    constexpr float x = halfWidth - 0.55F;
    // The middles of the boards and uprights in the next lines are chosen so that the shelf
    // reaches from 2.9 to 5.5 and stays clear of the side wall, whose face lies at 6.2.
    Add(bricks, {x, 0, 4.2F}, {0.45F, 0.08F, 2.6F}, wood);
    for (float y : {0.45F, 0.9F}) Add(bricks, {x, y, 4.2F}, {0.45F, 0.05F, 2.6F}, wood);
    for (float z : {2.92F, 4.2F, 5.48F}) Add(bricks, {x, 0, z}, {0.45F, 0.95F, 0.05F}, wood);
    const Color tones[] = {coral, mint, sky, honey, plaster};
    for (int i = 0; i < 26; ++i) {
        // Not in rank and file.
        float high = 0.24F + 0.03F * float(i * 7 % 4);
        float z = 3.0F + 0.185F * float(i % 13);
        // Thirteen books stand on the lowest board, at 0.08, and thirteen on the middle one, whose
        // upper side is at 0.5. The tallest is 0.33 and fits below the next board. Steps of 3
        // through five tones use each of them before one returns.
        Add(bricks, {x, i < 13 ? 0.08F : 0.5F, z}, {0.26F, high, 0.1F}, tones[i * 3 % 5]);
    }
}

Bricks Furnished() {
    Bricks bricks;
    // Added directly, because Add would lift it by the floor's own height. It reaches from 0 to
    // `floorHeight` and 0.3 beyond the room on each side.
    bricks.push_back({{-halfWidth - 0.3F, 0, front - 0.3F},
                      {halfWidth + 0.3F, floorHeight, back + 0.3F},
                      paleWood});
    // Boards, and a carpet to meet on.
    for (int i = 0; i < 13; i += 2) {
        // Strips on every second metre let the slab show between them. Strips, carpet and its
        // inner field rise to 0.006, 0.02 and 0.028, since surfaces at one height would flicker.
        Add(bricks, {float(i) - 6, 0, 0}, {0.99F, 0.006F, 12}, Tone(0xE5C196));
    }
    Add(bricks, {0, 0, 0}, {3.6F, 0.02F, 5}, coral);
    Add(bricks, {0, 0, 0}, {3.2F, 0.028F, 4.6F}, Tone(0xFFE3D6));
    AddWalls(bricks);
    AddBoard(bricks);
    AddShelf(bricks);
    const Color tones[] = {mint, sky, honey};
    for (int row = 0; row < 3; ++row) {
        for (float x : {-3.9F, 3.9F}) {
            // The desks' inner edges are at 3.15 from the middle, so the carpet, 1.8 wide to each
            // side, stays free.
            AddDesk(bricks, {x, 0, -3.4F + 2.2F * float(row)}, tones[row]);
        }
    }
    // The teacher's.
    Add(bricks, {-4, 0.7F, 4}, {1.9F, 0.08F, 0.8F}, paleWood);
    Add(bricks, {-4, 0, 4}, {1.7F, 0.7F, 0.6F}, wood);
    Add(bricks, {-4.5F, 0.78F, 4}, {0.3F, 0.1F, 0.22F}, coral);
    Add(bricks, {-4.5F, 0.88F, 4}, {0.26F, 0.06F, 0.2F}, sky);
    // Whoever comes in sees oneself from the front first, and so looks that way: there the board belongs.
    for (park::Brick& brick : bricks) {
        // Changing the sign of x and z is a half turn about the upright axis, not a mirroring. It
        // has to come after the last brick, or later ones would stay unturned.
        const Vector3 turn(-1, 1, -1);
        // A changed sign swaps the ends: 1 to 3 becomes -1 to -3, so the smaller one has to be
        // picked anew. The result waits in `least` because the next line still needs the old
        // corner.
        Vector3 least = glm::min(brick.least * turn, brick.most * turn);
        brick.most = glm::max(brick.least * turn, brick.most * turn);
        brick.least = least;
    }
    return bricks;
}

Json Placed(const char* from, Vector3 at, double scale) {
    Json object = Json::Object();
    object.Set("from", from).Set("name", "Tree").Set("at", park::ToJson(at));
    // Set returns a reference to the object, so without the move the whole object would be copied.
    return std::move(object.Set("scale", scale));
}

/// On the carpet, with the back to the board.
Json SpawnPoints() {
    Json points = Json::List();
    for (int i = 0; i < 6; ++i) {
        Json point = Json::Object();
        point.Set("name", "Point " + std::to_string(i + 1));
        // Two rows of three, at z 1.2 and -0.2. These points don't pass through Add or the turn,
        // so they carry the floor's height themselves and are given as they lie in the scene.
        point.Set("at", park::ToJson(
                            {float(i % 3) - 1, floorHeight, 1.2F - 1.4F * std::floor(i / 3.0F)}));
        points.Add(std::move(point));
    }
    Json area = Json::Object();
    return std::move(area.Set("name", "Spawn Area (0)").Set("children", std::move(points)));
}

}  // namespace

void MakeClassRoom() {
    Json map = SmallLawn();
    map.Add(park::Build("ClassRoom", Furnished(), 0.5F));
    map.Add(SpawnPoints());
    constexpr int trees = 11;
    for (int i = 0; i < trees; ++i) {
        // The half step keeps a tree from standing exactly on the axis at the start.
        float angle = 2 * std::numbers::pi_v<float> * (float(i) + 0.5F) / trees;
        // Distance, size and kind all depend on the remainder of i by 3, so the blossoming trees
        // are the nearest, at 12.5, and the smallest, at 0.85. Even these stand clear of the room,
        // whose corners are about 9.3 from the middle.
        float away = 12.5F + 2.5F * float(i * 5 % 3);
        map.Add(Placed(i % 3 ? "maps/Tree" : "maps/Blossom",
                       {away * std::sin(angle), 0, away * std::cos(angle)},
                       0.85 + 0.15 * (i * 2 % 3)));
    }
    Json scene = Json::Object();
    Write("maps/ClassRoomA.scene", scene.Set("children", std::move(map)).WritePretty());
}
