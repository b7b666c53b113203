/*
 * Puts together the pieces of map scenes as Json and the animation tracks that move them. Object
 * is the base of the scene half: Tracked, Zone and Music build their components with Component and
 * pass them to it, while Block refers to a ready-made block and only changes its settings. In the
 * other half short lists of keys become curves, the curves become tracks, and SaveClip gathers the
 * tracks into a clip and writes it.
 */
#include "tools/make-content/MapParts.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "tools/make-content/Content.h"
#include "tools/make-content/Park.h"

namespace mapparts {

Json Object(const std::string& name, Vector3 at, Json components, Json children) {
    Json object = Json::Object();
    object.Set("name", name).Set("at", park::ToJson(at));
    // Empty lists are left out, so an object without components or children has no such entry.
    if (components.Size() > 0) object.Set("components", std::move(components));
    if (children.Size() > 0) object.Set("children", std::move(children));
    return object;
}
Json Component(const char* type) { return std::move(Json::Object().Set("type", type)); }
Json Listed(Json only) { return std::move(Json::List().Add(std::move(only))); }

Json Block(const char* name, Vector3 top, Vector3 size, const char* material, float turn) {
    Json block = Json::Object();
    block.Set("from", "maps/Block").Set("name", name);
    // The block's own origin lies at its foot: a top at height 2 and a size of 0.5 give a place at
    // height 1.5.
    block.Set("at", park::ToJson(top - Vector3(0, size.y, 0)));
    if (turn != 0) block.Set("turn", park::ToJson({0, turn, 0}));
    block.Set("scale", park::ToJson(size));
    Json look = Json::Object();
    // The material is joined to the end of "maps/Block" without a separator, so callers pass only
    // the rest of the name.
    look.Set("Model.materials", Listed(std::string("maps/Block") + material));
    return std::move(block.Set("set", std::move(look)));
}

Json Tracked(const std::string& kind, Vector3 at, Json children) {
    Json tracking = Component("QuveloWorld.TrackingObject");
    tracking.Set("kind", kind);
    return Object(kind, at, Listed(std::move(tracking)), std::move(children));
}

Json Zone(const char* name, Vector3 at, Vector3 size, Json area) {
    Json box = Component("Collider");
    // The centre is lifted by half the height, so a zone 3 high reaches from 0 to 3 above its
    // place.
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

// --- What moves ------------------------------------------------------------------------------------

engine::Curve Line(std::initializer_list<Key> keys) {
    engine::Curve curve;
    // Both slopes are 0, so the curve is level at its keys.
    for (Key key : keys) curve.keys.push_back({key.time, key.value, 0, 0});
    return curve;
}
engine::ClipTrack Sized(const char* path, std::initializer_list<Key> keys) {
    return {path, engine::TrackKind::Scale, "", {Line(keys), Line(keys), Line(keys)}};
}

engine::ClipTrack Faded(std::initializer_list<Key> keys) {
    return {"", engine::TrackKind::Field, "Fade.alpha", {Line(keys)}};
}
engine::ClipTrack Shown(const char* path, float from, float until) {
    // Infinite slopes mark a jump, so the value holds until the next key instead of gliding there.
    constexpr float step = std::numeric_limits<float>::infinity();
    engine::Curve curve;
    // The moments have to follow each other in time: 0, then from, then until.
    for (Key key : {Key{0, 0}, {from, 1}, {until, 0}}) {
        curve.keys.push_back({key.time, key.value, step, step});
    }
    return {path, engine::TrackKind::Active, "", {curve}};
}
engine::ClipTrack Moved(const char* path, engine::Curve x, engine::Curve y, engine::Curve z) {
    return {path, engine::TrackKind::Position, "", {std::move(x), std::move(y), std::move(z)}};
}

engine::ClipTrack Turned(const char* path, Vector3 axis, std::initializer_list<Key> keys) {
    engine::ClipTrack track{path, engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    for (Key key : keys) {
        // A quaternion holds half the angle, hence 360 and not 180: a turn of 90 degrees gives
        // sine and cosine of 45, both about 0.707. The four curves run separately, so a full turn
        // needs keys in between; 0 and 360 alone both have a sine of about 0, and the axis would
        // be lost.
        float half = key.value * std::numbers::pi_v<float> / 360;
        Vector3 way = axis * std::sin(half);
        for (int i = 0; i < 3; ++i)
            track.curves[size_t(i)].keys.push_back({key.time, way[i], 0, 0});
        track.curves[3].keys.push_back({key.time, std::cos(half), 0, 0});
    }
    return track;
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

}  // namespace mapparts
