/*
 * Mixes everything that plays into stereo blocks for taps and the sound card, and wraps decoded
 * content as clips. A Speaker owns one OpenAL source and its buffers; a component keeps one in its
 * Voice, while sounds that nobody holds sit in onces. RunAudio drives a frame: it places the
 * listener, updates and refills the speakers, then renders if no thread does. Otherwise the
 * Renderer's thread turns passed time into blocks, calling feeders before and taps after each one,
 * under one lock.
 */
#include "engine/audio/Sound.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/assets/AssetFormat.h"
#include "engine/audio/MediaInput.h"
#include "engine/audio/ReadAhead.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(engine::SoundSource, "engine.SoundSource", clip, playsAtOnce, loops, muted, volume,
                 pitch, spatial, nearest, farthest)
ENGINE_COMPONENT(engine::SoundListener, "engine.SoundListener")

namespace engine {

// --- Clips -----------------------------------------------------------------------------------------

namespace {

constexpr int usualRate = 48000;

}  // namespace

SoundClip::SoundClip(std::shared_ptr<const Content> content) : content_(std::move(content)) {}
SoundClip::~SoundClip() = default;

// With file, url and live unset, the clip counts as one in memory. 72000 samples in two channels
// at 48000 last 0.75 seconds; channels and rate must not be zero.
SoundClip::SoundClip(std::vector<float> samples, int channels, int rate) {
    auto content = std::make_shared<Content>();
    content->channels = channels;
    content->rate = rate;
    content->length = double(samples.size()) / channels / rate;
    std::ranges::transform(samples, std::back_inserter(content->samples), ToShort);
    content_ = content;
}

Shared<SoundClip> SoundClip::Live(int rate) {
    auto content = std::make_shared<Content>();
    content->rate = rate;
    content->live = std::make_shared<LiveFeed>(rate);
    return Make<SoundClip>(std::shared_ptr<const Content>(content));
}
void SoundClip::Feed(std::span<const float> samples) {
    if (!content_->live) throw std::logic_error("only live sounds are fed");
    content_->live->Add(samples);
}

Result<Shared<SoundClip>> SoundClip::Open(std::vector<uint8_t> file) {
    auto content = Content::Read(std::move(file));
    if (!content) return content.Error();
    return Make<SoundClip>(*content);
}

namespace {

using ReadContent = std::shared_ptr<const SoundClip::Content>;

Answer<Shared<SoundClip>> ClipOf(const Answer<ReadContent>& read) {
    Promise<Shared<SoundClip>> promise;
    read.Then(Always(), [promise](const Result<ReadContent>& content) {
        if (!content) return promise.Give(content.Error());
        promise.Give(Make<SoundClip>(*content));
    });
    return promise.Answer();
}

}  // namespace

Answer<Shared<SoundClip>> SoundClip::Open(std::string url) {
    // Must be asked before the next line moves the url away.
    const bool isRemote = IsRemoteMedia(url);
    auto read = [url = std::move(url)] { return Content::Read(url); };
    return ClipOf(isRemote ? Jobs::RunApart(read) : Jobs::Run(read));
}

Answer<Shared<SoundClip>> SoundClip::OpenLater(std::vector<uint8_t> file) {
    return ClipOf(
        Jobs::Run([file = std::move(file)]() mutable { return Content::Read(std::move(file)); }));
}

double SoundClip::Length() const { return content_->length; }
int SoundClip::Channels() const { return content_->channels; }
int SoundClip::Rate() const { return content_->rate; }

namespace {

// The decoder is opened here; the returned step merely wraps the content in a clip. The bytes are
// copied because a long sound keeps them to read from.
Result<AssetFormat::Finish> ReadSound(std::span<const uint8_t> file) {
    auto content = SoundClip::Content::Read(std::vector<uint8_t>(file.begin(), file.end()));
    if (!content) return content.Error();
    return AssetFormat::Finish([content = *content](AssetSource&) -> Result<Shared<Asset>> {
        return Shared<Asset>(Make<SoundClip>(content));
    });
}

/// All of them, also of a sound that is read while it plays.
std::vector<int16_t> SamplesOf(const SoundClip& clip) {
    auto reader = SoundReader::Open(clip.Inside());
    if (!reader) throw std::logic_error(reader.Error().text);
    std::vector<int16_t> samples;
    constexpr size_t block = 1 << 16;
    for (auto part = reader->Read(block); !part.empty(); part = reader->Read(block))
        samples.insert(samples.end(), part.begin(), part.end());
    return samples;
}

/// Plain 16-bit WAV.
std::vector<uint8_t> WriteWav(const Asset& asset) {
    const auto& clip = dynamic_cast<const SoundClip&>(asset);
    std::vector<int16_t> samples = SamplesOf(clip);
    // Keeps the size fields within 32 bits: so many samples take 4294967168 bytes, and the 36
    // added for the header still fit.
    constexpr size_t most = (size_t(1) << 31) - 64;
    if (samples.size() > most) throw std::length_error("the sound is too long for a WAV file");
    std::vector<uint8_t> bytes;
    auto text = [&](std::string_view mark) { bytes.insert(bytes.end(), mark.begin(), mark.end()); };
    auto number = [&](uint32_t value, int width) {
        for (int i = 0; i < width; ++i) bytes.push_back(uint8_t(value >> (8 * i)));
    };
    auto size = uint32_t(samples.size() * 2);
    auto frame = uint32_t(clip.Channels() * 2);
    text("RIFF");
    number(36 + size, 4);
    text("WAVEfmt ");
    number(16, 4);
    number(1, 2);
    number(uint32_t(clip.Channels()), 2);
    number(uint32_t(clip.Rate()), 4);
    number(uint32_t(clip.Rate()) * frame, 4);
    number(frame, 2);
    number(16, 2);
    text("data");
    number(size, 4);
    for (int16_t sample : samples) number(uint16_t(sample), 2);
    return bytes;
}

const AssetFormat::Register formats[] = {
    AssetFormat::Register({".wav", typeid(SoundClip), ReadSound, WriteWav}),
    AssetFormat::Register({".ogg", typeid(SoundClip), ReadSound, nullptr}),
    AssetFormat::Register({".mp3", typeid(SoundClip), ReadSound, nullptr}),
};

}  // namespace

// --- The mix ---------------------------------------------------------------------------------------

namespace {

// Pairs of a name and a value, closed by 0. Channels and type must match block_, which holds
// stereo floats.
std::array<ALCint, 9> Wishes(int rate) {
    return {ALC_FORMAT_CHANNELS_SOFT,
            ALC_STEREO_SOFT,
            ALC_FORMAT_TYPE_SOFT,
            ALC_FLOAT_SOFT,
            ALC_FREQUENCY,
            rate,
            ALC_MONO_SOURCES,
            128,
            0};
}

/// For its first device the library reads what it keeps for all: a frame would wait for that.
struct Library {
    // Opens and closes a throwaway device and context off the main thread. A failure is passed
    // over here; the Renderer throws if its own device fails.
    std::jthread loading{[] {
        ALCdevice* device = alcLoopbackOpenDeviceSOFT(nullptr);
        if (!device) return;
        if (ALCcontext* context = alcCreateContext(device, Wishes(usualRate).data()))
            alcDestroyContext(context);
        alcCloseDevice(device);
    }};
};
Global<Library> library;

/// Renders the mix, on a thread of its own or, when a test holds the clock, in the frame. OpenAL's functions
/// may be called from both; the lock is for our own lists.
class Renderer {
public:
    // The context must be current before the first al call. The thread starts last, since it
    // renders at once with what is set up before it; with the clock in hand there is none.
    Renderer() {
        device_ = alcLoopbackOpenDeviceSOFT(nullptr);
        context_ = device_ ? alcCreateContext(device_, Wishes(rate_).data()) : nullptr;
        if (!context_) throw std::runtime_error("no sound");
        alcMakeContextCurrent(context_);
        alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
        rendered_ = Time::Real();
        if (!detail::Clocks::InHand())
            thread_ = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }
    Renderer(const Renderer&) = delete;
    // The thread goes first, since it still renders and queues to the speakers. The context must
    // not be current when it is destroyed, and goes before its device.
    ~Renderer() {
        if (thread_.joinable()) {
            thread_.request_stop();
            thread_.join();
        }
        CloseSpeakers();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
        alcCloseDevice(device_);
    }

