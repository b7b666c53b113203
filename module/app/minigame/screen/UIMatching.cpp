/*
 * Shows the loading progress that its owner reports through UpdateLoadProgress, and changes tips
 * beside it in a routine that OnStart begins.
 */
#include "module/app/minigame/screen/UIMatching.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/minigame/flow/MsResourceMgr.h"

ENGINE_COMPONENT(MiniGame::UIMatching, "MiniGame.UIMatching", progressImg, tipsImg, tipsText,
                 loadText, loadProgressText, exitBut)

namespace MiniGame {

void UIMatching::OnStart() {
    exitBut->clicked.Add(*this, [this] {
        // The action is optional: unless the owner has set one, the button does nothing.
        if (ExitMatchAction) ExitMatchAction();
    });
    Start(ShowTips());
}

void UIMatching::UpdateLoadProgress(int current, int total, const std::string& step) {
    // Total must not be zero, as both values divide by it. Step 1 of 4 fills a quarter of the bar
    // and reads 25%.
    progressImg->filled = float(current) / float(total);
    loadProgressText->text = engine::Format("{0}%", float(current) * 100 / float(total));
    loadText->text = step;
}

engine::Routine UIMatching::ShowTips() {
    struct Tip {
        const char* picture;
        const char* key;
        /// How far its text leans, in degrees.
        float turn;
    };
    static constexpr Tip tips[] = {{"UI/MainUI/tips01", "MINIGAME4_TIP1", -8},
                                   {"UI/MainUI/tips02", "MINIGAME4_TIP2", 4}};
    // Never ends by itself: the index runs 0, 1, 0 and so on, with five seconds for each tip.
    for (size_t i = 0;; i = (i + 1) % std::size(tips)) {
        tipsImg->texture = MsResourceMgr::Load<engine::Texture>(tips[i].picture);
        tipsText->text = Localization::Get(tips[i].key);
        tipsText->Object().SetLocalAngles({0, 0, tips[i].turn});
        co_await engine::Seconds(5);
    }
}

}  // namespace MiniGame
