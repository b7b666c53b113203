/*
 * Composes a room from the pictures in an avatar's description and shows it behind the avatar.
 * OnStart sets up one material with a layer for each part of the room and a placeholder on top of
 * the list. Setters and changes in the description write to the material and mark the room as
 * dirty; OnLateFrame then draws it once into a square texture. On a camera's object a command
 * copies that texture in before the opaque things, while a model there wears the material itself
 * and is placed by FitToCamera.
 */
#include "module/QUVELO/photo/QuveloRoomRenderer.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"

ENGINE_COMPONENT(Quvelo::QuveloRoomRenderer, "Quvelo.QuveloRoomRenderer", context, color, fill)

namespace Quvelo {

using engine::Rect;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;
using enum QuveloPropertyFlag;

namespace {

engine::Shared<engine::Mesh> Quad(float size) {
    float half = size / 2;
    engine::Geometry quad;
    quad.positions = {{-half, -half, 0}, {half, half, 0}, {half, -half, 0}, {-half, half, 0}};
    quad.uv = {{0, 0}, {1, 1}, {1, 0}, {0, 1}};
    // Corners 0 and 1 are the lower left and the upper right, which both triangles share.
    quad.parts = {{0, 1, 2, 1, 0, 3}};
    auto mesh = engine::Make<engine::Mesh>(std::move(quad));
    mesh->UpdateNormals();
    return mesh;
}

/// "x_y_width_height" in an asset's path.
Rect BoundsOf(const std::string& value) {
    // The answer for anything that can't be read: no bounds, not four parts, a part that is no
    // number, or a path that QuveloAssetPath refuses.
    constexpr Rect whole{0, 0, 1, 1};
    try {
        QuveloAssetPath path(value);
        auto found = path.Parameters.find("bounds");
        if (found == path.Parameters.end()) return whole;
        std::vector<std::string> parts = engine::Text::Split(found->second, '_');
        if (parts.size() != 4) return whole;
        float numbers[4];
        for (size_t i = 0; i < 4; ++i) {
            auto number = engine::Text::Read<float>(parts[i]);
            if (!number) return whole;
            numbers[i] = *number;
        }
        return {numbers[0], numbers[1], numbers[2], numbers[3]};
    } catch (const std::invalid_argument&) {
        return whole;
    }
}

}  // namespace

// --- Its life --------------------------------------------------------------------------------------

void QuveloRoomRenderer::OnStart() {
    material_ = engine::Make<engine::Material>("Quvelo/Room");
    if (auto* model = Object().Get<engine::Model>()) {
        // A mesh that is already there is kept; otherwise it gets a side of 1, so that the scale
        // set by FitToCamera is its size in the world.
        if (!model->mesh) model->mesh = Quad(1);
        model->materials = {material_};
    }
    int size = QuveloSystemInfo::GPUGrade() > QuveloSystemGrade::B ? 1024 : 512;
    texture_ = engine::Make<engine::RenderTarget>(size, size, engine::TargetOptions{.depth = 0});
    // Offset and size count from the top left: the wallpaper takes the upper 0.63 and the floor
    // the other 0.37. The placeholder has to stay last, since Placeholder() takes the back of the
    // list.
    layers_ = {{RoomWallpaper, "_Wallpaper", {0, 0}, {1, 0.63F}},
               {RoomFloor, "_Floor", {0, 0.63F}, {1, 0.37F}},
               {RoomTopLeft, "_TopLeft", {-0.03F, 0}, {0.5F, 0.3F}},
               {RoomTopRight, "_TopRight", {0.53F, 0}, {0.5F, 0.3F}},
               {RoomMiddleLeft, "_MiddleLeft", {-0.05F, 0.22F}, {0.5F, 0.48F}},
               {RoomMiddleRight, "_MiddleRight", {0.55F, 0.22F}, {0.5F, 0.48F}},
               {None, "_Placeholder", {0, 0}, {0, 0}}};
    SetColor(color);
    SetFill(fill);
    // OnEnable does nothing without a texture, so it is called again now that there is one.
    OnEnable();
}

void QuveloRoomRenderer::OnEnable() {
    auto* camera = Object().Get<engine::Camera>();
    // An existing list of commands means that the camera has them already; a second one would copy
    // the room twice.
    if (!camera || !texture_ || commands_) return;
    // The command holds the texture itself and not this component, so it doesn't depend on how
    // long the component lives.
    auto copy = [texture = texture_] { engine::Draw::Blit(*texture, *engine::Draw::Target()); };
    commands_ = std::make_shared<engine::CommandList>(engine::CommandList{"Room", {copy}});
    camera->Add(engine::CommandMoment::BeforeOpaque, commands_);
}
void QuveloRoomRenderer::OnDisable() {
    auto* camera = Object().Get<engine::Camera>();
    if (camera && commands_) camera->Remove(commands_);
    // Emptied so that the next OnEnable adds the commands again.
    commands_.reset();
}

void QuveloRoomRenderer::OnLateFrame() {
    // Dirty parts of the description are still loading, clothes included. Until they are done the
    // layers keep their old pictures, but a new colour or fill is drawn all the same.
    const bool isComing = context && context->Metadata.hasDirty();
    if (!isComing) FollowDescription();
    // Before the first pictures and without a placeholder there is nothing to show. isDirty_ stays
    // set then, so the drawing is made up for later.
    const bool isEmpty = isComing && !isFurnished_ && !Placeholder().texture;
    if (!isDirty_ || isEmpty) return;
    isDirty_ = false;
    static engine::Global<engine::Shared<engine::Mesh>> quad;
    // Shared by the renderers; a side of 2 reaches from -1 to 1 on both axes.
    if (!*quad) *quad = Quad(2);
    engine::Draw::Into into(*texture_);
    engine::Draw::Mesh(**quad, *material_);
}

// --- What is in it ---------------------------------------------------------------------------------

/// In the very frame in which the avatar changes: a watch would hear of it one later.
void QuveloRoomRenderer::FollowDescription() {
    if (!context) return;
    isFurnished_ = true;
    const QuveloMetadata& description = context->Metadata;
    for (Layer& layer : layers_) {
        if (layer.flag == None) continue;
        const auto& asset = description.loadedAssets[layer.flag].asset.ToRef();
        const std::string& value = description.Get(layer.flag);
        // Both are compared, because the same asset can come with other bounds in its path.
        if (layer.asset == asset && layer.value == value) continue;
        layer.asset = asset;
        layer.value = value;
        UpdateTexture(layer);
    }
}

void QuveloRoomRenderer::UpdateTexture(Layer& layer) {
    const auto& asset = context->Metadata.loadedAssets[layer.flag];
    layer.texture = asset.Get<engine::Texture>();
    // A rectangle that comes with the asset goes before the one in its path.
    layer.bounds = asset.rect ? *asset.rect : BoundsOf(layer.value);
    // Without a texture the layer is made invisible, so a thing taken out of the description
    // disappears.
    layer.alpha = layer.texture ? 1 : 0;
    Apply(layer);
    // Under a placeholder the material is brought up to date but not drawn; ClearPlaceholder marks
    // the room as dirty and so brings it out.
    bool isCovered = placeHolderFill_ > 0 && Placeholder().texture;
    if (!isCovered) isDirty_ = true;
}

void QuveloRoomRenderer::Apply(const Layer& layer) {
    if (!material_) return;
    const Rect& bounds = layer.bounds;
    // The bounds move a picture from the middle of its layer, x to the right and y upwards, while
    // offsets count down from the top. For the top left layer, bounds of 0.1, 0.2, 0.5, 0.5 give a
    // shift of (0.35, 0.05), so an offset of (0.145, 0.015) and a scale of (0.25, 0.15).
    Vector2 shift{bounds.x + (1 - bounds.width) * 0.5F, (1 - bounds.height) * 0.5F - bounds.y};
    // The layer's name makes the shader's names: "_Floor" becomes "_FloorTex" and "_FloorAlpha".
    engine::Property picture(std::string_view(layer.name + "Tex"));
    material_->SetTexture(picture, layer.texture);
    material_->SetTextureScale(picture, layer.scale * Vector2(bounds.width, bounds.height));
    material_->SetTextureOffset(picture, layer.offset + layer.scale * shift);
    material_->SetNumber(std::string_view(layer.name + "Alpha"), layer.alpha);
}

void QuveloRoomRenderer::SetColor(engine::Color value) {
    // Kept in the field even before there is a material; OnStart hands it in again.
    color = value;
    isDirty_ = true;
    if (material_) material_->SetColor("_Color", value);
}
void QuveloRoomRenderer::SetFill(float value) {
    fill = value;
    isDirty_ = true;
    if (material_) material_->SetNumber("_Fill", value);
}

void QuveloRoomRenderer::SetPlaceHolderFill(float value) {
    placeHolderFill_ = value;
    // Before OnStart the list is empty and has no last layer to take.
    if (layers_.empty()) return;
    // Size and alpha grow together from the top left corner; at 0 nothing is left of it.
    Placeholder().scale = {value, value};
    Placeholder().alpha = value;
    Apply(Placeholder());
    isDirty_ = true;
}
void QuveloRoomRenderer::SetPlaceholder(engine::Shared<engine::Texture> texture) {
    if (layers_.empty()) return;
    Placeholder().texture = std::move(texture);
    // This also hands the new texture to the material and marks the room as dirty.
    SetPlaceHolderFill(1);
}
void QuveloRoomRenderer::ClearPlaceholder() {
    if (layers_.empty()) return;
    Placeholder().texture = nullptr;
    SetPlaceHolderFill(0);
}

// --- Where it stands -------------------------------------------------------------------------------

void QuveloRoomRenderer::FitToCamera(engine::Camera* camera, float backgroundPadding,
                                     float backgroundScale, float backgroundOffset) {
    if (!camera) camera = engine::Camera::Main();
    if (!camera) return;
    float padding = backgroundPadding / float(engine::Screen::Height());
    // Set before any point is taken from the view below, as it changes what the view covers. 60
    // pixels of 600 leave the lower 0.1 free.
    camera->viewport = {0, padding, 1, 1 - padding};
    if (context) {
        SceneObject& avatar = context->Object();
        avatar.SetLocalScale(Vector3(backgroundScale));
        // Dividing by the scale cancels the multiplication in UpdateCharacter, so the offset stays
        // a share of the view's height at any scale. With scale 1 and offset 0 the avatar stands
        // at 0.12 from below.
        UpdateCharacter(avatar, *camera, backgroundScale,
                        {0.5F, backgroundOffset / backgroundScale + 0.12F});
    }
    // Short of the far plane, so that it isn't cut off, yet behind what stands nearer.
    float distance = camera->far * 0.8F;
    SceneObject& eye = camera->Object();
    // Measured in the camera's own space, so that a tilted camera gives the same height.
    float bottom = eye.PointToLocal(camera->FromViewport({0, 0, distance})).y;
    float top = eye.PointToLocal(camera->FromViewport({1, 1, distance})).y;
    float size = (top - bottom) * backgroundScale;
    Object().SetLocalScale({size, size, 1});
    Object().SetPosition(eye.Position() + eye.Forward() * distance);
    // Its front looks back at the camera.
    Object().SetRotation(eye.Rotation());
}

void QuveloRoomRenderer::UpdateCharacter(SceneObject& avatar, const engine::Camera& camera,
                                         float backgroundScale, Vector2 backgroundPoint) {
    // The background is as high as the view, and square.
    float ratio = 1 / camera.Aspect();
    // With an aspect of 2/3 the ratio is 1.5. At scale 1 the middle, 0.5, gives x = 0.333 and 1.5
    // * 0.333 = 0.5, the middle of the view; the right edge, 1, gives 0.833 and so 1.25, outside
    // the view.
    float x = (backgroundPoint.x - 0.5F) * backgroundScale + 0.5F - (1 - 1 / ratio) * 0.5F;
    float y = (backgroundPoint.y - 0.5F) * backgroundScale + 0.5F;
    // The camera's z serves as the distance: from z 3, looking straight along -z, the avatar comes
    // to stand at z 0.
    avatar.SetPosition(camera.FromViewport({ratio * x, y, camera.Object().Position().z}));
}

}  // namespace Quvelo
