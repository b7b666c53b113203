#pragma once

#include <vector>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class SkinnedModel;

namespace detail {

/// One thing that clips move, found once by its path.
struct Channel {
    Ref<SceneObject> object;
    TrackKind kind;
    std::string name;
    /// For shapes and fields.
    Ref<SkinnedModel> figure;
    size_t shape = 0;
    Ref<Component> component;

    Vector4 Read() const;
    /// Non-finite values are refused.
    void Write(const Vector4& value) const;
};

/// The channels of all clips that a player may play on its object.
class Binding {
public:
    explicit Binding(SceneObject& root) : root_(root) {}

    /// For each track of the clip its channel, or -1 where the path leads to nothing.
    std::vector<int> Bind(const Clip& clip);
    const std::vector<Channel>& Channels() const { return channels_; }
    /// How each channel was when it was bound.
    const std::vector<Vector4>& Rest() const { return rest_; }

private:
    int Find(const ClipTrack& track);

    Ref<SceneObject> root_;
    std::vector<Channel> channels_;
    std::vector<Vector4> rest_;
};

/// The track's value at the time.
Vector4 At(const ClipTrack& track, float time);
/// Rotations turn the short way, everything else is mixed by parts.
Vector4 Mix(TrackKind kind, const Vector4& from, const Vector4& to, float share);
/// Calls the events between two times of one run, the first excluded unless it is 0.
void RaiseEvents(SceneObject& object, const Clip& clip, float from, float to);

}  // namespace detail

}  // namespace engine
