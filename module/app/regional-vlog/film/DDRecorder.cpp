/*
 * Films or photographs the screen into temporary files and joins or resizes finished videos.
 * StartRecording hands the film two callbacks that read and write this component's state, and
 * keeps the answer that will hold the file. StopRecording just raises a flag that the picture
 * callback sees, then returns that answer, which may become ready later. The static methods use
 * none of this state.
 */
#include "module/app/regional-vlog/film/DDRecorder.h"

#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Waits.h"
#include "engine/video/Recorder.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

ENGINE_COMPONENT(QuveloHesparo::DDRecorder, "QuveloHesparo.DDRecorder")

namespace QuveloHesparo {

namespace {

using Path = std::filesystem::path;

// Waits for the end of the frame, so that the picture read from the screen is fully drawn.
engine::RoutineOf<engine::Result<Path>> TakePicture() {
    co_await engine::EndOfFrame();
    co_return co_await KIVRA::Develop(engine::RenderTarget::Screen().Read(),
                                      KIVRA::CreateTempFilePath(KIVRA::FileKind::PNG));
}

}  // namespace

void DDRecorder::StartRecording(float seconds, int width, int height) {
    // A stopped recording counts as running until its answer is ready, so a start before that
    // changes nothing.
    if (IsRecording()) return;
    constexpr int bitRate = 3'250'000;
    isStopped_ = false;
    progress_ = 0;
    // Null instead of the screen tells the film to end. The Ref covers the case that the component
    // is gone while the film still asks.
    auto screen = [self = engine::Ref(*this)] {
        return self && !self->isStopped_ ? &engine::RenderTarget::Screen() : nullptr;
    };
    auto tell = [self = engine::Ref(*this)](float share) {
        if (self) self->progress_ = share;
    };
    recording_ = AnswerOf(KIVRA::Shoot({.picture = screen,
                                        .file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                                        .width = width,
                                        .height = height,
                                        .bitRate = bitRate,
                                        .seconds = double(seconds),
                                        .sound = KIVRA::Film::Sound::Mix,
                                        .progress = tell}));
}

engine::Answer<Path> DDRecorder::StopRecording() {
    isStopped_ = true;
    // Without a recording this is an error, not a wait. The flag raised above does no harm then,
    // as StartRecording lowers it again.
    if (!recording_) return {engine::Error{"nothing was recorded"}};
    // The answer stays stored, so another call gives the same file until a new recording replaces
    // it.
    return *recording_;
}

engine::Answer<Path> DDRecorder::Capture() { return AnswerOf(TakePicture()); }

engine::Answer<Path> DDRecorder::MergeVideo(const std::vector<Path>& videos,
                                            std::vector<Path> music, int width, int height,
                                            std::function<void(float)> progress) {
    std::vector<engine::VideoPart> parts;
    // Order and repeats are kept: the same file given twice plays twice.
    for (const Path& video : videos) parts.push_back({.file = video});
    return engine::JoinVideos(std::move(parts),
                              {.file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                               .width = width,
                               .height = height},
                              std::move(progress), std::move(music));
}

engine::Answer<Path> DDRecorder::TranscodeVideoFile(const Path& video, int width, int height,
                                                    int bitRate,
                                                    std::function<void(float)> progress) {
    return engine::JoinVideos({{.file = video}},
                              {.file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                               .width = width,
                               .height = height,
                               .bitRate = bitRate},
                              std::move(progress));
}

}  // namespace QuveloHesparo
