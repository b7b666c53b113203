#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/base/Answer.h"
#include "engine/base/Json.h"
#include "engine/base/Time.h"
#include "engine/net/Http.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Waits.h"

namespace QuveloHesparo {

/// What all services of the regional edition have in common. Their hosts are the settings'.
class RegionalService {
public:
    enum class Good : uint8_t {
        /// No error status.
        Answered,
        /// The answer's "code" is the number 200, not the text.
        Code200,
    };
    /// The answer's "result", missing where there is none. Error code 0: nobody answered; above: what the service
    /// said; -1: it isn't good.
    static engine::Answer<engine::Json> Ask(engine::HttpRequest request, Good good);
    /// Nobody answered, or a server in trouble: that says nothing about what was asked for.
    static bool IsUnanswered(const engine::Error& error) {
        constexpr int inTrouble = 500;
        return error.code == 0 || error.code >= inTrouble;
    }
    /// What the device's clock shows, counted as if it were UTC: all time stamps of these services.
    static int32_t Seconds();
    /// The host's part for this region.
    static std::string In(const std::string& host);
};

/// Or the error "time-out". The question goes on for others that wait for it.
template <typename T>
engine::RoutineOf<engine::Result<T>> Within(double seconds, engine::Answer<T> answer) {
    double end = engine::Time::Real() + seconds;
    co_await engine::Until([&] { return answer.Ready() || engine::Time::Real() >= end; });
    if (!answer.Ready()) co_return engine::Error{"time-out"};
    co_return answer.Get();
}

}  // namespace QuveloHesparo
