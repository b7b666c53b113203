#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/graphics/Image.h"
#include "engine/scene/Routine.h"

/// What a camera or an editor has made: a picture, or else a file.
struct Medium {
    enum class MediaType : int32_t { PHOTO, VIDEO, GIF };

    MediaType type = MediaType::PHOTO;
    engine::Image picture;
    std::filesystem::path file;
};

/// Saves media into the phone's gallery and hands them to other applications. Both ask for the permission first, and
/// tell the user when there is none.
class QuveloShareController {
public:
    /// A copy in the gallery's album.
    static engine::RoutineOf<engine::Result<std::filesystem::path>> SaveToCameraRoll(Medium medium);
    /// What already lies in the album goes from there. True once the user is asked who gets it; else the user has read
    /// why not.
    static engine::RoutineOf<bool> ShareToOther(Medium medium, std::string text);

    static engine::RoutineOf<bool> EnsurePermission();
    /// Why something couldn't be made or saved: the phone is full, or the reason in that text.
    static std::string_view FailureText(std::string_view text = "COMMON_FAIL_SAVE_TEMPORAL");
    static void TellFailure(std::string_view text = "COMMON_FAIL_SAVE_TEMPORAL");
    /// Under a new name that begins so; pictures become PNG.
    static engine::RoutineOf<engine::Result<std::filesystem::path>> SaveToFile(
        Medium medium, std::filesystem::path folder, std::string name = "QUVELO_");
    /// By the ending; "" for what nobody knows.
    static std::string GetMimeType(const std::filesystem::path& file);
};