    void RenderInFrame() {
        if (!thread_.joinable()) RenderPassed();
    }
    // Setting rendered_ to now skips the time spent paused; otherwise the mix would make up for it
    // afterwards.
    void SetPaused(bool paused) {
        std::lock_guard guard(lock_);
        paused_ = paused;
        rendered_ = Time::Real();
    }
    uint64_t AddTap(std::function<void(std::span<const float>)> tap) {
        std::lock_guard guard(lock_);
        taps_.emplace(++lastTap_, std::move(tap));
        return lastTap_;
    }
    // Waits for a running pass, so the tap isn't called once this returns. For the same reason a
    // tap must not add or remove taps: its thread already holds the lock.
    void RemoveTap(uint64_t id) {
        std::lock_guard guard(lock_);
        taps_.erase(id);
    }
    /// Called before each part of the mix, which lasts so many seconds, on the thread that mixes.
    void AddFeeder(const void* owner, std::function<void(double seconds)> feed) {
        std::lock_guard guard(lock_);
        feeders_.insert_or_assign(owner, std::move(feed));
    }
    void RemoveFeeder(const void* owner) {
        std::lock_guard guard(lock_);
        feeders_.erase(owner);
    }
    int Rate() const { return rate_; }
    // After a throw rate_ keeps its old value. The lock keeps a pass from running between the
    // reset and the new rate_, and is let go before CloseSpeakers, which takes it again. Speakers
    // are reopened because the card was opened at the old rate.
    void SetRate(int rate) {
        if (rate == rate_) return;
        {
            std::lock_guard guard(lock_);
            if (rate < 8000 || rate > 192000 || !alcResetDeviceSOFT(device_, Wishes(rate).data()))
                throw std::invalid_argument("no sound at a rate of " + std::to_string(rate));
            rate_ = rate;
        }
        if (CloseSpeakers()) OpenSpeakers();
    }
    void OpenSpeakers() {
        if (speakers_ || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
        SDL_AudioSpec spec{};
        spec.freq = rate_;
        spec.format = AUDIO_F32SYS;
        spec.channels = Mix::channels;
        spec.samples = 1024;
        SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
        if (!opened) return;
        SDL_PauseAudioDevice(opened, 0);
        std::lock_guard guard(lock_);
        speakers_ = opened;
    }

private:
    /// Whether there were any.
    bool CloseSpeakers() {
        // Zeroed under the lock, so that no later pass queues to it; the closing then needn't hold
        // up the mix.
        std::unique_lock guard(lock_);
        SDL_AudioDeviceID closed = std::exchange(speakers_, 0);
        guard.unlock();
        if (closed) SDL_CloseAudioDevice(closed);
        return closed != 0;
    }

    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            RenderPassed();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }

