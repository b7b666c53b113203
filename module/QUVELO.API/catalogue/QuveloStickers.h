#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// A small picture of the user's avatar.
struct QuveloStickerModel {
    std::string userId;
    std::string id;
    /// On the CDN; the path of an asset for local ones.
    std::string image;
    /// Milliseconds since 1970 UTC.
    int64_t created = 0;
    bool isLocal = false;

    std::string ImageURL() const;
};

struct QuveloStickers {
    std::vector<QuveloStickerModel> stickers;
};
