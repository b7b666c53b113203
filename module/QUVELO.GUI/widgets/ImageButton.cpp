/*
 * Tints the picture by whether it is held down and whether it can be used, and passes clicks on as
 * `onClick`. A registration made at program start tells the downloader how to put a texture on
 * such a button.
 */
#include "module/QUVELO.GUI/widgets/ImageButton.h"

#include "engine/base/Record.h"
#include "engine/base/Ref.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(ImageButton, "ImageButton", interactable, normalColor, pressedColor, disabledColor,
                 onClick)

namespace {
const TextureDownloaderExtensions::Register<ImageButton> showsTextures(
    [](ImageButton& button, const engine::Shared<engine::Texture>& texture) {
        button.texture = texture;
        // A colour still equal to the default-constructed one counts as unset and turns opaque
        // white; a tint that was chosen stays.
        if (button.color == engine::Color()) button.color = {1, 1, 1, 1};
    });
}  // namespace

void ImageButton::UpdateColor() {
    // Noted here so that OnFrame calls again only after the field has changed.
    shown_ = interactable;
    color = IsInteractable() ? normalColor : disabledColor;
}
void ImageButton::OnPress(const engine::PointerEvent&) {
    if (IsInteractable()) color = pressedColor;
}
void ImageButton::OnRelease(const engine::PointerEvent&) {
    if (IsInteractable()) color = normalColor;
}
void ImageButton::OnClick(const engine::PointerEvent&) {
    if (IsInteractable()) onClick.Raise();
}
