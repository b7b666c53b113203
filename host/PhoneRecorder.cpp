#include "host/PhoneRecorder.h"

#include <algorithm>
#include <utility>

#include "engine/base/Time.h"

using engine::ShellValue;
using Values = std::span<const ShellValue>;

namespace {

template <typename T>
std::span<const T> At(Values values) {
    auto address = reinterpret_cast<const T*>(intptr_t(values[0].To<int64_t>()));
    return {address, size_t(values[1].To<int32_t>()) / sizeof(T)};
}

uint8_t Byte(int value) { return uint8_t(std::clamp((value + 128) >> 8, 0, 255)); }

}  // namespace

PhoneRecorder::PhoneRecorder(engine::ShellRecord& shell) {
    const std::string recorder = "com.tarnel.kivra.androidrecorder.VideoRecorder.";
    for (const char* often : {"tick", "sendVideoFrame", "sendAudioFrame"}) {
        shell.unrecorded.insert(often);
    }
    shell.Answer(recorder + "supportsYUV420P", true);
    shell.Answer(recorder + "startEncoding", [this](Values values) {
        Begin(values);
        return ShellValue(writer_ != nullptr);
    });
    shell.Answer(recorder + "sendVideoFrame", [this](Values values) {
        if (writer_) AddPicture(At<uint8_t>(values).data());
        return ShellValue();
    });
    shell.Answer(recorder + "sendAudioFrame", [this](Values values) {
        if (writer_ && channels_ > 0) writer_->AddSound(At<float>(values), channels_, rate_);
        return ShellValue();
    });
    shell.Answer(recorder + "stopEncoding", [this](Values) {
        if (writer_) std::ignore = writer_->Finish();
        writer_.reset();
        return ShellValue();
    });
}

/// Path, width, height, frame rate, channels, rate, turn, bit rate.
void PhoneRecorder::Begin(Values values) {
    auto number = [&values](size_t place) { return values[place].To<int32_t>(); };
    width_ = number(1);
    height_ = number(2);
    channels_ = number(4);
    rate_ = number(5);
    began_ = engine::Time::Real();
    hasPicture_ = false;
    auto opened = engine::VideoWriter::Open({.file = values[0].To<std::string>(),
                                             .width = width_,
                                             .height = height_,
                                             .frameRate = float(number(3)),
                                             .bitRate = number(7),
                                             .sound = channels_ > 0,
                                             .turn = number(6)});
    writer_ = opened ? std::move(*opened) : nullptr;
}

void PhoneRecorder::AddPicture(const uint8_t* planes) {
    auto width = size_t(width_);
    auto height = size_t(height_);
    const uint8_t* blue = planes + width * height;
    const uint8_t* red = blue + width * height / 4;
    engine::Image picture(width_, height_);
    for (size_t y = 0; y < height; ++y) {
        uint8_t* pixel = &picture.pixels[(height - 1 - y) * width * 4];
        for (size_t x = 0; x < width; ++x, pixel += 4) {
            size_t color = y / 2 * (width / 2) + x / 2;
            int light = 298 * (planes[y * width + x] - 16);
            int u = blue[color] - 128;
            int v = red[color] - 128;
            pixel[0] = Byte(light + 409 * v);
            pixel[1] = Byte(light - 100 * u - 208 * v);
            pixel[2] = Byte(light + 516 * u);
            pixel[3] = 255;
        }
    }
    // The first one is seen from the beginning, however late it comes.
    writer_->Add(picture, std::exchange(hasPicture_, true) ? engine::Time::Real() - began_ : 0);
}
