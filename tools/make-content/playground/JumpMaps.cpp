/*
 * Generates two scenes for the jumping game, a tower to climb and a set of practice courses, with
 * the meshes and clips that move in them. SaveTower joins a square, a building and two levels
 * whose places wind round it; Level computes each place from the one before, so a change of one
 * gap moves all that follow. SavePractice lays three straight courses from lists of plates. Both
 * put their content as one turned object on SmallLawn, which the classroom uses as well. Scenes
 * refer to clips and templates by name, so names and child paths must agree between the functions.
 */
#include "tools/make-content/playground/JumpMaps.h"

#include <cmath>
#include <numbers>
#include <string_view>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/playground/Playground.h"

using engine::Json;
using engine::Vector3;
using namespace mapparts;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// --- The tower -------------------------------------------------------------------------------------

/// How a level winds up round the tower.
struct Winding {
    /// 1 or -1.
    float way;
    // From the tower's axis to the middle of a place.
    float radius;
    /// Along the way, high, and across it.
    Vector3 size;
};
// Place 36 is the roof itself, so Level builds only 1 to 35. Heights are shared out so that the
// climb ends exactly at `top`.
constexpr int places = 36;
/// From one that is rewarded to the next.
constexpr int landings = 12;
constexpr float top = 17;
// Along the way a landing is longer than an ordinary place, and Level has to allow for that when
// it measures the gaps before and after it.
constexpr Vector3 landing{2.6F, 0.4F, 2.6F};

/// What lies between a place and the next, in metres. A body jumps 2.4 m far onto the same height, 1.9 m onto 0.75 m
/// more, so there is room for who jumps a little early.
struct Gap {
    float wide;
    float rise;
};
Gap GapBehind(int place) {
    // The rise of each place if all were alike: 17 / 36, about 0.47.
    constexpr float even = top / places;
    if (place < landings) return {1.5F, even};
    // A high one, then a far one.
    constexpr float more = 0.2F;
    // An even place is followed by a rise of about 0.67 over 1.5 m, an odd one by about 0.27 over
    // a wider gap. From place 12 to 35 there are twelve of each, so the 0.2 more and less cancel
    // out and the roof's height stays right.
    return place % 2 == 0 ? Gap{1.5F, even + more}
                          : Gap{place < 2 * landings ? 1.7F : 1.9F, even - more};
}
/// From the first landing on: out and back again.
bool Moves(int place) { return place > landings && place % landings != 0 && place % 3 == 0; }

/// One that is rewarded, where one also goes on after a fall.
void AddLanding(Json& level, int step, Vector3 at, float turn) {
    // Both the reward's key and the coin's name carry this number, so the landings give step_1 and
    // step_2; AddBuilding gives step_3 to the roof.
    std::string number = std::to_string(step);
    Json reward = Component("QuveloWorld.Game.JumpGameRewardPointArea");
    reward.Set("playRewardKey", "step_" + number);
    level.Add(Zone("Reward", at, {2, 1.5F, 2}, std::move(reward)));
    level.Add(Tracked("step_reward_coin_" + number, at + Vector3(0, 0.9F, 0)));
    Json save = Json::Object();
    save.Set("from", "maps/jump/SavePoint").Set("name", "Save " + number);
    save.Set("at", park::ToJson(at)).Set("turn", park::ToJson({0, turn, 0}));
    Json priority = Json::Object();
    // Sets a field inside the template's component, addressed by the component's full name. The
    // later landing gets the higher number, the same one as the pond below it.
    priority.Set("QuveloWorld.Game.JumpGameSaveObjectArea.priority", step);
    level.Add(std::move(save.Set("set", std::move(priority))));
    // Whoever misses a place above it falls into this pond.
    Json pond = Block("Pond", at - Vector3(at.x, 1.2F, at.z), {22, 0.2F, 22}, "Water");
    // Taking off x and z puts the pond on the tower's axis, 1.2 below the landing. It reaches 11 m
    // to each side, farther than the places at about 5.3, so it lies under the whole ring.
    Json zone = Component("QuveloWorld.Game.JumpGameDeadZoneArea");
    pond.Set("components", Listed(std::move(zone.Set("priority", step))));
    level.Add(std::move(pond));
}

