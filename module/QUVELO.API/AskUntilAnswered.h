#pragma once

#include <type_traits>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Common/phone/Retry.h"

/// For what people see as long as they are there: a question to the service whose answer gets lost is asked again until
/// there is one. `ask` makes the request.
template <typename Ask>
engine::RoutineOf<std::invoke_result_t<Ask>> AskUntilAnswered(Ask ask) {
    constexpr int inTrouble = 500;
    Retry later;
    while (true) {
        auto answer = co_await ask();
        bool isLost = answer.isNetworkError() || answer.Status() >= inTrouble;
        if (!isLost || !answer.WasSent()) co_return answer;
        co_await later;
    }
}
