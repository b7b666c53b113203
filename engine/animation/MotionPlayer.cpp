/*
 * Plays a graph of states in layers and writes the mixed pose to the objects that its clips move.
 * A frame keeps a fixed order: Prepare brings State in line with the graph and the overrides,
 * AdvanceLayers moves the times and follows transitions, Tell reports what happened, and Write
 * builds the pose from rest, layer by layer. Start and Move only queue notices, so no listener
 * runs while the layers are being advanced. Calls such as Fade and SetNumber run Prepare first
 * too, since layers and parameters are found by their number in the graph.
 */
#include "engine/animation/MotionPlayer.h"

#include <algorithm>

#include "engine/animation/Binding.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Describe.h"

ENGINE_COMPONENT(engine::MotionPlayer, "engine.MotionPlayer", graph, overrides, speed, writesUnseen)
ENGINE_RECORD(engine::ClipOverride, clip, with)

namespace engine {

namespace {

/// Values for some of the channels.
struct Pose {
    std::vector<Vector4> values;
    std::vector<char> has;

    void Resize(size_t channels) {
        values.assign(channels, {});
        has.assign(channels, 0);
    }
    // A value counts only where `has` is set; the others may be left over from an earlier sample.
    void Set(size_t channel, const Vector4& value) {
        values[channel] = value;
        has[channel] = 1;
    }
};

/// A state that plays or is being left.
struct Playing {
    int state = -1;
    /// 1 is one run.
    double time = 0;

    explicit operator bool() const { return state >= 0; }
};

// What one layer of the graph is doing. Its states stand in the same order as the graph's, so one
// state number leads to both the MotionState and its bound clips.
struct Layer {
    /// For each state its clips: one, or those that it mixes.
    std::vector<std::vector<detail::BoundClip>> states;
    Playing now;
    /// What is blended out: a state that goes on playing, or what a cut blend showed last.
    Playing before;
    // The side that is blended out. While `before` plays it is sampled anew for each pose; after a
    // cut blend it stays a frozen copy of `shown`.
    Pose left;
    float fadeLength = 0;
    float faded = 0;
    float weight = 1;
    /// Channels that the layer may write.
    std::vector<char> mask;
    // The layer's own values after its blend, but before mask, weight and adding, so that a cut
    // blend can go on from them.
    Pose shown;

    bool Fades() const { return faded < fadeLength; }
};

/// What listeners and components are told once everything has advanced.
struct Notice {
    enum class Kind : uint8_t { Begin, End, Events } kind;
    size_t layer;
    /// Held: another one may play by then.
    Shared<MotionGraph> graph;
    int state;
    Shared<Clip> clip;
    double from = 0;
    double to = 0;

    const MotionState& State() const { return graph->layers[layer].states[size_t(state)]; }
};

// Names that belong to no known type are passed over. A type also matches the components derived
// from it.
bool IsCarried(Component& component, const MotionState& state) {
    return std::ranges::any_of(state.listeners, [&component](const std::string& name) {
        const Type* type = Type::Find(name);
        return type && IsA(typeid(component), type->Info());
    });
}

/// Whether the listener is meant: it hears of everything unless a state of the graph carries it.
bool Hears(Component& component, const MotionGraph& graph, const MotionState& state) {
    // If only "Jump" names a component's type, that component hears of "Jump" and of no other
    // state; a component that no state names hears of them all.
    if (IsCarried(component, state)) return true;
    return std::ranges::none_of(graph.layers, [&component](const MotionLayer& layer) {
        return std::ranges::any_of(layer.states, [&component](const MotionState& each) {
            return IsCarried(component, each);
        });
    });
}

/// Between which of its clips a mixed state stands, and how near to the second one.
struct Between {
    size_t first = 0;
    float share = 0;
};

}  // namespace

struct MotionPlayer::State {
    explicit State(MotionPlayer& player) : player(player) {}

