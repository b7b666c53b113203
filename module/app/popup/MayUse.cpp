/*
 * Turns a permission request into a plain yes or no, and tells the user about each no before the
 * caller gets it.
 */
#include "module/app/popup/MayUse.h"

#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MessageBox.h"

engine::RoutineOf<bool> MayUse(NativePermission::Type type, std::string reason, std::string title) {
    auto answer = co_await NativePermission::RequestPermission(type);
    if (!answer) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_TEMPORAL"));
        co_return false;
    }
    if (*answer == NativePermission::Result::ALLOWED) co_return true;
    // Waiting here returns false only once the box has closed; an empty title isn't looked up.
    co_await MessageBox::Ask(title.empty() ? "" : Localization::Get(title),
                             Localization::Get(reason), Localization::OK());
    co_return false;
}
