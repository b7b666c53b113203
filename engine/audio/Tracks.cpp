/*
 * Mixes tracks into blocks of two channels and reads their clips piece by piece. TrackMix::Open
 * makes a Line for each track with a clip and leaves opening the readers to a job; Next lets the
 * lines add their share to a silent block and moves on. A line takes its sound in the order read,
 * so blocks can't be skipped or asked for again.
 */
#include "engine/audio/Tracks.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/audio/Resampler.h"
#include "engine/audio/SoundContent.h"
#include "engine/jobs/Jobs.h"

namespace engine {

/// One track, in frames of the film.
class TrackMix::Line {
public:
    Line(const SoundTrack& track, int rate)
        : content_(track.clip->Inside()),
          rate_(rate),
          start_(StartOf(track)),
          volume_(track.volume),
          loops_(track.loops),
          on_(FrameAt(track.on)),
          off_(track.off < 0 ? INT64_MAX : FrameAt(track.off)) {}

    // Must succeed before AddTo, which uses the reader and the resampler unchecked.
    Result<> Open() {
        auto reader = SoundReader::Open(content_);
        if (!reader) return reader.Error();
        reader_.emplace(std::move(*reader));
        Begin(start_);
        return Nothing();
    }

    void AddTo(std::vector<float>& block, int64_t first) {
        // The part of the block in which the track is on: a block of the frames 3 to 7 and a track
        // from 2 to 7 share 3 to 6.
        const int64_t begin = std::max(first, on_);
        const int64_t end = std::min(first + int64_t(block.size() / 2), off_);
        if (begin >= end) return;
        const auto count = size_t(end - begin) * 2;
        while (made_.size() < count && !isOver_) ReadOn();
        // Less than asked for once the clip is over; the rest of the block stays as it is.
        const size_t heard = std::min(count, made_.size());
        float* to = &block[size_t(begin - first) * 2];
        for (size_t i = 0; i < heard; ++i) to[i] += made_[i] * volume_;
        made_.erase(made_.begin(), made_.begin() + ptrdiff_t(heard));
    }

private:
    static double StartOf(const SoundTrack& track) {
        const double length = track.clip->Length();
        const double start = std::max(track.start, 0.0);
        // A length of 0 must not reach fmod, which would give NaN.
        return track.loops && length > 0 ? std::fmod(start, length) : start;
    }
    int64_t FrameAt(double seconds) const { return std::llround(seconds * rate_); }

    void Begin(double seconds) {
        reader_->Seek(seconds);
        // A finished resampler can't go on, so each round gets a new one.
        resampler_.emplace(content_->channels, content_->rate, rate_);
        hasBegun_ = false;
    }

    void ReadOn() {
        constexpr size_t most = 1 << 13;
        std::vector<int16_t> samples = reader_->Read(most * size_t(content_->channels));
        std::vector<float> block(samples.size());
        std::ranges::transform(samples, block.begin(),
                               [](int16_t sample) { return float(sample) / 32768; });
        if (!block.empty()) {
            hasBegun_ = true;
            return resampler_->Add(block, made_);
        }
        resampler_->Finish(made_);
        // A looping clip that gave nothing since its last beginning ends here; otherwise AddTo
        // would read on forever.
        isOver_ = !loops_ || !hasBegun_;
        if (!isOver_) Begin(0);
    }

    const std::shared_ptr<const SoundClip::Content> content_;
    // Stays before on_ and off_, which are worked out with it.
    const int rate_;
    const double start_;
    const float volume_;
    const bool loops_;
    const int64_t on_;
    const int64_t off_;
    std::optional<SoundReader> reader_;
    std::optional<Resampler> resampler_;
    /// Read, but not asked for yet.
    std::vector<float> made_;
    bool hasBegun_ = false;
    bool isOver_ = false;
};

TrackMix::TrackMix(int rate) : rate_(rate) {}
TrackMix::~TrackMix() = default;

Answer<std::shared_ptr<TrackMix>> TrackMix::Open(std::span<const SoundTrack> tracks, int rate) {
    // The constructor is private, out of reach for make_shared.
    std::shared_ptr<TrackMix> mix(new TrackMix(rate));
    for (const SoundTrack& track : tracks)
        if (track.clip) mix->lines_.push_back(std::make_unique<Line>(track, rate));
    return Jobs::RunApart([mix]() -> Result<std::shared_ptr<TrackMix>> {
        for (auto& line : mix->lines_)
            if (Result<> opened = line->Open(); !opened) return opened.Error();
        return mix;
    });
}

std::vector<float> TrackMix::Next(size_t frames) {
    std::vector<float> block(frames * 2);
    for (auto& line : lines_) line->AddTo(block, place_);
    place_ += int64_t(frames);
    return block;
}

}  // namespace engine
