/*
 * Writes the tower map for the jumping game, the coin's mesh and five animation clips. The scene
 * is a tree of Json: small helpers return single objects, the Add functions append them to a list
 * that they are handed, and SaveTower() hangs that list under one turned object on the ground.
 * Places in between are therefore in the tower's own space, with its axis at x = z = 0 and the
 * players coming from -z. Landings, save points, ponds and the roof belong together through the
 * step numbers 1 to 3. The three parts of MakeJumpMaps() share no state.
 */
#include "tools/make-content/JumpMaps.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "engine/animation/Clip.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Park.h"
#include "tools/make-content/Playground.h"

using engine::Json;
using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

Json Object(const std::string& name, Vector3 at, Json components, Json children = Json::List()) {
    Json object = Json::Object();
    object.Set("name", name).Set("at", park::ToJson(at));
    // Empty lists are left out, so a plain group carries neither key.
    if (components.Size() > 0) object.Set("components", std::move(components));
    if (children.Size() > 0) object.Set("children", std::move(children));
    return object;
}
Json Component(const char* type) { return std::move(Json::Object().Set("type", type)); }
Json Listed(Json only) { return std::move(Json::List().Add(std::move(only))); }

/// Its upper side lies at that place.
Json Block(const char* name, Vector3 top, Vector3 size, const char* material, float turn = 0) {
    Json block = Json::Object();
    block.Set("from", "maps/Block").Set("name", name);
    // Callers give the height one stands on, so the block's own height is taken off: a top of 17
    // and a height of 0.4 put it at 16.6.
    block.Set("at", park::ToJson(top - Vector3(0, size.y, 0)));
    if (turn != 0) block.Set("turn", park::ToJson({0, turn, 0}));
    block.Set("scale", park::ToJson(size));
    Json look = Json::Object();
    look.Set("Model.materials", Listed(std::string("maps/Block") + material));
    return std::move(block.Set("set", std::move(look)));
}

Json Tracked(const std::string& kind, Vector3 at, Json children = Json::List()) {
    Json tracking = Component("QuveloWorld.TrackingObject");
    tracking.Set("kind", kind);
    return Object(kind, at, Listed(std::move(tracking)), std::move(children));
}

/// A zone of that size which stands on the ground.
Json Zone(const char* name, Vector3 at, Vector3 size, Json area) {
    Json box = Component("Collider");
    // The box is centred on its object, so it is lifted by half its height to stand on the ground:
    // 1.5 high means a centre at 0.75.
    box.Set("size", park::ToJson(size)).Set("center", park::ToJson({0, size.y / 2, 0}));
    return Object(name, at, std::move(Json::List().Add(std::move(box)).Add(std::move(area))));
}

Json Music(const char* kind, const char* sound) {
    Json tracking = Component("QuveloWorld.TrackingObject");
    tracking.Set("kind", kind);
    Json source = Component("SoundSource");
    source.Set("clip", sound).Set("loops", true).Set("volume", 0.5);
    return Object(kind, {0, 0, 0},
                  std::move(Json::List().Add(std::move(tracking)).Add(std::move(source))));
}

// --- The tower -------------------------------------------------------------------------------------

/// How a level winds up round the tower.
struct Winding {
    /// 1 or -1.
    float way;
    /// From one place to the next.
    float degrees;
    float rise;
    float radius;
    Vector3 size;
};
// Places are counted from 1 to 29, so landings fall on 10 and 20 and give steps 1 and 2. The roof
// gives step 3 itself; with a place 30 there would be a second step_3. At a rise of 0.56 the last
// place is at 16.24, 0.76 under the roof.
constexpr int places = 30;
/// From one that is rewarded to the next.
constexpr int landings = 10;
constexpr float top = 17;

