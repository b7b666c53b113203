#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Camera.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Draws the room that an avatar's description names: as the background of the camera on its object, or on the model
/// there. It is drawn anew only when something has changed.
class QuveloRoomRenderer : public engine::Component {
public:
    static constexpr int Order = 250;

    /// Whose room it is.
    engine::Ref<QuveloContext> context;
    engine::Color color{1, 1, 1, 1};
    float fill = 1;

    void SetColor(engine::Color value);
    /// How much of the room's things is there, 0 to 1.
    void SetFill(float value);
    /// Covers the room while its own picture is on the way.
    void SetPlaceholder(engine::Shared<engine::Texture> texture);
    void ClearPlaceholder();
    float PlaceHolderFill() const { return placeHolderFill_; }
    void SetPlaceHolderFill(float value);

    /// Puts the model behind the avatar so that it fills the view, and the avatar before it. The padding, in pixels,
    /// stays free below. Without a camera the main one.
    void FitToCamera(engine::Camera* camera = nullptr, float backgroundPadding = 0,
                     float backgroundScale = 1, float backgroundOffset = 0);
    /// Moves the avatar to a point of the background, 0 to 1.
    static void UpdateCharacter(engine::SceneObject& avatar, const engine::Camera& camera,
                                float backgroundScale, engine::Vector2 backgroundPoint);

    const engine::Shared<engine::Material>& Material() const { return material_; }
    /// Square; empty until it has started.
    const engine::Shared<engine::RenderTarget>& Texture() const { return texture_; }

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    /// A picture in its place.
    struct Layer {
        QuveloPropertyFlag flag;
        std::string name;
        /// From the top left, in shares of the room.
        engine::Vector2 offset;
        engine::Vector2 scale;
        float alpha = 0;
        engine::Shared<engine::Texture> texture{};
        engine::Rect bounds{0, 0, 1, 1};
        /// Of the description, as the picture shows it.
        std::string value{};
        engine::Ref<engine::Asset> asset{};
    };
    /// Until something new is there, the old pictures stay.
    void FollowDescription();
    void UpdateTexture(Layer& layer);
    void Apply(const Layer& layer);
    Layer& Placeholder() { return layers_.back(); }

    engine::Shared<engine::Material> material_;
    engine::Shared<engine::RenderTarget> texture_;
    std::shared_ptr<const engine::CommandList> commands_;
    std::vector<Layer> layers_;
    float placeHolderFill_ = 0;
    bool isDirty_ = true;
    /// It has had its first pictures.
    bool isFurnished_ = false;
};

}  // namespace Quvelo
