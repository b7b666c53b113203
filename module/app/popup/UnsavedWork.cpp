#include "module/app/popup/UnsavedWork.h"

#include <algorithm>

#include "engine/scene/Ask.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/MessageBox.h"

namespace {

engine::Global<std::optional<engine::Answer<bool>>> question;

engine::RoutineOf<engine::Result<bool>> AskUser(std::string text) {
    co_return co_await MessageBox::Ask("", Localization::Get(text),
                                       Localization::Get("COMMON_CONFIRM"), Localization::Cancel());
}

}  // namespace

engine::RoutineOf<bool> UnsavedWork::MayLeavePlace() {
    auto unsaved = [] {
        std::vector<UnsavedWork*> all = engine::Scenes::All<UnsavedWork>();
        std::erase_if(all, [](const UnsavedWork* each) { return !each->HasUnsavedWork(); });
        return all;
    };
    if (unsaved().empty()) co_return true;
    const bool isSure = co_await MayDrop(unsaved().front()->LossText());
    for (UnsavedWork* each : unsaved()) each->isDropped_ = isSure;
    co_return isSure;
}

engine::RoutineOf<bool> UnsavedWork::MayDrop(std::string text) {
    const bool isAsking = *question && !(*question)->Ready();
    if (!isAsking && text.empty()) co_return false;
    if (!isAsking) *question = engine::Ask(AskUser(std::move(text)));
    engine::Answer<bool> answer = **question;
    co_return (co_await answer).ValueOr(false);
}
