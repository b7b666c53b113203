#include "engine/animation/MotionPlayer.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/animation/Binding.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"

ENGINE_ENUM(engine::MotionParameter::Kind, Float, Int, Bool, Trigger)
ENGINE_ENUM(engine::MotionCondition::Test, If, IfNot, Greater, Less, Equals, NotEqual)
ENGINE_RECORD(engine::MotionParameter, name, kind, value)
ENGINE_RECORD(engine::MotionCondition, parameter, test, value)
ENGINE_RECORD(engine::MotionTransition, to, conditions, duration, exitTime)
ENGINE_RECORD(engine::MotionBlend, clip, at)
ENGINE_RECORD(engine::MotionState, name, clip, blends, blendParameter, speed, transitions)
ENGINE_RECORD(engine::MotionLayer, name, states, fromAny, weight, additive, only)
ENGINE_RECORD(engine::ClipOverride, clip, with)
ENGINE_COMPONENT(engine::MotionGraph, "engine.MotionGraph", parameters, layers)
ENGINE_COMPONENT(engine::MotionPlayer, "engine.MotionPlayer", graph, overrides, speed, writesUnseen)

namespace engine {

namespace {

/// A clip that a state plays, with its channels.
struct BoundClip {
    Shared<Clip> clip;
    std::vector<int> channels;
};

/// A state that plays or is being left.
struct Playing {
    const MotionState* state = nullptr;
    /// 1 is one run.
    float time = 0;
    std::vector<BoundClip> clips;
};

struct LayerState {
    Playing now;
    Playing before;
    float fadeLength = 0;
    float faded = 0;
    float weight = 1;
    /// Channels that the layer may write.
    std::vector<bool> mask;
    std::vector<Vector4> values;
    std::vector<bool> touched;
};

}  // namespace

struct MotionPlayer::State {
    uint32_t graph = 0;
    std::vector<std::pair<uint32_t, uint32_t>> overrides;
    std::unique_ptr<detail::Binding> binding;
    std::map<std::string, float, std::less<>> parameters;
    std::vector<LayerState> layers;
    std::vector<Vector4> pose;
    bool isFirstFrame = true;
};

/// The work of one player.
struct MotionRunner {
    MotionPlayer& player;
    MotionPlayer::State& state;

    explicit MotionRunner(MotionPlayer& player) : player(player), state(*player.state_) {}

