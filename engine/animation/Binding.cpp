/*
 * Ties the tracks of clips to what they move and plays values and events into it. Bind looks up
 * each track's path below the root and gives a channel number, or -1 for nothing found; Show reads
 * the tracks at a time and writes through those numbers. The list of channels only grows, so
 * numbers stay valid, and a channel that is found again keeps the rest value read at first.
 * RaiseEvents is separate: it takes a span of time counted in runs and calls the events in it on
 * the object's components.
 */
#include "engine/animation/Binding.h"

#include <cmath>
#include <string_view>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Describe.h"

namespace engine::detail {

namespace {

Vector4 FromRotation(const Quaternion& turn) { return {turn.x, turn.y, turn.z, turn.w}; }
// The length here is squared. Values close to zero have no direction and can't be normalized, so
// they give the default turn. The quaternion takes w first, while the vector keeps it last.
Quaternion ToRotation(const Vector4& value) {
    float length = glm::dot(value, value);
    return length < 1e-12F ? Quaternion()
                           : glm::normalize(Quaternion(value.w, value.x, value.y, value.z));
}

/// How many floats a field of that kind has; 0 for what clips don't move.
int PartsOf(const Kind* kind) {
    if (kind == &KindOf<float>()) return 1;
    if (kind == &KindOf<Vector2>()) return 2;
    if (kind == &KindOf<Vector3>()) return 3;
    return kind == &KindOf<Vector4>() || kind == &KindOf<Color>() ? 4 : 0;
}

/// The component's listed field, "Label.size", as floats.
bool FindNumber(Channel& channel) {
    // At the last dot, because the type's name may have dots itself: "Test.Foot.lift" is the field
    // lift of Test.Foot.
    size_t dot = channel.name.rfind('.');
    if (dot == std::string::npos) return false;
    const Type* type = Type::Find(std::string_view(channel.name).substr(0, dot));
    for (Component* component : channel.object->Components()) {
        Component& each = *component;
        if (!type || !IsA(typeid(each), type->Info())) continue;
        const Field* field =
            FindField(typeid(each), std::string_view(channel.name).substr(dot + 1));
        if (!field || PartsOf(field->kind) == 0) continue;
        channel.component = each;
        // The pointer leads into the component itself, so it may be used only while the Ref beside
        // it is alive. The cast to void gives the start of the whole object, whichever base the
        // reference has.
        channel.field = static_cast<float*>(field->In(dynamic_cast<void*>(&each)));
        channel.parts = PartsOf(field->kind);
        return true;
    }
    return false;
}

bool FindShape(Channel& channel) {
    auto* figure = channel.object->Get<SkinnedModel>();
    int shape = figure && figure->mesh ? figure->mesh->FindShape(channel.name) : -1;
    if (shape < 0) return false;
    channel.figure = *figure;
    channel.shape = size_t(shape);
    return true;
}

bool FindTarget(Channel& channel) {
    if (channel.kind == TrackKind::Shape) return FindShape(channel);
    return channel.kind != TrackKind::Field || FindNumber(channel);
}

}  // namespace

// Expects a target that was just found: unlike Write, it doesn't check whether the object still
// lives.
Vector4 Channel::Read() const {
    Vector4 value;
    switch (kind) {
        case TrackKind::Position: return {object->LocalPosition(), 0};
        case TrackKind::Rotation: return FromRotation(object->LocalRotation());
        case TrackKind::Scale: return {object->LocalScale(), 0};
        case TrackKind::Shape: value.x = figure->ShapeWeight(shape); break;
        case TrackKind::Active: value.x = object->Active() ? 1 : 0; break;
        case TrackKind::Field: std::copy_n(field, parts, &value.x); break;
    }
    return value;
}

void Channel::Write(const Vector4& value) const {
    // One part that is infinite or not a number makes the whole sum so, hence one check for all
    // four.
    if (!object || !std::isfinite(value.x + value.y + value.z + value.w)) return;
    switch (kind) {
        case TrackKind::Position:
            if (object->LocalPosition() != Vector3(value)) object->SetLocalPosition(Vector3(value));
            return;
        case TrackKind::Rotation:
            if (Quaternion turn = ToRotation(value); object->LocalRotation() != turn)
                object->SetLocalRotation(turn);
            return;
        case TrackKind::Scale:
            if (object->LocalScale() != Vector3(value)) object->SetLocalScale(Vector3(value));
            return;
        case TrackKind::Shape:
            // The mesh may have been exchanged for one with fewer shapes since the channel was
            // bound.
            if (figure && figure->mesh && shape < figure->mesh->ShapeCount())
                figure->SetShapeWeight(shape, value.x);
            return;
        case TrackKind::Active: return object->SetActive(value.x > 0.5F);
        case TrackKind::Field:
            if (component) std::copy_n(&value.x, parts, field);
            return;
    }
}

int Binding::Find(const ClipTrack& track, SceneObject* object) {
    if (!object) return -1;
    Channel channel{*object, track.kind, track.name, {}, 0, {}, nullptr, 0, {}};
    if (!FindTarget(channel)) return -1;
    // The number offered is the index that push_back fills below; for a known key the old number
    // stays. Targets that weren't found have returned before, so no key is without its channel. As
    // the key has the object's id, not its path, clips share a channel.
    auto [place, isNew] =
        places_.try_emplace({object->Id(), track.kind, track.name}, channels_.size());
    if (isNew) {
        channel.rest = channel.Read();
        channels_.push_back(channel);
    } else {
        // It may have another mesh by now, but how it rests is still known.
        Channel& known = channels_[place->second];
        channel.rest = known.rest;
        known = channel;
    }
    return int(place->second);
}

// The former clip must have been bound by this same Binding, since its numbers are taken over as
// they are, -1 included. Tracks are compared at the same index only; one that has moved is looked
// up in the usual way.
std::vector<int> Binding::Bind(const Clip& clip, const BoundClip& former) {
    auto isFormer = [&former](size_t i, const ClipTrack& track) {
        if (!former.clip || i >= former.clip->tracks.size()) return false;
        const ClipTrack& other = former.clip->tracks[i];
        return track.kind == other.kind && track.path == other.path && track.name == other.name;
    };
    // Several tracks move the same object.
    std::unordered_map<std::string_view, SceneObject*> objects;
    std::vector<int> channels;
    channels.reserve(clip.tracks.size());
    for (size_t i = 0; i < clip.tracks.size(); ++i) {
        const ClipTrack& track = clip.tracks[i];
        if (isFormer(i, track)) {
            channels.push_back(former.channels[i]);
            continue;
        }
        // A path that leads nowhere is remembered as null, so it too is looked for once. An empty
        // path means the root.
        auto [found, isNew] = objects.try_emplace(track.path);
        if (isNew) found->second = track.path.empty() ? root_.Get() : root_->Child(track.path);
        channels.push_back(Find(track, found->second));
    }
    return channels;
}

// The channels must come from this very clip, as both are walked by the same index. The time is
// taken as it is, so callers wrap it first.
void Binding::Show(const Clip& clip, const std::vector<int>& channels, float time) const {
    for (size_t i = 0; i < channels.size(); ++i) {
        if (channels[i] >= 0) channels_[size_t(channels[i])].Write(At(clip.tracks[i], time));
    }
}

Vector4 At(const ClipTrack& track, float time) {
    Vector4 value;
    for (size_t i = 0; i < track.curves.size() && i < 4; ++i)
        value[int(i)] = track.curves[i].At(time);
    // The four curves are read independently of each other, so together they seldom have length 1.
    if (track.kind == TrackKind::Rotation) return FromRotation(ToRotation(value));
    return value;
}

Vector4 Mix(TrackKind kind, const Vector4& from, const Vector4& to, float share) {
    if (kind == TrackKind::Active) return share < 0.5F ? from : to;
    if (kind != TrackKind::Rotation) return from + (to - from) * share;
    // A quaternion and its negative are the same turn; the one nearer to `from` gives the short
    // way.
    Vector4 near = glm::dot(from, to) < 0 ? -to : to;
    return FromRotation(ToRotation(from + (near - from) * share));
}

float TimeAfter(const Clip& clip, double runs) {
    if (!clip.loops) return float(std::clamp(runs, 0.0, 1.0)) * clip.length;
    // The very end is shown as such, not as the beginning.
    return float(runs >= 0 && runs <= 1 ? runs : runs - std::floor(runs)) * clip.length;
}

namespace {

void Raise(SceneObject& object, const ClipEvent& event) {
    // Copied first, since an operation may add or remove components while they are walked.
    std::vector<Ref<Component>> components;
    for (Component* component : object.Components()) components.emplace_back(*component);
    for (const Ref<Component>& component : components) {
        if (!component) continue;  // an operation may end the others
        Component& each = *component;
        try {
            CallOperation(typeid(each), dynamic_cast<void*>(&each), event.operation, event.text);
        } catch (...) {
            Log::Error(Describe(&each) + " failed in " + event.operation + ": " +
                       Describe(std::current_exception()));
        }
    }
}

}  // namespace

// The start of the span counts and its end doesn't, so spans that follow each other tell an event
// once. The end of a run is the exception: from 0.75 to 1 it is told at once, and the span from 1
// onwards begins with run 1 and doesn't see it again.
void RaiseEvents(SceneObject& object, const Clip& clip, double from, double to) {
    if (clip.events.empty() || from >= to) return;
    Ref<SceneObject> living(object);
    bool repeats = clip.loops && clip.length > 0;
    // A clip that doesn't loop has one run, so nothing is told beyond its end.
    double last = repeats ? to : std::min(to, 1.0);
    for (double run = std::floor(from); run < last; ++run) {
        for (const ClipEvent& event : clip.events) {
            // An event later than the clip's length counts as standing at its end, and without a
            // length all stand at 0.
            double share = clip.length > 0 ? std::min(double(event.time) / clip.length, 1.0) : 0;
            bool isEnd = share == 1 && last >= run + 1;
            if (run + share < from || (run + share >= last && !isEnd)) continue;
            Raise(object, event);
            // The operation may have destroyed the object, and then the remaining events have no
            // one to go to.
            if (!living) return;
        }
    }
}

}  // namespace engine::detail
