/*
 * Builds a template and its clips for each booth in a table. A booth's figures are copies of one
 * boned template, with numbered names so that a single clip can address them all. Join merges the
 * motions of the places into that clip, with paths that must match the names MakePlace gives. Make
 * then adds a camera, an optional backdrop and an object whose name tells the picture's
 * proportions. The backdrop's mesh is shared: MakeCove saves it once, and the templates refer to
 * it by path.
 */
#include "tools/make-content/booths/Booths.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Boned.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"

using engine::Clip;
using engine::Json;
using engine::Vector2;
using engine::Vector3;

namespace {

/// A figure whose place an avatar takes, and how it moves.
struct Place {
    const char* motion;
    Vector3 at;
    // In degrees around the vertical axis.
    float turn = 0;
};

/// What may follow the first motion.
struct Ending {
    const char* motion;
    // The shares of a booth's endings add up to 100, as 30 and 70 do.
    int percent;
};

struct Booth {
    // Names the template, its root object and the folder of its clips.
    const char* id;
    std::vector<Place> places;
    // Width to height, as a proportion. It goes into the name of an object and doesn't change the
    // camera's angle.
    Vector2 size;
    /// Of what stands behind; null for those that stand among other things.
    const char* tone = nullptr;
    std::vector<Ending> endings{};
    /// What the camera's height shows, in metres, and around which height.
    float metres = 1.5F;
    float middle = 0.62F;
};

const std::vector<Booth> booths = {
    {.id = "PHOTOBOOTH_01", .places = {{"pose_victory", {}}}, .size = {3, 4}, .tone = "Coral"},
    {.id = "PHOTOBOOTH_FRIENDS",
     .places = {{"cheer", {-0.42F, 0, -0.15F}, 12},
                {"pose_relaxed", {}},
                {"wave", {0.42F, 0, -0.15F}, -12}},
     .size = {1, 1},
     .tone = "Honey"},
    // Where the camera begins: who acts like the user stands still, and who is alone in the room greets. Films are as long
    // as their motions, and "idle" is a long one.
    {.id = "VIDEOBOOTH_483", .places = {{"dynamic1", {}}}, .size = {3, 4}},
    {.id = "VIDEOBOOTH_ANI_62", .places = {{"wave", {}}}, .size = {3, 4}},
    {.id = "VIDEOBOOTH_DANCE", .places = {{"dance", {}}}, .size = {3, 4}},
    {.id = "VIDEOBOOTH_TOGETHER",
     .places = {{"wave", {-0.32F, 0, 0}, 16}, {"dance", {0.24F, 0, 0}, -38}},
     .size = {9, 16},
     .metres = 2,
     .middle = 0.7F},
    {.id = "VIDEOBOOTH_FORTUNE",
     .places = {{"idle_look", {}}},
     .size = {3, 4},
     .tone = "Water",
     .endings = {{"cheer", 30}, {"bow", 70}}},
};

/// Names of a figure's parts end with the number of its place.
void Number(Json& part, const std::string& ending) {
    // Children are copied, renamed with all below them and put into a new list, which then
    // replaces the old one. A part without children gets no empty list.
    part.Set("name", part["name"].AsText() + ending);
    Json children = Json::List();
    for (Json child : part["children"]) {
        Number(child, ending);
        children.Add(std::move(child));
    }
    if (children.Size() > 0) part.Set("children", std::move(children));
}

// Does for paths what Number does for names: "../body/hips" with "_0" becomes "../body_0/hips_0".
// Steps upwards and "skin" stay as they are, since MakePlace doesn't rename the skin. An empty
// path would become just the ending, so callers must handle it themselves.
std::string Numbered(const std::string& path, const std::string& ending) {
    std::string numbered;
    size_t begin = 0;
    while (begin <= path.size()) {
        // Without another slash, find gives npos, and the minimum makes the last name end with the
        // path. The next begin is then past the size, which ends the loop.
        size_t end = std::min(path.find('/', begin), path.size());
        std::string name = path.substr(begin, end - begin);
        numbered += (begin > 0 ? "/" : "") + name + (name == ".." || name == "skin" ? "" : ending);
        begin = end + 1;
    }
    return numbered;
}

// Makes the figure for one place. Its bones get numbered names, so the skin's paths to them have
// to be rewritten in the same way, or the model would look for bones that no longer exist.
Json MakePlace(const Place& place, const std::string& ending) {
    Json figure =
        BonedTemplate("quvelo_slot" + ending, "figures/figure",
                      {"figures/skin", "quvelo/QuveloBaseModel/eye",
                       "quvelo/QuveloBaseModel/eyelash", "figures/hair", "quvelo/TOP_00",
                       "quvelo/BTM_00", "quvelo/SHO_00", "quvelo/QuveloBaseModel/shadow"});
    // BonedTemplate puts the bones first and the skin second; both are changed as copies and set
    // again below.
    Json body = figure["children"][0];
    Json skin = figure["children"][1];
    Number(body, ending);
    Json model = skin["components"][0];
    Json bones = Json::List();
    for (const Json& bone : model["bones"]) bones.Add(Numbered(bone.AsText(), ending));
    model.Set("bones", std::move(bones)).Set("root", Numbered("../body/hips", ending));
    skin.Set("components", std::move(Json::List().Add(std::move(model))));
    figure.Set("children", std::move(Json::List().Add(std::move(body)).Add(std::move(skin))));
    figure.Set("at", std::move(Json::List().Add(place.at.x).Add(place.at.y).Add(place.at.z)));
    figure.Set("turn", std::move(Json::List().Add(0).Add(place.turn).Add(0)));
    return figure;
}

// The motions are made at the first call and kept for later ones. The clips are shared, so callers
// must not change them.
engine::Shared<Clip> Find(const std::string& name) {
    static const std::vector<engine::Shared<Clip>> motions = Motions();
    for (const auto& clip : motions) {
        if (clip->name == name) return clip;
    }
    throw std::logic_error("no motion " + name);
}

/// All places move for the same time: each one's motion fills it.
engine::Shared<Clip> Join(const std::vector<std::string>& motions, const std::string& name) {
    // The longest motion gives the length, and the others are slowed down to it. Tracks are
    // grouped by place: the motion at index 0 moves "quvelo_slot_0", and so on, so the order of
    // the motions must be that of the places.
    auto joined = engine::Make<Clip>();
    joined->name = name;
    joined->length = 0;
    for (const std::string& motion : motions)
        joined->length = std::max(joined->length, Find(motion)->length);
    for (size_t i = 0; i < motions.size(); ++i) {
        auto clip = Find(motions[i]);
        std::string ending = "_" + std::to_string(i);
        // With motions of 2 and 3 seconds, the first gets 1.5 and its key at 1 second moves to
        // 1.5. A motion's length must not be 0.
        float slower = joined->length / clip->length;
        // Taken by value, because the clip from Find is used again by other booths.
        for (engine::ClipTrack track : clip->tracks) {
            // An empty path means the figure itself, so nothing is added after its name.
            track.path = "quvelo_slot" + ending +
                         (track.path.empty() ? "" : "/" + Numbered(track.path, ending));
            for (engine::Curve& curve : track.curves) {
                for (engine::CurveKey& key : curve.keys) {
                    key.time *= slower;
                    // The slopes are per second, so a motion that is stretched in time needs
                    // flatter ones to keep its shape.
                    key.in /= slower;
                    key.out /= slower;
                }
            }
            joined->tracks.push_back(std::move(track));
        }
    }
    return joined;
}

/// A floor that goes up into a wall without an edge.
void MakeCove() {
    constexpr float radius = 0.6F;
    constexpr float half = 4;
    struct Line {
        Vector2 at;
        Vector2 normal;
    };
    // The profile seen from the side: x is the depth, y the height. It runs from the front edge of
    // the floor through a quarter circle up to the top of the wall.
    std::vector<Line> lines{{{4, 0}, {0, 1}}};
    constexpr int steps = 12;
    for (int i = 0; i <= steps; ++i) {
        float angle = std::numbers::pi_v<float> / 2 * float(i) / steps;
        // Turns from straight up at step 0 to straight forward at step 12. These are also the
        // normals of the floor and the wall, so the light changes smoothly where they meet the
        // curve.
        Vector2 normal(std::sin(angle), std::cos(angle));
        // The circle's centre is at depth -0.8 and height 0.6. The curve thus begins on the floor
        // at (-0.8, 0) and ends at (-1.4, 0.6), right below the wall's top point.
        lines.push_back({Vector2(-0.8F, radius) - normal * radius, normal});
    }
    lines.push_back({{-0.8F - radius, 5}, {1, 0}});
    engine::Geometry cove;
    cove.parts.resize(1);
    for (const Line& line : lines) {
        for (float side : {-half, half}) {
            cove.positions.emplace_back(side, line.at.y, line.at.x);
            cove.normals.emplace_back(0, line.normal.y, line.normal.x);
            cove.uv.emplace_back(side > 0 ? 1 : 0, 0);
            cove.colors.emplace_back(255, 255, 255);
        }
    }
    // Each line gave two corners, left and right, so two neighbouring lines make a strip of two
    // triangles. The last pair only closes the strip before it.
    for (uint32_t i = 0; i + 2 < cove.positions.size(); i += 2)
        for (uint32_t corner : {0, 1, 2, 1, 3, 2}) cove.parts[0].push_back(i + corner);
    Save("booths/Cove.mesh", engine::Mesh(std::move(cove)));
}

Json Component(const char* type) { return std::move(Json::Object().Set("type", type)); }

// The tone completes a material's name: "Coral" gives "maps/BlockCoral".
Json MakeSet(const char* tone) {
    Json wall = Component("Model");
    wall.Set("mesh", "booths/Cove")
        .Set("materials", std::move(Json::List().Add(std::string("maps/Block") + tone)));
    Json set = Json::Object();
    set.Set("name", "set").Set("components", std::move(Json::List().Add(std::move(wall))));
    return set;
}

void Make(const Booth& booth) {
    Json children = Json::List();
    std::vector<std::string> motions;
    // The index numbers both the figure and its motion, which is how Join's paths find the right
    // figure.
    for (size_t i = 0; i < booth.places.size(); ++i) {
        motions.emplace_back(booth.places[i].motion);
        children.Add(MakePlace(booth.places[i], "_" + std::to_string(i)));
    }
    std::string path = std::string("booths/") + booth.id;
    Json clips = Json::List();
    // Saves a clip and lists it for the player. It must not be called after the list has been
    // moved into the player below.
    auto save = [&](const engine::Shared<Clip>& clip) {
        Save(path + "/" + clip->name + ".clip", *clip);
        clips.Add(path + "/" + clip->name);
    };
    save(Join(motions, "base"));
    Json outcomes = Json::List();
    for (const Ending& ending : booth.endings) {
        std::string name = std::string("result_") + ending.motion;
        // A list of one motion moves the figure at place 0 alone, which suits a booth with a
        // single place. The outcome carries the same name as the clip.
        save(Join({ending.motion}, name));
        outcomes.Add(std::move(Json::Object().Set("name", name).Set("percent", ending.percent)));
    }

    constexpr float distance = 5;
    Json camera = Component("Camera");
    // The vertical angle in degrees that shows the given metres at the figures' distance: 1.5
    // metres at 5 give 2 * atan(0.15), about 17 degrees.
    camera.Set("angle",
               2 * std::atan(booth.metres / 2 / distance) * 180 / std::numbers::pi_v<float>);
    Json eye = Json::Object();
    // Stands in front of the figures at the middle height and is turned around to face them.
    eye.Set("name", "main_camera")
        .Set("at", std::move(Json::List().Add(0).Add(booth.middle).Add(distance)))
        .Set("turn", std::move(Json::List().Add(0).Add(180).Add(0)))
        .Set("components", std::move(Json::List().Add(std::move(camera))));
    if (booth.tone) {
        // Seen by this camera only: on somebody's photo the avatars stand alone.
        Json set = MakeSet(booth.tone);
        // Undoes the camera's own place and turn: 5 ahead of it and lowered by the middle height
        // is the booth's origin, and two half turns cancel out. The floor so lies under the
        // figures' feet.
        set.Set("at", std::move(Json::List().Add(0).Add(-booth.middle).Add(distance)))
            .Set("turn", std::move(Json::List().Add(0).Add(180).Add(0)));
        eye.Set("children", std::move(Json::List().Add(std::move(set))));
    }
    children.Add(std::move(eye));
    Json size = Json::Object();
    // A size of 3 by 4 gives "size_3_4"; fractions would be cut off.
    size.Set("name",
             "size_" + std::to_string(int(booth.size.x)) + "_" + std::to_string(int(booth.size.y)));
    children.Add(std::move(size));

    Json player = Component("ClipPlayer");
    player.Set("clips", std::move(clips)).Set("playsAtOnce", false);
    Json components = Json::List();
    components.Add(std::move(player));
    if (!booth.endings.empty())
        components.Add(
            std::move(Component("Quvelo.BoothOutcomes").Set("outcomes", std::move(outcomes))));
    Json root = Json::Object();
    root.Set("name", booth.id)
        .Set("components", std::move(components))
        .Set("children", std::move(children));
    Write(path + ".template", root.Write());
}

}  // namespace

void MakeBooths() {
    MakeCove();
    for (const Booth& booth : booths) Make(booth);
}
