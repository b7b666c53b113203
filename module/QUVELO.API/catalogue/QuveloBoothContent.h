#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Texture.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.API/catalogue/QuveloBanners.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

/// Flags: where a booth may be used.
enum class QuveloBoothContentVisibility : uint8_t {
    None = 0,
    Booth = 1,
    Camera = 2,
    AR = 4,
    Live = 8,
    ARCamera = 6,
    All = 15
};

class QuveloBoothConstants {
public:
    enum class ShareType : uint8_t { CAMERA_ROLL, TARNEL, OTHER };
    /// Flags: how much of the figures is seen.
    enum class CameraType : uint8_t {
        None = 0,
        CloseUp = 1,
        Medium = 2,
        Knee = 4,
        Full = 8,
        All = 15
    };
    enum class BoothType : uint8_t { UNSUPPORTED, PHOTO, VIDEO, QUVELOMOJI, GALLERY, RANDOM };

    static constexpr int DEFAULT_WIDTH = 720;
    static constexpr int DEFAULT_HEIGHT = 720;
    static constexpr const char* CHARACTER_LAYER_NAME = "Character";
    static int CHARACTER_LAYER();
    static const std::vector<engine::Color>& BACKGROUND_COLORS();
};

/// A template for photos or videos into which avatars are put.
class QuveloBoothContent : public FilterableContent {
public:
    std::string type;
    std::string id;
    /// Also its code.
    std::string title;
    /// What it changes of the avatars' descriptions.
    std::string metadataOverride;
    std::vector<std::string> defaultCharacterHashCodes;
    bool allowTransparency = false;
    bool can3DTransform = false;
    bool lockTransforms = false;
    float scalable = 0;
    int32_t maxUserCount = 0;
    /// Its asset and its keywords. Without one it can't be shown.
    std::optional<QuveloContent> content;
    float aspectRatio = 0;
    bool ignoreRootTransform = false;
    std::string thumbnail;
    std::vector<std::string> cameraType;
    std::vector<std::string> visibility;
    std::optional<QuveloBanner> banner;
    std::string json;

    /// An editor has changed it.
    bool IsChanged = false;

    QuveloBoothContentVisibility Visibility() const;
    bool CanUseBooth() const;
    bool CanUseCamera() const;
    QuveloBoothConstants::CameraType CameraType() const;
    QuveloBoothConstants::BoothType BoothType() const;

    bool IsValid() const override;
    /// Also at one of these places.
    bool IsValid(QuveloBoothContentVisibility places) const;

    friend bool operator==(const QuveloBoothContent& a, const QuveloBoothContent& b) {
        return a.id == b.id;
    }

    /// All of it from the service.
    static QuveloServiceRequest<QuveloBoothContent> GetContent(std::string_view contentId);
};

/// Booths under one title.
struct QuveloBoothSection {
    std::string title;
    std::string description;
    std::string thumbnail;
    bool recommendedOnly = false;
    std::vector<QuveloBoothContent> contents;
};

struct QuveloBoothReferrer {
    engine::Shared<engine::Texture> texture;
    QuveloBoothContent content;
};