/// One that is rewarded, where one also goes on after a fall.
void AddLanding(Json& level, int step, Vector3 at, float turn) {
    std::string number = std::to_string(step);
    Json reward = Component("QuveloWorld.Game.JumpGameRewardPointArea");
    reward.Set("playRewardKey", "step_" + number);
    level.Add(Zone("Reward", at, {2, 1.5F, 2}, std::move(reward)));
    level.Add(Tracked("step_reward_coin_" + number, at + Vector3(0, 0.9F, 0)));
    Json save = Json::Object();
    save.Set("from", "maps/jump/SavePoint").Set("name", "Save " + number);
    save.Set("at", park::ToJson(at)).Set("turn", park::ToJson({0, turn, 0}));
    Json priority = Json::Object();
    priority.Set("QuveloWorld.Game.JumpGameSaveObjectArea.priority", step);
    level.Add(std::move(save.Set("set", std::move(priority))));
    // Whoever misses a place above it falls into this pond.
    Json pond = Block("Pond", at - Vector3(at.x, 1.2F, at.z), {22, 0.2F, 22}, "Water");
    // Taking away at.x and at.z has centred the pond on the tower's axis. The first landing, at a
    // height of 5.6, gets its water at 4.4. The zone has the same priority as the save point of
    // this step, so the two have to change together.
    Json zone = Component("QuveloWorld.Game.JumpGameDeadZoneArea");
    pond.Set("components", Listed(std::move(zone.Set("priority", step))));
    level.Add(std::move(pond));
}

Json Level(int number, const Winding& winding) {
    constexpr const char* materials[] = {"Mint", "Honey", "Coral", "Lilac", "Water"};
    Json level = Json::List();
    for (int i = 1; i < places; ++i) {
        // The first place is at 180 degrees, thus at -z, on the side of the start. Level 0 goes on
        // by 31 degrees at a radius of 4.7, which puts the middles of neighbours 2.5 apart. The
        // block gets the same turn, so that it keeps its side to the tower.
        float turn = 180 + winding.way * winding.degrees * float(i - 1);
        float angle = turn * pi / 180;
        Vector3 at = Vector3(std::sin(angle), 0, std::cos(angle)) * winding.radius +
                     Vector3(0, winding.rise * float(i), 0);
        bool isLanding = i % landings == 0;
        Vector3 size = isLanding ? Vector3(2.6F, 0.4F, 2.6F) : winding.size;
        // Adding the level's number shifts the row of colours, so the two levels differ at the
        // same step. The 5 is the length of materials and has to follow it.
        level.Add(Block(isLanding ? "Landing" : "Place", at, size,
                        isLanding ? "Plaster" : materials[(i + number) % 5], turn));
        if (isLanding) AddLanding(level, i / landings, at, turn);
    }
    return Object("Level (" + std::to_string(number) + ")", {0, 0, 0}, Json::List(),
                  std::move(level));
}

void AddBuilding(Json& map) {
    // Storeys, each a little turned.
    constexpr int storeys = 8;
    // The storeys share what is left under the roof slab: (17 - 0.4) / 8 = 2.075 each, so the last
    // one ends at 16.6, right where the roof begins. Of this a storey takes 1.875 and the ledge
    // below it the other 0.2.
    constexpr float high = (top - 0.4F) / storeys;
    for (int i = 0; i < storeys; ++i) {
        float upper = high * float(i + 1);
        map.Add(Block("Storey", {0, upper, 0}, {4.2F, high - 0.2F, 4.2F},
                      i % 2 ? "Plaster" : "Stone", float(i) * 22.5F));
        map.Add(Block("Ledge", {0, upper - high + 0.2F, 0}, {4.5F, 0.2F, 4.5F}, "Coral",
                      float(i) * 22.5F));
    }
    map.Add(Block("Roof", {0, top, 0}, {6.4F, 0.4F, 6.4F}, "Honey"));
    map.Add(Block("Mast", {0, top + 3, 0}, {0.16F, 3, 0.16F}, "Wood"));
    map.Add(Block("Flag", {0.65F, top + 2.9F, 0}, {1.2F, 0.8F, 0.06F}, "Coral"));
    Json reward = Component("QuveloWorld.Game.JumpGameRewardPointArea");
    // A little smaller than the roof, 5.8 against 6.4, so the reward needs a step of 0.3 in from
    // the rim.
    map.Add(Zone("Top", {0, top, 0}, {5.8F, 2, 5.8F},
                 std::move(reward.Set("playRewardKey", "step_3"))));
    map.Add(Tracked("finish", {0, top, 0}));
    map.Add(Tracked("start", {0, 0, 0}));
}

