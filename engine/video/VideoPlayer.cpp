/*
 * Plays a video on a scene object: pictures are decoded on workers and put into one texture when
 * the clock reaches them. Each `OnFrame` moves the clock, keeps the sound close to it, asks for a
 * picture if none is on its way, and lets `Show` take what is ready. One answer at a time is
 * awaited in `coming`; a picture that is too early stays there. A search stops the clock until its
 * picture shows, and `Prepare` throws away the old file and sound before it opens the new one.
 */
#include "engine/video/VideoPlayer.h"

#include <atomic>
#include <cmath>
#include <mutex>

#include "engine/audio/Decoder.h"
#include "engine/audio/MediaInput.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/video/VideoFile.h"

ENGINE_COMPONENT(engine::VideoPlayer, "engine.VideoPlayer", url, playsWhenPrepared, loops, upright,
                 muted, volume, speed, prepared, ended, sought)

namespace engine {

namespace {

/// Nobody shows or saves more pixels of the shorter side.
constexpr int largestSide = 1080;

}  // namespace

struct VideoPlayer::State {
    /// Used by one worker at a time; work that was asked for before the last seek comes too late.
    struct Source {
        // Jobs share ownership of the source, so the video lives until the last of them has
        // finished, even if the player has moved on to another file.
        std::unique_ptr<VideoFile> video;
        std::mutex lock;
        // Raised by each search. A job remembers the number it was asked with and does nothing if
        // it has changed by its turn.
        std::atomic<int> seeks = 0;
        bool isRemote = false;
    };
    using File = std::shared_ptr<Source>;
    using Next = std::optional<VideoFile::Frame>;

    File file;
    Shared<Texture> texture;
    /// Decoded ahead on a worker: the picture after the one that shows.
    std::optional<Answer<std::shared_ptr<Next>>> coming;
    // The time of the picture in the texture, and below it the time that playback has reached; the
    // clock is usually a little ahead.
    double shownTime = 0;
    double clock = 0;
    bool playing = false;
    // The next picture is shown whatever its time, and the clock stands still until then.
    bool seeking = false;
    /// What is being opened, or "".
    std::string opening;
    Shared<SoundClip> sound;
    bool isSoundKnown = false;
    Ref<SoundSource> speaker;

