/*
 * Draws a rectangle with rounded corners, border, fill and icon through a shader. Now gathers the
 * fields that go into the material, HasChanged fetches a shared material when they differ from the
 * last ones, and OnFill writes the quads with their texture, colours and sizes. The two
 * registrations give the texture downloader a setter for rectangles and one for rectangle buttons.
 */
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.GUI/shapes/MaterialFactory.h"

ENGINE_ENUM(RoundedRectangle::EFillType, ALPHA, CIRCLE, HORIZONTAL, VERTICAL)
ENGINE_COMPONENT(RoundedRectangle, "RoundedRectangle", color, touchable, texture, icon, iconColor,
                 iconScale, fillType, fillAmount, borderWidth, borderColor, isCircle, modifier,
                 falloffDistance, isPremultiplied, isCover)

using engine::Color;
using engine::Vector2;

namespace {
template <typename T>
void Show(T& rectangle, const engine::Shared<engine::Texture>& texture) {
    rectangle.texture = texture;
    // A colour still equal to the default Color() becomes opaque white; one that was chosen is
    // kept.
    if (rectangle.color == Color()) rectangle.color = {1, 1, 1, 1};
}
// The setter is found by the exact class.
const TextureDownloaderExtensions::Register<RoundedRectangle> showsTextures(Show);
const TextureDownloaderExtensions::Register<RoundedRectangleButton> showsTexturesOnButtons(Show);
}  // namespace

// --- What it looks like ----------------------------------------------------------------------------

void RoundedRectangle::Settings::Apply(engine::Material& material) const {
    material.SetNumber("_FillAmount", fillAmount);
    material.SetNumber("_PixelWorldScale", std::max(pixelSize, 0.0F));
    material.SetVector("_Radius", radii);
    material.SetKeyword("ICON_ON", hasIcon);
    if (hasIcon) material.SetTexture("_IconTex", icon);
    constexpr const char* fills[] = {"FILLED_TYPE_ALPHA", "FILLED_TYPE_CIRCLE",
                                     "FILLED_TYPE_HORIZONTAL", "FILLED_TYPE_VERTICAL"};
    // Switches the other fills off as well, so that one keyword at a time is on.
    for (size_t i = 0; i < std::size(fills); ++i)
        material.SetKeyword(fills[i], i == size_t(fillType));
    material.SetNumber("_LineWeight", std::max(borderWidth, 0.0F));
    material.SetColor("_LineColor", borderColor);
    material.SetTextureScale("_MainTex", aspect);
    material.SetKeyword("PREMULTIPLIED_ON", isPremultiplied);
}

RoundedRectangle::Settings RoundedRectangle::Now() const {
    Settings now;
    now.hasIcon = bool(icon);
    now.icon = icon;
    // A falloff of 0.5 gives 2; zero or less gives 1, which avoids a division by zero.
    now.pixelSize = falloffDistance > 0 ? 1 / falloffDistance : 1;
    now.fillAmount = fillAmount;
    now.borderWidth = borderWidth;
    now.borderColor = borderColor;
    now.fillType = fillType;
    now.radii = isCircle ? engine::Vector4(1000) : modifier;
    now.isPremultiplied = isPremultiplied;
    Vector2 size = glm::floor(Rect().Size());
    if (isCover && texture && size.x > 0 && size.y > 0) {
        float own = size.x / size.y;
        float picture = float(texture->Width()) / float(texture->Height());
        // Cuts the side on which the picture is too long: a box of 200 by 100 has 2, a square
        // picture 1, so the scale is (1, 0.5) and half of the picture's height is used.
        now.aspect = own > picture ? Vector2(1, picture / own) : Vector2(own / picture, 1);
    }
    return now;
}

bool RoundedRectangle::HasChanged(float) {
    Settings now = Now();
    // Widgets with equal settings share a material, so a changed setting fetches another one and
    // doesn't write into the present one, which would alter the other widgets too. A new material
    // alone doesn't make the result true; that is up to the Look below.
    if (!material || !(now == settings_)) {
        settings_ = now;
        material = MaterialFactory<Settings>::Get(now, "Shape/Rounded Rectangle");
    }
    Look look{texture ? texture->Id() : 0, icon ? icon->Id() : 0, ShownColor(), ShownIconColor(),
              iconScale};
    if (look == look_) return false;
    look_ = look;
    return true;
}

void RoundedRectangle::OnFill(engine::UiMesh& mesh) {
    engine::Rect box = Rect().Local();
    // The shader finds the size in the tens and the corner below ten.
    Vector2 size(std::ceil(box.width + falloffDistance), std::ceil(box.height + falloffDistance));
    // The quad grows by half the falloff on each side: a box 100 wide with a falloff of 2 gives a
    // quad 102 wide.
    Vector2 least = Vector2(box.x, box.y) - falloffDistance / 2;
    Vector2 most = Vector2(box.x + box.width, box.y + box.height) + falloffDistance / 2;
    // For a size of 102 the coordinate runs from 1020 to 1021 across the quad, so it carries both
    // the size and the place.
    mesh.AddQuad(texture.Get(), {least.x, least.y, most.x - least.x, most.y - least.y},
                 engine::Color32(ShownColor()), {10 * size.x, 10 * size.y, 1, 1});
    if (!icon) return;
    Vector2 half = Vector2(float(icon->Width()), float(icon->Height())) * (iconScale / 2);
    Vector2 middle(box.x + box.width / 2, box.y + box.height / 2);
    // Comes after the box's quad and uses the same main texture; the icon's own texture is in the
    // material as _IconTex.
    mesh.AddQuad(texture.Get(), {middle.x - half.x, middle.y - half.y, half.x * 2, half.y * 2},
                 engine::Color32(ShownIconColor()));
}

// --- Pressed ---------------------------------------------------------------------------------------
