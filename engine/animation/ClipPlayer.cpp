/*
 * Plays one clip at a time on its object, with the time kept in runs of the clip, not in seconds.
 * Play and ShowAt both go through Choose, which binds the clip's tracks to channels; Advance then
 * moves the time, shows the pose and raises the events passed on the way.
 */
#include "engine/animation/ClipPlayer.h"

#include <algorithm>

#include "engine/animation/Binding.h"
#include "engine/base/Record.h"

ENGINE_COMPONENT(engine::ClipPlayer, "engine.ClipPlayer", clips, playsAtOnce, speed)

namespace engine {

struct ClipPlayer::State {
    std::unique_ptr<detail::Binding> binding;
    detail::BoundClip bound;
    bool playing = false;
    /// In runs of the clip: 1 is its end.
    double time = 0;

    // The lower bound keeps the divisions by it finite for a clip of length 0.
    double Length() const { return std::max(bound.clip->length, 0.0001F); }
};

ClipPlayer::ClipPlayer() : state_(std::make_unique<State>()) {}
ClipPlayer::~ClipPlayer() = default;

void ClipPlayer::Restart() {
    if (playsAtOnce) Play();
}

// Empty entries in the list are skipped. The binding is made at the first use and kept, and a clip
// that is already bound isn't bound again.
bool ClipPlayer::Choose(std::string_view name) {
    auto found = std::ranges::find_if(clips, [name](const Shared<Clip>& clip) {
        return clip && (name.empty() || clip->name == name);
    });
    if (found == clips.end()) return false;
    if (state_->bound.clip == *found) return true;
    if (!state_->binding) state_->binding = std::make_unique<detail::Binding>(Object());
    state_->bound = {*found, state_->binding->Bind(**found)};
    return true;
}

bool ClipPlayer::Play(std::string_view name) {
    if (!Choose(name)) return false;
    state_->playing = true;
    state_->time = 0;
    return true;
}

bool ClipPlayer::ShowAt(std::string_view name, float seconds) {
    if (!Choose(name)) return false;
    Stop();
    SetTimeInClip(seconds);
    const detail::BoundClip& bound = state_->bound;
    state_->binding->Show(*bound.clip, bound.channels, bound.clip->Wrap(seconds));
    return true;
}

void ClipPlayer::Stop() { state_->playing = false; }
bool ClipPlayer::Playing() const { return state_->playing && state_->bound.clip; }
float ClipPlayer::TimeInClip() const {
    return state_->bound.clip ? detail::TimeAfter(*state_->bound.clip, state_->time) : 0;
}
void ClipPlayer::SetTimeInClip(float seconds) {
    if (state_->bound.clip) state_->time = seconds / state_->Length();
}

void ClipPlayer::Advance(float seconds) {
    if (!Playing()) return;
    // Held here, since an event may play another clip and replace the bound one while RaiseEvents
    // still reads this one.
    Shared<Clip> clip = state_->bound.clip;
    double before = state_->time;
    // Half a second at speed 2 in a clip of 4 seconds adds 0.25 runs.
    double after = before + double(seconds * speed) / state_->Length();
    state_->time = after;
    state_->binding->Show(*clip, state_->bound.channels, detail::TimeAfter(*clip, after));
    bool ends = speed < 0 ? after <= 0 : after >= 1;
    // Before the events: one of them may play something else.
    if (!clip->loops && ends) Stop();
    detail::RaiseEvents(Object(), *clip, before, after);
}

}  // namespace engine
