#pragma once

#include "engine/net/Http.h"

// Why an asset couldn't be had: that there is none is another answer.

/// Of a transfer that brought nothing.
inline engine::Error AssetFailure(const engine::HttpResponse& response) {
    constexpr int unavailable = 503;
    bool isAnswer = response.failure == engine::HttpResponse::Failure::Status;
    return {response.error, isAnswer ? response.status : unavailable};
}

/// Whether it may come another time: nobody answered, or a server in trouble.
inline bool MayComeLater(const engine::Error& error) {
    constexpr int tooSlow = 408;
    constexpr int tooMany = 429;
    return error.code >= 500 || error.code == tooSlow || error.code == tooMany;
}