/// Where one waits, the place to run to when the round begins, and the season's ranking.
void AddSquare(Json& map) {
    Json points = Json::List();
    // Two rows of four: x runs from -2.4 to 2.4, and the whole-number division puts the first four
    // at z = -18 and the rest at -19.6.
    for (int i = 0; i < 8; ++i) {
        points.Add(Object("Point " + std::to_string(i + 1),
                          {(float(i % 4) - 1.5F) * 1.6F, 0, -18 - 1.6F * float(i / 4)},
                          Json::List()));
    }
    map.Add(Object("Spawn Area (0)", {0, 0, 0}, Json::List(), std::move(points)));
    // These slabs overlap, so their upper sides differ by at least 0.005; at the same height they
    // would flicker through each other.
    map.Add(Block("Path", {0, 0.02F, -14}, {4, 0.1F, 14}, "Stone"));
    map.Add(Block("Place to wait", {0, 0.025F, -14}, {9, 0.1F, 9}, "Stone"));
    map.Add(Block("Square", {0, 0.03F, 0}, {15, 0.1F, 15}, "Stone"));
    map.Add(Block("Start", {0, 0.06F, -7.2F}, {5, 0.1F, 2.4F}, "Coral"));
    map.Add(Zone("StartArea", {0, 0, -7.2F}, {5, 1.5F, 2.4F},
                 Component("QuveloWorld.Game.JumpGameStartArea")));
    Json steps = Json::List();
    // Half a step up: 0.3 lies between the ground and the first place at 0.56.
    steps.Add(Block("Steps", {0, 0.3F, -5.6F}, {1.6F, 0.3F, 0.8F}, "Wood"));
    map.Add(Tracked("elevator", {0, 0, 0},
                    Listed(Object("Steps", {0, 0, 0}, Json::List(), std::move(steps)))));
    for (float side : {-1.0F, 1.0F}) {
        map.Add(Block("Post", {side * 2.7F, 2.6F, -7.2F}, {0.3F, 2.6F, 0.3F}, "Wood"));
    }
    // Reaches from 2.5 to 2.9, so the posts, 2.6 high, end inside it and leave no gap.
    map.Add(Block("Beam", {0, 2.9F, -7.2F}, {6.2F, 0.4F, 0.4F}, "Honey"));

    Json board = Object("RankingBoard_WORLD", {-9, 2.3F, -15}, Json::List());
    map.Add(std::move(board.Set("tag", "RankingBoard").Set("turn", park::ToJson({0, -35, 0}))));
    Json reach = Component("Collider");
    reach.Set("kind", "Sphere").Set("radius", 2.2);
    Json season = Component("QuveloWorld.Game.JumpGameRankingObjectArea");
    season.Set("iconOffset", park::ToJson({0, 1.6F, 0}));
    map.Add(Object("Season", {-6, 0, -16},
                   std::move(Json::List().Add(std::move(reach)).Add(std::move(season))),
                   Listed(Block("Stand", {0, 1.1F, 0}, {0.7F, 1.1F, 0.7F}, "Honey"))));
}

/// A lawn out of which nobody gets.
Json Ground() {
    Json map = Landscape("Jump", -park::half, park::half);
    map.Add(Block("Lawn", {0, 0, 0}, {56, 1, 56}, "Mint"));
    for (int i = 0; i < 4; ++i) {
        float turn = float(i) * pi / 2;
        Json wall = Component("Collider");
        // Even walls stand at z = 28 or -28 and are long in x, odd ones stand at x = 28 or -28 and
        // are long in z. Being 40 high round a height of 15, they reach from -5 to 35, well over
        // the roof at 17.
        wall.Set("size", park::ToJson(i % 2 ? Vector3(1, 40, 56) : Vector3(56, 40, 1)));
        map.Add(Object("Border", {28 * std::sin(turn), 15, 28 * std::cos(turn)},
                       Listed(std::move(wall))));
    }
    return map;
}