/// Over some of the places; the room shows one half of them at a time.
void AddCoins(Json& level) {
    for (const char* group : {"coins_1", "coins_2"}) {
        // Coins are gathered in a list of their own, so the level doesn't grow while it is being
        // walked through.
        Json coins = Json::List();
        for (size_t i = 0; i < level.Size(); ++i) {
            const Json& place = level[i];
            constexpr size_t every = 8;
            // The character at 6 is the group's digit. Remainders 1 and 5 keep the groups four
            // entries apart. The index counts all the level's children, among them the four things
            // that go with each landing, so it isn't the number of the place: entry 17 is place
            // 14.
            bool isHere = i % every == (group[6] == '1' ? 1 : 5);
            // Moving places are called "Moving" at this depth, so they get no coin that would hang
            // in the air while the board is away. The first group, already added, is passed over
            // in the same way.
            if (!isHere || place["name"].Text() != "Place") continue;
            Json coin = Json::Object();
            coin.Set("from", "maps/things/Coin").Set("name", "Coin " + std::to_string(i));
            Json at = place["at"];
            // The stored position is that of the block's lower side and the scale its size, so the
            // sum is 0.7 above the upper side.
            at.At(1) = at[1].AsFloat() + place["scale"][1].AsFloat() + 0.7F;
            coins.Add(std::move(coin.Set("at", std::move(at))));
        }
        Json kind = Component("QuveloWorld.WorldPickUpObjectGroup");
        level.Add(
            Object(group, {0, 0, 0}, Listed(std::move(kind.Set("key", group))), std::move(coins)));
    }
}

/// Its board comes and goes across the way, for everybody alike.
Json MovingPlace(Vector3 at, Vector3 size, const char* material, float turn) {
    Json player = Component("ClipPlayer");
    // The clip moves the child "Plate" and sets its position outright. That is why the place's own
    // position and turn belong to the parent: moved directly, every board would jump to the same
    // spot.
    player.Set("clips", Listed("maps/PlaceMoves"));
    Json components = Json::List();
    components.Add(std::move(player)).Add(Component("QuveloWorld.NetworkSyncAnimation"));
    Json plate =
        Object("Plate", {0, 0, 0}, Json::List(), Listed(Block("Place", {0, 0, 0}, size, material)));
    Json moving = Object("Moving", at, std::move(components), Listed(std::move(plate)));
    // The turn makes the local z point away from the tower, so the clip's movement along z goes in
    // and out across the way.
    return std::move(moving.Set("turn", park::ToJson({0, turn, 0})));
}

Json Level(int number, const Winding& winding) {
    constexpr const char* materials[] = {"Mint", "Honey", "Coral", "Lilac", "Water"};
    Json level = Json::List();
    // In degrees, with 180 at negative z, where the start and the steps are. Both levels begin
    // there and part because their `way` differs.
    float turn = 180;
    // The first place is already one share above the ground; its rise is not part of GapBehind.
    float height = top / places;
    for (int i = 1; i < places; ++i) {
        float angle = turn * pi / 180;
        Vector3 at =
            Vector3(std::sin(angle), 0, std::cos(angle)) * winding.radius + Vector3(0, height, 0);
        bool isLanding = i % landings == 0;
        Vector3 size = isLanding ? landing : winding.size;
        // Adding the level's number shifts the colours, so the same place differs between the two
        // levels.
        const char* material = isLanding ? "Plaster" : materials[(i + number) % 5];
        level.Add(Moves(i) ? MovingPlace(at, size, material, turn)
                           : Block(isLanding ? "Landing" : "Place", at, size, material, turn));
        if (isLanding) AddLanding(level, i / landings, at, turn);
        Gap gap = GapBehind(i);
        // Before place 36 this takes a landing's length too, although none is built there; the
        // value has no effect after the last turn of the loop.
        float next = (i + 1) % landings == 0 ? landing.x : winding.size.x;
        // From middle to middle: the free gap and half of each neighbour.
        float chord = gap.wide + (size.x + next) / 2;
        // The angle whose chord has that length. With 1.6 m places, a gap of 1.5 and a radius of
        // 5.2, the chord is 3.1 and the turn about 34.7 degrees. A chord longer than twice the
        // radius would have no angle and give NaN.
        turn += winding.way * 2 * std::asin(chord / 2 / winding.radius) * 180 / pi;
        height += gap.rise;
    }
    // Has to come last, since it looks for the places in the finished list.
    AddCoins(level);
    return Object("Level (" + std::to_string(number) + ")", {0, 0, 0}, Json::List(),
                  std::move(level));
}

