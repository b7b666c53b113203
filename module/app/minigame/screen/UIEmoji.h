#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// Faces that the user can show to the others.
class UIEmoji : public engine::Component {
public:
    /// Opens and closes the list.
    engine::Ref<engine::Button> mEmojiBtn;
    engine::Ref<engine::SceneObject> mScrollViewObj;
    /// Over the button until the next one may follow.
    engine::Ref<engine::Picture> mMaskUI;
    /// In the order of the pictures.
    std::vector<engine::Ref<engine::Button>> mEmojiCellBtns;

    /// None for a number without one.
    static engine::Shared<engine::Texture> PictureOf(int index);

    void OnCreate() override;
    void OnFrame() override;

private:
    void Send(int index);

    /// Seconds.
    float mCD_ = 0;
    float passed_ = 0;
};

}  // namespace MiniGame