void SaveTower() {
    Json map = Json::List();
    AddSquare(map);
    AddBuilding(map);
    map.Add(Level(0, {1, 31, 0.56F, 4.7F, {1.9F, 0.35F, 1.9F}}));
    map.Add(Level(1, {-1, 33, 0.56F, 4.9F, {2.3F, 0.35F, 1.2F}}));
    map.Add(Music("bgm_intermission", "sounds/home")).Add(Music("bgm_playgame", "sounds/climb"));
    Json settings = Component("QuveloWorld.Game.JumpGameSettingLoader");
    map.Add(Object("Settings", {0, 0, 0},
                   Listed(std::move(settings.Set("environment", "maps/jump/Environment")))));
    Json ground = Ground();
    // Servers that don't know the map let everybody begin near its middle, with the back to the tower and to the
    // camera the face.
    Json tower = Object("Tower", {3, 0, -15}, Json::List(), std::move(map));
    // The half turn maps a point (x, z) of the tower to (3 - x, -15 - z), so the first row of
    // waiting points, at z = -18, comes to z = 3. The ponds reach 11 from the axis and thus to z =
    // -26, still within the border at 28.
    ground.Add(std::move(tower.Set("turn", park::ToJson({0, 180, 0}))));
    Json scene = Json::Object();
    Write("maps/jumpTower.scene", scene.Set("children", std::move(ground)).WritePretty());
}

// --- What moves ------------------------------------------------------------------------------------

void SaveCoin() {
    // From the middle of one side over the rim to that of the other: radius, and half of the thickness.
    constexpr float profile[][2] = {{0, 0.03F},      {0.25F, 0.03F},  {0.26F, 0.05F},
                                    {0.33F, 0.05F},  {0.33F, -0.05F}, {0.26F, -0.05F},
                                    {0.25F, -0.03F}, {0, -0.03F}};
    constexpr uint32_t around = 28;
    engine::Geometry coin;
    coin.parts.resize(1);
    // Each pair of neighbouring profile points makes a band with vertices of its own. Points on
    // the border of two bands are therefore stored twice, which lets face and rim have different
    // colours there.
    for (size_t ring = 0; ring + 1 < std::size(profile); ++ring) {
        auto first = uint32_t(coin.positions.size());
        // One column more than around: the last repeats the first and closes the band.
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = float(i) / around * 2 * pi;
            for (size_t end : {ring, ring + 1}) {
                auto [radius, depth] = profile[end];
                coin.positions.emplace_back(radius * std::sin(turn), radius * std::cos(turn),
                                            depth);
                // Of the seven bands the first and the last are the flat faces; the five between
                // them get the darker colour.
                bool isRim = ring > 0 && ring + 2 < std::size(profile);
                coin.colors.push_back(isRim ? engine::Color32{255, 200, 74, 255}
                                            : engine::Color32{255, 224, 122, 255});
            }
        }
        for (uint32_t i = 0; i < around; ++i) {
            // Columns hold two vertices, so a and a + 1 are this column's and a + 2 and a + 3 the
            // next one's. In the first and last band one end has radius 0, and one triangle of
            // each pair has no area.
            uint32_t a = first + i * 2;
            for (uint32_t corner : {a, a + 1, a + 3, a, a + 3, a + 2})
                coin.parts[0].push_back(corner);
        }
    }
    engine::Mesh mesh(std::move(coin));
    mesh.UpdateNormals();
    Save("maps/Coin.mesh", mesh);
}