/// Rises beside the tower as long as a round lasts, so that one sees how much of it is left.
Json Balloon() {
    // In seconds, and also the clip's length, so a round of another length needs a change here for
    // the balloon to arrive in time.
    constexpr float round = 240;
    clips::Save("maps/BalloonRises.clip", "rise", round, false,
                {clips::Moved("Body", clips::Soft({{0, 6}}), clips::Soft({{0, 0.8F}, {round, top}}),
                              clips::Soft({{0, 0}}))});
    Json player = Component("ClipPlayer");
    player.Set("clips", Listed("maps/BalloonRises"));
    Json model = Component("Model");
    model.Set("mesh", "things/Balloon").Set("materials", Listed("things/Thing"));
    // The name is the path that the clip moves, and the position is the clip's first key, so the
    // balloon doesn't jump when the clip starts.
    Json body = Object("Body", {6, 0.8F, 0}, Listed(std::move(model)));
    Json components = Json::List();
    components.Add(std::move(player)).Add(Component("QuveloWorld.TriggerSyncAnimation"));
    return Object("Balloon", {0, 0, 0}, std::move(components),
                  Listed(std::move(body.Set("scale", 4))));
}

void AddBuilding(Json& map) {
    // Storeys, each a little turned.
    constexpr int storeys = 8;
    // The roof takes the uppermost 0.4, and the storeys share the 16.6 below it, 2.075 each.
    constexpr float high = (top - 0.4F) / storeys;
    for (int i = 0; i < storeys; ++i) {
        float upper = high * float(i + 1);
        // Blocks are placed by the middle of their upper side. The storey leaves 0.2 at its foot,
        // which the ledge fills exactly.
        map.Add(Block("Storey", {0, upper, 0}, {4.2F, high - 0.2F, 4.2F},
                      i % 2 ? "Plaster" : "Stone", float(i) * 22.5F));
        map.Add(Block("Ledge", {0, upper - high + 0.2F, 0}, {4.5F, 0.2F, 4.5F}, "Coral",
                      float(i) * 22.5F));
    }
    map.Add(Block("Roof", {0, top, 0}, {6.4F, 0.4F, 6.4F}, "Honey"));
    map.Add(Block("Mast", {0, top + 3, 0}, {0.16F, 3, 0.16F}, "Wood"));
    map.Add(Block("Flag", {0.65F, top + 2.9F, 0}, {1.2F, 0.8F, 0.06F}, "Coral"));
    Json reward = Component("QuveloWorld.Game.JumpGameRewardPointArea");
    map.Add(Zone("Top", {0, top, 0}, {5.8F, 2, 5.8F},
                 std::move(reward.Set("playRewardKey", "step_3"))));
    map.Add(Tracked("finish", {0, top, 0}));
    map.Add(Tracked("start", {0, 0, 0}));
    map.Add(Balloon());
    for (int floor : {2, 3}) {
        // At a third and two thirds of the height, 5.67 and 11.33, which are also the heights of
        // landings 12 and 24.
        map.Add(Tracked("CoinObjectTracking_0" + std::to_string(floor),
                        {0, top / 3 * float(floor - 1), 0}));
    }
}

