#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"

/// The phone's gallery, and other applications that take what comes from it.
class NativeCameraRoll {
public:
    struct Media {
        std::string id;
        bool isVideo = false;
        int32_t duration = 0;
    };
    struct ImageProperty {
        int32_t width = 0;
        int32_t height = 0;
        int32_t rotation = 0;
    };
    struct VideoProperty {
        int32_t width = 0;
        int32_t height = 0;
        /// Milliseconds.
        int32_t duration = 0;
        int32_t rotation = 0;
    };

    /// Where pictures and videos of an album are saved. The folder may not be there yet.
    static std::string CameraRollPath(const std::string& title);
    /// Pictures or videos, not both: then it is false and nobody calls back.
    static bool PickMedia(
        const std::string& title, bool includeImage, bool includeVideo,
        std::function<void(bool isValid, bool isVideo, std::string path)> pickedMedia,
        int imageMaxSize);
    static std::vector<Media> GetRecentCameraRollMedias(int count, int offset, bool withVideo);
    /// A file, made smaller if it is larger.
    static std::string GetCameraRollMedia(const Media& media, int maxSize);
    /// True when all have been saved; a missing one stops it before it begins.
    static bool SaveToCameraRoll(const std::vector<std::string>& files);
    static std::optional<ImageProperty> GetImageProperty(const std::string& path);
    /// Without a size and a length when the phone can't read it.
    static VideoProperty GetVideoProperty(const std::string& path);
    /// None for a file that nobody can read.
    static engine::Shared<engine::Texture> LoadImageAtPath(const std::string& loadPath);
};
