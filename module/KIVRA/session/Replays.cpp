/*
 * Gives a video and a still thing the same kind of clock, which loops inside `trim`. A video's
 * clock follows the engine's player, whose events answer the promises in `opening_` and
 * `showing_`; `sought_` stands for the position until the player has arrived. A still one adds up
 * the frame times itself and tells its second through `shown`.
 */
#include "module/KIVRA/session/Replays.h"

#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"

ENGINE_TYPE(KIVRA::VideoReplay, "KIVRA.VideoReplay")
ENGINE_TYPE(KIVRA::StillReplay, "KIVRA.StillReplay")

namespace KIVRA {

using engine::Error;
using engine::Nothing;

// --- Videos ----------------------------------------------------------------------------------------

void VideoReplay::OnCreate() {
    player_ = Object().Add<engine::VideoPlayer>([](auto& player) { player.upright = true; });
    player_->prepared.Add(*this, [this](const std::string& fault) {
        auto opening = std::exchange(opening_, std::nullopt);
        if (!opening) return;
        if (fault.empty()) {
            opening->Give(Nothing());
        } else {
            opening->Give(Error{fault});
        }
    });
    player_->sought.Add(*this, [this] {
        sought_.reset();
        if (auto showing = std::exchange(showing_, std::nullopt)) showing->Give(Nothing());
    });
    player_->ended.Add(*this, [this] { Begin(); });
}

engine::Answer<> VideoReplay::Open(const std::filesystem::path& file) {
    opening_.emplace();
    sought_.reset();
    player_->url = file.string();
    player_->Prepare();
    return opening_->Answer();
}

void VideoReplay::SetPlaying(bool isPlaying) {
    if (!isPlaying) return player_->Pause();
    showing_.reset();
    // With a trim from 0.3 to 0.6, a clock at 0.8, or at exactly 0.6, starts again at 0.3.
    if (Time() < trim.begin || Time() >= End()) Seek(trim.begin);
    player_->Play();
}

void VideoReplay::Seek(double seconds) {
    if (player_->Prepared()) sought_ = std::clamp(seconds, 0.0, Duration());
    player_->Seek(seconds);
}

void VideoReplay::Begin() {
    Seek(trim.begin);
    player_->Play();
    looped.Raise();
}

engine::Answer<> VideoReplay::GoTo(double seconds) {
    if (!player_->Prepared()) return engine::Result<>(Error{"no video is open"});
    player_->Pause();
    // A newer wish replaces the former promise, so whoever waited for that one gets an error.
    showing_.emplace();
    Seek(seconds);
    return showing_->Answer();
}

void VideoReplay::OnFrame() {
    player_->volume = volume;
    // The player reports only the end of the whole film; an earlier end has to be noticed here.
    if (IsPlaying() && trim.end >= 0 && Time() >= End()) Begin();
}

// --- What has no time of its own -------------------------------------------------------------------

engine::Answer<> StillReplay::GoTo(double seconds) {
    isPlaying_ = false;
    time_ = std::clamp(seconds, 0.0, duration);
    shown.Raise(time_);
    return engine::Result<>(Nothing());
}

void StillReplay::OnFrame() {
    if (!isPlaying_) return;
    double end = trim.end < 0 ? duration : std::min(trim.end, duration);
    double run = end - trim.begin;
    double next = time_ + double(engine::Time::Delta());
    bool isOutside = next < trim.begin || next >= end;
    // With a part from 0.5 to 1, a step to 1.03 goes on at 0.53, so no time is lost. From before
    // the part it starts at 0.5. An empty part isn't wrapped, since fmod by 0 gives no number.
    time_ = isOutside && run > 0 ? trim.begin + std::fmod(std::max(next - end, 0.0), run) : next;
    shown.Raise(time_);
    if (isOutside) looped.Raise();
}

}  // namespace KIVRA