/// Where one waits, the place to run to when the round begins, and the season's ranking.
void AddSquare(Json& map) {
    Json points = Json::List();
    for (int i = 0; i < 8; ++i) {
        // Two rows of four, 1.6 apart, with the middle of each row on the path: x runs from -2.4
        // to 2.4, and z is -18 or -19.6.
        points.Add(Object("Point " + std::to_string(i + 1),
                          {(float(i % 4) - 1.5F) * 1.6F, 0, -18 - 1.6F * std::floor(i / 4.0F)},
                          Json::List()));
    }
    map.Add(Object("Spawn Area (0)", {0, 0, 0}, Json::List(), std::move(points)));
    // Path, waiting place, square and start overlap, so each lies a few millimetres or centimetres
    // higher than the one before; at equal heights their surfaces would flicker.
    map.Add(Block("Path", {0, 0.02F, -14}, {4, 0.1F, 14}, "Stone"));
    map.Add(Block("Place to wait", {0, 0.025F, -14}, {9, 0.1F, 9}, "Stone"));
    map.Add(Block("Square", {0, 0.03F, 0}, {15, 0.1F, 15}, "Stone"));
    map.Add(Block("Start", {0, 0.06F, -7.2F}, {5, 0.1F, 2.4F}, "Coral"));
    map.Add(Zone("StartArea", {0, 0, -7.2F}, {5, 1.5F, 2.4F},
                 Component("QuveloWorld.Game.JumpGameStartArea")));
    Json steps = Json::List();
    // A step of 0.3 on the way to the first place, which is about 0.47 high. It lies between the
    // start and that place.
    steps.Add(Block("Steps", {0, 0.3F, -6.45F}, {1.6F, 0.3F, 0.8F}, "Wood"));
    map.Add(Tracked("elevator", {0, 0, 0},
                    Listed(Object("Steps", {0, 0, 0}, Json::List(), std::move(steps)))));
    for (float side : {-1.0F, 1.0F}) {
        map.Add(Block("Post", {side * 2.7F, 2.6F, -7.2F}, {0.3F, 2.6F, 0.3F}, "Wood"));
    }
    map.Add(Block("Beam", {0, 2.9F, -7.2F}, {6.2F, 0.4F, 0.4F}, "Honey"));

    Json board = Object("RankingBoard_WORLD", {-9, 2.3F, -15}, Json::List());
    map.Add(std::move(board.Set("tag", "RankingBoard").Set("turn", park::ToJson({0, -35, 0}))));
    Json reach = Component("Collider");
    // The sphere and the component belong to the same object, so the reach of 2.2 is measured from
    // the stand's foot.
    reach.Set("kind", "Sphere").Set("radius", 2.2);
    Json season = Component("QuveloWorld.Game.JumpGameRankingObjectArea");
    season.Set("iconOffset", park::ToJson({0, 1.6F, 0}));
    // Add returns a reference to the temporary list, which lives until the whole call is over, so
    // it can be moved from here without a name.
    map.Add(Object("Season", {-6, 0, -16},
                   std::move(Json::List().Add(std::move(reach)).Add(std::move(season))),
                   Listed(Block("Stand", {0, 1.1F, 0}, {0.7F, 1.1F, 0.7F}, "Honey"))));
}

}  // namespace

Json SmallLawn() {
    // Returns the list of a scene's children, and each caller gets a fresh one to add to. It
    // stands outside the unnamed namespace because the classroom's file calls it too.
    Json map = Landscape("Jump", -park::half, park::half);
    map.Add(Block("Lawn", {0, 0, 0}, {56, 1, 56}, "Mint"));
    for (int i = 0; i < 4; ++i) {
        float turn = float(i) * pi / 2;
        Json wall = Component("Collider");
        // The long side lies across the direction in which the wall was moved: walls 0 and 2 stand
        // at z 28 and -28 and stretch along x, the other two along z. With a middle at 15 and a
        // height of 40 they reach from -5 to 35, above the tower's roof.
        wall.Set("size", park::ToJson(i % 2 ? Vector3(1, 40, 56) : Vector3(56, 40, 1)));
        map.Add(Object("Border", {28 * std::sin(turn), 15, 28 * std::cos(turn)},
                       Listed(std::move(wall))));
    }
    return map;
}

