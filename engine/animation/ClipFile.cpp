#include <cmath>
#include <limits>

#include "engine/animation/Clip.h"
#include "engine/assets/AssetFormat.h"
#include "engine/base/Enum.h"
#include "engine/base/Json.h"

ENGINE_ENUM(engine::TrackKind, Position, Rotation, Scale, Shape, Active, Field)

namespace engine {
namespace {

constexpr float step = std::numeric_limits<float>::infinity();

/// [time, value] is flat, [time, value, in, out] has slopes; "step" is an endless one.
Json WriteCurve(const Curve& curve) {
    auto slope = [](float value) { return std::isinf(value) ? Json("step") : Json(value); };
    Json keys = Json::List();
    for (const CurveKey& key : curve.keys) {
        Json json = Json::List();
        json.Add(key.time).Add(key.value);
        if (key.in != 0 || key.out != 0) json.Add(slope(key.in)).Add(slope(key.out));
        keys.Add(std::move(json));
    }
    return keys;
}

Curve ReadCurve(const Json& json) {
    auto slope = [](const Json& value) { return value.Text() == "step" ? step : value.AsFloat(); };
    Curve curve;
    for (const Json& key : json) {
        curve.keys.push_back({key[0].AsFloat(), key[1].AsFloat(), slope(key[2]), slope(key[3])});
    }
    return curve;
}

std::vector<uint8_t> WriteClip(const Asset& asset) {
    const auto& clip = dynamic_cast<const Clip&>(asset);
    Json tracks = Json::List();
    for (const ClipTrack& track : clip.tracks) {
        Json curves = Json::List();
        for (const Curve& curve : track.curves) curves.Add(WriteCurve(curve));
        Json json;
        json.Set("path", track.path).Set("kind", EnumName(track.kind));
        if (!track.name.empty()) json.Set("name", track.name);
        tracks.Add(std::move(json.Set("curves", std::move(curves))));
    }
    Json events = Json::List();
    for (const ClipEvent& event : clip.events) {
        Json json;
        json.Set("time", event.time).Set("operation", event.operation).Set("text", event.text);
        events.Add(std::move(json));
    }
    Json json;
    json.Set("name", clip.name).Set("length", clip.length).Set("loops", clip.loops);
    json.Set("tracks", std::move(tracks)).Set("events", std::move(events));
    std::string text = json.Write();
    return {text.begin(), text.end()};
}

size_t CurvesOf(TrackKind kind) {
    switch (kind) {
        case TrackKind::Position:
        case TrackKind::Scale: return 3;
        case TrackKind::Rotation: return 4;
        default: return 1;
    }
}

Result<AssetFormat::Finish> ReadClip(std::span<const uint8_t> file) {
    auto json = Json::Parse({reinterpret_cast<const char*>(file.data()), file.size()});
    if (!json) return json.Error();
    auto clip = Make<Clip>();
    clip->name = (*json)["name"].Text();
    clip->length = (*json)["length"].AsFloat(1);
    clip->loops = (*json)["loops"].AsBool(true);
    for (const Json& track : (*json)["tracks"]) {
        std::optional<TrackKind> kind = ReadEnum<TrackKind>(track["kind"].Text());
        if (!kind) return Error{"no track is called \"" + track["kind"].AsText() + "\""};
        ClipTrack& made = clip->tracks.emplace_back();
        made.path = track["path"].Text();
        made.kind = *kind;
        made.name = track["name"].Text();
        for (const Json& curve : track["curves"]) made.curves.push_back(ReadCurve(curve));
        if (made.curves.size() != CurvesOf(*kind)) {
            return Error{"the track of \"" + made.path + "\" needs other curves"};
        }
    }
    for (const Json& event : (*json)["events"]) {
        clip->events.push_back({event["time"].AsFloat(), std::string(event["operation"].Text()),
                                std::string(event["text"].Text())});
    }
    return AssetFormat::Finish(
        [clip](AssetSource&) -> Result<Shared<Asset>> { return Shared<Asset>(clip); });
}

const AssetFormat::Register format({".clip", typeid(Clip), ReadClip, WriteClip});

}  // namespace
}  // namespace engine
