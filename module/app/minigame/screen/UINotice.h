#pragma once

#include <deque>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// Tells what happens in the game, one thing after the other. What nobody has read when the game ends is forgotten.
class UINotice : public engine::Component {
public:
    engine::Ref<engine::Label> contentText;
    engine::Ref<engine::SceneObject> icon;

    /// An empty text counts the seconds down.
    static void Show(const std::string& text, float duration, bool icon = false, int fontSize = 30);

    void OnFrame() override;

private:
    struct Notice {
        std::string text;
        float duration;
        bool icon;
        int fontSize;
    };
    void ShowFirst() const;

    std::deque<Notice> notices_;
    /// How long the first one has been shown.
    float passTime_ = 0;
};

}  // namespace MiniGame
