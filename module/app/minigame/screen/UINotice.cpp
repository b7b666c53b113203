/*
 * Queues notices on one strip that exists only while there are some: Show makes it or adds to it,
 * OnFrame moves on when the first one's time is up.
 */
#include "module/app/minigame/screen/UINotice.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/minigame/screen/UIMain.h"
#include "module/app/minigame/screen/UIManager.h"

ENGINE_COMPONENT(MiniGame::UINotice, "MiniGame.UINotice", contentText, icon)

namespace MiniGame {

namespace {
constexpr const char* path = "Prefab/UINOTICE";
}

void UINotice::Show(const std::string& text, float duration, bool icon, int fontSize) {
    auto* game = engine::Scenes::First<UIMain>();
    auto* strip = UIManager::CreateUI<UINotice>(path, game ? game->Panel.Get() : nullptr);
    if (!strip) return;
    strip->notices_.push_back({text, duration, icon, fontSize});
    // Only the first notice is drawn at once; later ones wait for OnFrame.
    if (strip->notices_.size() == 1) strip->ShowFirst();
}

void UINotice::OnFrame() {
    if (notices_.empty()) return;
    passTime_ += engine::Time::Delta();
    if (passTime_ >= notices_.front().duration) {
        notices_.pop_front();
        passTime_ = 0;
        // This destroys the strip itself, so no member may be touched afterwards.
        if (notices_.empty()) return UIManager::DestoryUI(path);
    }
    ShowFirst();
}

void UINotice::ShowFirst() const {
    const Notice& notice = notices_.front();
    contentText->text = notice.text;
    // The countdown drops fractions: of 3 seconds, with 0.5 gone, it reads 2. That is why OnFrame
    // redraws each frame.
    if (notice.text.empty())
        contentText->text =
            Localization::Get("COMMON_RESTTIME_SEC", int(notice.duration - passTime_));
    contentText->size = float(notice.fontSize);
    icon->SetActive(notice.icon);
}

}  // namespace MiniGame
