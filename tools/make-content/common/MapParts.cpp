/*
 * Builds the Json for objects of a map's scene. Component and Listed make the small pieces, and
 * Object joins them with a name and a place; Tracked, Zone and Music are ready mixtures of these.
 * Block goes another way: it refers to a shared block and states only what differs.
 */
#include "tools/make-content/common/MapParts.h"

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"

namespace mapparts {

Json Object(const std::string& name, Vector3 at, Json components, Json children) {
    Json object = Json::Object();
    object.Set("name", name).Set("at", park::ToJson(at));
    // Empty lists are left out, so the object carries no idle keys.
    if (components.Size() > 0) object.Set("components", std::move(components));
    if (children.Size() > 0) object.Set("children", std::move(children));
    return object;
}
Json Component(const char* type) { return std::move(Json::Object().Set("type", type)); }
Json Listed(Json only) { return std::move(Json::List().Add(std::move(only))); }

Json Block(const char* name, Vector3 top, Vector3 size, const char* material, float turn) {
    Json block = Json::Object();
    block.Set("from", "maps/Block").Set("name", name);
    // Goes from the upper side down to the underside: a top at 2 with a height of 0.5 is placed at
    // 1.5.
    block.Set("at", park::ToJson(top - Vector3(0, size.y, 0)));
    if (turn != 0) block.Set("turn", park::ToJson({0, turn, 0}));
    block.Set("scale", park::ToJson(size));
    Json look = Json::Object();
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
    // The box is centred half its height up, so a height of 4 reaches from 0 to 4 above the zone's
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

}  // namespace mapparts
