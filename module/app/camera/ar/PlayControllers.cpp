/*
 * Puts one clock over whatever medium the session shows and lets music follow it. Both components
 * ask the session's StickerManager for its replay anew on each use and keep no pointer to it.
 * Play, pause and seek go straight to that replay, while volume and trim are kept here and handed
 * on in every frame. MusicController looks at the clock once a frame and starts or pauses its
 * source when the answer changes.
 */
#include "module/app/camera/ar/PlayControllers.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_TYPE(VideoController, "VideoController")
ENGINE_TYPE(MusicController, "MusicController")

using KIVRA::IReplay;
using KIVRA::StillReplay;
using KIVRA::VideoReplay;

namespace {

IReplay* ReplayOf(const engine::Component& controller) {
    return controller.Object().Get<KIVRA::StickerManager>()->Replay();
}

}  // namespace

// --- The clock -------------------------------------------------------------------------------------

/// Null where there is no time: before a camera, and in a photo that was given none.
IReplay* VideoController::Replay() const {
    IReplay* replay = ReplayOf(*this);
    // A video has its own length, so duration_ counts for a StillReplay alone: a photo given 0
    // seconds has no clock, one given 5 has.
    bool isTimeless = duration_ <= 0 && dynamic_cast<StillReplay*>(replay);
    return isTimeless ? nullptr : replay;
}

void VideoController::OnEnable() {
    trim = {};
    volume = 1;
    duration_ = 0;
    asked_.reset();
    // Asked through ReplayOf: duration_ was just set to 0, so Replay() would hide a photo here and
    // its loops would go unheard.
    if (IReplay* replay = ReplayOf(*this)) {
        replay->looped.Add(*this, [this] { looped.Raise(); });
    }
}

void VideoController::HandOn() {
    IReplay* replay = Replay();
    if (!replay) return;
    replay->volume = volume;
    if (auto* video = dynamic_cast<VideoReplay*>(replay)) video->trim = trim;
    if (auto* still = dynamic_cast<StillReplay*>(replay)) still->trim = trim;
}

void VideoController::SetDuration(double seconds) {
    auto* still = dynamic_cast<StillReplay*>(ReplayOf(*this));
    if (!still) return;
    duration_ = seconds;
    still->duration = seconds;
    // Goes to the still directly, because with no duration left Replay() already gives null.
    if (seconds <= 0) still->ShowAt(0);
}

double VideoController::Duration() const { return Replay() ? Replay()->Duration() : 0; }

double VideoController::Time() const {
    if (!Replay()) return 0;
    // After GoTo(2.5) on a paused medium this says 2.5, even if the nearest picture lies at 2.48.
    return asked_ && !IsPlaying() ? *asked_ : Replay()->Time();
}

bool VideoController::IsPlaying() const { return Replay() && Replay()->IsPlaying(); }

bool VideoController::HasSound() const { return Replay() && Replay()->HasSound(); }

void VideoController::SetPlaying(bool isPlaying) {
    if (!Replay()) return;
    if (!isPlaying) return Replay()->Pause();
    // Volume and trim must arrive before Play, not with the next OnFrame.
    HandOn();
    asked_.reset();
    Replay()->Play();
}

engine::Answer<> VideoController::GoTo(double seconds) {
    if (!Replay()) return engine::Result<>(engine::Nothing());
    asked_ = std::clamp(seconds, 0.0, Duration());
    return Replay()->ShowAt(seconds);
}

engine::Shared<engine::SoundClip> VideoController::Sound() const {
    auto* video = dynamic_cast<VideoReplay*>(ReplayOf(*this));
    return video ? video->Sound() : nullptr;
}

bool VideoController::IsSoundKnown() const {
    auto* video = dynamic_cast<VideoReplay*>(ReplayOf(*this));
    return !video || video->IsSoundKnown();
}

// --- Music -----------------------------------------------------------------------------------------

void MusicController::SetMusicSource(engine::SoundSource* source) {
    source_ = source;
    // Makes the next OnFrame see a change, so a new source starts even while the clock is already
    // running.
    isPlaying_ = false;
}

void MusicController::OnFrame() {
    const IReplay* replay = ReplayOf(*this);
    // Outside its part of a film it is hidden.
    bool plays =
        source_ && source_->Active() && (!replay || Object().Get<IVideoController>()->IsPlaying());
    if (plays == isPlaying_) return;
    isPlaying_ = plays;
    // The source can vanish while it plays; then plays turns false and there is nothing left to
    // pause.
    if (!source_) return;
    if (!plays) return source_->Pause();
    if (!source_->Playing()) source_->Play();
}

void MusicController::OnDisable() {
    if (source_) source_->Stop();
    isPlaying_ = false;
}
