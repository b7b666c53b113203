#pragma once

#include <type_traits>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.Common/phone/Retry.h"

/// Nobody knows what has become of it: there was no answer, or one of a server in trouble that says as little. A code
/// of the service is an answer, and what was never sent has failed.
inline bool IsUnanswered(const QuveloServiceRequestBase& request) {
    constexpr int inTrouble = 500;
    bool isSilent = request.Status() >= inTrouble && request.ErrorCode().empty();
    return request.WasSent() && (request.isNetworkError() || isSilent);
}

/// For what people see as long as they are there: a question to the service whose answer gets lost is asked again until
/// there is one. `ask` makes the request.
template <typename Ask>
engine::RoutineOf<std::invoke_result_t<Ask>> AskUntilAnswered(Ask ask) {
    Retry later;
    while (true) {
        auto answer = co_await ask();
        if (!IsUnanswered(answer)) co_return answer;
        co_await later;
    }
}
