#include "engine/video/VideoPlayer.h"

#include <atomic>
#include <cmath>
#include <mutex>

#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Http.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/video/VideoFile.h"

ENGINE_COMPONENT(engine::VideoPlayer, "engine.VideoPlayer", url, playsWhenPrepared, loops, upright,
                 muted, volume, speed, prepared, ended, sought)

namespace engine {

struct VideoPlayer::State {
    /// Used by one worker at a time; work that was asked for before the last seek comes too late.
    struct Source {
        std::unique_ptr<VideoFile> video;
        std::mutex lock;
        std::atomic<int> seeks = 0;
    };
    using File = std::shared_ptr<Source>;
    using Next = std::optional<VideoFile::Frame>;

    File file;
    Shared<Texture> texture;
    /// Decoded ahead on a worker: the picture after the one that shows.
    std::optional<Answer<std::shared_ptr<Next>>> coming;
    double shownTime = 0;
    double clock = 0;
    bool playing = false;
    bool seeking = false;
    /// What is being opened, or "".
    std::string opening;
    Shared<SoundClip> sound;
    bool isSoundKnown = false;
    Ref<SoundSource> speaker;

    void Decode(bool upright, std::optional<double> seek = {}) {
        int seeks = seek ? ++file->seeks : file->seeks.load();
        coming = Jobs::Run([file = file, upright, seek, seeks] {
            std::lock_guard guard(file->lock);
            if (seeks != file->seeks) return std::make_shared<Next>();
            if (seek) file->video->Seek(*seek);
            return std::make_shared<Next>(file->video->Next(upright));
        });
    }
    /// A slow screen leaves some out.
    void DecodeNext(bool upright) {
        double step = 1 / file->video->FrameRate();
        bool isLate = clock - shownTime > 1.5 * step;
        Decode(upright, isLate ? std::optional(clock) : std::nullopt);
    }
    void KeepWithSound(float volume, bool muted, float speed);
};

VideoPlayer::VideoPlayer() : state_(std::make_unique<State>()) {}
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Prepare() {
    if (!url.empty() && state_->opening == url) return;
    state_->opening = url;
    state_->file = nullptr;
    state_->sound = nullptr;
    state_->isSoundKnown = false;
    if (state_->speaker) Destroy(*state_->speaker);
    state_->speaker = {};
    Jobs::Run([url = url]() -> Result<State::File> {
        auto file = VideoFile::Open(url);
        if (!file) return file.Error();
        auto source = std::make_shared<State::Source>();
        source->video = std::move(*file);
        return source;
    }).Then(*this, [this, asked = url](const Result<State::File>& file) {
        if (state_->opening != asked) return;  // another one was asked for since
        state_->opening.clear();
        if (!file) return prepared.Raise(file.Error().text);
        state_->file = *file;
        bool turned = upright && Turn() % 180 != 0;
        state_->texture = Make<Texture>(turned ? Height() : Width(), turned ? Width() : Height());
        state_->clock = state_->shownTime = 0;
        state_->seeking = true;  // the first picture shows before it plays
        state_->Decode(upright);
        if (playsWhenPrepared) state_->playing = true;
        prepared.Raise("");
    });
    LoadSound();
}

void VideoPlayer::LoadSound() {
    auto take = [this, asked = url](const Result<Shared<SoundClip>>& sound) {
        if (url != asked) return;
        state_->isSoundKnown = true;
        if (sound) state_->sound = *sound;
    };
    if (!url.starts_with("http:") && !url.starts_with("https:")) {
        std::string path = url.starts_with("file://") ? url.substr(7) : url;
        SoundClip::Open(std::filesystem::path(path)).Then(*this, take);
        return;
    }
    Http::Send({.url = url, .redirectHosts = {HttpRequest::AnyHost}})
        .Then(*this, [this, take, asked = url](const Result<HttpResponse>& response) {
            if (!response || !response->Success()) {
                constexpr double later = 5;
                After(*this, later, [this, asked] {
                    if (url == asked && Prepared() && !SoundKnown()) LoadSound();
                });
                return;
            }
            const std::string& body = response->body;
            SoundClip::OpenLater({body.begin(), body.end()}).Then(*this, take);
        });
}

bool VideoPlayer::Prepared() const { return state_->file != nullptr; }

void VideoPlayer::Play() {
    state_->playing = true;
    if (!Prepared()) {
        playsWhenPrepared = true;
        Prepare();
    }
}

void VideoPlayer::Pause() {
    state_->playing = false;
    if (state_->speaker) state_->speaker->Pause();
}

void VideoPlayer::Stop() {
    Pause();
    if (Prepared()) Seek(0);
}

bool VideoPlayer::Playing() const { return state_->playing; }
Shared<Texture> VideoPlayer::Picture() const { return state_->texture; }
int VideoPlayer::Width() const { return Prepared() ? state_->file->video->Width() : 0; }
int VideoPlayer::Height() const { return Prepared() ? state_->file->video->Height() : 0; }
int VideoPlayer::Turn() const { return Prepared() ? state_->file->video->Turn() : 0; }
double VideoPlayer::Length() const { return Prepared() ? state_->file->video->Length() : 0; }
double VideoPlayer::FrameRate() const { return Prepared() ? state_->file->video->FrameRate() : 30; }
int64_t VideoPlayer::FrameCount() const { return int64_t(std::lround(Length() * FrameRate())); }
Shared<SoundClip> VideoPlayer::Sound() const { return state_->sound; }
bool VideoPlayer::SoundKnown() const { return state_->isSoundKnown; }
double VideoPlayer::Position() const { return state_->shownTime; }
int64_t VideoPlayer::Frame() const { return int64_t(std::lround(state_->shownTime * FrameRate())); }

void VideoPlayer::Seek(double seconds) {
    if (!Prepared()) return;
    state_->clock = std::clamp(seconds, 0.0, Length());
    state_->seeking = true;
    state_->Decode(upright, state_->clock);
    if (state_->speaker) state_->speaker->Pause();  // until the picture is there
}

void VideoPlayer::State::KeepWithSound(float volume, bool muted, float speed) {
    constexpr double audible = 0.15;
    speaker->muted = muted;
    speaker->volume = volume;
    speaker->pitch = speed;
    if (!playing || seeking || clock >= sound->Length()) return;
    bool isHeard = speaker->Playing();
    if (!isHeard) speaker->Play();
    double ahead = speaker->Position() - clock;
    // A long hitch counts less than it takes, but is heard whole.
    if (isHeard && ahead > audible) {
        clock += ahead;
    } else if (!isHeard || ahead < -audible) {
        speaker->SetPosition(clock);
    }
}

void VideoPlayer::Show() {
    State& state = *state_;
    while (state.coming && state.coming->Ready()) {
        auto next = *state.coming->Get();
        if (!*next) {
            if (state.clock < Length() && state.playing && !state.seeking)
                return;  // the last picture has its time too
            state.coming.reset();
            // There is no picture, as when a server can't go back: whoever waits for it goes on.
            if (std::exchange(state.seeking, false)) return sought.Raise();
            if (!state.playing) return;
            if (loops) {
                Seek(0);
            } else {
                Pause();
            }
            return ended.Raise();
        }
        if (!state.seeking && (*next)->time > state.clock) return;
        bool isNew = (*next)->time != state.shownTime;
        state.shownTime = (*next)->time;
        state.texture->Replace(std::move((*next)->image));
        bool wasSeeking = std::exchange(state.seeking, false);
        // Who drags asks for the moments after this one: a picture ahead would be too far.
        state.coming.reset();
        if (state.playing) isNew ? state.DecodeNext(upright) : state.Decode(upright);
        if (wasSeeking) return sought.Raise();
    }
}

void VideoPlayer::OnFrame() {
    if (!Prepared()) return;
    State& state = *state_;
    if (state.playing && !state.seeking) state.clock += double(Time::Delta()) * speed;
    if (state.sound && state.playing && !state.speaker) {
        state.speaker =
            Object().Add<SoundSource>([&](SoundSource& source) { source.clip = state.sound; });
    }
    if (state.speaker) state.KeepWithSound(volume, muted, speed);
    if (state.playing && !state.seeking && !state.coming) state.DecodeNext(upright);
    Show();
}

}  // namespace engine
