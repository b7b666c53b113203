#pragma once

#include <cstdint>
#include <string>

namespace KIVRA {

/// What a phone can do; more is better.
enum class ARSystemGrade : int32_t { Unknown, F, C, B, A, S };

/// What follows from the phone's grade. Fixed at the first use.
class ACConst {
public:
    /// By memory and processor.
    static ARSystemGrade Grade();
    /// By its graphics too.
    static ARSystemGrade RecordingGrade();

    /// Of an edited photo, which keeps its pixels up to here.
    static int APP_MAX_PHOTO_SIDE() { return APP_CHECK_LOW_DEVICE() ? 2048 : 4096; }
    static bool APP_CHECK_LOW_DEVICE() { return RecordingGrade() < ARSystemGrade::A; }
    static int APP_TARGET_CAMERA_FPS();
    static int APP_SAVE_RESOLUTION_WIDTH();
    static int APP_MAX_SCREEN_WIDTH();
    static int APP_MAX_SCREEN_WIDTH_FOR_IMAGE();
    static int APP_SAVE_VIDEO_BITRATE();
    static int APP_AUDIO_CHANNEL();

    /// For the log.
    static std::string Dump();
};

}  // namespace KIVRA