    void RenderPassed() {
        std::lock_guard guard(lock_);
        if (paused_) return;
        // After a long halt only the last moment is made up for.
        rendered_ = std::max(rendered_, Time::Real() - (detail::Clocks::InHand() ? 60 : 0.2));
        while (true) {
            // At 48000, 45 ms are 2160 samples: two pieces of 1024 are rendered, and the last 112,
            // fewer than the least piece of 240, wait for a later pass.
            int count = std::min(int((Time::Real() - rendered_) * rate_ + 0.5), 1024);
            // Shorter pieces would need more buffers than a live sound has.
            if (count < rate_ / 200) return;
            block_.resize(size_t(count) * Mix::channels);
            // Feeders queue samples that this very piece needs, so they come before the rendering.
            for (const auto& [owner, feed] : feeders_) feed(double(count) / rate_);
            alcRenderSamplesSOFT(device_, block_.data(), count);
            // Moves on by what was rendered, not to the present, so rounding and left-over time
            // carry into the next piece.
            rendered_ += double(count) / rate_;
            for (const auto& [id, tap] : taps_) tap(block_);
            // A fifth of a second, 76800 bytes at 48000. With that much waiting the card misses
            // this piece, which bounds its delay; the taps have got it already.
            auto mostQueued = uint32_t(rate_) * Mix::channels * uint32_t(sizeof(float)) / 5;
            if (speakers_ && SDL_GetQueuedAudioSize(speakers_) < mostQueued) {
                SDL_QueueAudio(speakers_, block_.data(), uint32_t(block_.size() * sizeof(float)));
            }
        }
    }

