/*
 * Turns short lists of keys into animation curves, wraps the curves into tracks, and stores a set
 * of tracks as one clip. Line and Soft make the curves and differ only in the slopes at the keys;
 * the track makers add the path and kind of what is moved. The namespace's own Save fills a clip
 * and passes it on to the global one.
 */
#include "tools/make-content/common/Clips.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "tools/make-content/common/Content.h"

namespace clips {

engine::Curve Line(std::initializer_list<Key> keys) {
    engine::Curve curve;
    for (const Key* key = keys.begin(); key != keys.end(); ++key) {
        auto slope = [](const Key& a, const Key& b) {
            // Two keys at the same time give 0 instead of a division by zero; keys {0, 0} and
            // {0.5, 2} give a slope of 4.
            return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
        };
        float before = key == keys.begin() ? 0 : slope(key[-1], *key);
        float after = key + 1 == keys.end() ? 0 : slope(*key, key[1]);
        curve.keys.push_back({key->time, key->value, before, after});
    }
    return curve;
}

engine::Curve Soft(std::initializer_list<Key> keys) {
    engine::Curve curve;
    for (Key key : keys) curve.keys.push_back({key.time, key.value, 0, 0});
    return curve;
}

engine::ClipTrack Sized(const char* path, std::initializer_list<Key> keys) {
    return {path, engine::TrackKind::Scale, "", {Soft(keys), Soft(keys), Soft(keys)}};
}
engine::ClipTrack Faded(std::initializer_list<Key> keys) {
    return {"", engine::TrackKind::Field, "Fade.alpha", {Soft(keys)}};
}
engine::ClipTrack Shown(const char* path, float from, float until) {
    // Infinite slopes stand for a jump: the value is 0 from the start, 1 from `from` on and 0
    // again from `until` on, with no blend between them.
    constexpr float step = std::numeric_limits<float>::infinity();
    engine::Curve curve;
    for (Key key : {Key{0, 0}, {from, 1}, {until, 0}}) {
        curve.keys.push_back({key.time, key.value, step, step});
    }
    return {path, engine::TrackKind::Active, "", {curve}};
}
engine::ClipTrack Moved(const char* path, engine::Curve x, engine::Curve y, engine::Curve z) {
    return {path, engine::TrackKind::Position, "", {std::move(x), std::move(y), std::move(z)}};
}

engine::ClipTrack Turned(const char* path, engine::Vector3 axis, std::initializer_list<Key> keys) {
    engine::ClipTrack track{path, engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    for (Key key : keys) {
        // A quaternion holds half the angle, hence 360 and not 180: 90 degrees become pi / 4. An
        // axis longer or shorter than 1 would spoil the quaternion's length.
        float half = key.value * std::numbers::pi_v<float> / 360;
        engine::Vector3 way = axis * std::sin(half);
        for (int i = 0; i < 3; ++i)
            track.curves[size_t(i)].keys.push_back({key.time, way[i], 0, 0});
        track.curves[3].keys.push_back({key.time, std::cos(half), 0, 0});
    }
    return track;
}

engine::ClipTrack Spun(const char* path, engine::Vector3 axis, float seconds) {
    constexpr float pi = std::numbers::pi_v<float>;
    constexpr int keys = 8;
    engine::ClipTrack track{path, engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    for (int i = 0; i <= keys; ++i) {
        float time = float(i) / keys * seconds;
        float half = float(i) / keys * pi;
        // The exact rates of change of sin(half) and cos(half), as `half` grows by pi in
        // `seconds`, which must not be 0. With them the curve keeps an even speed between keys
        // that lie 45 degrees apart.
        float slope = std::cos(half) * pi / seconds;
        float fall = -std::sin(half) * pi / seconds;
        for (int part = 0; part < 3; ++part) {
            float share = axis[part];
            track.curves[size_t(part)].keys.push_back(
                {time, share * std::sin(half), share * slope, share * slope});
        }
        track.curves[3].keys.push_back({time, std::cos(half), fall, fall});
    }
    return track;
}

void Save(const char* path, const char* name, float length, bool loops,
          std::vector<engine::ClipTrack> tracks, std::vector<engine::ClipEvent> events) {
    auto clip = engine::Make<engine::Clip>();
    clip->name = name;
    clip->length = length;
    clip->loops = loops;
    clip->tracks = std::move(tracks);
    clip->events = std::move(events);
    ::Save(path, *clip);
}

}  // namespace clips
