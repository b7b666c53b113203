#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/scene/Routine.h"
#include "module/app/world/capture/ICapture.h"

namespace QuveloWorld {

/// Posts what was taken of the world to the feed, with a text that fits it.
class FeedPost {
public:
    struct Content {
        ICapture::ContentType type{};
        /// Of a film, the picture that stands for it.
        engine::Image picture;
        std::filesystem::path film;
        /// Accounts on the picture, without the user's.
        std::vector<std::string> mentions;
    };
    /// False when it couldn't be posted; the user has been told.
    static engine::RoutineOf<bool> Send(Content content);
    /// Another one of three each time.
    static std::string GetContentString(ICapture::ContentType type);
};

}  // namespace QuveloWorld
