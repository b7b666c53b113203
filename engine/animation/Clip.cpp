#include "engine/animation/Clip.h"

#include <cmath>

#include "engine/animation/Binding.h"
#include "engine/assets/AssetFormat.h"
#include "engine/base/Binary.h"

namespace engine {

float Clip::Wrap(float time) const {
    if (length <= 0) return 0;
    if (!loops) return std::clamp(time, 0.0F, length);
    // The very end is shown as such, not as the beginning.
    if (time >= 0 && time <= length) return time;
    float rest = std::fmod(time, length);
    return rest < 0 ? rest + length : rest;
}

void Clip::Sample(SceneObject& object, float time) const {
    detail::Binding binding(object);
    std::vector<int> channels = binding.Bind(*this);
    for (size_t i = 0; i < tracks.size(); ++i) {
        if (channels[i] < 0) continue;
        binding.Channels()[size_t(channels[i])].Write(detail::At(tracks[i], Wrap(time)));
    }
}

namespace {

constexpr std::string_view mark = "CLIP";

void Visit(auto& each, auto& clip) {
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
    Visit(write, clip);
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

struct Content {
    std::string name;
    float length = 0;
    bool loops = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;
};

Result<AssetFormat::Finish> ReadClip(std::span<const uint8_t> file) {
    auto content = std::make_shared<Content>();
    try {
        BinaryReader read(file, mark);
        Visit(read, *content);
        uint32_t count = 0;
        read(count);
        for (uint32_t i = 0; i < count; ++i) {
            ClipTrack& track = content->tracks.emplace_back();
            VisitTrack(read, track);
            uint32_t curves = 0;
            read(curves);
            if (curves > 4) return Error{"a track has too many curves"};
            track.curves.resize(curves);
            for (Curve& curve : track.curves) read(curve.keys);
        }
        read(count);
        for (uint32_t i = 0; i < count; ++i) VisitEvent(read, content->events.emplace_back());
    } catch (const std::length_error& error) {
        return Error{error.what()};
    }
    return AssetFormat::Finish([content](AssetSource&) -> Result<Shared<Asset>> {
        auto clip = Make<Clip>();
        clip->name = content->name;
        clip->length = content->length;
        clip->loops = content->loops;
        clip->tracks = std::move(content->tracks);
        clip->events = std::move(content->events);
        return Shared<Asset>(clip);
    });
}

const AssetFormat::Register format({".clip", typeid(Clip), ReadClip, WriteClip});

}  // namespace

}  // namespace engine
