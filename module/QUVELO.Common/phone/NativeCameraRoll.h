#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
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

    /// Where pictures and videos of an album are saved: in the module's own folder if the phone doesn't tell. It
    /// may not be there yet.
    static std::string CameraRollPath(const std::string& title);
    /// Pictures or videos, not both: then it is false and nobody calls back.
    static engine::Result<bool> PickMedia(
        const std::string& title, bool includeImage, bool includeVideo,
        std::function<void(bool isValid, bool isVideo, std::string path)> pickedMedia,
        int imageMaxSize);
    static engine::Result<std::vector<Media>> GetRecentCameraRollMedias(int count, int offset,
                                                                        bool withVideo);
    /// A file, made smaller if it is larger.
    static engine::Result<std::string> GetCameraRollMedia(const Media& media, int maxSize);
    /// All of them, or none when one is missing.
    static engine::Result<> SaveToCameraRoll(const std::vector<std::string>& files);
    static engine::Result<ImageProperty> GetImageProperty(const std::string& path);
    /// Without a size and a length when the phone can't read it.
    static VideoProperty GetVideoProperty(const std::string& path);
    /// None for a file that nobody can read.
    static engine::Shared<engine::Texture> LoadImageAtPath(const std::string& loadPath);
};
