/*
 * Copies the state of a bound clock to two buttons and two labels each frame; until Bind has been
 * called, frames and button presses do nothing.
 */
#include "module/app/media-editor/timeline/VideoStatusBar.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/app/media-editor/timeline/TimelineWindow.h"

ENGINE_COMPONENT(VideoStatusBar, "VideoStatusBar", playButton, pauseButton, leftTime, rightTime)
ENGINE_CALLS(VideoStatusBar, Play, Pause)

void VideoStatusBar::Bind(KIVRA::IReplay& replay) {
    replay_ = replay;
    OnFrame();
}

void VideoStatusBar::Play() {
    if (replay_) replay_->Play();
}

void VideoStatusBar::Pause() {
    if (replay_) replay_->Pause();
}

void VideoStatusBar::OnFrame() {
    const KIVRA::IReplay* replay = replay_.Get();
    if (!replay) return;
    bool isPlaying = replay->IsPlaying();
    playButton->SetActive(!isPlaying);
    pauseButton->SetActive(isPlaying);
    // With begin at 3, a time of 15.5 shows as 12 and 5; times before begin show as zero.
    TimelineTime now(replay->Time() - begin);
    leftTime->text = engine::Format("{0:D2}", now.seconds);
    rightTime->text = std::to_string(now.tenths);
}