    ALCdevice* device_ = nullptr;
    ALCcontext* context_ = nullptr;
    SDL_AudioDeviceID speakers_ = 0;
    /// Written by the main thread alone, under the lock.
    int rate_ = usualRate;
    std::mutex lock_;
    std::map<uint64_t, std::function<void(std::span<const float>)>> taps_;
    uint64_t lastTap_ = 0;
    std::map<const void*, std::function<void(double)>> feeders_;
    std::vector<float> block_;
    double rendered_ = 0;
    bool paused_ = false;
    std::jthread thread_;
};
Global<Renderer> renderer;

}  // namespace

int Mix::Rate() { return renderer->Rate(); }
void Mix::SetRate(int rate) { renderer->SetRate(rate); }
// The bare dereference brings the mixer up, since alListenerf needs a current context. OpenAL
// refuses negative gains.
void Mix::SetVolume(float volume) {
    *renderer;
    alListenerf(AL_GAIN, std::max(volume, 0.0F));
}
float Mix::Volume() {
    *renderer;
    float volume = 1;
    alGetListenerf(AL_GAIN, &volume);
    return volume;
}
void Mix::OpenSpeakers() { renderer->OpenSpeakers(); }

SoundTap::SoundTap(std::function<void(std::span<const float>)> hear)
    : id_(renderer->AddTap(std::move(hear))) {}
SoundTap::~SoundTap() {
    if (renderer) renderer->RemoveTap(id_);
}

// --- Sources ---------------------------------------------------------------------------------------

namespace {

constexpr int streamBlocks = 4;
constexpr double blockSeconds = 0.25;

/// One thing that sounds.
class Speaker {
public:
    // A spatial stereo clip is mixed down to one channel, since OpenAL doesn't place stereo
    // buffers. This is settled for the Speaker's whole life; Load makes a new one when it changes.
    Speaker(std::shared_ptr<const SoundClip::Content> content, bool spatial)
        : content_(std::move(content)), mono_(spatial && content_->channels == 2) {
        *renderer;
        alGenSources(1, &source_);
        if (content_->IsStreamed() && !content_->live) {
            // Rounded to whole frames before the channels come in, so no frame is split: 11025
            // frames at 44100 make 22050 stereo samples.
            auto block = size_t(blockSeconds * content_->rate) * size_t(content_->channels);
            file_.emplace(content_, block);
        }
        buffers_.resize(content_->IsStreamed() ? streamBlocks : 1);
        alGenBuffers(int(buffers_.size()), buffers_.data());
        if (!content_->IsStreamed()) {
            Fill(buffers_[0], content_->samples);
            alSourcei(source_, AL_BUFFER, int(buffers_[0]));
        }
        idle_ = buffers_;
    }
    Speaker(const Speaker&) = delete;
    // Without the renderer the context is gone, too. A live speaker leaves the feeders first, or
    // the mixing thread could still call into it. The source goes before its buffers, as OpenAL
    // won't delete attached ones.
    ~Speaker() {
        if (!renderer) return;
        if (content_->live) renderer->RemoveFeeder(this);
        alSourceStop(source_);
        alDeleteSources(1, &source_);
        alDeleteBuffers(int(buffers_.size()), buffers_.data());
    }

    // A live sound is started by PlayFed, once something is queued. A file gets its blocks first,
    // as a source with an empty queue stops at once. After Pause, alSourcePlay goes on from where
    // it stood.
    void Play() {
        playing_ = true;
        if (content_->live)
            return renderer->AddFeeder(this, [this](double seconds) { PlayFed(seconds); });
        if (file_) Stream();
        alSourcePlay(source_);
    }
    void Pause() {
        // Comes first, or the feeder could start the source again after the pause.
        if (content_->live) renderer->RemoveFeeder(this);
        alSourcePause(source_);
        playing_ = false;
    }
    bool Playing() const { return playing_; }
    // Should sound but has no block queued, though the file isn't through: the reading is behind.
    bool Waits() const { return playing_ && file_ && queued_.empty() && !ended_; }

