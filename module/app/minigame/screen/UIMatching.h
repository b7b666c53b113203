#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// Shown while players are found and the game is loaded: "Prefab/MATCHING".
class UIMatching : public engine::Component {
public:
    engine::Ref<engine::Picture> progressImg;
    engine::Ref<engine::Picture> tipsImg;
    engine::Ref<engine::Label> tipsText;
    engine::Ref<engine::Label> loadText;
    engine::Ref<engine::Label> loadProgressText;
    engine::Ref<engine::Button> exitBut;

    /// When the user has had enough.
    std::function<void()> ExitMatchAction;
    /// The name of the step that runs, and its number.
    void UpdateLoadProgress(int current, int total, const std::string& step);

    void OnStart() override;

private:
    engine::Routine ShowTips();
};

}  // namespace MiniGame
