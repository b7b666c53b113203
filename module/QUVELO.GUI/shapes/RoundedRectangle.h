#pragma once

#include "engine/base/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

/// A picture with round corners, a border, a partial fill and an icon in its middle.
class RoundedRectangle : public engine::Graphic {
public:
    enum class EFillType : int32_t { ALPHA, CIRCLE, HORIZONTAL, VERTICAL };

    engine::Shared<engine::Texture> texture;
    engine::Shared<engine::Texture> icon;
    engine::Color iconColor{0, 0, 0, 0};
    float iconScale = 1;
    EFillType fillType = EFillType::ALPHA;
    float fillAmount = 1;
    float borderWidth = 0;
    engine::Color borderColor{0, 0, 0, 0};
    bool isCircle = false;
    /// Of the corners: top left, top right, bottom right, bottom left.
    engine::Vector4 modifier{0, 0, 0, 0};
    float falloffDistance = 1;
    bool isPremultiplied = false;
    /// The picture fills all of it and loses its edges.
    bool isCover = false;

    void OnFill(engine::UiMesh& mesh) override;
    void OnDisable() override { material = {}; }

    /// What the shader is told; equal ones share a material.
    struct Settings {
        bool hasIcon = false;
        engine::Shared<engine::Texture> icon;
        float pixelSize = 1;
        float fillAmount = 1;
        float borderWidth = 0;
        engine::Color borderColor;
        EFillType fillType = EFillType::ALPHA;
        engine::Vector4 radii;
        bool isPremultiplied = false;
        engine::Vector2 aspect{1, 1};
        bool operator==(const Settings&) const = default;
        void Apply(engine::Material& material) const;
    };

protected:
    bool HasChanged(float scale) override;
    virtual engine::Color ShownColor() const { return color; }
    virtual engine::Color ShownIconColor() const { return iconColor; }

private:
    Settings Now() const;
    struct Look {
        uint32_t texture = 0;
        uint32_t icon = 0;
        engine::Color color;
        engine::Color iconColor;
        float iconScale = 0;
        bool operator==(const Look&) const = default;
    };
    Settings settings_;
    Look look_;
};
