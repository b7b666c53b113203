#include "engine/animation/ClipPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Binding.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(engine::ClipPlayer, "engine.ClipPlayer", clips, playsAtOnce, speed)

namespace engine {

struct ClipPlayer::State {
    Shared<Clip> clip;
    std::unique_ptr<detail::Binding> binding;
    std::vector<int> channels;
    float time = 0;
    bool isFirstFrame = true;
};

ClipPlayer::ClipPlayer() : state_(std::make_unique<State>()) {}
ClipPlayer::~ClipPlayer() = default;

void ClipPlayer::OnEnable() {
    if (playsAtOnce) Play();
}

bool ClipPlayer::Play(std::string_view name) {
    auto found = std::ranges::find_if(clips, [name](const Shared<Clip>& clip) {
        return clip && (name.empty() || clip->name == name);
    });
    if (found == clips.end()) return false;
    *state_ = {*found, std::make_unique<detail::Binding>(Object()), {}, 0, true};
    state_->channels = state_->binding->Bind(**found);
    return true;
}

void ClipPlayer::Stop() { state_->clip = nullptr; }
bool ClipPlayer::Playing() const { return bool(state_->clip); }
float ClipPlayer::TimeInClip() const { return state_->time; }
void ClipPlayer::SetTimeInClip(float seconds) { state_->time = seconds; }

void ClipPlayer::Advance(float seconds) {
    if (!state_->clip) return;
    Shared<Clip> clip = state_->clip;
    float before = state_->time;
    if (!std::exchange(state_->isFirstFrame, false)) state_->time += seconds * speed;
    bool ends = !clip->loops && state_->time >= clip->length;
    float shown = clip->Wrap(state_->time);
    for (size_t i = 0; i < clip->tracks.size(); ++i) {
        if (state_->channels[i] < 0) continue;
        state_->binding->Channels()[size_t(state_->channels[i])].Write(
            detail::At(clip->tracks[i], shown));
    }
    Ref<ClipPlayer> living(*this);
    if (clip->loops && state_->time > clip->length) {
        detail::RaiseEvents(Object(), *clip, before, clip->length);
        if (!living) return;
        state_->time = clip->Wrap(state_->time);
        detail::RaiseEvents(Object(), *clip, 0, state_->time);
    } else if (state_->time > before) {
        detail::RaiseEvents(Object(), *clip, before, state_->time);
    }
    if (living && ends && state_->clip == clip) Stop();
}

void RunClipPlayers(float seconds) {
    std::vector<Ref<ClipPlayer>> players;
    for (ClipPlayer* player : Scenes::All<ClipPlayer>()) players.push_back(*player);
    for (const Ref<ClipPlayer>& player : players) {
        if (player && player->Enabled()) player->Advance(seconds);
    }
}

}  // namespace engine
