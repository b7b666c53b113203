#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Texture.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

class QuveloContext;

/// A pose and a face for an avatar, and what surrounds it. It travels inside the PNG of its artwork.
class QuveloSticker {
public:
    struct Decoration {
        std::string image;
        float x = 0;
        float y = 0;
        float w = 0;
        float h = 0;
        float rotation = 0;
        /// Left is right. Written only then, as others don't know of it.
        std::optional<bool> flipped = {};
    };
    std::string id;
    std::string name;
    std::vector<QuveloMetadata::BlendShapeItem> blendShapes;
    /// Of what holds the avatar.
    engine::Vector3 position{0, 0, 0};
    engine::Quaternion rotation{};
    /// The pose of a human figure.
    std::vector<float> muscles;
    engine::Vector3 bodyPosition{0, 0, 0};
    engine::Quaternion bodyRotation{};
    std::string background;
    std::vector<Decoration> decorations;

    static constexpr const char* DATA_CATEGORY = "user_stickers";
    static constexpr const char* CACHE_CATEGORY = "stickers_cache";
    /// From where its picture is taken, looking back at the avatar.
    static constexpr engine::Vector3 DefaultCameraPosition{0, 0.98F, 0.858F};
    static constexpr engine::Vector3 DefaultCameraAngles{0, 180, 0};

    static std::vector<uint8_t> EncodeWithQVLSChunk(const engine::ImageView& picture,
                                                    std::string_view json);
    struct Decoded {
        engine::Image picture;
        /// Empty for an ordinary picture.
        std::string json;
    };
    static engine::Result<Decoded> DecodeWithQVLSChunk(std::span<const uint8_t> png);

    struct Loaded;
    /// The texture is only there when it is asked for.
    static engine::Answer<Loaded> Load(std::string id, std::string_view url, bool loadTexture);

    /// Without a sticker the face goes neutral. `poseOnly` leaves the face as it is.
    static void ApplyPoseAndBlendShapes(QuveloContext& context, const QuveloSticker* sticker,
                                        bool poseOnly, bool applyRootTransform);
};

struct QuveloSticker::Loaded {
    std::optional<QuveloSticker> sticker;
    engine::Shared<engine::Texture> texture;
};

}  // namespace Quvelo
