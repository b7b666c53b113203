/*
 * Gives the editor's panels what they share: the way to the editor and its film, pale buttons,
 * statistics, the question before leaving, and tips. Panels hold no pointer to the editor but look
 * it up above themselves, so they must lie below it in the scene. Tips of all panels go through
 * the one `tip` of the editor, which lets them appear one after another.
 */
#include "module/app/regional-vlog/result/ResultPanel.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

namespace QuveloHesparo {

VlogResultController& ResultPanel::Editor() const {
    return *Object().GetAbove<VlogResultController>();
}
FilmStage& ResultPanel::Film() const { return Editor().Film(); }

void ResultPanel::Enable(engine::Button& button, bool isUsable) {
    constexpr float pale = 0.25F;
    button.interactable = isUsable;
    button.offAlpha = pale;
}

void ResultPanel::TellEdit(const std::string& button) const {
    const VLogContent& content = Editor().Content();
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content.templateId).Set("place", content.tag);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.content.edit", arguments.Set("button", button));
}

engine::RoutineOf<bool> ResultPanel::AskToLeave() {
    return MessageBox::Ask(Localization::Get("ALERT_WAIT"), Localization::Get("PM_edit_cancel"),
                           Localization::OK(), Localization::Cancel());
}

void ResultPanel::ShowTip(const engine::Ref<engine::SceneObject>& tip, engine::Key key, int times,
                          float seconds) {
    if (tip) engine::Dispatcher::Start(TipInTurn(tip, std::move(key), times, seconds), *this);
}

engine::Routine ResultPanel::TipInTurn(engine::Ref<engine::SceneObject> tip, engine::Key key,
                                       int times, float seconds) {
    auto& shown = Editor().tip;
    // Whoever opened the panel may say something first.
    co_await engine::Seconds(0.2F);
    // Nobody clears `shown`: the reference turns empty when the tip before it is destroyed, and
    // that lets the next one in.
    co_await engine::Until([&] { return !shown && !Toast::IsAnyToastShowing(); });
    // Read only after the waiting, so that showings in the meantime are counted. With times at 3,
    // counts 0, 1 and 2 still show the tip and 3 doesn't.
    int count = NativePreference::GetInt(key);
    if (!tip || tip->Active() || count >= times) co_return;
    // Counted when it appears, not when it is asked for: a tip that never gets its turn uses up
    // nothing.
    NativePreference::SetInt(key, count + 1);
    shown = tip;
    tip->SetActive(true);
    // The tip is destroyed, not hidden, so a later call with the same reference finds it empty and
    // shows nothing.
    engine::Destroy(*tip, seconds);
}

}  // namespace QuveloHesparo