    MotionPlayer& player;
    /// Held, since layers name its states by number.
    Shared<MotionGraph> graph;
    std::vector<ClipOverride> overrides;
    std::unique_ptr<detail::Binding> binding;
    /// In the order of the graph's.
    std::vector<float> parameters;
    std::vector<Layer> layers;
    /// Channels that clips of this graph move.
    std::vector<char> used;
    std::vector<Vector4> pose;
    // Filled by Start and Move, emptied by Tell.
    std::vector<Notice> notices;
    Ref<SkinnedModel> lastSeen;
    /// Other clips since the last pose.
    bool isRebound = false;

    bool Prepare();
    void Bind();
    void BindLayer(size_t index);
    void StartAgain();

    const MotionState& StateOf(size_t layer, const Playing& playing) const {
        return graph->layers[layer].states[size_t(playing.state)];
    }
    int FindState(int layer, std::string_view name) const;
    int FindParameter(std::string_view name) const;
    float Parameter(std::string_view name) const {
        int found = FindParameter(name);
        return found < 0 ? 0 : parameters[size_t(found)];
    }
    // Prepare has to come first: it may replace the layers whose number is checked here.
    bool Has(int layer) { return Prepare() && layer >= 0 && size_t(layer) < layers.size(); }
    void Start(size_t layer, int state, float seconds, float time);
    void StopFading(Layer& layer);

    Between Mixed(size_t layer, const Playing& playing) const;
    float Length(size_t layer, const Playing& playing) const;
    void Move(size_t layer, Playing& playing, float seconds, bool raises);
    bool Holds(const MotionTransition& transition, const Playing& playing) const;
    bool Take(size_t layer, const std::vector<MotionTransition>& transitions, bool toItself);
    void AdvanceLayers(float seconds);
    void Tell();