    // Before the first play, next_ is the start. For a file the offset counts from the first
    // queued block, so the blocks are walked: with blocks at 2.0 and 2.25, each 0.25 long, an
    // offset of 0.3 gives 2.3. As each block knows its beginning, this also holds across a loop.
    double Position() const {
        ALint state = 0;
        alGetSourcei(source_, AL_SOURCE_STATE, &state);
        if (state == AL_INITIAL) return next_;
        float within = 0;
        alGetSourcef(source_, AL_SEC_OFFSET, &within);
        if (!file_) return within;
        double rest = within;
        for (const Block& block : queued_) {
            if (rest < block.length) return block.begin + rest;
            rest -= block.length;
        }
        return next_;
    }
    void SetPosition(double seconds) {
        if (content_->live) return;
        // The very end would be refused, or be over at once.
        double last = std::max(content_->length - 0.01, 0.0);
        next_ = std::isfinite(seconds) ? std::clamp(seconds, 0.0, last) : 0;
        if (!file_) return alSourcef(source_, AL_SEC_OFFSET, float(next_));
        // The source must stop before its buffers can be taken away; setting buffer 0 empties the
        // queue. Then all of them are idle and get filled from the new place.
        alSourceRewind(source_);
        alSourcei(source_, AL_BUFFER, 0);
        queued_.clear();
        idle_ = buffers_;
        ended_ = false;
        file_->Seek(next_);
        if (playing_) Play();
    }

    struct Look {
        bool loops = false;
        float volume = 1;
        float pitch = 1;
        float spatial = 0;
        float nearest = 1;
        float farthest = 500;
        Vector3 place;
        Vector3 ear;
    };
    /// Each frame; false once it is through.
    bool Update(const Look& look) {
        loops_ = look.loops;
        alSourcef(source_, AL_GAIN, std::max(look.volume, 0.0F));
        alSourcef(source_, AL_PITCH, std::clamp(look.pitch, 0.01F, 100.0F));
        // OpenAL would repeat the queued blocks, not the whole file; for files, Stream seeks back
        // to the start instead.
        alSourcei(source_, AL_LOOPING, look.loops && !content_->IsStreamed());
        bool everywhere = look.spatial <= 0;
        alSourcei(source_, AL_SOURCE_RELATIVE, everywhere);
        alSourcef(source_, AL_ROLLOFF_FACTOR, everywhere ? 0 : 1);
        alSourcef(source_, AL_REFERENCE_DISTANCE, look.nearest);
        // The linear falloff divides by farthest minus nearest, so the two must differ.
        alSourcef(source_, AL_MAX_DISTANCE, std::max(look.farthest, look.nearest + 0.01F));
        // The less it depends on its place, the nearer it stands. OpenAL looks along -Z.
        Vector3 place = everywhere ? Vector3() : Blend(look.ear, look.place, look.spatial);
        alSource3f(source_, AL_POSITION, place.x, place.y, -place.z);
        // As wide as it is far: then the other ear hears it, too.
        alSourcef(source_, AL_SOURCE_RADIUS, everywhere ? 0 : glm::distance(place, look.ear));
        if (!playing_ || content_->live) return true;
        if (file_) Stream();
        ALint state = 0;
        alGetSourcei(source_, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING) return true;
        if (file_ && !ended_) {
            alSourcePlay(source_);  // it ran dry
            return true;
        }
        // Whatever was in memory or queued has been played; on false the owner drops the speaker.
        playing_ = false;
        return false;
    }

private:
    void Fill(ALuint buffer, const std::vector<int16_t>& samples) const {
        std::vector<int16_t> single;
        for (size_t i = 0; mono_ && i + 1 < samples.size(); i += 2) {
            // The sum is an int and can't overflow: 30000 and 20000 give 25000.
            single.push_back(int16_t((samples[i] + samples[i + 1]) / 2));
        }
        const std::vector<int16_t>& used = mono_ ? single : samples;
        bool stereo = content_->channels == 2 && !mono_;
        alBufferData(buffer, stereo ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, used.data(),
                     int(used.size() * 2), content_->rate);
    }
    // OpenAL returns buffers in the order they were queued, so the first entry of queued_ goes
    // with each. Position relies on the two staying in step.
    void TakeBackPlayed() {
        ALint done = 0;
        alGetSourcei(source_, AL_BUFFERS_PROCESSED, &done);
        for (; done > 0; --done) {
            ALuint buffer = 0;
            alSourceUnqueueBuffers(source_, 1, &buffer);
            queued_.erase(queued_.begin());
            idle_.push_back(buffer);
        }
    }
    // Needs an idle buffer. The length comes from the samples before they are mixed down: 22050 in
    // stereo at 44100 are 0.25 seconds.
    void Queue(const std::vector<int16_t>& samples) {
        Fill(idle_.back(), samples);
        alSourceQueueBuffers(source_, 1, &idle_.back());
        idle_.pop_back();
        double length = double(samples.size()) / content_->channels / content_->rate;
        queued_.push_back({next_, length});
        next_ += length;
    }
    // Fills idle buffers until the reader has nothing ready, which the next Update tries again, or
    // gives an empty block, the end.
    void Stream() {
        TakeBackPlayed();
        while (!idle_.empty() && !ended_) {
            auto samples = file_->Next();
            if (!samples) return;
            // After the seek next_ is 0, so a file that yields nothing ends on its next empty
            // block instead of looping for ever.
            if (samples->empty() && loops_ && next_ > 0) {
                file_->Seek(0);
                next_ = 0;
                continue;
            }
            ended_ = samples->empty();
            if (ended_) return;
            Queue(*samples);
        }
    }

