#pragma once

#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class SkinnedModel;

namespace detail {

/// One thing that clips move, found by its path.
struct Channel {
    Ref<SceneObject> object;
    TrackKind kind;
    std::string name;
    /// For shapes.
    Ref<SkinnedModel> figure;
    size_t shape = 0;
    /// For fields: as many floats as the field has.
    Ref<Component> component;
    float* field = nullptr;
    int parts = 0;
    /// How it was when it was first bound.
    Vector4 rest;

    Vector4 Read() const;
    /// Non-finite values are refused, and what is there already isn't written again.
    void Write(const Vector4& value) const;
};

/// A clip with the channel of each track, -1 where the path leads to nothing.
struct BoundClip {
    Shared<Clip> clip;
    std::vector<int> channels;
};

/// The channels of all clips that a player ever bound on its object.
class Binding {
public:
    explicit Binding(SceneObject& root) : root_(root) {}

    /// Clips of one figure mostly have the same tracks: what is like one that was bound a moment ago isn't looked for.
    std::vector<int> Bind(const Clip& clip, const BoundClip& former = {});
    const std::vector<Channel>& Channels() const { return channels_; }
    void Show(const Clip& clip, const std::vector<int>& channels, float time) const;

private:
    int Find(const ClipTrack& track, SceneObject* object);

    Ref<SceneObject> root_;
    std::vector<Channel> channels_;
    /// Of the channels, by object, kind and name.
    std::map<std::tuple<uint32_t, TrackKind, std::string>, size_t> places_;
};

/// The track's value at the time.
Vector4 At(const ClipTrack& track, float time);
/// Rotations turn the short way, everything else is mixed by parts.
Vector4 Mix(TrackKind kind, const Vector4& from, const Vector4& to, float share);

/// The time within the clip after so many runs: 0.5 is its middle, and 2.5 too if it loops.
float TimeAfter(const Clip& clip, double runs);
/// Calls what stands between two such moments, in order; what stands at 0 belongs to each run, once.
void RaiseEvents(SceneObject& object, const Clip& clip, double from, double to);

}  // namespace detail

}  // namespace engine
