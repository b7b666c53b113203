#include "module/KIVRA/recorder/EncoderForAndroid.h"

#include <array>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/jobs/Jobs.h"

namespace Quvelo::VideoRecorder {

using engine::ShellValue;

namespace {

constexpr const char* className = "com.tarnel.kivra.androidrecorder.VideoRecorder";

int64_t AddressOf(const void* data) { return int64_t(reinterpret_cast<intptr_t>(data)); }

}  // namespace

template <typename... Values>
ShellValue EncoderForAndroid::Call(const char* method, Values&&... values) const {
    const std::array<ShellValue, sizeof...(Values)> all{
        ShellValue(std::forward<Values>(values))...};
    return encoder_->Call(method, all);
}

std::shared_ptr<EncoderForAndroid> EncoderForAndroid::Create() {
    try {
        auto activity = engine::Shell::Call("android.app.Activity", "currentActivity");
        std::shared_ptr<EncoderForAndroid> made(
            new EncoderForAndroid(engine::Shell::Create(className, activity)));
        ShellValue supports = made->Call("supportsYUV420P");
        return supports.Kind() == engine::ShellKind::Bool && supports.To<bool>() ? made : nullptr;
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
    ShellValue begun =
        Call("startEncoding", recording.path, int32_t(recording.width), int32_t(recording.height),
             frameRate, int32_t(recording.audioChannels), int32_t(recording.audioFreq),
             int32_t(recording.orientation), int32_t(recording.bitRate));
    isRecording_ = begun.Kind() != engine::ShellKind::Bool || begun.To<bool>();
    return isRecording_;
}

void EncoderForAndroid::OnReceiveVideoData(engine::Image frame) {
    frames_.push_back(engine::Jobs::Run([frame = std::move(frame)] { return ToYUV420(frame); }));
}

void EncoderForAndroid::OnReceiveAudioData(std::span<const float> block) {
    std::lock_guard guard(lock_);
    sound_.insert(sound_.end(), block.begin(), block.end());
}

void EncoderForAndroid::ProcessRecording() {
    while (!frames_.empty() && frames_.front().Ready()) {
        auto frame = frames_.front().Get();
        frames_.pop_front();
        // The shell takes what it needs before the call returns.
        if (frame) Call("sendVideoFrame", AddressOf(frame->data()), int32_t(frame->size()));
    }
    std::vector<float> sound;
    {
        std::lock_guard guard(lock_);
        std::swap(sound, sound_);
    }
    if (!sound.empty()) {
        Call("sendAudioFrame", AddressOf(sound.data()), int32_t(sound.size() * sizeof(float)));
    }
    Call("tick");
}

void EncoderForAndroid::OnStopRecording() {
    isRecording_ = false;
    frames_.clear();
    Call("stopEncoding");
}

std::vector<uint8_t> EncoderForAndroid::ToYUV420(const engine::Image& frame) {
    auto width = size_t(frame.width);
    auto height = size_t(frame.height);
    std::vector<uint8_t> planes(width * height * 3 / 2);
    uint8_t* light = planes.data();
    uint8_t* blue = light + width * height;
    uint8_t* red = blue + width * height / 4;
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* row = &frame.pixels[(height - 1 - y) * width * 4];
        for (size_t x = 0; x < width; ++x) {
            const uint8_t* p = row + x * 4;
            *light++ = uint8_t((66 * p[0] + 129 * p[1] + 25 * p[2] + 0x1080) >> 8);
        }
        if (y % 2 != 0) continue;
        const uint8_t* next = row - width * 4;
        for (size_t x = 0; x + 1 < width; x += 2) {
            int sum[3];
            for (size_t i = 0; i < 3; ++i) {
                const size_t at = x * 4 + i;
                sum[i] = (row[at] + row[at + 4] + next[at] + next[at + 4] + 2) / 4;
            }
            *blue++ = uint8_t((-38 * sum[0] - 74 * sum[1] + 112 * sum[2] + 0x8080) >> 8);
            *red++ = uint8_t((112 * sum[0] - 94 * sum[1] - 18 * sum[2] + 0x8080) >> 8);
        }
    }
    return planes;
}

}  // namespace Quvelo::VideoRecorder
