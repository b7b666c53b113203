#pragma once

#include <array>

#include "engine/base/Math.h"
#include "module/app/camera/save/UnkeptFilms.h"

/// What cameras and editors agree on.
struct CameraConst {
    static constexpr const char* DefaultActionModeBooth = "VIDEOBOOTH_483";
    static constexpr const char* DefaultRoomModeBooth = "VIDEOBOOTH_ANI_62";
    /// The background's id, and the key of whether somebody has seen that there is one.
    static constexpr const char* ColorPicker = "COLOR_PICKER";

    /// Pixels.
    static constexpr int APP_MAX_FEED_VIDEO_WIDTH = 1080;
    /// Bytes.
    static constexpr int MAX_VIDEO_SIZE_FOR_FEED = 30'000'000;
    static constexpr float APP_SOUND_VOLUME = 0.5F;
    static constexpr float APP_BGM_VOLUME = 0.5F;

    // Seconds.

    static constexpr double MaxRecordSecs = 60;
    /// Filming ends so much earlier, as the last picture and sound last a while: editors take no longer film as it is.
    static constexpr double RecordEndSecs = 0.2;
    static constexpr double MinRecordSecs = UnkeptFilms::shortest;
    static constexpr double DefaultVideoDuration = 60;
    static constexpr double DefaultBoothVideoDuration = 10;
    static constexpr double MinItemDuration = 5;

    /// In the order in which they are listed.
    static const std::array<engine::Color, 42>& BackgroundColors();
};
