/*
 * Turns clips into the bytes of a ".clip" file and back, and registers both directions for that
 * ending. The Visit functions take either a writer or a reader as `each`, so saving and loading
 * share one order of fields. Loading has two steps: ReadClip parses and checks the bytes into a
 * Content, and the Finish that it returns copies this into a new Clip.
 */
#include <algorithm>

#include "engine/animation/Clip.h"
#include "engine/assets/AssetFormat.h"
#include "engine/base/Binary.h"

namespace engine {

namespace {

constexpr std::string_view mark = "CLIP";

/// Everything that a file holds; a Clip itself can only be made on the main thread.
struct Content {
    std::string name;
    float length = 0;
    bool loops = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;
};

// The order of these calls is the layout of the file: a change here alters writing and reading
// alike, and files written before no longer match.
void VisitHead(auto& each, auto& clip) {
    each(clip.name);
    each(clip.length);
    each(clip.loops);
}
void VisitTrack(auto& each, auto& track) {
    each(track.path);
    each(track.kind);
    each(track.name);
}
void VisitEvent(auto& each, auto& event) {
    each(event.time);
    each(event.operation);
    each(event.text);
}

std::vector<uint8_t> WriteClip(const Asset& asset) {
    const auto& clip = dynamic_cast<const Clip&>(asset);
    BinaryWriter write(mark);
    VisitHead(write, clip);
    write(uint32_t(clip.tracks.size()));
    for (const ClipTrack& track : clip.tracks) {
        VisitTrack(write, track);
        write(uint32_t(track.curves.size()));
        for (const Curve& curve : track.curves) write(curve.keys);
    }
    write(uint32_t(clip.events.size()));
    for (const ClipEvent& event : clip.events) VisitEvent(write, event);
    return std::move(write.bytes);
}

// Keys may share a time but not go back in it. The kind comes from the file, so it may lie beyond
// the last one.
bool Fits(const ClipTrack& track) {
    bool inOrder = std::ranges::all_of(track.curves, [](const Curve& curve) {
        return std::ranges::is_sorted(curve.keys, {}, &CurveKey::time);
    });
    return inOrder && track.kind <= TrackKind::Field && track.curves.size() <= 4;
}

Result<AssetFormat::Finish> ReadClip(std::span<const uint8_t> file) {
    auto content = std::make_shared<Content>();
    try {
        BinaryReader read(file, mark);
        VisitHead(read, *content);
        uint32_t count = 0;
        read(count);
        for (uint32_t i = 0; i < count; ++i) {
            ClipTrack& track = content->tracks.emplace_back();
            VisitTrack(read, track);
            uint32_t curves = 0;
            read(curves);
            for (uint32_t k = 0; k < curves; ++k) read(track.curves.emplace_back().keys);
            if (!Fits(track)) return Error{"the track of \"" + track.path + "\" is broken"};
        }
        read(count);
        for (uint32_t i = 0; i < count; ++i) VisitEvent(read, content->events.emplace_back());
    } catch (const std::length_error& error) {
        // One broken length ends the whole reading as an error result.
        return Error{error.what()};
    }
    // The lambda shares ownership of the content, which thus outlives ReadClip until the finish
    // has run.
    return AssetFormat::Finish([content](AssetSource&) -> Result<Shared<Asset>> {
        auto clip = Make<Clip>();
        clip->name = content->name;
        clip->length = content->length;
        clip->loops = content->loops;
        clip->tracks = content->tracks;
        clip->events = content->events;
        return Shared<Asset>(clip);
    });
}

const AssetFormat::Register format({".clip", typeid(Clip), ReadClip, WriteClip});

}  // namespace

}  // namespace engine
