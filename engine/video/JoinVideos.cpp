/*
 * Writes parts of videos one after another into a single file, with music mixed into their sound,
 * or copies a stretch of sound into a file of its own. Both go through `Work`, which runs them as
 * a job, carries progress out and cancelling in. When joining, a picture goes to the writer first,
 * then the part's sound up to that picture's time, so the two grow together. The music runs on
 * across the borders of parts, while each part's own sound starts anew.
 */
#include <algorithm>
#include <atomic>
#include <cmath>
#include <deque>
#include <optional>

#include "engine/audio/Decoder.h"
#include "engine/audio/Resampler.h"
#include "engine/jobs/Jobs.h"
#include "engine/video/Recorder.h"
#include "engine/video/VideoFile.h"

namespace engine {

namespace {

/// Pieces that follow each other, in two channels.
class Music {
public:
    static constexpr int rate = 48000;
    Result<> Open(const std::vector<std::filesystem::path>& files) {
        for (const auto& file : files) {
            auto piece = Decoder::Open(file.string());
            if (!piece) return piece.Error();
            pieces_.push_back(std::move(*piece));
        }
        return Nothing();
    }
    bool IsThere() const { return !pieces_.empty() || !made_.empty(); }
    // Once the pieces run out, the rest of the block stays as it was. What was read beyond the
    // block waits in `made_` for the next call.
    void AddTo(std::vector<float>& block) {
        while (made_.size() < block.size() && !pieces_.empty()) ReadOn();
        size_t heard = std::min(made_.size(), block.size());
        for (size_t i = 0; i < heard; ++i) block[i] += made_[i];
        made_.erase(made_.begin(), made_.begin() + ptrdiff_t(heard));
    }

private:
    void ReadOn() {
        constexpr size_t most = 1 << 13;
        Decoder& piece = *pieces_.front();
        if (!resampler_) resampler_.emplace(piece.Channels(), piece.Rate(), rate);
        std::vector<float> block = piece.ReadFloats(most * size_t(piece.Channels()));
        // An empty read means the piece has ended. `Finish` then hands out what the resampler
        // still holds, and the next piece gets a new one, as its channels and rate may differ.
        if (!block.empty()) return resampler_->Add(block, made_);
        resampler_->Finish(made_);
        resampler_.reset();
        pieces_.pop_front();
    }

    std::deque<std::unique_ptr<Decoder>> pieces_;
    std::optional<Resampler> resampler_;
    /// Read, but not heard yet.
    std::vector<float> made_;
};

/// The sound of one part, in step with its pictures; silence where it has none.
class PartSound {
public:
    PartSound(const VideoPart& part, Music& music) : music_(music) {
        auto decoder = Decoder::Open(part.file.string());
        // The defaults of 2 channels at 48000 then stay, and `AddTo` fills its blocks with silence
        // in that form.
        if (!decoder) return;
        decoder_ = std::move(*decoder);
        channels_ = decoder_->Channels();
        rate_ = decoder_->Rate();
        decoder_->Seek(part.begin);
    }
    /// Up to so many seconds after the part's beginning.
    void AddTo(VideoWriter& writer, double until) {
        // Counted from the part's beginning, not from the last call, so rounding doesn't pile up:
        // at 32000 and 24 pictures a second the totals are 1333, 2667 and 4000, in steps of 1333,
        // 1334 and 1333.
        auto wanted = int64_t(std::llround(until * rate_));
        if (wanted <= written_) return;
        size_t count = size_t(wanted - written_) * size_t(channels_);
        written_ = wanted;
        std::vector<float> block;
        if (decoder_) block = decoder_->ReadFloats(count);
        block.resize(count);
        if (!music_.IsThere()) return writer.AddSound(block, channels_, rate_);
        // The music is kept in two channels at 48000, so the part's sound has to take that form
        // before the samples can be added one to one.
        if (!resampler_) resampler_.emplace(channels_, rate_, Music::rate);
        std::vector<float> mixed;
        resampler_->Add(block, mixed);
        music_.AddTo(mixed);
        writer.AddSound(mixed, 2, Music::rate);
    }

private:
    Music& music_;
    std::optional<Resampler> resampler_;
    std::unique_ptr<Decoder> decoder_;
    int channels_ = 2;
    int rate_ = 48000;
    int64_t written_ = 0;
};

class Joining {
public:
    Joining(std::vector<VideoPart> parts, VideoWriterOptions into,
            std::vector<std::filesystem::path> music)
        : parts_(std::move(parts)), into_(std::move(into)), files_(std::move(music)) {}

