#include "engine/animation/Binding.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"

namespace engine::detail {

namespace {

Vector4 FromRotation(const Quaternion& turn) { return {turn.x, turn.y, turn.z, turn.w}; }
Quaternion ToRotation(const Vector4& value) {
    float length = glm::dot(value, value);
    return length < 1e-12F ? Quaternion()
                           : glm::normalize(Quaternion(value.w, value.x, value.y, value.z));
}

float* FieldOf(Component& component, std::string_view name) {
    const Field* field = FindField(typeid(component), name);
    if (!field || field->kind != &KindOf<float>()) return nullptr;
    return static_cast<float*>(field->In(dynamic_cast<void*>(&component)));
}

}  // namespace

Vector4 Channel::Read() const {
    switch (kind) {
        case TrackKind::Position: return {object->LocalPosition(), 0};
        case TrackKind::Rotation: return FromRotation(object->LocalRotation());
        case TrackKind::Scale: return {object->LocalScale(), 0};
        case TrackKind::Shape: return {figure->ShapeWeight(shape), 0, 0, 0};
        case TrackKind::Active: return {object->Active() ? 1 : 0, 0, 0, 0};
        case TrackKind::Field: return {*FieldOf(*component, name), 0, 0, 0};
    }
    return {};
}

void Channel::Write(const Vector4& value) const {
    if (!object || !std::isfinite(value.x + value.y + value.z + value.w)) return;
    switch (kind) {
        case TrackKind::Position: return object->SetLocalPosition(Vector3(value));
        case TrackKind::Rotation: return object->SetLocalRotation(ToRotation(value));
        case TrackKind::Scale: return object->SetLocalScale(Vector3(value));
        case TrackKind::Shape:
            if (figure) figure->SetShapeWeight(shape, value.x);
            return;
        case TrackKind::Active: return object->SetActive(value.x > 0.5F);
        case TrackKind::Field:
            if (component) *FieldOf(*component, name) = value.x;
            return;
    }
}

int Binding::Find(const ClipTrack& track) {
    SceneObject* object = track.path.empty() ? root_.Get() : root_->Child(track.path);
    if (!object) return -1;
    for (size_t i = 0; i < channels_.size(); ++i) {
        const Channel& channel = channels_[i];
        if (channel.object.Get() == object && channel.kind == track.kind &&
            channel.name == track.name) {
            return int(i);
        }
    }
    Channel channel{*object, track.kind, track.name, {}, 0, {}};
    if (track.kind == TrackKind::Shape) {
        auto* figure = object->Get<SkinnedModel>();
        int shape = figure && figure->mesh ? figure->mesh->FindShape(track.name) : -1;
        if (shape < 0) return -1;
        channel.figure = *figure;
        channel.shape = size_t(shape);
    } else if (track.kind == TrackKind::Field) {
        size_t dot = track.name.rfind('.');
        const Type* type = Type::Find(std::string_view(track.name).substr(0, dot));
        channel.name = track.name.substr(dot + 1);
        for (Component* component : object->Components()) {
            Component& each = *component;
            if (type && IsA(typeid(each), type->Info()) && FieldOf(each, channel.name))
                channel.component = each;
        }
        if (!channel.component) return -1;
    }
    channels_.push_back(channel);
    rest_.push_back(channel.Read());
    return int(channels_.size()) - 1;
}

std::vector<int> Binding::Bind(const Clip& clip) {
    std::vector<int> channels;
    for (const ClipTrack& track : clip.tracks) channels.push_back(Find(track));
    return channels;
}

Vector4 At(const ClipTrack& track, float time) {
    Vector4 value;
    for (size_t i = 0; i < track.curves.size() && i < 4; ++i)
        value[int(i)] = track.curves[i].At(time);
    if (track.kind == TrackKind::Rotation) return FromRotation(ToRotation(value));
    return value;
}

Vector4 Mix(TrackKind kind, const Vector4& from, const Vector4& to, float share) {
    if (kind == TrackKind::Active) return share < 0.5F ? from : to;
    if (kind != TrackKind::Rotation) return from + (to - from) * share;
    Vector4 near = glm::dot(from, to) < 0 ? -to : to;
    return FromRotation(ToRotation(from + (near - from) * share));
}

void RaiseEvents(SceneObject& object, const Clip& clip, float from, float to) {
    for (const ClipEvent& event : clip.events) {
        bool passes = (event.time > from || (event.time == 0 && from == 0)) && event.time <= to;
        if (!passes) continue;
        Ref<SceneObject> living(object);
        for (Component* component :
             std::vector(object.Components().begin(), object.Components().end())) {
            if (!living) return;  // an operation may end the object
            Component& each = *component;
            std::any text = event.text.empty() ? std::any() : std::any(event.text);
            CallOperation(typeid(each), dynamic_cast<void*>(&each), event.operation, text);
        }
    }
}

}  // namespace engine::detail