    /// A server may be silent for long.
    template <typename Work>
    static auto Run(bool isRemote, Work work) {
        return isRemote ? Jobs::RunApart(std::move(work)) : Jobs::Run(std::move(work));
    }
    // Replaces the answer that was awaited. The job holds the file itself and no pointer to the
    // player, which may be gone when it runs.
    void Decode(bool upright, std::optional<double> seek = {}, double patience = 1e9) {
        int seeks = seek ? ++file->seeks : file->seeks.load();
        coming = Run(file->isRemote, [file = file, upright, seek, seeks, patience] {
            std::lock_guard guard(file->lock);
            // Compared under the lock, after waiting for earlier jobs: when someone drags quickly,
            // the searches in between end here without decoding. Their empty answers aren't
            // mistaken for the end, since the newer search has replaced `coming`.
            if (seeks != file->seeks) return std::make_shared<Next>();
            if (seek) file->video->Seek(*seek);
            return std::make_shared<Next>(file->video->Next(upright, patience));
        });
    }
    /// A slow screen leaves some out, but never stands still for long.
    void DecodeNext(bool upright) {
        constexpr double patience = 0.3;
        double step = 1 / file->video->FrameRate();
        // At ten pictures a second a step is 0.1: with 1.1 showing and the clock at 1.3 it is 0.2
        // behind, more than 0.15, so it searches for 1.3 instead of decoding and showing 1.2.
        bool isLate = clock - shownTime > 1.5 * step;
        Decode(upright, isLate ? std::optional(clock) : std::nullopt, patience);
    }
    void KeepWithSound(float volume, bool muted, float speed);
};

VideoPlayer::VideoPlayer() : state_(std::make_unique<State>()) {}
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Prepare() {
    // The same video is already being opened; a second call waits for the same answer.
    if (!url.empty() && state_->opening == url) return;
    state_->opening = url;
    // From here `Prepared` is false, and `OnFrame` does nothing until the new file is there.
    state_->file = nullptr;
    state_->sound = nullptr;
    state_->isSoundKnown = false;
    if (state_->speaker) Destroy(*state_->speaker);
    state_->speaker = {};
    const bool isRemote = IsRemoteMedia(url);
    State::Run(isRemote, [url = url, isRemote]() -> Result<State::File> {
        auto file = VideoFile::Open(url);
        if (!file) return file.Error();
        (*file)->LimitShorterSide(largestSide);
        auto source = std::make_shared<State::Source>();
        source->video = std::move(*file);
        source->isRemote = isRemote;
        return source;
    }).Then(*this, [this, asked = url](const Result<State::File>& file) {
        if (state_->opening != asked) return;  // another one was asked for since
        // Cleared before the event, for failures as well, so the same address can be opened again,
        // even by whoever hears of it.
        state_->opening.clear();
        if (!file) return prepared.Raise(file.Error().text);
        state_->file = *file;
        // Read after the file is set, as these sizes come from it. A stored 1920 x 1080 with a
        // turn of 90 needs a texture of 1080 x 1920 when pictures arrive upright.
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
    SoundClip::Open(url).Then(*this, [this, asked = url](const Result<Shared<SoundClip>>& sound) {
        if (url != asked) return;
        // A remote failure other than a missing sound may pass: it is tried again after a while,
        // and until then `SoundKnown` stays false. Any other failure is final and leaves the sound
        // null.
        if (!sound && IsRemoteMedia(url) && sound.Error().text != Decoder::NoSound) {
            constexpr double later = 5;
            After(*this, later, [this, asked] {
                if (url == asked && Prepared() && !SoundKnown()) LoadSound();
            });
            return;
        }
        state_->isSoundKnown = true;
        if (sound) state_->sound = *sound;
    });
}

bool VideoPlayer::Prepared() const { return state_->file != nullptr; }

void VideoPlayer::Play() {
    state_->playing = true;
    if (!Prepared()) {
        // The flag makes the answer to `Prepare` start playback, and it stays set for videos
        // prepared later.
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
Shared<SoundClip> VideoPlayer::Sound() const { return state_->sound; }
bool VideoPlayer::SoundKnown() const { return state_->isSoundKnown; }
double VideoPlayer::Position() const { return state_->shownTime; }
// Rounded, not cut off: a time just below 1.3 at ten a second is still picture 13.
int64_t VideoPlayer::Frame() const { return int64_t(std::lround(state_->shownTime * FrameRate())); }

void VideoPlayer::Seek(double seconds) {
    if (!Prepared()) return;
    state_->clock = std::clamp(seconds, 0.0, Length());
    state_->seeking = true;
    // With full patience, unlike a late picture during playback, so it ends at the exact picture.
    state_->Decode(upright, state_->clock);
    if (state_->speaker) state_->speaker->Pause();  // until the picture is there
}

// Needs a speaker, which exists only together with a sound. It starts the sound at the clock, and
// not again once the clock is behind the sound's end, as pictures may last longer.
void VideoPlayer::State::KeepWithSound(float volume, bool muted, float speed) {
    constexpr double audible = 0.15;
    speaker->muted = muted;
    speaker->volume = volume;
    speaker->pitch = speed;
    if (!playing || seeking || clock >= sound->Length()) return;
    if (!speaker->Playing()) {
        speaker->SetPosition(clock);
        return speaker->Play();
    }
    if (speaker->Waits()) return;
    // Differences up to 0.15 s are left alone. With the clock at 2.0, sound at 2.3 pulls the clock
    // to 2.3, while sound at 1.8 is moved to 2.0.
    double ahead = speaker->Position() - clock;
    // A long hitch counts less than it takes, but is heard whole.
    if (ahead > audible) {
        clock += ahead;
    } else if (ahead < -audible) {
        speaker->SetPosition(clock);
    }
}

void VideoPlayer::Show() {
    State& state = *state_;
    while (state.coming && state.coming->Ready()) {
        auto next = *state.coming->Get();
        if (!*next) {
            // The empty answer stays in `coming` and is looked at again in later frames: in a
            // video of 2 s the picture from 1.9 shows until the clock reaches 2.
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
            // Raised last, when the state is settled, since a listener may seek or prepare another
            // video.
            return ended.Raise();
        }
        // Too early: it stays in `coming` until the clock gets there. After a search it is shown
        // at once.
        if (!state.seeking && (*next)->time > state.clock) return;
        bool isNew = (*next)->time != state.shownTime;
        state.shownTime = (*next)->time;
        state.texture->Replace(std::move((*next)->image));
        bool wasSeeking = std::exchange(state.seeking, false);
        // Who drags asks for the moments after this one: a picture ahead would be too far.
        state.coming.reset();
        // A search can end at the picture that already shows, as with pictures at 0.5 and 1.0 and
        // the clock at 0.8. Searching again would give 0.5 for ever, so the plain next one is
        // asked for.
        if (state.playing) isNew ? state.DecodeNext(upright) : state.Decode(upright);
        if (wasSeeking) return sought.Raise();
    }
}

void VideoPlayer::OnFrame() {
    if (!Prepared()) return;
    State& state = *state_;
    // The clock moves before anything compares with it, and not during a search, or the picture
    // found would already be late.
    if (state.playing && !state.seeking) state.clock += double(Time::Delta()) * speed;
    if (state.sound && state.playing && !state.speaker) {
        state.speaker =
            Object().Add<SoundSource>([&](SoundSource& source) { source.clip = state.sound; });
    }
    if (state.speaker) state.KeepWithSound(volume, muted, speed);
    // Begins decoding ahead when nothing is awaited, as after a pause that followed a search.
    // During playback `Show` asks for the next one itself.
    if (state.playing && !state.seeking && !state.coming) state.DecodeNext(upright);
    Show();
}

}  // namespace engine
