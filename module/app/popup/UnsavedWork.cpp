/*
 * Lets a place be left once nothing in it is unsaved or the user agrees to lose what is.
 * MayLeavePlace gathers the screens with unsaved work and puts the first one's text to MayDrop,
 * which opens a message box or joins the one already open through a shared answer. An empty
 * decision means that nothing is unsaved any more, and the check starts again.
 */
#include "module/app/popup/UnsavedWork.h"

#include <algorithm>

#include "engine/scene/Ask.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/MessageBox.h"

namespace {

using Decision = std::optional<bool>;
engine::Global<std::optional<engine::Answer<Decision>>> question;

engine::RoutineOf<engine::Result<Decision>> AskUser(std::string text,
                                                    std::function<bool()> isUnsaved) {
    auto* box = MessageBox::ShowMessageBox(
        "", Localization::Get(text), Localization::Get("COMMON_CONFIRM"), Localization::Cancel());
    if (!box) co_return Decision(false);
    auto decision = std::make_shared<Decision>(false);
    constexpr double pause = 0.2;
    // Once nothing is unsaved, the decision is emptied before Close, so that the closing handler
    // leaves it empty instead of reading a button.
    engine::Every(*box, pause, [=](float) {
        if (box->IsClosing() || isUnsaved()) return;
        decision->reset();
        box->Close();
    });
    box->OnPopupClosed()->Add(*box, [=] {
        if (*decision) *decision = !box->isCanceled;
    });
    co_await box->Open();
    co_return *decision;
}

}  // namespace

engine::RoutineOf<bool> UnsavedWork::MayLeavePlace() {
    auto unsaved = [] {
        std::vector<UnsavedWork*> all = engine::Scenes::All<UnsavedWork>();
        std::erase_if(all, [](const UnsavedWork* each) { return !each->HasUnsavedWork(); });
        return all;
    };
    while (!unsaved().empty()) {
        const Decision isSure = co_await MayDrop(unsaved().front()->LossText(),
                                                 [unsaved] { return !unsaved().empty(); });
        if (!isSure) continue;
        // Gathered anew, as screens may have come or gone during the wait.
        for (UnsavedWork* each : unsaved()) each->isDropped_ = *isSure;
        co_return *isSure;
    }
    co_return true;
}

bool UnsavedWork::IsAsking() { return *question && !(*question)->Ready(); }

engine::RoutineOf<Decision> UnsavedWork::MayDrop(std::string text,
                                                 std::function<bool()> isUnsaved) {
    // Without a text one can only join an open question; with none open that is a no.
    if (!IsAsking() && text.empty()) co_return false;
    if (!IsAsking()) *question = engine::Ask(AskUser(std::move(text), std::move(isUnsaved)));
    engine::Answer<Decision> answer = **question;
    // A question that failed counts as a no.
    co_return (co_await answer).ValueOr(false);
}