struct Key {
    float time;
    float value;
};
/// Straight from key to key.
engine::Curve Line(std::initializer_list<Key> keys) {
    engine::Curve curve;
    for (Key key : keys) curve.keys.push_back({key.time, key.value, 0, 0});
    return curve;
}
engine::ClipTrack Sized(const char* path, std::initializer_list<Key> keys) {
    // The same curve for x, y and z keeps the proportions.
    return {path, engine::TrackKind::Scale, "", {Line(keys), Line(keys), Line(keys)}};
}
engine::ClipTrack Faded(std::initializer_list<Key> keys) {
    return {"", engine::TrackKind::Field, "Fade.alpha", {Line(keys)}};
}
/// There between the two moments.
engine::ClipTrack Shown(const char* path, float from, float until) {
    // An infinite slope marks a jump in place of a blend: Go is off at 0, on from 0.02 and off
    // again from 1.6. The moments have to rise, with from above 0, to keep the keys in order.
    constexpr float step = std::numeric_limits<float>::infinity();
    engine::Curve curve;
    for (Key key : {Key{0, 0}, {from, 1}, {until, 0}}) {
        curve.keys.push_back({key.time, key.value, step, step});
    }
    return {path, engine::TrackKind::Active, "", {curve}};
}

void SaveClip(const char* path, const char* name, float length, bool loops,
              std::vector<engine::ClipTrack> tracks) {
    auto clip = engine::Make<engine::Clip>();
    clip->name = name;
    clip->length = length;
    clip->loops = loops;
    clip->tracks = std::move(tracks);
    Save(path, *clip);
}

void SaveClips() {
    engine::ClipTrack turn{"Coin", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    constexpr int keys = 8;
    constexpr float seconds = 2.4F;
    for (int i = 0; i <= keys; ++i) {
        // A quaternion holds half the angle, so going to pi makes a full turn. At i = 2 the time
        // is 0.6 and half is pi / 4: y and w are both 0.707, which is a turn of 90 degrees. The
        // last key has w = -1, the same pose as w = 1 at the start, so the loop closes without a
        // jump; don't correct the sign.
        float half = float(i) / keys * pi;
        float speed = pi / seconds;
        float time = float(i) / keys * seconds;
        // The slopes are the true derivatives of sine and cosine over time, so the coin turns
        // evenly between the keys instead of slowing down at each.
        float slope = std::cos(half) * speed;
        turn.curves[0].keys.push_back({time, 0, 0, 0});
        turn.curves[1].keys.push_back({time, std::sin(half), slope, slope});
        turn.curves[2].keys.push_back({time, 0, 0, 0});
        turn.curves[3].keys.push_back(
            {time, std::cos(half), -std::sin(half) * speed, -std::sin(half) * speed});
    }
    SaveClip("maps/CoinTurn.clip", "turn", seconds, true,
             {std::move(turn), Sized("Coin", {{0, 1}, {seconds, 1}})});
    // Ends at size 0; CoinTurn holds the size at 1 on the same path.
    SaveClip("maps/CoinDie.clip", "die", 0.4F, false,
             {Sized("Coin", {{0, 1}, {0.12F, 1.4F}, {0.4F, 0}})});
    // In the seconds since a round began.
    SaveClip("maps/RoundBegins.clip", "begin", 12, false,
             {Shown("Go", 0.02F, 1.6F),
              Sized("Go", {{0, 0.3F}, {0.25F, 1.15F}, {0.4F, 1}, {1.4F, 1}, {1.6F, 0}})});
    // Begins and ends at 0.2, so that the loop shows no jump.
    SaveClip("maps/AlarmLight.clip", "alarm", 1, true, {Faded({{0, 0.2F}, {0.5F, 1}, {1, 0.2F}})});
    SaveClip("maps/RingGrows.clip", "ring", 0.35F, false,
             {Faded({{0, 1}, {0.35F, 0}}), Sized("Ring", {{0, 0.9F}, {0.35F, 1.4F}})});
}

}  // namespace

void MakeJumpMaps() {
    SaveCoin();
    SaveClips();
    SaveTower();
}
