/*
 * Takes the sound of a part of a video into a file, by the phone's extractor when there is one and
 * the end is known, otherwise by the engine's CutSound. The phone's way is a routine that starts
 * the extractor, asks it once a frame, judges the outcome and answers a promise. An Extraction
 * lives inside that routine, so that leaving it before the file is whole cancels the phone's work
 * and deletes the file.
 */
#include "module/KIVRA/recorder/CutTrack.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "engine/video/Recorder.h"
#include "module/KIVRA/recorder/AudioExtractorAndroid.h"

namespace KIVRA {

using engine::Error;
using engine::Result;
using Path = std::filesystem::path;
using Extractor = Quvelo::AudioExtractor::AudioExtractorAndroid;

namespace {

/// Seconds without any progress, after which an extraction counts as failed.
constexpr double patience = 15;

/// What nobody waits for any more ends, and leaves no file.
class Extraction {
public:
    Extraction(std::shared_ptr<Extractor> phone, Path file)
        : phone_(std::move(phone)), file_(std::move(file)) {}
    ~Extraction() {
        if (isWhole_) return;
        try {
            phone_->Cancel();
        } catch (const engine::ShellError& error) {
            // An error that left a destructor would end the program, so it is only logged, and the
            // file below is still deleted.
            engine::Log::Warning(error.what());
        }
        engine::Files::Delete(file_);
    }
    Extraction(const Extraction&) = delete;

    engine::RoutineOf<Result<>> Wait(std::function<void(float)> progress) {
        float done = 0;
        double last = engine::Time::Real();
        while (phone_->IsExtracting()) {
            co_await engine::NextFrame();
            float now = std::clamp(phone_->GetProgress(), 0.0F, 1.0F);
            // Any change starts the 15 seconds anew. A phone that says 0.5 for longer than that is
            // given up, even if its state is still State_Exporting.
            if (now != done) {
                done = now;
                last = engine::Time::Real();
                if (progress) progress(done);
            } else if (engine::Time::Real() - last > patience) {
                co_return Error{"the phone doesn't go on with the sound"};
            }
        }
        co_return Outcome();
    }

private:
    Result<> Outcome() {
        using namespace Quvelo::AudioExtractor;
        int64_t state = phone_->GetState();
        if (state == State_Error_NoAudio) return Error{"there is no sound"};
        std::error_code missing;
        // State_Finish alone isn't enough, the file must hold something. For a file that isn't
        // there file_size gives the highest number and sets `missing`, so both are asked, in this
        // order.
        isWhole_ =
            state == State_Finish && std::filesystem::file_size(file_, missing) > 0 && !missing;
        if (!isWhole_) return Error{"the sound can't be taken out"};
        return engine::Nothing();
    }

    std::shared_ptr<Extractor> phone_;
    Path file_;
    bool isWhole_ = false;
};

engine::Routine CutByPhone(std::shared_ptr<Extractor> phone, engine::VideoPart part, Path to,
                           std::function<void(float)> progress, engine::Promise<Path> promise) {
    try {
        // Made before the call, so that a call that throws also has its file deleted.
        Extraction extraction(phone, to);
        phone->ExtractAudioAAC(part.file.string(), to.string(), float(part.begin), float(part.end));
        Result<> made = co_await extraction.Wait(std::move(progress));
        if (!made) co_return promise.Give(made.Error());
    } catch (const engine::ShellError& error) {
        co_return promise.Give(Error{error.what()});
    }
    promise.Give(to);
}

}  // namespace

engine::Answer<Path> CutTrack(Path from, Path to, double begin, double end,
                              std::function<void(float)> progress) {
    engine::VideoPart part{std::move(from), begin, end};
    // The shell wants to know where it ends.
    auto phone = end < 0 ? nullptr : Extractor::Create();
    if (!phone) return engine::CutSound(std::move(part), std::move(to), std::move(progress));
    engine::Promise<Path> promise;
    engine::RoutineHandle work = engine::Dispatcher::Start(
        CutByPhone(std::move(phone), std::move(part), std::move(to), std::move(progress), promise));
    promise.OnCancel([work]() mutable { work.Stop(); });
    return promise.Answer();
}

}  // namespace KIVRA
