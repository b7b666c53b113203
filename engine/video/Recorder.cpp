/*
 * Takes in pictures and sound from callers and queues them as jobs in a line, which one worker at
 * a time empties into a `VideoWriter`. The clock decides which pictures are due, and the number of
 * unpacked ones holds back more. A picture of a target is kept until the next one or `Finish`, and
 * only then read and queued. The first picture opens the writer, sound before it is kept, and the
 * last job closes the file. Callers and worker share the line, hence its lock and atomics.
 */
#include "engine/video/Recorder.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <fstream>
#include <mutex>
#include <optional>

#include "engine/base/Attention.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"

namespace engine {

/// What waits to be packed, one thing after another. It outlives the recorder until that is done or dropped.
struct Recorder::Line : std::enable_shared_from_this<Line> {
    static constexpr size_t most = 4;

    const float frameRate;
    // Used by one worker at a time.
    Options options;
    std::unique_ptr<VideoWriter> writer;
    std::optional<Error> fault;
    // Set by `Finish`; until then the destructor deletes the unfinished file.
    bool ended = false;

    std::atomic<State> state = State::Films;
    std::atomic<bool> paused = false;
    std::mutex lock;
    std::condition_variable shorter;
    std::deque<std::function<void()>> waiting;
    size_t pictures = 0;
    bool runs = false;
    bool closed = false;
    std::vector<Image> spare;
    /// Sound that came before the first picture told the size.
    std::vector<std::function<void()>> early;

    explicit Line(Options options) : frameRate(options.frameRate), options(std::move(options)) {}
    ~Line() {
        if (!ended) Remove();
    }