    /// Only as much as is mixed next: what comes meanwhile decides how a live sound goes on.
    void PlayFed(double seconds) {
        // The mixer looks a little ahead.
        constexpr double ahead = 0.004;
        TakeBackPlayed();
        float within = 0;
        float pitch = 1;
        alGetSourcef(source_, AL_SEC_OFFSET, &within);
        alGetSourcef(source_, AL_PITCH, &pitch);
        // What the piece uses up, plus the played part of the queue, less all that is queued. For
        // 10 ms at pitch 1, with 2 ms played of 8 queued: 10 + 4 + 2 - 8 = 8 ms, about 385 samples
        // at 48000. At pitch 2 the piece uses 20 ms.
        double missing = seconds * pitch + ahead + within;
        for (const Block& block : queued_) missing -= block.length;
        if (missing > 0 && !idle_.empty()) {
            auto samples = content_->live->Take(size_t(missing * content_->rate) + 1);
            if (!samples.empty()) Queue(samples);
        }
        if (queued_.empty()) return;
        ALint state = 0;
        alGetSourcei(source_, AL_SOURCE_STATE, &state);
        if (state != AL_PLAYING) alSourcePlay(source_);
    }

    std::shared_ptr<const SoundClip::Content> content_;
    /// Null for what lies in memory or is fed.
    std::optional<ReadAhead> file_;
    ALuint source_ = 0;
    std::vector<ALuint> buffers_;
    std::vector<ALuint> idle_;
    bool mono_;
    bool playing_ = false;
    bool loops_ = false;
    bool ended_ = false;
    /// Seconds into the clip.
    struct Block {
        double begin;
        double length;
    };
    std::vector<Block> queued_;
    /// Where the next block begins, or the whole sound when it first plays.
    double next_ = 0;
};

Vector3 Ear() {
    auto* listener = Scenes::First<SoundListener>();
    return listener ? listener->Object().Position() : Vector3();
}

// Muted means volume 0, not a pause: the sound goes on in time and comes back further along.
Speaker::Look LookOf(const SoundSource& source) {
    return {source.loops,
            source.muted ? 0 : source.volume,
            source.pitch,
            source.spatial,
            source.nearest,
            source.farthest,
            source.Object().Position(),
            Ear()};
}

/// A sound that nobody holds.
struct Once {
    // Held by pointer: the vector moves its entries as it grows, but a live sound's feeder keeps
    // the Speaker's address.
    std::unique_ptr<Speaker> speaker;
    Speaker::Look look;
    /// Never set for one at a place of its own.
    Ref<SoundSource> source;
    float share = 1;

