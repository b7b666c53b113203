#include "module/app/popup/UnsavedWork.h"

#include <algorithm>

#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/MessageBox.h"

engine::RoutineOf<bool> UnsavedWork::MayLeavePlace() {
    if (std::ranges::none_of(engine::Scenes::All<UnsavedWork>(), &UnsavedWork::HasUnsavedWork))
        co_return true;
    co_return co_await MayDrop();
}

engine::RoutineOf<bool> UnsavedWork::MayDrop() {
    return MessageBox::Ask("", Localization::Get("FEED_ACTION_CANCEL_UPLOAD"),
                           Localization::Get("COMMON_CONFIRM"), Localization::Cancel());
}
