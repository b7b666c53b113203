#include "module/app/popup/UnsavedWork.h"

#include <algorithm>

#include "engine/scene/Ask.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/MessageBox.h"

namespace {

engine::Global<std::optional<engine::Answer<bool>>> question;

engine::RoutineOf<engine::Result<bool>> AskUser() {
    co_return co_await MessageBox::Ask("", Localization::Get("FEED_ACTION_CANCEL_UPLOAD"),
                                       Localization::Get("COMMON_CONFIRM"), Localization::Cancel());
}

}  // namespace

engine::RoutineOf<bool> UnsavedWork::MayLeavePlace() {
    if (std::ranges::none_of(engine::Scenes::All<UnsavedWork>(), &UnsavedWork::HasUnsavedWork))
        co_return true;
    co_return co_await MayDrop();
}

engine::RoutineOf<bool> UnsavedWork::MayDrop() {
    if (!*question || (*question)->Ready()) *question = engine::Ask(AskUser());
    engine::Answer<bool> answer = **question;
    co_return (co_await answer).ValueOr(false);
}