namespace {

void SaveTower() {
    Json map = Json::List();
    AddSquare(map);
    AddBuilding(map);
    // The levels turn in opposite directions. The second has longer but narrower places on a
    // slightly wider ring.
    map.Add(Level(0, {1, 5.2F, {1.6F, 0.35F, 1.7F}}));
    map.Add(Level(1, {-1, 5.4F, {2, 0.35F, 1.2F}}));
    map.Add(Music("bgm_intermission", "sounds/home")).Add(Music("bgm_playgame", "sounds/climb"));
    Json settings = Component("QuveloWorld.Game.JumpGameSettingLoader");
    map.Add(Object("Settings", {0, 0, 0},
                   Listed(std::move(settings.Set("environment", "maps/jump/Environment")))));
    Json ground = SmallLawn();
    // Servers that don't know the map let everybody begin near its middle, with the back to the tower and to the
    // camera the face.
    Json tower = Object("Tower", {3, 0, -15}, Json::List(), std::move(map));
    // The half turn brings the waiting points near the lawn's middle: a point at (0, 0, -18) in
    // the tower's own measure comes to (3, 0, 3) in the scene.
    ground.Add(std::move(tower.Set("turn", park::ToJson({0, 180, 0}))));
    Json scene = Json::Object();
    Write("maps/jumpTower.scene", scene.Set("children", std::move(ground)).WritePretty());
}

// --- The practice courses --------------------------------------------------------------------------

/// A line across the way, of that kind.
void AddLine(Json& course, const char* type, Vector3 at) {
    Json line = Component("QuveloWorld.Game.JumpGamePracticeRecordArea");
    course.Add(Block("Line", at + Vector3(0, 0.02F, 0), {3, 0.1F, 0.4F}, "Coral"));
    course.Add(Zone(type, at, {3.4F, 2.5F, 0.7F}, std::move(line.Set("kind", type))));
    // The line that one crosses next sparkles.
    Json sparkle = Json::Object();
    sparkle.Set("from", "maps/jump/Sparkle");
    // Compared as text, since == on two character pointers would compare addresses.
    bool isStart = std::string_view(type) == "START";
    course.Add(Tracked(isStart ? "effect_startpoint" : "effect_finishpoint", at,
                       Listed(std::move(sparkle))));
}

// The middle of the upper side and the size, as a Block takes them.
struct Plate {
    Vector3 at;
    Vector3 size;
};
// Needs at least one place, because the goal is measured from the last one. The key becomes the
// object's name, and SavePractice uses the same keys for its signs.
Json Course(const char* key, const std::vector<Plate>& places) {
    constexpr const char* materials[] = {"Mint", "Honey", "Coral", "Lilac", "Water"};
    Json course = Json::List();
    // On the way, which lies a little higher than the lawn.
    AddLine(course, "START", {0, 0.03F, 2});
    for (size_t i = 0; i < places.size(); ++i) {
        course.Add(Block("Place", places[i].at, places[i].size, materials[i % 5]));
    }
    constexpr float gap = 1.5F;
    constexpr Vector3 size{3.4F, 0.4F, 2.4F};
    // At the height of the last place and in line with it, with 1.5 m free between the edges.
    // After Steps, whose last plate is at z 18.4, the goal's middle is at 18.4 + 1.5 + 1.95 =
    // 21.85.
    Vector3 end = places.back().at + Vector3(0, 0, gap + (places.back().size.z + size.z) / 2);
    course.Add(Block("Goal", end, size, "Plaster"));
    AddLine(course, "END", end - Vector3(0, 0, 0.2F));
    return Object(key, {0, 0, 0}, Json::List(), std::move(course));
}

/// Ever higher, from side to side.
Json Steps() {
    std::vector<Plate> places;
    for (int i = 0; i < 9; ++i) {
        // The remainder becomes -1 or 1, so the plates lie at x -1.5 and 1.5 in turn. Lengthwise
        // only 0.3 is free between them; the jump is mostly the 1.4 to the side.
        places.push_back({{1.5F * float(i % 2 * 2 - 1), 0.5F * float(i + 1), 4 + 1.8F * float(i)},
                          {1.6F, 0.4F, 1.5F}});
    }
    return Course("blue_1", places);
}
/// Narrow, and now and then across the way.
Json Beams() {
    std::vector<Plate> places;
    for (int i = 0; i < 6; ++i) {
        bool isAcross = i % 2 != 0;
        // Long and crosswise beams alternate, so the free gap is the same throughout: 3.05 - (2.4
        // + 0.9) / 2 = 1.4.
        places.push_back({{0, 0.5F + 0.3F * float(i), 4 + 3.05F * float(i)},
                          isAcross ? Vector3(2.6F, 0.3F, 0.9F) : Vector3(0.9F, 0.3F, 2.4F)});
    }
    return Course("blue_2", places);
}
/// From side to side, on small ones.
Json Swings() {
    std::vector<Plate> places;
    for (int i = 0; i < 10; ++i) {
        float side = i % 2 == 0 ? 1.0F : -1.0F;
        places.push_back(
            {{(i % 4 < 2 ? 1.1F : 0.5F) * side, 0.55F * float(i + 1), 3.8F + 1.7F * float(i)},
             {0.9F, 0.3F, 0.9F}});
    }
    return Course("red_1", places);
}

void SavePractice() {
    Json map = Json::List();
    map.Add(Block("Square", {0, 0.02F, -4}, {12, 0.1F, 11}, "Stone"));
    map.Add(Block("Way", {0, 0.03F, 10}, {5, 0.1F, 20}, "Stone"));
    // All three courses have the same origin and so the same starting line, in front of the
    // square.
    map.Add(Steps()).Add(Beams()).Add(Swings());
    map.Add(Tracked("start", {0, 0, 0})).Add(Tracked("finish", {0, 6, 0}));
    // Who comes back here begins anew.
    map.Add(Zone("StartArea", {0, 0, -0.6F}, {12, 1.5F, 2},
                 Component("QuveloWorld.Game.JumpGameStartArea")));
    Json reach = Component("Collider");
    reach.Set("kind", "Sphere").Set("radius", 1.8);
    Json kiosk = Component("QuveloWorld.Game.JumpGamePracticeKioskArea");
    kiosk.Set("iconOffset", park::ToJson({0, 1.1F, 0}));
    Json stand = Json::List();
    stand.Add(Block("Stand", {0, 1, 0}, {0.8F, 1, 0.5F}, "Lilac"));
    stand.Add(Block("Top", {0, 1.12F, 0}, {1, 0.12F, 0.7F}, "Plaster"));
    map.Add(Object("Kiosk", {-2.6F, 0, 1.2F},
                   std::move(Json::List().Add(std::move(reach)).Add(std::move(kiosk))),
                   std::move(stand)));
    constexpr float metresPerUnit = 0.0038F;
    // Writes into `map` by reference, so the order of calls is the order of the children. The
    // scale applies to the whole board: 100 of its units become 0.38 m.
    auto board = [&map](const char* name, Vector3 at, Json area) {
        Json place = Object(name, at, Listed(std::move(area)));
        map.Add(std::move(place.Set("scale", metresPerUnit)));
    };
    board("Record", {4.4F, 1.9F, 0.4F},
          Component("QuveloWorld.Game.JumpGamePracticeBillboardWorldRankArea"));
    map.Add(Block("Pillar", {4.4F, 0.8F, 0.5F}, {0.3F, 0.8F, 0.2F}, "Wood"));
    map.Add(Block("Signpost", {-4.6F, 2.9F, 2.1F}, {0.2F, 2.9F, 0.2F}, "Wood"));
    float high = 2.5F;
    // These must be the keys that Steps, Beams and Swings pass to Course. The signs hang one below
    // the other, at 2.5, 1.75 and 1, just before the post.
    for (const char* key : {"blue_1", "blue_2", "red_1"}) {
        Json area = Component("QuveloWorld.Game.JumpGameBillboardLevelArea");
        board(key, {-4.6F, high, 1.95F}, std::move(area.Set("key", key)));
        high -= 0.75F;
    }
    map.Add(Music("bgm_practice", "sounds/climb"));
    Json settings = Component("QuveloWorld.Game.JumpGameSettingLoader");
    map.Add(Object("Settings", {0, 0, 0},
                   Listed(std::move(settings.Set("environment", "maps/jump/Environment")))));
    Json ground = SmallLawn();
    Json practice = Object("Practice", {3, 0, -4}, Json::List(), std::move(map));
    // With the half turn the courses run towards negative z in the scene, and their common origin
    // lies at (3, 0, -4).
    ground.Add(std::move(practice.Set("turn", park::ToJson({0, 180, 0}))));
    Json scene = Json::Object();
    Write("maps/jumpPractice.scene", scene.Set("children", std::move(ground)).WritePretty());
}

// --- What moves ------------------------------------------------------------------------------------

/// A ring of something turned on a lathe: how far from its axis, how high, and its colour from there on.
struct Ring {
    float radius;
    float height;
    // Colours the band up to the next ring, so that of the last ring is never used.
    uint32_t tone;
};
// Turns the profile about the upright axis, one band between each two neighbouring rings. The
// profile must not be empty, as the loop compares the ring after the first with the end. Its
// direction decides which side of the bands faces outwards, so all profiles go from the foot
// outwards and up.
void SaveTurned(const std::string& name, std::initializer_list<Ring> profile) {
    constexpr uint32_t around = 28;
    engine::Geometry body;
    body.parts.resize(1);
    for (const Ring* ring = profile.begin(); ring + 1 != profile.end(); ++ring) {
        // Each band gets vertices of its own, even where two meet; shared ones would blend the
        // colours of both.
        auto first = uint32_t(body.positions.size());
        engine::Color tone = park::Tone(ring->tone);
        engine::Color32 color{uint8_t(tone.r * 255), uint8_t(tone.g * 255), uint8_t(tone.b * 255),
                              255};
        // One step more than there are sides, so the last pair closes the circle on the place of
        // the first.
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = float(i) / around * 2 * pi;
            for (const Ring* end : {ring, ring + 1}) {
                body.positions.emplace_back(end->radius * std::sin(turn), end->height,
                                            end->radius * std::cos(turn));
                body.colors.push_back(color);
            }
        }
        for (uint32_t i = 0; i < around; ++i) {
            // Vertices come in pairs, the band's first ring and then its second. `a` and a + 1 are
            // one pair, a + 2 and a + 3 the next, and two triangles fill the space between.
            uint32_t a = first + i * 2;
            for (uint32_t corner : {a, a + 3, a + 1, a, a + 2, a + 3}) {
                body.parts[0].push_back(corner);
            }
        }
    }
    engine::Mesh mesh(std::move(body));
    // Only positions and colours were filled in, so the normals have to be computed before saving.
    mesh.UpdateNormals();
    Save("maps/" + name + ".mesh", mesh);
}

