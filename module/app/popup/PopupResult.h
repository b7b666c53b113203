#pragma once

#include <memory>

#include "module/app/popup/Popup.h"

/// Waits until it has closed and gives what it was closed with, also when it is gone by then.
template <typename T>
engine::RoutineOf<T> ResultOf(engine::Ref<PopupBase<T>> popup) {
    auto result = std::make_shared<T>();
    if (!popup || !popup->OnPopupClosed()) co_return *result;
    popup->OnPopupClosed()->Add(*popup, [popup, result] { *result = popup->Result; });
    co_await popup->Wait();
    co_return *result;
}