    void Sample(size_t layer, const Playing& playing, Pose& into) const;
    void ShowLayer(size_t layer);
    void Write();
    bool Seen();
};

// --- Binding ---------------------------------------------------------------------------------------

/// Brings everything in line with graph and overrides; false without a graph.
bool MotionPlayer::State::Prepare() {
    if (player.graph == graph && player.overrides == overrides) return bool(graph);
    bool isNew = player.graph != graph;
    // Only another graph resets parameters, layers and states. When just the overrides change, the
    // clips are bound anew while states, times and parameter values go on.
    if (isNew) {
        layers.clear();
        parameters.clear();
    }
    graph = player.graph;
    overrides = player.overrides;
    if (!graph) return false;
    if (isNew) {
        for (const MotionParameter& each : graph->parameters) parameters.push_back(each.value);
        layers.resize(graph->layers.size());
        for (size_t i = 0; i < layers.size(); ++i) layers[i].weight = graph->layers[i].weight;
    }
    Bind();
    if (isNew) StartAgain();
    return true;
}

void MotionPlayer::State::Bind() {
    isRebound = true;
    if (!binding) binding = std::make_unique<detail::Binding>(player.Object());
    for (size_t i = 0; i < layers.size(); ++i) BindLayer(i);
    const std::vector<detail::Channel>& channels = binding->Channels();
    // The old marks are kept until the end of Bind, to find the channels that were moved before
    // and no longer are.
    std::vector<char> before = std::exchange(used, std::vector<char>(channels.size()));
    pose.resize(channels.size());
    for (size_t i = 0; i < layers.size(); ++i) {
        Layer& layer = layers[i];
        layer.left.Resize(channels.size());
        layer.shown.Resize(channels.size());
        if (!layer.before) layer.fadeLength = 0;  // what a cut blend showed is gone
        for (const auto& clips : layer.states) {
            for (const detail::BoundClip& bound : clips) {
                for (int channel : bound.channels) {
                    if (channel >= 0) used[size_t(channel)] = 1;
                }
            }
        }
        const std::vector<std::string>& only = graph->layers[i].only;
        // Without paths the whole mask is 1; otherwise it starts at 0, and a path that leads to no
        // object adds nothing.
        layer.mask.assign(channels.size(), only.empty());
        for (const std::string& path : only) {
            SceneObject* top = player.Object().Child(path);
            for (size_t k = 0; top && k < channels.size(); ++k) {
                if (channels[k].object && channels[k].object->IsUnder(*top)) layer.mask[k] = 1;
            }
        }
    }
    // What no clip moves any more goes back to its rest.
    for (size_t k = 0; k < before.size(); ++k) {
        if (before[k] && !used[k]) channels[k].Write(channels[k].rest);
    }
}

void MotionPlayer::State::BindLayer(size_t index) {
    Layer& layer = layers[index];
    layer.states.clear();
    detail::BoundClip former;
    for (const MotionState& state : graph->layers[index].states) {
        auto& clips = layer.states.emplace_back();
        auto add = [&](Shared<Clip> clip) {
            // An override without a replacement leaves the graph's clip in place.
            auto found = std::ranges::find(overrides, clip, &ClipOverride::clip);
            if (found != overrides.end() && found->with) clip = found->with;
            // A missing one keeps its place among those that are mixed.
            clips.push_back({clip, clip ? binding->Bind(*clip, former) : std::vector<int>()});
            if (clip) former = clips.back();
        };
        if (state.blends.empty()) add(state.clip);
        for (const MotionBlend& blend : state.blends) add(blend.clip);
    }
}

// The first state begins at once, without a blend. Layers without states stay idle and are skipped
// wherever `now` is tested.
void MotionPlayer::State::StartAgain() {
    for (size_t i = 0; i < layers.size(); ++i) {
        if (!layers[i].states.empty()) Start(i, 0, 0, 0);
    }
}

// --- States ----------------------------------------------------------------------------------------

int MotionPlayer::State::FindState(int layer, std::string_view name) const {
    const std::vector<MotionState>& states = graph->layers[size_t(layer)].states;
    auto found = std::ranges::find(states, name, &MotionState::name);
    return found == states.end() ? -1 : int(found - states.begin());
}

int MotionPlayer::State::FindParameter(std::string_view name) const {
    if (!graph) return -1;
    auto found = std::ranges::find(graph->parameters, name, &MotionParameter::name);
    return found == graph->parameters.end() ? -1 : int(found - graph->parameters.begin());
}

// Makes a state the current one, with `seconds` of blending and `time` in runs of the state. The
// notice of the end is queued before that of the beginning, and listeners hear them in this order.
void MotionPlayer::State::Start(size_t index, int state, float seconds, float time) {
    Layer& layer = layers[index];
    if (layer.now) {
        notices.push_back({Notice::Kind::End, index, graph, layer.now.state, nullptr, 0, 0});
    }
    // Asked before the lengths are set anew below. Cutting a blend halfway would make the figure
    // jump if the new one began at a pure state, so it begins at the mixture shown last.
    if (layer.Fades()) {
        layer.left = layer.shown;
        layer.before = {};
    } else {
        layer.before = layer.now;
    }
    layer.now = {state, time};
    layer.fadeLength = seconds;
    layer.faded = 0;
    if (seconds <= 0) StopFading(layer);
    notices.push_back({Notice::Kind::Begin, index, graph, state, nullptr, 0, 0});
}

void MotionPlayer::State::StopFading(Layer& layer) {
    layer.before = {};
    layer.fadeLength = layer.faded = 0;
}

// With clips at 0, 2 and 6 the value 3 lies between the second and the third: first is 1 and the
// share (3 - 2) / 4 = 0.25. Below 0 the first clip plays alone; above 6 the share stays at 1.
// Fewer than two clips need no parameter.
Between MotionPlayer::State::Mixed(size_t layer, const Playing& playing) const {
    const MotionState& state = StateOf(layer, playing);
    const std::vector<MotionBlend>& blends = state.blends;
    if (blends.size() < 2) return {};
    float value = Parameter(state.blendParameter);
    size_t first = 0;
    while (first + 2 < blends.size() && blends[first + 1].at <= value) ++first;
    float width = blends[first + 1].at - blends[first].at;
    return {first, width > 0 ? Clamp01((value - blends[first].at) / width) : 0};
}

// Seconds of one run. Mixed clips share one time in runs, so their lengths are mixed as well: 1
// and 2 seconds at a share of 0.25 give 1.25. A missing clip counts as one second, and the lower
// bound keeps Move from dividing by 0.
float MotionPlayer::State::Length(size_t layer, const Playing& playing) const {
    const auto& clips = layers[layer].states[size_t(playing.state)];
    auto length = [&clips](size_t i) { return clips[i].clip ? clips[i].clip->length : 1.0F; };
    auto [first, share] = Mixed(layer, playing);
    float mixed = share > 0 ? Blend(length(first), length(first + 1), share) : length(first);
    return std::max(mixed, 0.0001F);
}

// Adds runs, not seconds: 0.5 seconds at a state speed of 2 and a length of 4 add 0.25. The time
// isn't wrapped here, so it grows past 1 in a state that repeats.
void MotionPlayer::State::Move(size_t layer, Playing& playing, float seconds, bool raises) {
    double before = playing.time;
    playing.time += double(seconds * StateOf(layer, playing).speed) / Length(layer, playing);
    auto [first, share] = Mixed(layer, playing);
    // Only the clip with the larger part in the mixture raises events, else two similar clips
    // would both raise theirs. At exactly one half it is the second.
    const Shared<Clip>& clip =
        layers[layer].states[size_t(playing.state)][share < 0.5F ? first : first + 1].clip;
    if (!raises || !clip || clip->events.empty()) return;
    notices.push_back(
        {Notice::Kind::Events, layer, graph, playing.state, clip, before, playing.time});
}

// All conditions must hold together. A transition with neither an exit time nor conditions never
// holds, while one with only an exit time holds as soon as that is reached, and also in later
// runs, since the time goes on counting.
bool MotionPlayer::State::Holds(const MotionTransition& transition, const Playing& playing) const {
    if (transition.exitTime >= 0 && playing.time < transition.exitTime) return false;
    if (transition.exitTime < 0 && transition.conditions.empty()) return false;
    return std::ranges::all_of(transition.conditions, [this](const MotionCondition& condition) {
        using Test = MotionCondition::Test;
        // An unknown parameter reads as 0, so IfNot holds for it.
        float value = Parameter(condition.parameter);
        switch (condition.test) {
            case Test::If: return value != 0;
            case Test::IfNot: return value == 0;
            case Test::Greater: return value > condition.value;
            case Test::Less: return value < condition.value;
            case Test::Equals: return value == condition.value;
            case Test::NotEqual: return value != condition.value;
        }
        return false;
    });
}

/// Follows the first transition that holds, and uses up its triggers.
bool MotionPlayer::State::Take(size_t index, const std::vector<MotionTransition>& transitions,
                               bool toItself) {
    // A copy, since Start overwrites the layer's own.
    const Playing now = layers[index].now;
    for (const MotionTransition& transition : transitions) {
        if (!Holds(transition, now)) continue;
        int to = FindState(int(index), transition.to);
        // A transition that leads nowhere is passed over before its triggers are reset, so they
        // remain for a later one.
        if (to < 0 || (to == now.state && !toItself)) continue;
        for (const MotionCondition& condition : transition.conditions) {
            int used = FindParameter(condition.parameter);
            if (used >= 0 &&
                graph->parameters[size_t(used)].kind == MotionParameter::Kind::Trigger) {
                parameters[size_t(used)] = 0;
            }
        }
        // The triggers are back at 0 by now; otherwise the next layer or frame could follow the
        // same one again.
        Start(index, to, transition.duration, 0);
        return true;
    }
    return false;
}

// Moves each layer that plays, then its blend, then looks for a transition. When a blend ends, the
// layer may already take its next transition in the same frame.
void MotionPlayer::State::AdvanceLayers(float seconds) {
    for (size_t i = 0; i < layers.size(); ++i) {
        Layer& layer = layers[i];
        if (!layer.now) continue;
        Move(i, layer.now, seconds, true);
        if (layer.Fades()) {
            // The state that is left goes on moving, but raises no events.
            if (layer.before) Move(i, layer.before, seconds, false);
            layer.faded += seconds;
            if (!layer.Fades()) StopFading(layer);
        }
        if (layer.Fades()) continue;  // one blend at a time
        // Transitions from any state go first and may not lead to the state that plays: a Bool
        // that stays set would otherwise start it again and again. A state's own transitions may
        // lead back to itself.
        if (!Take(i, graph->layers[i].fromAny, false))
            Take(i, StateOf(i, layer.now).transitions, true);
    }
}

/// Whoever hears may change anything: what that leads to is told in the next frame.
void MotionPlayer::State::Tell() {
    Ref<MotionPlayer> living(player);
    // Taken out before the first call: a listener may call Play, and Start then appends to
    // `notices` while this list is being walked.
    std::vector<Notice> told = std::exchange(notices, {});
    auto listeners = player.Object().GetAll<MotionListener>();
    auto tell = [&](const MotionGraph& of, const MotionState& state, auto call) {
        for (MotionListener* listener : listeners) {
            Ref component(dynamic_cast<Component*>(listener));
            if (!component || !Hears(*component, of, state)) continue;
            // A listener that throws is logged, and the others still hear of the state.
            try {
                call(*listener, state.name);
            } catch (...) {
                Log::Error(detail::Describe(component.Get()) + " failed to hear of a state: " +
                           detail::Describe(std::current_exception()));
            }
        }
    };
    for (const Notice& notice : told) {
        if (!living) return;
        if (notice.kind == Notice::Kind::Events) {
            // Events are operations on the object, not calls to listeners, so the `listeners` of a
            // state don't limit them.
            detail::RaiseEvents(player.Object(), *notice.clip, notice.from, notice.to);
            continue;
        }
        tell(*notice.graph, notice.State(), [&](MotionListener& to, const std::string& name) {
            if (notice.kind == Notice::Kind::Begin) {
                to.OnStateBegin(name, int(notice.layer));
            } else {
                to.OnStateEnd(name, int(notice.layer));
            }
        });
    }
    for (size_t i = 0; living && !listeners.empty() && i < layers.size(); ++i) {
        if (!layers[i].now) continue;
        // Held during the calls, because a listener may set another graph while the state's name
        // is still being passed on.
        Shared<MotionGraph> present = graph;
        tell(*present, StateOf(i, layers[i].now),
             [&](MotionListener& to, const std::string& name) { to.OnStateFrame(name, int(i)); });
    }
    told.clear();
    if (notices.empty()) notices.swap(told);  // its memory is used again
}

// --- The pose --------------------------------------------------------------------------------------

void MotionPlayer::State::Sample(size_t layer, const Playing& playing, Pose& into) const {
    const auto& clips = layers[layer].states[size_t(playing.state)];
    const std::vector<detail::Channel>& channels = binding->Channels();
    std::ranges::fill(into.has, 0);
    auto [first, share] = Mixed(layer, playing);
    auto read = [&](const detail::BoundClip& bound, auto take) {
        if (!bound.clip) return;
        float time = detail::TimeAfter(*bound.clip, playing.time);
        for (size_t i = 0; i < bound.channels.size(); ++i) {
            // Tracks and channels run in parallel; a negative channel is a track without a target.
            if (bound.channels[i] >= 0)
                take(size_t(bound.channels[i]), detail::At(bound.clip->tracks[i], time));
        }
    };
    read(clips[first], [&](size_t k, const Vector4& value) { into.Set(k, value); });
    if (share <= 0) return;
    // What only one of both moves is mixed with its rest.
    constexpr char fromBoth = 2;
    read(clips[first + 1], [&](size_t k, const Vector4& value) {
        const Vector4& under = into.has[k] ? into.values[k] : channels[k].rest;
        // At a share of 0.25 a channel that only the second clip moves gets three quarters of its
        // rest and one quarter of the clip's value.
        into.Set(k, detail::Mix(channels[k].kind, under, value, share));
        into.has[k] = fromBoth;
    });
    // A 1 is left only where the second clip had no value; without this step such a channel would
    // keep its full value until the first clip drops out, and then jump.
    for (size_t k = 0; k < channels.size(); ++k) {
        if (into.has[k] == 1)
            into.Set(k, detail::Mix(channels[k].kind, into.values[k], channels[k].rest, share));
    }
}

/// Puts a layer over the pose.
void MotionPlayer::State::ShowLayer(size_t index) {
    Layer& layer = layers[index];
    const std::vector<detail::Channel>& channels = binding->Channels();
    bool additive = graph->layers[index].additive;
    // The lowest layer is shown in full, whatever its weight says.
    float weight = index == 0 ? 1 : Clamp01(layer.weight);
    Sample(index, layer.now, layer.shown);
    // Without `before` the frozen values of a cut blend must stay in `left`.
    if (layer.before) Sample(index, layer.before, layer.left);
    for (size_t k = 0; k < channels.size(); ++k) {
        TrackKind kind = channels[k].kind;
        const Vector4& rest = channels[k].rest;
        // What stands in for a side of the blend that doesn't move the channel: the rest for an
        // adding layer, so that it fades to no change, else the pose of the layers below.
        const Vector4& under = additive ? rest : pose[k];
        if (layer.Fades() && (layer.shown.has[k] || layer.left.has[k])) {
            const Vector4& from = layer.left.has[k] ? layer.left.values[k] : under;
            const Vector4& to = layer.shown.has[k] ? layer.shown.values[k] : under;
            // With 0.1 of 0.25 seconds passed the new state has a share of 0.4.
            layer.shown.Set(k, detail::Mix(kind, from, to, layer.faded / layer.fadeLength));
        }
        // The mask comes after the blend, so `shown` is complete when a later Start copies it.
        if (!layer.shown.has[k] || !layer.mask[k]) continue;
        Vector4 value = layer.shown.values[k];
        if (additive && kind == TrackKind::Rotation) {
            auto turn = [](const Vector4& v) { return Quaternion(v.w, v.x, v.y, v.z); };
            // The value's turn away from rest is put after the pose so far; a clip that stands at
            // rest changes nothing. Channels hold x, y, z, w, but the constructor takes w first.
            Quaternion sum = turn(pose[k]) * Inverse(turn(rest)) * turn(value);
            value = {sum.x, sum.y, sum.z, sum.w};
        } else if (additive) {
            // A scale of 2 below, with 1.2 in the clip and 1 at rest, becomes 2.2.
            value = pose[k] + value - rest;
        }
        // The weight mixes between the pose below and the finished value, for adding layers as
        // well.
        pose[k] = weight < 1 ? detail::Mix(kind, pose[k], value, weight) : value;
    }
}

void MotionPlayer::State::Write() {
    isRebound = false;
    const std::vector<detail::Channel>& channels = binding->Channels();
    // Each pose begins at rest, so nothing that layers add piles up from frame to frame.
    for (size_t k = 0; k < channels.size(); ++k) pose[k] = channels[k].rest;
    for (size_t i = 0; i < layers.size(); ++i) {
        // Layers go from the first to the last, since each one is laid over the result of those
        // before.
        if (layers[i].now && (i == 0 || layers[i].weight > 0)) ShowLayer(i);
    }
    for (size_t k = 0; k < channels.size(); ++k) {
        // Channels that no clip of this graph moves are left to whoever else sets them.
        if (used[k]) channels[k].Write(pose[k]);
    }
}

/// Whether a camera saw one of the figures below the player.
bool MotionPlayer::State::Seen() {
    // The figure found last is asked first, which mostly saves the search through all objects
    // below.
    if (lastSeen && lastSeen->Seen()) return true;
    for (SkinnedModel* figure : player.Object().GetAllBelow<SkinnedModel>()) {
        if (!figure->Seen()) continue;
        lastSeen = *figure;
        return true;
    }
    return false;
}

// --- The component ---------------------------------------------------------------------------------

MotionPlayer::MotionPlayer() : state_(std::make_unique<State>(*this)) {}
MotionPlayer::~MotionPlayer() = default;

void MotionPlayer::Restart() {
    // Has to be read before Prepare, which starts a new graph by itself; a second start would
    // queue its notices twice.
    bool isKnown = state_->graph == graph;
    if (state_->Prepare() && isKnown) state_->StartAgain();
}

void MotionPlayer::Advance(float seconds) {
    if (!state_->Prepare()) return;
    Ref<MotionPlayer> living(*this);
    // A step of 0 moves nothing and follows no transition, but notices that wait are still told.
    if (seconds > 0) state_->AdvanceLayers(seconds * speed);
    state_->Tell();
    // New ones, and new clips, show at least one pose, else they would be seen without.
    bool writes = writesUnseen || seconds <= 0 || state_->isRebound || state_->Seen();
    if (living && writes && state_->Prepare()) state_->Write();
}

// Unlike Advance, this takes negative steps as well and writes the pose whether or not a camera
// sees the figure.
void MotionPlayer::Evaluate(float seconds) {
    if (!state_->Prepare()) return;
    Ref<MotionPlayer> living(*this);
    if (seconds != 0) state_->AdvanceLayers(seconds * speed);
    state_->Tell();
    // Listeners may have removed the player or changed its graph, hence both tests before the pose
    // is written.
    if (living && state_->Prepare()) state_->Write();
}

bool MotionPlayer::Play(std::string_view state, int layer, float time) {
    return Fade(state, 0, layer, time);
}

// The state changes at once, but its notices wait for the next Tell. False when the layer or the
// state is unknown, and then nothing changes.
bool MotionPlayer::Fade(std::string_view name, float seconds, int layer, float time) {
    int found = state_->Has(layer) ? state_->FindState(layer, name) : -1;
    if (found >= 0) state_->Start(size_t(layer), found, seconds, time);
    return found >= 0;
}

std::string MotionPlayer::StateName(int layer) const {
    if (!state_->Has(layer) || !state_->layers[size_t(layer)].now) return "";
    return state_->StateOf(size_t(layer), state_->layers[size_t(layer)].now).name;
}

// In runs, and not wrapped: 2.5 is the middle of the third run.
float MotionPlayer::StateTime(int layer) const {
    return state_->Has(layer) ? float(state_->layers[size_t(layer)].now.time) : 0;
}

float MotionPlayer::StateLength(int layer) const {
    if (!state_->Has(layer) || !state_->layers[size_t(layer)].now) return 0;
    return state_->Length(size_t(layer), state_->layers[size_t(layer)].now);
}

float MotionPlayer::Number(std::string_view parameter) const {
    state_->Prepare();
    return state_->Parameter(parameter);
}

// The check runs Prepare first, so the number found below fits the current parameters. The graph
// itself keeps its starting value.
void MotionPlayer::SetNumber(std::string_view parameter, float value) {
    if (!HasParameter(parameter))
        return Log::Warning("there is no motion parameter " + std::string(parameter));
    state_->parameters[size_t(state_->FindParameter(parameter))] = value;
}

bool MotionPlayer::HasParameter(std::string_view parameter) const {
    state_->Prepare();
    return state_->FindParameter(parameter) >= 0;
}

// Asks the component's graph directly and so needs no Prepare.
int MotionPlayer::LayerCount() const { return int(graph ? graph->layers.size() : 0); }

int MotionPlayer::LayerNumber(std::string_view name) const {
    for (int i = 0; i < LayerCount(); ++i) {
        if (graph->layers[size_t(i)].name == name) return i;
    }
    return -1;
}

float MotionPlayer::LayerWeight(int layer) const {
    return state_->Has(layer) ? state_->layers[size_t(layer)].weight : 0;
}

// Kept as given and limited to 0 to 1 only when shown. It lasts until another graph is set, and
// has no effect on the lowest layer.
void MotionPlayer::SetLayerWeight(int layer, float weight) {
    if (!state_->Has(layer))
        return Log::Warning("there is no motion layer " + std::to_string(layer));
    state_->layers[size_t(layer)].weight = weight;
}

}  // namespace engine