// All three trophies share this shape and the violet foot. After the rim at 1.2 the profile goes
// back down inside, which makes the cup hollow.
void SaveTrophy(const std::string& name, uint32_t light, uint32_t dark) {
    SaveTurned(name, {{0, 0, 0x6B5B8C},
                      {0.34F, 0, 0x6B5B8C},
                      {0.34F, 0.16F, 0x8A78B0},
                      {0.24F, 0.2F, dark},
                      {0.07F, 0.28F, dark},
                      {0.07F, 0.48F, light},
                      {0.3F, 0.66F, light},
                      {0.42F, 1, light},
                      {0.44F, 1.2F, dark},
                      {0.4F, 1.2F, dark},
                      {0.34F, 0.9F, dark},
                      {0, 0.62F, dark}});
}

// The coin's rim reaches 0.05 to both sides and its faces only 0.03, so the faces lie sunk within
// it. Templates and clips find these meshes by the names given here.
void SaveThings() {
    // A coin lies; its template puts it up.
    SaveTurned("Coin", {{0, -0.03F, 0xFFE07A},
                        {0.25F, -0.03F, 0xFFC84A},
                        {0.26F, -0.05F, 0xFFC84A},
                        {0.33F, -0.05F, 0xFFC84A},
                        {0.33F, 0.05F, 0xFFC84A},
                        {0.26F, 0.05F, 0xFFC84A},
                        {0.25F, 0.03F, 0xFFE07A},
                        {0, 0.03F, 0xFFE07A}});
    SaveTrophy("TrophyGold", 0xFFD65E, 0xF2AE3C);
    SaveTrophy("TrophySilver", 0xE8ECFA, 0xB4BEE0);
    SaveTrophy("TrophyBronze", 0xF2B07E, 0xCF8454);
    SaveTurned("Umbrella", {{0, -0.05F, 0x8A6A4E},
                            {0.015F, -0.05F, 0x8A6A4E},
                            {0.015F, 0.66F, 0xFF8A7A},
                            {0.46F, 0.56F, 0xFFC3B6},
                            {0.47F, 0.57F, 0xFF8A7A},
                            {0.36F, 0.74F, 0xFFF3EA},
                            {0.2F, 0.84F, 0xFF8A7A},
                            {0, 0.88F, 0xFF8A7A}});
    // The radius goes back and forth between 0.05 and 0.09 while the height rises, which looks
    // like coils although the rings are closed.
    SaveTurned("Spring", {{0.05F, 0, 0x8CA0FF},
                          {0.09F, 0.015F, 0xC9D1FF},
                          {0.05F, 0.03F, 0x8CA0FF},
                          {0.09F, 0.045F, 0xC9D1FF},
                          {0.05F, 0.06F, 0x8CA0FF},
                          {0.09F, 0.075F, 0xC9D1FF},
                          {0, 0.08F, 0xC9D1FF}});
}

