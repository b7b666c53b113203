#pragma once

#include <memory>

#include "engine/scene/Routine.h"
#include "module/app/popup/Popup.h"

/// What an open popup is closed with; the default value without one. The popup is gone by then, and may also outlive
/// whoever waits for it.
template <typename T>
engine::RoutineOf<T> ResultOf(PopupBase<T>* popup) {
    auto result = std::make_shared<T>();
    if (!popup || !popup->OnPopupClosed()) co_return *result;
    popup->OnPopupClosed()->Add(*popup, [popup, result] { *result = popup->Result; });
    co_await popup->Wait();
    co_return *result;
}
