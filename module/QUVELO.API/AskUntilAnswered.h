#pragma once

#include <type_traits>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.Common/phone/Retry.h"

/// Nobody knows what has become of it: there was no answer, or one of a server in trouble or of somebody in between that
/// says as little. A code of the service is an answer, and what was never sent has failed.
inline bool IsUnanswered(const QuveloServiceRequestBase& request) {
    if (!request.WasSent() || request.isNetworkError()) return request.WasSent();
    const engine::Json& told = request.Json();
    switch (request.Status()) {
        // An empty one, or a web page.
        case 200: return !told.IsObject() && !told.IsList();
        // It took too long for somebody.
        case 408:
        case 499: return request.ErrorCode().empty();
        default: return request.Status() >= 500 && request.ErrorCode().empty();
    }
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
