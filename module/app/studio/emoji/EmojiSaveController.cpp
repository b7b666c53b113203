/*
 * Copies a background and a foreground into a scene of its own, whose camera draws both into one
 * image, side by side.
 */
#include "module/app/studio/emoji/EmojiSaveController.h"

#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Template.h"

ENGINE_COMPONENT(EmojiSaveController, "EmojiSaveController", SaveCamera, SaveBackground,
                 SaveForeground)

void EmojiSaveController::Show(const engine::Picture& background, engine::UiRect& foreground) {
    constexpr float half = 512;
    SaveCamera->target = engine::Make<engine::RenderTarget>(int(2 * half), int(half));
    SaveBackground->texture = background.texture;
    SaveBackground->color = background.color;
    engine::SceneObject& copy = engine::Instantiate(foreground.Object(), &SaveForeground->Object());
    engine::UiRect& place = engine::UiRect::Of(copy);
    constexpr engine::Vector2 middle{0.5F, 0.5F};
    // Centred, with the original's size, so that the scale alone fits it to its half.
    place.SetForm({middle, middle, middle, {0, 0}, foreground.Size()});
    // A foreground 256 wide is scaled by 512 / 256 = 2.
    float scale = half / foreground.Width();
    copy.SetLocalScale({scale, scale, 1});
}

engine::Image EmojiSaveController::Take() {
    SaveCamera->DrawNow();
    return SaveCamera->target->Read();
}
