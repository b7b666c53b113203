#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/app/camera/save/QuveloShareController.h"

/// What the shell gets of a post, by these names.
struct UploadData {
    Medium::MediaType mediaType = Medium::MediaType::PHOTO;
    std::string contentPath;
    /// These two are made for whatever isn't a photo.
    std::string thumbPath;
    std::string gifPath;
    /// Who can be seen.
    std::vector<QuveloPhotoBoothCharacter> members;
    std::string analyticsData;
    std::string hashTag;
    std::vector<std::string> booths;
    int32_t contentWidth = 0;
    int32_t contentHeight = 0;
    int32_t contentRotation = 0;
    /// 0: as large as the content.
    int32_t thumbWidth = 0;
    int32_t thumbHeight = 0;
    /// Of a video of up to a minute.
    int32_t minThumbCellCount = 0;
    /// Where the user came from; "gallery" for what was picked there.
    std::string place;
    int32_t sourceType = 0;
};

/// Posts media to the product's feed, which is the shell's.
class QuveloNativeFeed {
public:
    /// Tells the user what came of it. False when it wasn't posted.
    static engine::RoutineOf<bool> Upload(UploadData data);
    /// Pictures of a video for a row, one after the other: `count` of its first minute, as many more as it is longer. They
    /// fill the size. `made` also hears how many there will be. False: there are none.
    static engine::RoutineOf<bool> GetVideoThumbs(
        std::filesystem::path video, int count, engine::Vector2 size,
        std::function<void(engine::Image thumb, size_t all)> made);
};