    /// False once it is through.
    bool Update() {
        // The Id tells a source that is gone, which ends the sound, from none at all, where the
        // given look stays.
        if (source.Id() != 0) {
            if (!source || !source->Active()) return false;
            look = LookOf(*source);
            look.loops = false;
            look.volume *= share;
        }
        look.ear = Ear();
        return speaker->Update(look);
    }
};
Global<std::vector<Once>> onces;

// Update comes before Play so that the sound begins with the right volume and place. A speaker not
// yet playing isn't through, so false here means an inactive source.
void Begin(Once once) {
    if (!once.Update()) return;
    once.speaker->Play();
    onces->push_back(std::move(once));
}

}  // namespace

struct SoundSource::Voice {
    std::unique_ptr<Speaker> speaker;
    uint32_t clip = 0;
    bool spatial = false;
};

SoundSource::SoundSource() : voice_(std::make_unique<Voice>()) {}
SoundSource::~SoundSource() = default;

/// Brings the voice in line with the clip.
void SoundSource::Load() {
    // A Speaker fixes its mixing down when it is made, so spatial counts, too. Update doesn't come
    // here: a new clip takes effect with the next Play or SetPosition.
    bool fits = voice_->speaker && voice_->clip == clip.Id() && voice_->spatial == (spatial > 0);
    if (fits) return;
    *voice_ = {std::make_unique<Speaker>(clip->Inside(), spatial > 0), clip.Id(), spatial > 0};
}

void SoundSource::Play() {
    if (!clip) return;
    Load();
    if (voice_->speaker->Playing()) voice_->speaker->SetPosition(0);
    // Before Play, so that the first blocks of a file already follow loops.
    Update();
    voice_->speaker->Play();
}

void SoundSource::Pause() {
    if (voice_->speaker) voice_->speaker->Pause();
}
void SoundSource::Stop() { voice_->speaker = nullptr; }
bool SoundSource::Playing() const { return voice_->speaker && voice_->speaker->Playing(); }
bool SoundSource::Waits() const { return voice_->speaker && voice_->speaker->Waits(); }
double SoundSource::Position() const { return voice_->speaker ? voice_->speaker->Position() : 0; }
void SoundSource::SetPosition(double seconds) {
    if (!clip) return;
    Load();
    voice_->speaker->SetPosition(seconds);
}
// Counts frames, not samples of all channels: 1.5 seconds at 44100 are 66150.
int64_t SoundSource::Sample() const {
    return clip ? int64_t(std::llround(Position() * clip->Rate())) : 0;
}

void SoundSource::Update() {
    if (voice_->speaker && !voice_->speaker->Update(LookOf(*this))) voice_->speaker = nullptr;
}

// Has a speaker of its own for each call, so sounds may overlap. The look starts empty because
// Once::Update fills it from this source.
void SoundSource::PlayOnce(const Shared<SoundClip>& sound, float share) {
    if (sound) Begin({std::make_unique<Speaker>(sound->Inside(), spatial > 0), {}, *this, share});
}

void SoundSource::PlayAt(const Shared<SoundClip>& sound, Vector3 place, float volume) {
    if (!sound) return;
    Speaker::Look look{.volume = volume, .spatial = 1, .place = place};
    Begin({std::make_unique<Speaker>(sound->Inside(), true), look, {}, 1});
}

void SoundSource::OnEnable() {
    if (playsAtOnce) Play();
}
void SoundSource::OnDisable() { Stop(); }

void detail::RunAudio() {
    if (!Clocks::InHand()) *library;
    // The mixer comes with the first Speaker, SoundTap or use of Mix; before that there is nothing
    // to place or render.
    if (!renderer) return;
    if (auto* listener = Scenes::First<SoundListener>()) {
        SceneObject& object = listener->Object();
        Vector3 at = object.Position();
        Vector3 ahead = object.Forward();
        Vector3 up = object.Up();
        const float facing[] = {ahead.x, ahead.y, -ahead.z, up.x, up.y, -up.z};
        alListener3f(AL_POSITION, at.x, at.y, -at.z);
        alListenerfv(AL_ORIENTATION, facing);
    }
    for (SoundSource* source : Scenes::All<SoundSource>()) source->Update();
    // The predicate does the frame's work, too: it updates each sound once and drops those that
    // are through.
    std::erase_if(*onces, [](Once& once) { return !once.Update(); });
    // Last, so that a mix made in the frame has this frame's places.
    renderer->RenderInFrame();
}

void detail::PauseAudio(bool paused) {
    if (renderer) renderer->SetPaused(paused);
}

}  // namespace engine
