#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/MotionGraph.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/DataAsset.h"
#include "module/QUVELO/description/QuveloPropertyFlag.h"
#include "module/app/studio/preview/QuveloCamera.h"

class BlendShapeControllerDefinition;

/// The colour that is applied, and the one that stands for it.
struct PreviewableColor {
    engine::Color color{1, 1, 1, 1};
    engine::Color previewColor{1, 1, 1, 1};
    bool operator==(const PreviewableColor&) const = default;
};

/// What a part of the avatar can be coloured with: some to begin with, and all.
class ShopColors : public engine::DataAsset {
public:
    bool isFiveColumns = false;
    std::vector<PreviewableColor> presets;
    std::vector<PreviewableColor> colors;
};

/// What a shop has, in two levels. What somebody has seen of it is kept as a version, 0 at first.
class ShopCategories : public engine::DataAsset {
public:
    enum class CustomType : int32_t { NONE, MY, WISH, HOT, NEW, OTHERS, EVENT };

    struct SubCategory {
        /// Its contents have it in the catalogue.
        std::string keyword;
        engine::Shared<ShopColors> colors;
        QuveloPropertyFlag property = QuveloPropertyFlag::None;
        engine::Shared<BlendShapeControllerDefinition> blendShapes;
        bool hasDefault = false;
        bool isPreset = false;
        bool isDeform = false;
        std::string customAnimation;
        QuveloCamera::PositionType cameraPosition = QuveloCamera::PositionType::Unknown;
        std::vector<std::string> searchKeywords;
        /// Not kept.
        bool hasNew = false;

        bool hasColors() const { return colors && !colors->colors.empty(); }
        int64_t ContentsVersion() const;
        void SetContentsVersion(int64_t version) const;
    };
    struct Category {
        std::string name;
        engine::Shared<engine::Texture> onIcon;
        engine::Shared<engine::Texture> offIcon;
        CustomType customType = CustomType::NONE;
        int32_t defaultIndex = 0;
        std::vector<SubCategory> subCategories;
        /// Not kept.
        bool hasNew = false;

        int64_t ContentsVersion() const;
        void SetContentsVersion(int64_t version) const;
        std::string ContentsCreatorsVersion() const;
        /// An empty one changes nothing.
        void SetContentsCreatorsVersion(const std::string& version) const;
        /// What its tab says.
        std::string DisplayName(const SubCategory& sub) const;
    };

    std::string categoryName;
    bool showColors = false;
    bool canUndo = false;
    QuveloCamera::PositionType cameraPosition = QuveloCamera::PositionType::Full;
    int32_t defaultIndex = 0;
    std::vector<Category> categories;
    engine::Shared<engine::MotionGraph> animatorController;

    struct Found {
        const Category* category = nullptr;
        const SubCategory* subCategory = nullptr;
        explicit operator bool() const { return category != nullptr; }
    };
    /// In any letter case.
    Found GetCategory(std::string_view main, std::string_view sub) const;
    int64_t ContentsVersion() const;
    void SetContentsVersion(int64_t version) const;
};
