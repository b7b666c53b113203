/*
 * Builds the scene of a square with two courses that climb along a circle around it, and the clips
 * that belong to it. Every place on a course comes from one function that turns a section number,
 * also a fractional one, into a position and a turn, so landings, obstacles, water and goal stay
 * in line with each other. The parts are appended to one list of objects, which is hung under a
 * single object on a lawn and written at the end. Area and section names tie zones, save points,
 * rewards, gates and signs together, so they have to be spelled alike everywhere.
 */
#include "tools/make-content/playground/RescueMap.h"

#include <cmath>
#include <numbers>

#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/playground/JumpMaps.h"

using namespace mapparts;

namespace {

/// The courses lead round the square, one on each side, from save point to save point.
struct Course {
    const char* area;
    /// Degrees: where it begins, and its way round.
    float begin;
    // Sign of the direction: 1 lets the angle grow, -1 lets it shrink. Signs and save points use
    // it as a factor too, so it has to stay 1 or -1.
    float way;
    const char* materials[3];
};
// The two are mirror images across x = 0: they begin at 200 and 160 degrees and, four sections on,
// end at 328 and 32.
constexpr Course courses[] = {{"Area_1", 200, 1, {"Mint", "Honey", "Coral"}},
                              {"Area_2", 160, -1, {"Lilac", "Water", "Plaster"}}};
constexpr float radius = 18;
// Counts the save points, the goal's landing included, so there are only four stretches with
// obstacles between them.
constexpr int sections = 5;
/// From one save point to the next.
constexpr float degrees = 32;

struct Spot {
    Vector3 at;
    float turn;
};
/// So many sections behind the beginning; each is higher than the one before.
Spot On(const Course& course, float section) {
    float turn = course.begin + course.way * degrees * section;
    float angle = turn * std::numbers::pi_v<float> / 180;
    return {{radius * std::sin(angle), 0.45F + 0.55F * section, radius * std::cos(angle)}, turn};
}

Json Turned(Json object, float turn) {
    return std::move(object.Set("turn", park::ToJson({0, turn, 0})));
}
// Places an instance of a template. Keys in `set` are a component's name, a dot and the field to
// fill; an empty `set` is left out of the object.
Json Template(const std::string& from, const std::string& name, Spot spot,
              Json set = Json::Object()) {
    Json object = Json::Object();
    object.Set("from", from).Set("name", name).Set("at", park::ToJson(spot.at));
    object.Set("turn", park::ToJson({0, spot.turn, 0}));
    if (set.Size() > 0) object.Set("set", std::move(set));
    return object;
}

/// Whoever is hit by it, or falls into it, has fallen.
Json Danger(const char* name, Vector3 at, Vector3 size) {
    return Zone(name, at, size, Component("QuveloWorld.Game.WorldGameRespawnedArea"));
}

// The one source of section names: zones, conditions of save points and rewards must agree on
// them.
std::string NameOf(int section) { return "Section_" + std::to_string(section); }

// --- Between two save points, each in another way --------------------------------------------------

void AddStones(Json& map, const Course& course, int section) {
    // The stones lie 0.335, 0.5 and 0.665 of the way to the next save point. As x and z lie on the
    // circle, dividing them by the radius gives a direction of length 1, along which odd stones
    // move half a metre outwards and the even one half a metre inwards.
    for (int i = 1; i <= 3; ++i) {
        Spot spot = On(course, float(section - 1) + 0.17F + 0.165F * float(i));
        spot.at += Vector3(spot.at.x, 0, spot.at.z) / radius * (i % 2 ? 0.5F : -0.5F);
        map.Add(Block("Stone", spot.at, {1.5F, 0.35F, 1.5F}, course.materials[i % 3], spot.turn));
    }
}

/// A round place over which a beam turns: one jumps over it.
void AddWhirl(Json& map, const Course& course, int section) {
    Spot spot = On(course, float(section) - 0.5F);
    spot.at.y -= 0.15F;
    map.Add(Block("Plate", spot.at, {5.2F, 0.4F, 5.2F}, course.materials[0], spot.turn));
    // The same square again, turned by 45 degrees, makes the plate nearly round. It lies 0.01
    // higher so that the two tops don't flicker in one plane.
    map.Add(Block("Plate", spot.at + Vector3(0, 0.01F, 0), {5.2F, 0.4F, 5.2F}, course.materials[0],
                  spot.turn + 45));
    map.Add(Template("maps/rescue/Whirl", "Whirl", spot));
}

/// A narrow way with doors that aren't there.
void AddBeams(Json& map, const Course& course, int section) {
    for (int i = 0; i < 3; ++i) {
        Spot spot = On(course, float(section - 1) + 0.30F + 0.2F * float(i));
        Vector3 out = Vector3(spot.at.x, 0, spot.at.z) / radius;
        // From the first beam to the third, the line shifts from 0.9 inside the circle to 0.9
        // outside. The additional 90 degrees lay the long side of 2.1 along the course.
        map.Add(Block("Beam", spot.at + out * (0.9F * float(i - 1)), {0.7F, 0.3F, 2.1F},
                      course.materials[i], spot.turn + 90));
    }
}

/// Plates that come and go sideways.
void AddSwings(Json& map, const Course& course, int section) {
    for (int i = 0; i < 2; ++i) {
        Spot spot = On(course, float(section - 1) + 0.36F + 0.27F * float(i));
        map.Add(Template(i == 0 ? "maps/rescue/SwingOut" : "maps/rescue/SwingIn", "Swing", spot));
    }
}

// --- A course --------------------------------------------------------------------------------------

void AddSavePoint(Json& map, const Course& course, int section) {
    // Sections count from 1 but places from 0: Section_1 lies at the very beginning, Section_5 at
    // place 4, where the goal is.
    Spot spot = On(course, float(section - 1));
    map.Add(Block("Landing", spot.at, {3, 0.5F, 3}, "Plaster", spot.turn));
    Json area = Component("QuveloWorld.Game.AnimalRescueSectionArea");
    area.Set("area", course.area).Set("section", NameOf(section));
    map.Add(Turned(Zone("Section", spot.at, {3.4F, 2.2F, 3.4F}, std::move(area)), spot.turn));
    // The last section has its landing and zone but neither save point nor reward, because the
    // goal stands there.
    if (section == sections) return;
    // Area and section, in this order and with the same names as in the zone above.
    Json conditions = Json::List();
    conditions.Add(course.area).Add(NameOf(section));
    Json set = Json::Object();
    set.Set("QuveloWorld.WorldConditionalActiveArea.conditions", std::move(conditions));
    // A quarter turn in the direction of the course makes it face onwards: plus 90 degrees in
    // Area_1, minus 90 in Area_2.
    map.Add(Template("maps/rescue/SavePoint", "Save " + NameOf(section),
                     {spot.at, spot.turn + 90 * course.way}, std::move(set)));
    // No reward where the course begins, so coins are found at sections 2, 3 and 4.
    if (section == 1) return;
    Json reward = Component("QuveloWorld.Game.AnimalRescueRewardSpawnArea");
    reward.Set("area", course.area).Set("section", NameOf(section));
    reward.Set("resKey", "AnimalRescue/AR_Coin_001").Set("pos", park::ToJson({0, 1.1F, 0}));
    map.Add(Object("Reward", spot.at, Listed(std::move(reward))));
}

void AddGoal(Json& map, const Course& course) {
    Spot spot = On(course, sections - 1);
    // Lies over the smaller landing of the last section, raised by 0.01 so that their tops don't
    // share a plane.
    map.Add(Block("Goal", spot.at + Vector3(0, 0.01F, 0), {5, 0.5F, 5}, "Stone", spot.turn));
    // Only who stands on the plate opens the cage, not who is below it.
    Json reach = Component("Collider");
    // The object below is moved 0.9 outwards and turned round, so its own z points inwards. The
    // 0.9 here takes that back and centres the box over the plate; change both together.
    reach.Set("center", park::ToJson({0, 1, 0.9F})).Set("size", park::ToJson({5, 2, 5}));
    Json goal = Component("QuveloWorld.Game.AnimalRescueGoalArea");
    goal.Set("areaKey", course.area);
    // In front of the bars.
    goal.Set("iconOffset", park::ToJson({0, 1.3F, 1.45F}));
    constexpr float cageFloor = 0.12F;
    goal.Set("animalPosition", park::ToJson({0, cageFloor, 0}));
    Vector3 out = Vector3(spot.at.x, 0, spot.at.z) / radius;
    Json object = Object("Goal of " + std::string(course.area), spot.at + out * 0.9F,
                         std::move(Json::List().Add(std::move(reach)).Add(std::move(goal))));
    map.Add(Turned(std::move(object), spot.turn + 180));
}

/// The water below, which nobody stays in.
void AddPond(Json& map, const Course& course) {
    // Steps of a quarter section are 8 degrees, about 2.5 metres on the circle. That is less than
    // either side of the pieces, so the 18 of them overlap without gaps, from a little before the
    // first landing to a little beyond the last.
    for (float section = -0.1F; section < sections - 0.8F; section += 0.25F) {
        Spot spot = On(course, section);
        spot.at.y = 0.06F;
        map.Add(Block("Pond", spot.at, {7.4F, 0.3F, 3.4F}, "Water", spot.turn));
        spot.at.y = 0;
        // Smaller than the water one sees, so that touching its rim doesn't count as a fall yet.
        map.Add(Turned(Danger("Water", spot.at, {7, 0.32F, 2.9F}), spot.turn));
    }
}

void AddCourse(Json& map, const Course& course) {
    constexpr void (*ways[])(Json&, const Course&, int) = {AddStones, AddWhirl, AddBeams,
                                                           AddSwings};
    // Compares addresses, so the course must be passed on as a reference to the array's own
    // element; a copy would be taken for the second one.
    bool isFirst = &course == courses;
    AddPond(map, course);
    for (int section = 1; section <= sections; ++section) {
        AddSavePoint(map, course, section);
        // Area_1 goes stones, whirl, beams, swings; Area_2 starts two further on with beams,
        // swings, stones, whirl. Each course thus has every kind once.
        if (section < sections) ways[(section - 1 + (isFirst ? 0 : 2)) % 4](map, course, section);
    }
    AddGoal(map, course);
    // The bridge from the square.
    Spot first = On(course, 0);
    // Towards the centre, with length 1. Bridge and steps follow at 2.6, 4.2 and 5.2 metres from
    // the landing's middle, going down from 0.42 over 0.26 to 0.13.
    Vector3 in = -Vector3(first.at.x, 0, first.at.z) / radius;
    map.Add(Block("Bridge", Vector3(first.at.x, 0.42F, first.at.z) + in * 2.6F, {2.4F, 0.36F, 2.4F},
                  "Wood", first.turn));
    map.Add(Block("Step", Vector3(first.at.x, 0.26F, first.at.z) + in * 4.2F, {2.4F, 0.26F, 1.2F},
                  "Wood", first.turn));
    map.Add(Block("Step", Vector3(first.at.x, 0.13F, first.at.z) + in * 5.2F, {2.4F, 0.13F, 1.2F},
                  "Wood", first.turn));
    Json key = Json::Object();
    key.Set("QuveloWorld.Game.AnimalRescueLockArea.key", course.area);
    map.Add(
        Template("maps/rescue/Gate", "Gate", {first.at + in * 1.9F, first.turn}, std::move(key)));
}

// --- The square ------------------------------------------------------------------------------------

void AddBoard(Json& map, const char* name, Vector3 at, float turn, Json area) {
    // The hint, 900 units wide, becomes 3.78 metres with this.
    constexpr double metresPerUnit = 0.0042;
    map.Add(Turned(std::move(Object(name, at, Listed(std::move(area))).Set("scale", metresPerUnit)),
                   turn));
}

/// How a board is turned that is read from where people come in.
float Read(Vector3 at) { return glm::degrees(std::atan2(at.x, at.z - 3)); }

/// Beside the way to a course: how far the user is there, and the way back to it.
void AddSigns(Json& map, const Course& course) {
    // Area_1 begins at negative x, so the minus below puts its sign on that side; the plate stands
    // 1.9 nearer to the middle.
    float side = course.way;
    Vector3 at(-4.6F * side, 0, -6.6F);
    float turn = Read(at);
    map.Add(Block("Post", at + Vector3(0, 1.2F, 0.1F), {0.2F, 1.2F, 0.2F}, "Wood", turn));
    Json summary = Component("QuveloWorld.Game.AnimalRescueSummaryBillboardArea");
    AddBoard(map, "Progress", at + Vector3(0, 1.75F, 0), turn,
             std::move(summary.Set("area", course.area)));
    Json reach = Component("Collider");
    reach.Set("kind", "Sphere").Set("radius", 1.6);
    Json teleport = Component("QuveloWorld.Game.AnimalRescueTeleportToSaveArea");
    teleport.Set("key", course.area).Set("iconOffset", park::ToJson({0, 1, 0}));
    Json plate = Listed(Block("Plate", {0, 0.14F, 0}, {1.2F, 0.14F, 1.2F}, course.materials[0]));
    map.Add(Object("Way back to " + std::string(course.area), at + Vector3(1.9F * side, 0, -0.6F),
                   std::move(Json::List().Add(std::move(reach)).Add(std::move(teleport))),
                   std::move(plate)));
}

void AddSquare(Json& map) {
    Json points = Json::List();
    // Two rows of four: x runs from -2.25 to 2.25 in steps of 1.5, z is 1.5 and then 3.
    for (int i = 0; i < 8; ++i) {
        int row = i / 4;
        points.Add(Object("Point " + std::to_string(i + 1),
                          {(float(i % 4) - 1.5F) * 1.5F, 0.05F, 1.5F + 1.5F * float(row)},
                          Json::List()));
    }
    map.Add(Object("Spawn Area (0)", {0, 0, 0}, Json::List(), std::move(points)));
    // The three floors overlap, so each has a height of its own, 0.01 apart.
    map.Add(Block("Square", {0, 0.04F, -1}, {13, 0.1F, 13}, "Stone"));
    map.Add(Block("Square", {0, 0.05F, -1}, {6, 0.1F, 6}, "Honey", 45));
    map.Add(Block("Way", {0, 0.03F, -9.5F}, {9, 0.1F, 6}, "Stone"));
    // Here one is on no course.
    map.Add(Zone("Outside", {0, 0, -2}, {14, 2, 18},
                 Component("QuveloWorld.Game.AnimalRescueSectionArea")));
    Json hint = Component("QuveloWorld.Game.AnimalRescueTooltipBillboardArea");
    hint.Set("key", "QW_Rescue_Hint").Set("width", 900);
    AddBoard(map, "Hint", {0, 4.1F, -9.4F}, 180, std::move(hint));
    // Who comes back sees the board from behind.
    map.Add(Block("Back", {0, 4.4F, -9.44F}, {3.7F, 0.6F, 0.05F}, "Wood"));
    for (float side : {-1.0F, 1.0F}) {
        map.Add(Block("Post", {1.8F * side, 4.4F, -9.5F}, {0.18F, 4.4F, 0.18F}, "Wood"));
    }
    map.Add(Template("maps/rescue/Statue", "Statue", {{-7.6F, 0.04F, -1.5F}, 60}));
    // Carries no components here, just a name and a tag by which it can be found.
    Json board = Object("RankingBoard_WORLD", {7.6F, 2.3F, -2.5F}, Json::List());
    map.Add(Turned(std::move(board.Set("tag", "RankingBoard")), Read({7.6F, 0, -2.5F})));
    Json reach = Component("Collider");
    reach.Set("kind", "Sphere").Set("radius", 2);
    Json ranking = Component("QuveloWorld.Game.AnimalRescueRankingObjectArea");
    ranking.Set("iconOffset", park::ToJson({0, 1.5F, 0}));
    map.Add(Object("Ranking", {5.6F, 0, -4.4F},
                   std::move(Json::List().Add(std::move(reach)).Add(std::move(ranking))),
                   Listed(Block("Stand", {0, 1, 0}, {0.6F, 1, 0.6F}, "Honey"))));
}

/// Clips that parts of the courses play.
void SaveRescueClips() {
    auto moved = [](const char* path, std::initializer_list<clips::Key> x,
                    std::initializer_list<clips::Key> y, std::initializer_list<clips::Key> z) {
        return engine::ClipTrack{path,
                                 engine::TrackKind::Position,
                                 "",
                                 {clips::Soft(x), clips::Soft(y), clips::Soft(z)}};
    };
    // Both clips swing between -1.5 and 1.5 in 4 seconds but begin at opposite ends, so two plates
    // playing them together move against each other.
    for (float side : {-1.0F, 1.0F}) {
        constexpr float far = 1.5F;
        clips::Save(side < 0 ? "maps/SwingIn.clip" : "maps/SwingOut.clip", "swing", 4, true,
                    {moved("Plate", {{0, 0}, {4, 0}}, {{0, 0}, {4, 0}},
                           {{0, far * side}, {2, -far * side}, {4, far * side}})});
    }
    clips::Save("maps/AreaLockLoop.clip", "AreaLock_loop", 1.6F, true,
                {clips::Sized("Lock", {{0, 1}, {0.8F, 1.08F}, {1.6F, 1}})});
    // The lock swells and is gone at 0.45 seconds; the bars start at 0.35 and sink by 2.6 until
    // the end. It begins at size 1, as the looping clip does.
    clips::Save("maps/AreaLock.clip", "AreaLock", 1.1F, false,
                {clips::Sized("Lock", {{0, 1}, {0.2F, 1.5F}, {0.45F, 0}}),
                 moved("Bars", {{0, 0}, {1.1F, 0}}, {{0, 0}, {0.35F, 0}, {1.1F, -2.6F}},
                       {{0, 0}, {1.1F, 0}})});
    clips::Save("maps/RewardIdle.clip", "idle", 1.8F, true,
                {moved("Body", {{0, 0}, {1.8F, 0}}, {{0, 0}, {0.9F, 0.14F}, {1.8F, 0}},
                       {{0, 0}, {1.8F, 0}}),
                 clips::Sized("Body", {{0, 1}, {1.8F, 1}})});
}

}  // namespace

void MakeRescueMap() {
    SaveRescueClips();
    Json map = Json::List();
    AddSquare(map);
    // By reference, for AddCourse tells the courses apart by their address.
    for (const Course& course : courses) {
        AddCourse(map, course);
        AddSigns(map, course);
    }
    Json music = Component("SoundSource");
    music.Set("clip", "sounds/climb")
        .Set("loops", true)
        .Set("volume", 0.4)
        .Set("playsAtOnce", true);
    map.Add(Object("Music", {0, 0, 0}, Listed(std::move(music))));
    Json settings = Component("QuveloWorld.Game.JumpGameSettingLoader");
    map.Add(Object("Settings", {0, 0, 0},
                   Listed(std::move(settings.Set("environment", "maps/jump/Environment")))));
    Json ground = SmallLawn();
    // The list is moved away here, so whatever belongs to the map has to be added before.
    ground.Add(Object("Rescue", {0, 0, 0}, Json::List(), std::move(map)));
    Json scene = Json::Object();
    Write("maps/animalRescue.scene", scene.Set("children", std::move(ground)).WritePretty());
}