    /// `goOn` hears how much is done, and says whether anybody still wants it.
    Result<std::filesystem::path> Run(const std::function<bool(float)>& goOn) {
        if (Result<> opened = music_.Open(files_); !opened) return opened.Error();
        double whole = 0;
        // A first pass measures all parts, as progress is a share of the whole. An end below 0
        // means the end of the video. In a video of 10 seconds, a part from 12 to 5 becomes 10 to
        // 10, which is empty.
        for (VideoPart& part : parts_) {
            auto video = VideoFile::Open(part.file);
            if (!video) return video.Error();
            double length = (*video)->Length();
            part.begin = std::clamp(part.begin, 0.0, length);
            part.end = part.end < 0 ? length : std::clamp(part.end, part.begin, length);
            whole += part.end - part.begin;
        }
        for (const VideoPart& part : parts_) {
            auto video = VideoFile::Open(part.file);
            if (!video) return video.Error();
            // Without a wished size the first part is read without a limit; `Add` then stores the
            // size of the first picture, which limits the parts after it.
            if (into_.width > 0 && into_.height > 0)
                (*video)->LimitShorterSide(std::min(into_.width, into_.height));
            PartSound sound(part, music_);
            (*video)->Seek(part.begin);
            while (auto frame = (*video)->Next(true)) {
                if (frame->time >= part.end) break;
                double at = std::max(frame->time - part.begin, 0.0);
                if (!goOn(float((done_ + at) / whole))) return Error::Cancelled();
                // Comes before the sound, because the first call opens the writer. An error
                // without text means that all went well.
                if (Error fault = Add(frame->image, at); !fault.text.empty()) return fault;
                sound.AddTo(*writer_, at);
            }
            // The loop brought the sound only up to the last picture. This fills the stretch from
            // there to the part's end, without which the next part's sound would start too early.
            if (writer_) sound.AddTo(*writer_, part.end - part.begin);
            done_ += part.end - part.begin;
        }
        if (!writer_) return Error{"the video has no pictures"};
        return writer_->Finish();
    }

private:
    Error Add(Image& picture, double at) {
        if (!writer_) {
            if (into_.width < 1 || into_.height < 1) {
                into_.width = picture.width;
                into_.height = picture.height;
            }
            auto opened = VideoWriter::Open(into_);
            if (!opened) return opened.Error();
            writer_ = std::move(*opened);
        }
        // At 30 a second, pictures at 0, 0.0167 and 0.0333 meet limits of 0, 0.0313 and 0.0313, so
        // the second is left out. The 0.002 forgives small differences in the times. After a gap,
        // `max` moves the limit along, so that it doesn't lag behind and let too many through.
        double moment = done_ + at;
        // Of more pictures than the new rate has, some are left out.
        if (moment < nextAt_ - 0.002) return {};
        nextAt_ = std::max(nextAt_ + 1 / double(into_.frameRate), moment);
        writer_->Add(picture, moment);
        return writer_->HasFailed() ? Error{"the video couldn't be written"} : Error{};
    }

    std::vector<VideoPart> parts_;
    VideoWriterOptions into_;
    std::vector<std::filesystem::path> files_;
    Music music_;
    std::unique_ptr<VideoWriter> writer_;
    double done_ = 0;
    double nextAt_ = 0;
};

/// Hears how much is done, and says whether anybody still wants it.
using GoOn = std::function<bool(float)>;

/// On a worker. `progress` hears of each percent, until there is an answer.
Answer<std::filesystem::path> Work(std::function<Result<std::filesystem::path>(const GoOn&)> work,
                                   std::function<void(float)> progress) {
    Promise<std::filesystem::path> promise;
    auto stopped = std::make_shared<std::atomic<bool>>(false);
    promise.OnCancel([stopped] { *stopped = true; });
    Jobs::Run([=] {
        int told = -1;
        promise.Give(work([&](float share) {
            // Cut to whole percents: 0.256 and 0.259 both give 25, which is told once. Starting
            // `told` at -1 lets 0 be heard too.
            int percent = int(share * 100);
            if (progress && percent != std::exchange(told, percent)) {
                Post([=] {
                    // Asked again here, as the cancel may come between posting and running.
                    if (!*stopped) progress(share);
                });
            }
            return !*stopped;
        }));
    });
    return promise.Answer();
}

Result<std::filesystem::path> Cut(const VideoPart& part, const std::filesystem::path& to,
                                  const GoOn& goOn) {
    auto opened = Decoder::Open(part.file.string());
    if (!opened) return opened.Error();
    Decoder& decoder = **opened;
    auto writer = VideoWriter::Open({.file = to});
    if (!writer) return writer.Error();
    double begin = std::max(part.begin, 0.0);
    double length = part.end < 0 ? decoder.Length() - begin : part.end - begin;
    int frameSize = decoder.Channels();
    // Whole frames first, then samples over all channels: 2.5 seconds at 44100 in stereo are
    // 110250 frames, so 220500 samples. A part that ends before it begins gives 0, which skips the
    // loop and its division.
    const auto all = size_t(std::max(length, 0.0) * decoder.Rate()) * size_t(frameSize);
    decoder.Seek(begin);
    size_t written = 0;
    constexpr size_t most = 1 << 16;
    while (written < all) {
        if (!goOn(float(written) / float(all))) return Error::Cancelled();
        std::vector<float> block = decoder.ReadFloats(std::min(all - written, most));
        // The sound may end before the asked length; what was read until then is kept.
        if (block.empty()) break;
        (*writer)->AddSound(block, frameSize, decoder.Rate());
        if ((*writer)->HasFailed()) break;
        written += block.size();
    }
    if (written == 0) return Error{"nothing is heard in that part"};
    return (*writer)->Finish();
}

}  // namespace

Answer<std::filesystem::path> JoinVideos(std::vector<VideoPart> parts, Recorder::Options into,
                                         std::function<void(float)> progress,
                                         std::vector<std::filesystem::path> music) {
    // Shared, because `std::function` needs something it can copy, while `Joining` holds its
    // writer and decoders in unique pointers.
    auto joining = std::make_shared<Joining>(std::move(parts), std::move(into), std::move(music));
    return Work([joining](const GoOn& goOn) { return joining->Run(goOn); }, std::move(progress));
}

Answer<std::filesystem::path> CutSound(VideoPart part, std::filesystem::path to,
                                       std::function<void(float)> progress) {
    return Work([part = std::move(part),
                 to = std::move(to)](const GoOn& goOn) { return Cut(part, to, goOn); },
                std::move(progress));
}

}  // namespace engine
