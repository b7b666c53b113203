#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/scene/SceneObject.h"

/// The shell's own questions, as boxes with one or two buttons above whatever is open. The last one lies on top, and each
/// stays until it is answered.
class PhoneBoxes {
public:
    struct Question {
        std::string title;
        std::string text;
        std::string yes;
        /// "" when there is nothing to refuse.
        std::string no;
        std::function<void(bool isYes)> answer;
    };
    void Ask(Question question);
    /// The back key refuses the top one. False when there is none.
    bool TakeBack();

private:
    struct Box {
        engine::Ref<engine::SceneObject> canvas;
        Question question;
    };
    void Answer(const engine::SceneObject& canvas, bool isYes);

    std::vector<Box> open_;
};
