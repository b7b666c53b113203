/*
 * Grades the phone's memory, graphics and processor once, at the first use, and derives limits for
 * pictures, video and sound from the weakest of them. The device is copied along with the grades,
 * so later changes to it have no effect.
 */
#include "module/KIVRA/ACConst.h"

#include <algorithm>
#include <array>

#include "engine/base/Format.h"
#include "engine/base/Ref.h"
#include "engine/device/Device.h"

ENGINE_ENUM(KIVRA::ARSystemGrade, Unknown, F, C, B, A, S)

namespace KIVRA {

namespace {

using enum ARSystemGrade;

/// What lies above them is S, A, B or C.
using Limits = std::array<int, 4>;

ARSystemGrade GradeOf(int value, const Limits& limits) {
    // A phone that doesn't tell counts as a middling one.
    if (value <= 0) return B;
    constexpr std::array grades{S, A, B, C};
    for (size_t i = 0; i < limits.size(); ++i) {
        // A limit itself isn't enough: memory of 3071 is B, 3072 is A.
        if (value > limits[i]) return grades[i];
    }
    return F;
}

struct Grades {
    engine::Device device = engine::Device::Now();
    // An unknown speed counts as 1024, so that the number of processors still decides: four make
    // 4096, which is S.
    int megahertz = device.processorMhz > 0 ? device.processorMhz : 1024;
    ARSystemGrade memory = GradeOf(device.memoryMb, {4095, 3071, 2547, 1023});
    ARSystemGrade graphics = GradeOf(device.graphicsMb, {2047, 1023, 767, 511});
    ARSystemGrade processor = GradeOf(megahertz * device.processors, {4095, 2047, 1023, 511});
};
engine::Global<Grades> grades;

// That is C or F; B escapes these limits but still counts as a low device.
bool IsLowest() { return ACConst::RecordingGrade() < B; }

}  // namespace

// The lesser is the worse one, as the grades are declared in rising order.
ARSystemGrade ACConst::Grade() { return std::min(grades->memory, grades->processor); }
ARSystemGrade ACConst::RecordingGrade() { return std::min(Grade(), grades->graphics); }

int ACConst::APP_TARGET_CAMERA_FPS() { return APP_CHECK_LOW_DEVICE() ? 24 : 30; }
int ACConst::APP_SAVE_RESOLUTION_WIDTH() { return IsLowest() ? 480 : 720; }
int ACConst::APP_MAX_SCREEN_WIDTH() { return IsLowest() ? 480 : 720; }
int ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE() { return APP_CHECK_LOW_DEVICE() ? 720 : 1024; }
int ACConst::APP_SAVE_VIDEO_BITRATE() { return IsLowest() ? 2'000'000 : 3'250'000; }
int ACConst::APP_AUDIO_CHANNEL() { return IsLowest() ? 1 : 2; }

std::string ACConst::Dump() {
    const engine::Device& device = grades->device;
    return engine::Format(
        "[System Grades]\nMemory Grade : {0}({1})\nGPU Grade : {2}({3})\nProcessor Grade : {4}({5} "
        "* {6})",
        grades->memory, device.memoryMb, grades->graphics, device.graphicsMb, grades->processor,
        device.processorMhz, device.processors);
}

}  // namespace KIVRA
