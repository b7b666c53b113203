/*
 * Loads a video, sizes its image and plays it, then returns to the start when it ends. SetVideoURL
 * only starts the preparation; the rest follows in VideoPrepared when the player reports back, and
 * loading_ holds the overlay in between. Buttons and play state change together in SetPlaying, and
 * OnFrame moves the gauge while the video runs.
 */
#include "module/app/regional-vlog/film/VLogVideoPlayer.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/ui/Label.h"

ENGINE_COMPONENT(QuveloHesparo::VLogVideoPlayer, "QuveloHesparo.VLogVideoPlayer", vp,
                 videoPlayerImage, playSprite, pauseSprite, progress, leftTime, rightTime)
ENGINE_CALLS(QuveloHesparo::VLogVideoPlayer, OnPlayBtn)

namespace QuveloHesparo {

void VLogVideoPlayer::OnCreate() {
    vp->prepared.Add(*this, [this](const std::string& error) { VideoPrepared(error); });
    vp->ended.Add(*this, [this] { Rewind(); });
}

void VLogVideoPlayer::SetVideoURL(const std::string& url) {
    loading_.emplace();
    vp->Stop();
    vp->url = url;
    vp->Prepare();
}

void VLogVideoPlayer::VideoPrepared(const std::string& error) {
    // Before the check for an error, so that a video which fails doesn't leave the overlay up.
    loading_.reset();
    if (!error.empty()) return engine::Log::Warning(vp->url + ": " + error);
    videoPlayerImage->texture = vp->Picture();
    rightTime->text = engine::Format("{0:00.00}", {vp->Length()});
    ModifyContentSize(float(vp->Picture()->Width()) / float(vp->Picture()->Height()));
    SetPlaying(true);
}

/// Upright ones leave room at their sides.
void VLogVideoPlayer::ModifyContentSize(float aspect) {
    constexpr float upright = 0.676F;
    // In a panel 1000 wide, a 1080 by 1920 video gets a width of 676 and a height of about 1202. A
    // square one takes the full width.
    float width = engine::UiRect::Of(Object()).Width() * (aspect < 1 ? upright : 1);
    engine::UiRect::Of(videoPlayerImage->Object()).SetSize({width, width / aspect});
}

void VLogVideoPlayer::SetPlaying(bool isPlaying) {
    isPlaying ? vp->Play() : vp->Pause();
    playSprite->SetActive(!isPlaying);
    pauseSprite->SetActive(isPlaying);
}

void VLogVideoPlayer::Rewind() {
    SetPlaying(false);
    vp->Seek(0);
    // OnFrame shows the time only during play, so the paused video needs this call.
    ShowTime(0);
}

void VLogVideoPlayer::ShowTime(double seconds) {
    // The lower bound avoids a division by zero when the length is 0.
    progress->SetSilently(float(seconds / std::max(vp->Length(), 0.001)));
    leftTime->text = engine::Format("{0:00.00}", {seconds});
}

void VLogVideoPlayer::OnFrame() {
    if (vp->Playing()) ShowTime(vp->Position());
}

void VLogVideoPlayer::OnDisable() {
    // A panel closed during the preparation must give up the overlay itself.
    loading_.reset();
    if (vp) Rewind();
}

}  // namespace QuveloHesparo
