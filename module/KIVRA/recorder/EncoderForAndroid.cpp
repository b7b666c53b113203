/*
 * Feeds a recorder in the phone's shell with pictures and sound, by the addresses of buffers held
 * here. Jobs convert the pictures, which wait in a queue in their order, while sound gathers
 * behind a lock. ProcessRecording hands over both and then calls the shell's tick.
 * OnStartRecording has to come first, because later calls go by the channels and the length it was
 * given.
 */
#include "module/KIVRA/recorder/EncoderForAndroid.h"

#include <libyuv/convert.h>
#include <libyuv/convert_from_argb.h>

#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"

namespace Quvelo::VideoRecorder {

using engine::ShellValue;

namespace {

constexpr const char* className = "com.tarnel.kivra.androidrecorder.VideoRecorder";

// The shell gets a bare number, so the buffer behind it must live until the call returns.
int64_t AddressOf(const void* data) { return int64_t(reinterpret_cast<intptr_t>(data)); }

}  // namespace

template <typename... Values>
ShellValue EncoderForAndroid::Call(const char* method, Values&&... values) const {
    return engine::Shell::CallOn(encoder_, method, std::forward<Values>(values)...);
}

std::shared_ptr<EncoderForAndroid> EncoderForAndroid::Create() {
    try {
        std::shared_ptr<EncoderForAndroid> made(
            new EncoderForAndroid(engine::Shell::Create(className, engine::Shell::Activity())));
        ShellValue supports = made->Call("supportsYUV420P");
        if (supports.Kind() != engine::ShellKind::Bool) return nullptr;
        made->takesPlanes_ = supports.To<bool>();
        return made;
    } catch (const engine::ShellError&) {
        return nullptr;
    }
}

EncoderForAndroid::EncoderForAndroid(std::shared_ptr<engine::ShellTarget> encoder)
    : encoder_(std::move(encoder)) {}

EncoderForAndroid::~EncoderForAndroid() {
    if (!isRecording_) return;
    try {
        OnStopRecording();
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(error.what());
    }
    engine::Files::Delete(recording_.path);
}

bool EncoderForAndroid::OnStartRecording(const Recording& recording) {
    constexpr int32_t frameRate = 30;
    recording_ = recording;
    began_ = engine::Time::Real();
    ShellValue begun =
        Call("startEncoding", recording.path, int32_t(recording.width), int32_t(recording.height),
             frameRate, int32_t(recording.audioChannels), int32_t(recording.audioFreq),
             int32_t(recording.orientation), int32_t(recording.bitRate));
    // Only a Bool that is false means no. An answer of another kind counts as begun.
    isRecording_ = begun.Kind() != engine::ShellKind::Bool || begun.To<bool>();
    return isRecording_;
}

void EncoderForAndroid::OnReceiveVideoData(engine::Image frame) {
    // The job owns the picture and a copy of the flag, so it touches nothing of this object.
    frames_.push_back(engine::Jobs::Run(
        [frame = std::move(frame), planes = takesPlanes_] { return ToYUV420(frame, planes); }));
}

void EncoderForAndroid::OnReceiveAudioData(std::span<const float> block, int channels) {
    // Stereo for a film with one channel gives a step of 2: from left, right, left, right only the
    // two left values are kept.
    const int step = channels > recording_.audioChannels ? channels : 1;
    std::lock_guard guard(lock_);
    for (size_t i = 0; i < block.size(); i += size_t(step)) sound_.push_back(block[i]);
}

void EncoderForAndroid::ProcessRecording() {
    // Stops at the first picture that isn't ready, even if later ones are, so they never change
    // places.
    while (!frames_.empty() && frames_.front().Ready()) {
        auto frame = frames_.front().Get();
        frames_.pop_front();
        const bool isLate =
            recording_.seconds >= 0 && engine::Time::Real() - began_ >= recording_.seconds;
        // The shell takes what it needs before the call returns.
        if (frame && !isLate)
            Call("sendVideoFrame", AddressOf(frame->data()), int32_t(frame->size()));
    }
    SendSound();
    Call("tick");
}

void EncoderForAndroid::SendSound() {
    std::vector<float> sound;
    {
        // The swap keeps the lock short: whoever brings sound doesn't wait for the shell.
        std::lock_guard guard(lock_);
        std::swap(sound, sound_);
    }
    if (!sound.empty()) {
        Call("sendAudioFrame", AddressOf(sound.data()), int32_t(sound.size() * sizeof(float)));
    }
}

void EncoderForAndroid::OnStopRecording() {
    isRecording_ = false;
    // Pictures that weren't handed over are dropped. Gathered sound isn't sent here either, so
    // SendSound has to come before.
    frames_.clear();
    Call("stopEncoding");
}

std::vector<uint8_t> EncoderForAndroid::ToYUV420(const engine::Image& frame, bool inPlanes) {
    const int width = frame.width;
    const int height = frame.height;
    const size_t size = size_t(width) * size_t(height);
    // One byte of light for each pixel and a quarter of that for each colour: 64 by 64 needs 4096
    // + 1024 + 1024 = 6144 bytes. Width and height have to be even, as the colours have half of
    // each.
    std::vector<uint8_t> planes(size * 3 / 2);
    uint8_t* blue = planes.data() + size;
    // The picture's rows begin at the bottom.
    if (inPlanes) {
        // A negative height makes libyuv turn the picture over. Its ABGR has red as the first byte
        // in memory.
        libyuv::ABGRToI420(frame.pixels.data(), width * 4, planes.data(), width, blue, width / 2,
                           blue + size / 4, width / 2, width, -height);
    } else {
        libyuv::ABGRToNV12(frame.pixels.data(), width * 4, planes.data(), width, blue, width, width,
                           -height);
    }
    return planes;
}

}  // namespace Quvelo::VideoRecorder