    bool Prepare();
    void Bind();
    Playing Begin(const MotionState& what, float time);
    const MotionState* Find(int layer, std::string_view name) const;
    void Start(int layer, const MotionState& what, float seconds, float time);
    float Length(const Playing& playing) const;
    void Advance(float seconds);
    void AdvanceOne(Playing& playing, float seconds, bool raises);
    void Follow(int layer);
    bool Passes(const MotionTransition& transition, const Playing& playing);
    void Gather(LayerState& layer, const Playing& playing, float share);
    std::pair<size_t, float> BlendOf(const MotionState& what) const;
    void Write();
    template <typename Call>
    void Tell(Call call);
};

template <typename Call>
void MotionRunner::Tell(Call call) {
    for (Component* component : player.Object().Components()) {
        if (auto* listener = dynamic_cast<MotionListener*>(component)) call(*listener);
    }
}

bool MotionRunner::Prepare() {
    std::vector<std::pair<uint32_t, uint32_t>> overrides;
    for (const ClipOverride& each : player.overrides)
        overrides.emplace_back(each.clip.Id(), each.with.Id());
    bool newGraph = player.graph.Id() != state.graph;
    if (!newGraph && overrides == state.overrides) return bool(player.graph);
    state.graph = player.graph.Id();
    state.overrides = std::move(overrides);
    if (newGraph) {
        state.parameters.clear();
        state.layers.clear();
    }
    if (!player.graph) return false;
    Bind();
    return true;
}

void MotionRunner::Bind() {
    const MotionGraph& graph = *player.graph;
    bool isNew = state.layers.empty();
    if (isNew) {
        for (const MotionParameter& each : graph.parameters)
            state.parameters[each.name] = each.value;
        state.layers.resize(graph.layers.size());
        state.binding = std::make_unique<detail::Binding>(player.Object());
    }
    for (size_t i = 0; i < graph.layers.size(); ++i) {
        // All clips at once, so that playing never looks anything up.
        for (const MotionState& each : graph.layers[i].states) Begin(each, 0);
        if (isNew) {
            state.layers[i].weight = graph.layers[i].weight;
            if (!graph.layers[i].states.empty())
                Start(int(i), graph.layers[i].states.front(), 0, 0);
        } else if (state.layers[i].now.state) {
            Playing& now = state.layers[i].now;
            now.clips = Begin(*now.state, now.time).clips;
            state.layers[i].before = {};
        }
    }
    const std::vector<detail::Channel>& channels = state.binding->Channels();
    state.pose.resize(channels.size());
    for (size_t i = 0; i < graph.layers.size(); ++i) {
        LayerState& layer = state.layers[i];
        layer.values.resize(channels.size());
        layer.touched.resize(channels.size());
        layer.mask.assign(channels.size(), graph.layers[i].only.empty());
        for (const std::string& path : graph.layers[i].only) {
            SceneObject* top = player.Object().Child(path);
            for (size_t k = 0; top && k < channels.size(); ++k) {
                if (channels[k].object->IsUnder(*top)) layer.mask[k] = true;
            }
        }
    }
}

Playing MotionRunner::Begin(const MotionState& what, float time) {
    Playing playing{&what, time, {}};
    auto add = [&](Shared<Clip> clip) {
        for (const ClipOverride& each : player.overrides) {
            if (each.clip == clip && each.with) {
                clip = each.with;
                break;
            }
        }
        if (clip) playing.clips.push_back({clip, state.binding->Bind(*clip)});
    };
    if (what.blends.empty()) add(what.clip);
    for (const MotionBlend& blend : what.blends) add(blend.clip);
    return playing;
}

const MotionState* MotionRunner::Find(int layer, std::string_view name) const {
    if (layer < 0 || size_t(layer) >= state.layers.size()) return nullptr;
    const auto& states = player.graph->layers[size_t(layer)].states;
    auto found = std::ranges::find(states, name, &MotionState::name);
    return found == states.end() ? nullptr : &*found;
}

void MotionRunner::Start(int index, const MotionState& what, float seconds, float time) {
    LayerState& layer = state.layers[size_t(index)];
    const MotionState* left = layer.now.state;
    layer.before = seconds > 0 ? std::move(layer.now) : Playing();
    layer.now = Begin(what, time);
    layer.fadeLength = seconds;
    layer.faded = 0;
    if (left) Tell([&](MotionListener& listener) { listener.OnStateEnd(left->name, index); });
    Tell([&](MotionListener& listener) { listener.OnStateBegin(what.name, index); });
}

/// Between which of its clips a mixed state stands.
std::pair<size_t, float> MotionRunner::BlendOf(const MotionState& what) const {
    if (what.blends.size() < 2) return {0, 0};
    float value = player.Number(what.blendParameter);
    size_t from = 0;
    while (from + 2 < what.blends.size() && what.blends[from + 1].at <= value) ++from;
    float width = what.blends[from + 1].at - what.blends[from].at;
    return {from, width > 0 ? Clamp01((value - what.blends[from].at) / width) : 0};
}

float MotionRunner::Length(const Playing& playing) const {
    if (playing.clips.empty()) return 1;
    auto [from, share] = BlendOf(*playing.state);
    float length = playing.clips[std::min(from, playing.clips.size() - 1)].clip->length;
    if (share > 0 && from + 1 < playing.clips.size()) {
        length = Blend(length, playing.clips[from + 1].clip->length, share);
    }
    return std::max(length, 0.0001F);
}

void MotionRunner::AdvanceOne(Playing& playing, float seconds, bool raises) {
    float before = playing.time;
    playing.time += seconds * playing.state->speed / Length(playing);
    if (!raises || playing.clips.empty() || playing.time < before) return;
    const Clip& clip =
        *playing.clips[std::min(BlendOf(*playing.state).first, playing.clips.size() - 1)].clip;
    if (clip.events.empty()) return;
    Shared<Clip> held = playing.clips.front().clip;
    float last = clip.loops ? playing.time : std::min(playing.time, 1.0F);
    for (float run = std::floor(before); run <= last && (clip.loops || run < 1); ++run) {
        float from = std::max(before - run, 0.0F) * clip.length;
        // A later run begins anew, so that what stands at 0 is told again.
        if (run > before) from = 0;
        detail::RaiseEvents(player.Object(), clip, from, std::min(last - run, 1.0F) * clip.length);
    }
}

bool MotionRunner::Passes(const MotionTransition& transition, const Playing& playing) {
    if (transition.exitTime >= 0 && playing.time < transition.exitTime) return false;
    if (transition.exitTime < 0 && transition.conditions.empty()) return false;
    using Test = MotionCondition::Test;
    for (const MotionCondition& condition : transition.conditions) {
        float value = player.Number(condition.parameter);
        bool holds = false;
        switch (condition.test) {
            case Test::If: holds = value != 0; break;
            case Test::IfNot: holds = value == 0; break;
            case Test::Greater: holds = value > condition.value; break;
            case Test::Less: holds = value < condition.value; break;
            case Test::Equals: holds = value == condition.value; break;
            case Test::NotEqual: holds = value != condition.value; break;
        }
        if (!holds) return false;
    }
    for (const MotionCondition& condition : transition.conditions) {
        for (const MotionParameter& parameter : player.graph->parameters) {
            bool isTrigger = parameter.kind == MotionParameter::Kind::Trigger;
            if (isTrigger && parameter.name == condition.parameter)
                state.parameters[parameter.name] = 0;
        }
    }
    return true;
}

void MotionRunner::Follow(int index) {
    LayerState& layer = state.layers[size_t(index)];
    if (!layer.now.state || layer.before.state) return;  // one blend at a time
    auto take = [&](const std::vector<MotionTransition>& transitions, bool toItself) {
        for (const MotionTransition& transition : transitions) {
            const MotionState* to = Find(index, transition.to);
            if (!to || (!toItself && to == layer.now.state) || !Passes(transition, layer.now))
                continue;
            Start(index, *to, transition.duration, 0);
            return true;
        }
        return false;
    };
    if (!take(player.graph->layers[size_t(index)].fromAny, false))
        take(layer.now.state->transitions, true);
}

void MotionRunner::Advance(float seconds) {
    Ref<MotionPlayer> living(player);
    for (size_t i = 0; i < state.layers.size(); ++i) {
        LayerState& layer = state.layers[i];
        if (!layer.now.state) continue;
        AdvanceOne(layer.now, seconds, true);
        if (!living) return;  // an event may end the object
        if (layer.before.state) {
            AdvanceOne(layer.before, seconds, false);
            layer.faded += seconds;
            if (layer.faded >= layer.fadeLength) layer.before = {};
        }
        Follow(int(i));
        Tell([&](MotionListener& listener) {
            listener.OnStateFrame(layer.now.state->name, int(i));
        });
    }
}

void MotionRunner::Gather(LayerState& layer, const Playing& playing, float share) {
    auto [first, mix] = BlendOf(*playing.state);
    for (size_t which = 0; which < 2; ++which) {
        size_t index = first + which;
        if (index >= playing.clips.size() || (which == 1 && mix <= 0)) break;
        const BoundClip& bound = playing.clips[index];
        const Clip& clip = *bound.clip;
        float time = clip.Wrap(playing.time * clip.length);
        for (size_t i = 0; i < clip.tracks.size(); ++i) {
            if (bound.channels[i] < 0) continue;
            auto channel = size_t(bound.channels[i]);
            Vector4 value = detail::At(clip.tracks[i], time);
            TrackKind kind = clip.tracks[i].kind;
            if (which == 1) value = detail::Mix(kind, layer.values[channel], value, mix);
            // The second clip already stands on the first one's value.
            float weight = which == 1 ? 1 : share;
            const Vector4& under =
                layer.touched[channel] ? layer.values[channel] : state.binding->Rest()[channel];
            layer.values[channel] = weight < 1 ? detail::Mix(kind, under, value, weight) : value;
            layer.touched[channel] = true;
        }
    }
}

void MotionRunner::Write() {
    const std::vector<detail::Channel>& channels = state.binding->Channels();
    state.pose = state.binding->Rest();
    for (size_t i = 0; i < state.layers.size(); ++i) {
        LayerState& layer = state.layers[i];
        if (!layer.now.state || layer.weight <= 0) continue;
        layer.touched.assign(channels.size(), false);
        bool fades = layer.before.state && layer.fadeLength > 0;
        if (fades) Gather(layer, layer.before, 1);
        Gather(layer, layer.now, fades ? layer.faded / layer.fadeLength : 1);
        bool additive = player.graph->layers[i].additive;
        float weight = i == 0 ? 1 : Clamp01(layer.weight);
        for (size_t k = 0; k < channels.size(); ++k) {
            if (!layer.touched[k] || !layer.mask[k]) continue;
            Vector4 value = layer.values[k];
            if (additive && channels[k].kind == TrackKind::Rotation) {
                const Vector4& rest = state.binding->Rest()[k];
                Quaternion change = Quaternion(value.w, value.x, value.y, value.z) *
                                    Inverse(Quaternion(rest.w, rest.x, rest.y, rest.z));
                const Vector4& under = state.pose[k];
                Quaternion turned = change * Quaternion(under.w, under.x, under.y, under.z);
                value = {turned.x, turned.y, turned.z, turned.w};
            } else if (additive) {
                value = state.pose[k] + value - state.binding->Rest()[k];
            }
            state.pose[k] =
                weight < 1 ? detail::Mix(channels[k].kind, state.pose[k], value, weight) : value;
        }
    }
    for (size_t k = 0; k < channels.size(); ++k) channels[k].Write(state.pose[k]);
}

// --- The component ---------------------------------------------------------------------------------

MotionPlayer::MotionPlayer() : state_(std::make_unique<State>()) {}
MotionPlayer::~MotionPlayer() = default;

void MotionPlayer::OnEnable() {
    state_->isFirstFrame = true;
    if (!state_->layers.empty()) {
        state_->layers.clear();
        state_->graph = 0;
    }
}

bool MotionPlayer::Play(std::string_view name, int layer, float time) {
    return Fade(name, 0, layer, time);
}

bool MotionPlayer::Fade(std::string_view name, float seconds, int layer, float time) {
    MotionRunner runner(*this);
    const MotionState* found = runner.Prepare() ? runner.Find(layer, name) : nullptr;
    if (found) runner.Start(layer, *found, seconds, time);
    return found != nullptr;
}

void MotionPlayer::Evaluate(float seconds) {
    MotionRunner runner(*this);
    if (!runner.Prepare()) return;
    Ref<MotionPlayer> living(*this);
    if (seconds != 0) runner.Advance(seconds * speed);
    if (!living) return;
    bool writes = writesUnseen;
    for (size_t i = 0; !writes && i < Object().ChildCount(); ++i) {
        for (SkinnedModel* figure : Object().Child(i).GetAllBelow<SkinnedModel>())
            writes = writes || figure->Seen();
    }
    if (writes) runner.Write();
}

std::string MotionPlayer::StateName(int layer) const {
    bool known = layer >= 0 && size_t(layer) < state_->layers.size() &&
                 state_->layers[size_t(layer)].now.state;
    return known ? state_->layers[size_t(layer)].now.state->name : "";
}

float MotionPlayer::StateTime(int layer) const {
    return StateName(layer).empty() ? 0 : state_->layers[size_t(layer)].now.time;
}

float MotionPlayer::StateLength(int layer) const {
    if (StateName(layer).empty()) return 0;
    return MotionRunner(const_cast<MotionPlayer&>(*this)).Length(state_->layers[size_t(layer)].now);
}

float MotionPlayer::Number(std::string_view parameter) const {
    MotionRunner(const_cast<MotionPlayer&>(*this)).Prepare();
    auto found = state_->parameters.find(parameter);
    return found == state_->parameters.end() ? 0 : found->second;
}

void MotionPlayer::SetNumber(std::string_view parameter, float value) {
    if (!HasParameter(parameter))
        return Log::Warning("there is no motion parameter " + std::string(parameter));
    state_->parameters.find(parameter)->second = value;
}

bool MotionPlayer::HasParameter(std::string_view parameter) const {
    MotionRunner(const_cast<MotionPlayer&>(*this)).Prepare();
    return state_->parameters.find(parameter) != state_->parameters.end();
}

int MotionPlayer::LayerCount() const { return int(graph ? graph->layers.size() : 0); }
float MotionPlayer::LayerWeight(int layer) const {
    MotionRunner(const_cast<MotionPlayer&>(*this)).Prepare();
    return state_->layers.at(size_t(layer)).weight;
}
void MotionPlayer::SetLayerWeight(int layer, float weight) {
    MotionRunner(*this).Prepare();
    state_->layers.at(size_t(layer)).weight = weight;
}

void detail::RunAnimation() {
    auto guarded = [](Component& component, auto work) {
        try {
            work();
        } catch (...) {
            Log::Error(Describe(&component) +
                       " failed in its motion: " + Describe(std::current_exception()));
        }
    };
    float seconds = Time::Delta();
    std::vector<Ref<MotionPlayer>> players;
    for (MotionPlayer* player : Scenes::All<MotionPlayer>()) players.push_back(*player);
    for (const Ref<MotionPlayer>& player : players) {
        if (!player || !player->Active()) continue;
        // One that was switched on in this frame shows its first pose.
        bool isFirst = std::exchange(player->state_->isFirstFrame, false);
        guarded(*player, [&] { player->Evaluate(isFirst ? 0 : seconds); });
    }
    RunClipPlayers(seconds);
    for (PoseListener* listener : Scenes::All<PoseListener>()) {
        auto* component = dynamic_cast<Component*>(listener);
        if (component->Enabled()) guarded(*component, [&] { listener->OnPose(); });
    }
}

}  // namespace engine
