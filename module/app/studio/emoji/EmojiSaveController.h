#pragma once

#include "engine/graphics/Camera.h"
#include "engine/ui/Picture.h"

/// Draws a sticker's artwork: what lies behind the avatar in the left half, what lies before it in the right one.
class EmojiSaveController : public engine::Component {
public:
    engine::Ref<engine::Camera> SaveCamera;
    engine::Ref<engine::Picture> SaveBackground;
    engine::Ref<engine::UiRect> SaveForeground;

    /// A copy of both; the foreground is scaled to its half.
    void Show(const engine::Picture& background, engine::UiRect& foreground);
    /// 1024 by 512 pixels; once a frame has passed since `Show`.
    engine::Image Take();
};