void SaveClips() {
    constexpr float seconds = 2.4F;
    // The constant size isn't idle: it writes 1 again on a body that CoinDie has left at 0.
    clips::Save(
        "maps/Turning.clip", "turn", seconds, true,
        {clips::Spun("Body", {0, 1, 0}, seconds), clips::Sized("Body", {{0, 1}, {seconds, 1}})});
    // Swells to 1.4 before it shrinks to 0, and since the clip doesn't loop it ends there.
    clips::Save("maps/CoinDie.clip", "die", 0.4F, false,
                {clips::Sized("Body", {{0, 1}, {0.12F, 1.4F}, {0.4F, 0}})});
    constexpr float out = 0.6F;
    // Begins and ends at -0.6, so the loop has no jump; the other two axes are held at 0. "Plate"
    // is the child that MovingPlace creates.
    clips::Save("maps/PlaceMoves.clip", "move", 4, true,
                {clips::Moved("Plate", clips::Soft({{0, 0}, {4, 0}}), clips::Soft({{0, 0}, {4, 0}}),
                              clips::Soft({{0, -out}, {2, out}, {4, -out}}))});
    // In the seconds since a round began.
    clips::Save("maps/RoundBegins.clip", "begin", 12, false,
                {clips::Shown("Go", 0.02F, 1.6F),
                 clips::Sized("Go", {{0, 0.3F}, {0.25F, 1.15F}, {0.4F, 1}, {1.4F, 1}, {1.6F, 0}})});
    // The first and the last key are equal in this loop and the next one, so neither jumps when it
    // starts over.
    clips::Save("maps/AlarmLight.clip", "alarm", 1, true,
                {clips::Faded({{0, 0.2F}, {0.5F, 1}, {1, 0.2F}})});
    clips::Save("maps/Beckon.clip", "beckon", 0.9F, true,
                {clips::Faded({{0, 1}, {0.45F, 0.35F}, {0.9F, 1}}),
                 clips::Sized("Ring", {{0, 1}, {0.45F, 1.07F}, {0.9F, 1}})});
    // Growing and fading share the length of 0.35, so the ring is gone just when it is largest.
    clips::Save(
        "maps/RingGrows.clip", "ring", 0.35F, false,
        {clips::Faded({{0, 1}, {0.35F, 0}}), clips::Sized("Ring", {{0, 0.9F}, {0.35F, 1.4F}})});
}

}  // namespace

// The only way in from outside besides SmallLawn. The tower's scene also brings a clip of its own,
// which Balloon saves while the scene is being put together.
void MakeJumpMaps() {
    SaveThings();
    SaveClips();
    SaveTower();
    SavePractice();
}
