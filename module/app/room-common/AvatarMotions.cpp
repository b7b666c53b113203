/*
 * Keeps how a player moves apart from the avatar that shows it, so that avatars can come, go and
 * be replaced without the motion being lost. Binding an avatar replays what was kept, and
 * unbinding notes where each layer stood. Gestures are loaded by a routine, take turns in two
 * states of the graph, and are watched until the animator or, without an avatar, the clock says
 * that they are over. Modes add clips and raise layers until their source is gone. Avatars and
 * gestures that come or go also change how hair swings for everyone.
 */
#include "module/app/room-common/AvatarMotions.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO/body/SwingBone.h"

ENGINE_COMPONENT(VezeZurozu::Net::AvatarMotions, "VezeZurozu.Net.AvatarMotions")

namespace VezeZurozu::Net {

using engine::Clip;
using engine::ClipOverride;
using engine::MotionPlayer;
using engine::Shared;

namespace {

// Indexed by `Gesture::slot`, as is `gestureClips_`, so both need the same length.
constexpr const char* gestureStates[] = {"ACTION1", "ACTION2"};
constexpr const char* restState = "IDLE";
/// Seconds from one motion to the next.
constexpr float blend = 0.15F;

/// The graph's own clip of a state.
Shared<Clip> ClipOf(const Shared<engine::MotionGraph>& graph, std::string_view name) {
    // The first layer that has the state counts. Null for a missing graph or state makes
    // `ShowClips` leave that gesture out.
    if (!graph) return nullptr;
    for (const engine::MotionLayer& layer : graph->layers) {
        auto found = std::ranges::find(layer.states, name, &engine::MotionState::name);
        if (found != layer.states.end()) return found->clip;
    }
    return nullptr;
}

// The part of the current run: 2.25 runs give 0.25. `floor` keeps negative values within 0 to 1 as
// well, so -0.25 gives 0.75.
float Share(float runs) { return runs - std::floor(runs); }

/// Among avatars that run about hair swings little, else it would fly; who makes gestures shows it.
void UpdateHair() {
    // The scale is one for all swing bones, so every player is asked. One gesture anywhere, even
    // of a player without an avatar, sets it back to 1. Without `any_of` a scene with no avatars
    // would count as calm.
    auto all = engine::Scenes::All<AvatarMotions>();
    bool isCalm = std::ranges::any_of(all, &AvatarMotions::HasAvatar) &&
                  std::ranges::all_of(all, [](const AvatarMotions* each) {
                      return each->PlayingGesture().empty();
                  });
    Quvelo::SwingBone::SetVelocityScale(isCalm ? 0.1F : 1);
}

}  // namespace

// --- The avatar comes and goes ---------------------------------------------------------------------

void AvatarMotions::OnAvatarBound(AvatarContainer& container) {
    player_ = container.Animator();
    UpdateHair();
    if (!player_) return;
    // Noted before `ShowAll` may put `graph_` in its place; `UseGraph` with null comes back to it.
    roomGraph_ = player_->graph;
    // The order below decides what is seen: first the graph with its clips and numbers, then the
    // kept states, then what was asked for meanwhile, and last a running gesture, which fades in
    // over the others.
    ShowAll();
    for (size_t i = 0; i < states_.size(); ++i)
        player_->Play(states_[i].first, int(i), Share(states_[i].second));
    states_.clear();
    auto asked = std::exchange(asked_, {});
    if (!asked.first.empty()) Play(asked.first, asked.second);
    // The moment comes from the clock. A gesture of 2 seconds that began 1 second ago goes on at
    // 0.5, however long there was no avatar.
    if (!gesture_.contentId.empty()) Play(gestureStates[gesture_.slot], NormalizedTime());
}

void AvatarMotions::OnAvatarUnbound(AvatarContainer&) {
    // Names and times must be read while the animator is still there. The position in `states_` is
    // the layer's number, which binding relies on.
    if (player_) {
        for (int i = 0; i < player_->LayerCount(); ++i)
            states_.emplace_back(player_->StateName(i), player_->StateTime(i));
    }
    player_ = nullptr;
    // Only after `player_` is cleared, since `HasAvatar` reads it.
    UpdateHair();
}

void AvatarMotions::UseGraph(Shared<engine::MotionGraph> graph,
                             std::vector<ClipOverride> overrides) {
    graph_ = std::move(graph);
    overrides_ = std::move(overrides);
    // The kept states belong to the former graph and its layers.
    states_.clear();
    ShowAll();
}

void AvatarMotions::ShowAll() {
    if (!player_) return;
    // The graph goes first, because clips, parameters and layers are all looked up in it.
    player_->graph = graph_ ? graph_ : roomGraph_;
    ShowClips();
    for (const auto& [parameter, value] : numbers_) {
        // A graph may lack the parameter. The number stays in `numbers_` for a graph that has it.
        if (player_->HasParameter(parameter)) player_->SetNumber(parameter, value);
    }
    ShowLayers();
}

// Builds the whole list anew, in order of precedence: gestures, modes from the newest to the
// oldest, then what came with the graph. If two modes replace the same clip, the later one's entry
// stands before the other's.
void AvatarMotions::ShowClips() {
    if (!player_) return;
    std::vector<ClipOverride> clips;
    for (size_t slot = 0; slot < std::size(gestureStates); ++slot) {
        auto own = ClipOf(player_->graph, gestureStates[slot]);
        auto gesture = gestureClips_[slot].Get<Clip>();
        // Both slots are listed, not just the playing one, since the former gesture may still be
        // blending out.
        if (own && gesture) clips.push_back({own, gesture});
    }
    for (const Source& source : std::views::reverse(modes_))
        clips.insert(clips.end(), source.mode.clips.begin(), source.mode.clips.end());
    clips.insert(clips.end(), overrides_.begin(), overrides_.end());
    player_->overrides = std::move(clips);
}

void AvatarMotions::ShowLayers() {
    if (!player_ || !player_->graph) return;
    const auto& layers = player_->graph->layers;
    // Layer 0 is left alone. The weights are worked out from all modes each time, so a layer that
    // two modes name stays on when one of them goes, and falls back to the graph's own weight
    // after the last.
    for (size_t i = 1; i < layers.size(); ++i) {
        bool isOn = std::ranges::any_of(modes_, [&layers, i](const Source& source) {
            return source.mode.layer == layers[i].name;
        });
        player_->SetLayerWeight(int(i), isOn ? 1 : layers[i].weight);
    }
}

// --- States and numbers ----------------------------------------------------------------------------

void AvatarMotions::PlayAnimation(std::string_view state, float normalizedTime) {
    if (player_) return Play(state, normalizedTime);
    // Only the latest is kept, and binding plays it.
    asked_ = {std::string(state), normalizedTime};
}

// Needs an animator; the callers check for it. Each layer that shows gets its try, even after
// another has played the state. If none of them has it, the first hidden layer that does takes it,
// so that a layer can be set going before a mode shows it.
void AvatarMotions::Play(std::string_view state, float normalizedTime) {
    bool hasPlayed = false;
    for (int i = 0; i < player_->LayerCount(); ++i) {
        bool shows = i == 0 || player_->LayerWeight(i) > 0;
        if (shows) hasPlayed |= player_->Fade(state, blend, i, normalizedTime);
    }
    for (int i = 1; !hasPlayed && i < player_->LayerCount(); ++i)
        hasPlayed = player_->Fade(state, blend, i, normalizedTime);
}

void AvatarMotions::SetNumber(std::string_view parameter, float value) {
    auto [known, isNew] = numbers_.try_emplace(std::string(parameter), value);
    // A new number goes on to the animator even if it is 0, since the graph may start from another
    // value.
    if (!isNew && known->second == value) return;
    known->second = value;
    if (player_ && player_->HasParameter(parameter)) player_->SetNumber(parameter, value);
}

float AvatarMotions::Number(std::string_view parameter) const {
    auto known = numbers_.find(parameter);
    // 0 for a number that was never set; `HasEnded` counts on this for "Repeat".
    return known == numbers_.end() ? 0 : known->second;
}

// --- Modes -----------------------------------------------------------------------------------------

void AvatarMotions::AddMode(const engine::Tracked& source, Mode mode) {
    // A source has at most one mode. Adding it again moves it to the end, where it counts as the
    // newest.
    std::erase_if(modes_, [&source](const Source& each) { return each.object == &source; });
    modes_.push_back({source, std::move(mode)});
    ShowClips();
    ShowLayers();
    // One watch serves all sources and already runs if there were modes before. With a single mode
    // it is started afresh, because the former watch may have been ended or may still run with
    // nothing to watch.
    if (modes_.size() > 1) return;
    sourcesEnd_.End();
    sourcesEnd_ = engine::Watch(
        *this,
        [this] {
            return std::ranges::all_of(modes_,
                                       [](const Source& each) { return bool(each.object); });
        },
        [this](bool) {
            std::erase_if(modes_, [](const Source& each) { return !each.object; });
            ShowClips();
            ShowLayers();
        },
        engine::First::Skip);
}

void AvatarMotions::RemoveMode(const engine::Tracked& source) {
    if (std::erase_if(modes_, [&source](const Source& each) { return each.object == &source; }) ==
        0)
        return;
    if (modes_.empty()) sourcesEnd_.End();
    ShowClips();
    ShowLayers();
}

// --- Gestures --------------------------------------------------------------------------------------

void AvatarMotions::ChangeAnimation(const std::string& contentId, const std::string& leadPlayer) {
    // Stopping the former load makes the latest wish count, even if the earlier content would have
    // come later. The gesture that is playing goes on until the new one is there.
    loading_.Stop();
    loading_ = engine::Dispatcher::Start(Load(contentId, leadPlayer), *this);
}

// The strings are taken by value, because the routine outlives the call that started it.
engine::Routine AvatarMotions::Load(std::string contentId, std::string leadPlayer) {
    Debug::Log("ChangeAnimation: " + contentId);
    auto content = co_await QuveloContentsExtention::FindContentAsync(contentId);
    if (!content) co_return;
    auto asset = co_await QuveloAssetRequest::Create(content->Path(),
                                                     QuveloAssetRequest::AssetType::Animation);
    if (!asset || !asset->Get<Clip>()) co_return;
    // The leader begins in this frame, too.
    if (!leadPlayer.empty()) co_await engine::NextFrame();
    // Takes the other slot: from the initial 1 to 0, "ACTION1", then to 1, "ACTION2", and so on.
    size_t slot = 1 - gesture_.slot;
    gestureClips_[slot] = *asset;
    gesture_.slot = slot;
    // The leader's time is read only now, after all the waiting, so what it played meanwhile is
    // counted.
    Begin(contentId, leadPlayer.empty() ? 0 : TimeOf(leadPlayer));
}

void AvatarMotions::Begin(const std::string& contentId, float normalizedTime) {
    gesture_.contentId = contentId;
    float length = gestureClips_[gesture_.slot].Get<Clip>()->length;
    // Set back by what has already been played: joining a 2 second clip at 0.25 gives a beginning
    // half a second ago.
    gesture_.began = engine::Time::Now() - double(normalizedTime * length);
    // The clip has to be in its state before that state is played.
    ShowClips();
    if (player_) Play(gestureStates[gesture_.slot], normalizedTime);
    UpdateHair();
    // A gesture that takes over from a running one tells true again, without a false in between.
    onGesture_.Raise(true);
    gestureEnd_.End();
    gestureEnd_ = engine::WatchOnce(
        *this, [this] { return HasEnded(); }, [](bool hasEnded) { return hasEnded; },
        [this](bool) { EndGesture(); });
}

bool AvatarMotions::HasEnded() const {
    // The animator decides: once layer 0 is in any other state, by the graph or by
    // `PlayAnimation`, the gesture is over. Without an avatar the clip's length decides, unless
    // "Repeat" is set.
    if (player_) return player_->StateName() != gestureStates[gesture_.slot];
    auto clip = gestureClips_[gesture_.slot].Get<Clip>();
    bool isOver = !clip || engine::Time::Now() - gesture_.began > double(clip->length);
    return isOver && Number("Repeat") == 0;
}

void AvatarMotions::EndGesture() {
    // The id is cleared before hair and listeners are told, as they may ask for it. If it was
    // empty already, nothing is told twice.
    if (std::exchange(gesture_.contentId, {}).empty()) return;
    gestureEnd_.End();
    // The next avatar would go on with it.
    if (!player_ && asked_.first.empty()) asked_ = {restState, 0};
    UpdateHair();
    onGesture_.Raise(false);
}

void AvatarMotions::CancelAnimation() {
    loading_.Stop();
    if (gesture_.contentId.empty()) return;
    // If something else, such as walking, has already taken the gesture's place, it is not
    // interrupted.
    if (player_ && !HasEnded()) Play(restState, 0);
    EndGesture();
}

float AvatarMotions::NormalizedTime() const {
    auto clip = gestureClips_[gesture_.slot].Get<Clip>();
    // A running gesture goes by the clock, so a player without an avatar can lead, too. A repeated
    // one wraps: 5 seconds of a 2 second clip are 2.5 runs and give 0.5.
    if (!gesture_.contentId.empty() && clip)
        return Share(float((engine::Time::Now() - gesture_.began) / double(clip->length)));
    return player_ ? Share(player_->StateTime()) : 0;
}

float AvatarMotions::TimeOf(std::string_view player) {
    for (AvatarMotions* motions : engine::Scenes::All<AvatarMotions>()) {
        if (motions->Object().name == player) return motions->NormalizedTime();
    }
    // A leader who isn't there gives 0, and the gesture starts at its beginning.
    return 0;
}

}  // namespace VezeZurozu::Net