    static std::filesystem::path PartOf(const Options& options) {
        return options.file.string() + ".part";
    }
    void Remove() const {
        std::error_code ignored;
        std::filesystem::remove(PartOf(options), ignored);
    }
    // Starts a worker only when none runs. The worker's job holds the line, so queued work can use
    // a bare `this` and the line doesn't keep itself alive.
    void Add(std::function<void()> work, bool isLast = false) {
        std::lock_guard guard(lock);
        if (closed) return;
        closed = isLast;
        waiting.push_back(std::move(work));
        if (std::exchange(runs, true)) return;
        // Tracks may come from a server.
        Jobs::RunApart([line = shared_from_this()] { line->Run(); });
    }
    void Run() {
        std::unique_lock guard(lock);
        while (!waiting.empty()) {
            auto work = std::move(waiting.front());
            waiting.pop_front();
            guard.unlock();
            work();
            guard.lock();
        }
        // Under the same lock as the check for an empty queue, so a job added right after starts a
        // new worker instead of being left behind.
        runs = false;
    }
    bool IsFull() {
        std::lock_guard guard(lock);
        return pictures >= most;
    }
    Image Spare() {
        std::lock_guard guard(lock);
        if (spare.empty()) return {};
        Image image = std::move(spare.back());
        spare.pop_back();
        return image;
    }
    void AddPicture(Image image, double seconds) {
        {
            std::lock_guard guard(lock);
            ++pictures;
        }
        // `std::function` needs work that can be copied; the shared pointer keeps the pixels from
        // being copied with it.
        auto held = std::make_shared<Image>(std::move(image));
        Add([this, held, seconds] {
            if (state == State::Films) Write(*held, seconds);
            // Done even when nothing was written, or a caller waiting on `shorter` would never go
            // on.
            std::lock_guard guard(lock);
            --pictures;
            spare.push_back(std::move(*held));
            shorter.notify_all();
        });
    }
    void Write(Image& picture, double seconds) {
        if (Begin(picture.width, picture.height)) writer->Add(picture, seconds);
        // A failed `Begin` leaves no writer. Room is checked after the write, so the picture that
        // finds the disk full is still in the film.
        if (!writer || writer->HasFailed()) {
            state = State::Failed;
        } else if (!HasRoom(options.file)) {
            state = State::Full;
        }
    }
    bool Begin(int width, int height) {
        if (writer) return true;
        if (options.width < 1 || options.height < 1) {
            options.width = width;
            options.height = height;
        }
        auto opened = VideoWriter::Open(options);
        if (!opened) {
            fault = opened.Error();
            return false;
        }
        writer = std::move(*opened);
        for (const auto& work : std::exchange(early, {})) work();
        return true;
    }
    void AddSound(std::function<std::vector<float>()> make, int channels, int rate) {
        Add([this, make = std::move(make), channels, rate] {
            if (state != State::Films) return;
            // `make` runs on the worker, and for early sound only once the writer is open.
            auto work = [this, make, channels, rate] { writer->AddSound(make(), channels, rate); };
            if (writer) return work();
            early.emplace_back(work);
        });
    }
    Result<std::filesystem::path> Finish() {
        // Tells the destructor to leave the path alone, where a newer recording may have its
        // unfinished file by then.
        ended = true;
        if (writer) return std::exchange(writer, nullptr)->Finish();
        Remove();
        return fault.value_or(Error{"the video has no pictures"});
    }
    /// Forgets what waits.
    void Drop() {
        std::lock_guard guard(lock);
        // After `Finish` the line is closed already, and its jobs go on without the recorder.
        if (std::exchange(closed, true)) return;
        waiting.clear();
    }
};

Result<std::shared_ptr<Recorder>> Recorder::Open(Options options) {
    auto ending = options.file.extension();
    if (ending != ".mp4" && ending != ".gif") return Error{"a video ends with .mp4 or .gif"};
    // Put this way round, it refuses not-a-number too.
    if (!(options.frameRate > 0)) return Error{"a video needs a rate"};
    if (!HasRoom(options.file)) return Error{"the disk is full"};
    // Creates the file at once, so a bad path is told here and not with the first picture.
    if (!std::ofstream(Line::PartOf(options))) return Error{"the video's file can't be written"};
    return std::shared_ptr<Recorder>(new Recorder(std::make_shared<Line>(std::move(options))));
}

Recorder::Recorder(std::shared_ptr<Line> line) : line_(std::move(line)), began_(Time::Real()) {}
Recorder::~Recorder() { line_->Drop(); }

std::atomic<uintmax_t> Recorder::reserve = 8 << 20;

bool Recorder::HasRoom(const std::filesystem::path& file) {
    std::error_code unknown;
    auto disk = std::filesystem::space(file.parent_path(), unknown);
    // Free space that can't be found out counts as enough. Room is made only when the disk has no
    // more than the reserve.
    return unknown || disk.available > reserve || DiskRoom::Make(reserve);
}

Recorder::State Recorder::Status() const { return line_->state; }

double Recorder::Now() const { return (pausedAt_ < 0 ? Time::Real() : pausedAt_) - began_; }

bool Recorder::IsDue() const {
    constexpr double early = 0.002;  // frames don't come to the millisecond
    return line_->state == State::Films && pausedAt_ < 0 && Now() >= nextAt_ - early &&
           !line_->IsFull();
}

bool Recorder::TakeTurn() {
    if (!IsDue()) return false;
    double step = 1 / double(line_->frameRate);
    // Keeps the beat after a small delay, but doesn't catch up after a long one. At 10 pictures a
    // second, one due at 0.1 and taken at 0.12 makes the next due at 0.2; taken at 2.1, it makes
    // it due at 2.15.
    nextAt_ = std::max(nextAt_ + step, Now() + step / 2);
    return true;
}

void Recorder::Add(RenderTarget& picture) {
    if (TakeTurn()) Take(picture, Now());
}

void Recorder::Add(Image picture) {
    if (TakeTurn()) line_->AddPicture(std::move(picture), Now());
}

void Recorder::Add(RenderTarget& picture, double seconds) {
    std::unique_lock guard(line_->lock);
    line_->shorter.wait(guard, [this] { return line_->pictures < Line::most; });
    // `Take` locks it again through `Spare` and `AddPicture`.
    guard.unlock();
    Take(picture, seconds);
}

void Recorder::Take(RenderTarget& picture, double seconds) {
    // The next one is to be another, should it show the screen.
    Attention::Called();
    PackLast();
    last_ = std::make_unique<DrawnPicture>(picture);
    lastAt_ = seconds;
}

void Recorder::PackLast() {
    if (!last_) return;
    Image image = line_->Spare();
    std::exchange(last_, nullptr)->Read(image);
    line_->AddPicture(std::move(image), lastAt_);
}

void Recorder::AddSound(std::span<const float> block, int channels, int rate) {
    if (line_->paused) return;
    std::vector<float> heard(block.begin(), block.end());
    line_->AddSound([heard = std::move(heard)] { return heard; }, channels, rate);
}

void Recorder::AddSound(std::shared_ptr<TrackMix> mix, size_t frames) {
    const int rate = mix->Rate();
    line_->AddSound([mix = std::move(mix), frames] { return mix->Next(frames); }, 2, rate);
}

void Recorder::SetPaused(bool paused) {
    // A second pause in a row mustn't move `pausedAt_`.
    if (paused == line_->paused.exchange(paused)) return;
    if (paused) {
        pausedAt_ = Time::Real();
    } else {
        // Moves the beginning by the length of the pause. Begun at 100, paused at 103 and resumed
        // at 108, it becomes 105, and `Now` goes on from 3.
        began_ += Time::Real() - std::exchange(pausedAt_, -1);
    }
}

Answer<std::filesystem::path> Recorder::Finish() {
    // The last target's picture has to be queued before the job that closes the line.
    PackLast();
    Promise<std::filesystem::path> promise;
    line_->Add([line = line_.get(), promise] { promise.Give(line->Finish()); }, true);
    return promise.Answer();
}

}  // namespace engine
