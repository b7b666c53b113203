/*
 * Sends requests to the regional services and turns each response into either its "result" or an
 * error whose code tells who failed.
 */
#include "module/app/regional-vlog/service/RegionalService.h"

#include "engine/base/Date.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace QuveloHesparo {

namespace {

engine::Result<engine::Json> ResultOf(const engine::HttpResponse& response,
                                      RegionalService::Good good) {
    if (response.failure == engine::HttpResponse::Failure::Connection)
        return engine::Error{response.error};
    if (!response.Success()) return engine::Error{response.error, response.status};
    // A body that isn't JSON becomes an empty value: Answered then gives a missing result, Code200
    // the error -1.
    engine::Json answer = engine::Json::Parse(response.body).ValueOr({});
    if (good == RegionalService::Good::Answered) return answer["result"];
    const engine::Json& code = answer["code"];
    if (!code.IsNumber()) return engine::Error{"the service's answer has no code", -1};
    if (code.AsInt() == 200) return answer["result"];
    // A refusal with 404 keeps its number, but 0 or 500 becomes -1, or IsUnanswered would take it
    // for a silent or troubled server.
    engine::Error refusal{answer["message"].AsText(), int(code.AsInt())};
    // That is an answer, whatever its number.
    if (RegionalService::IsUnanswered(refusal)) refusal.code = -1;
    return refusal;
}

}  // namespace

engine::Answer<engine::Json> RegionalService::Ask(engine::HttpRequest request, Good good) {
    engine::Promise<engine::Json> result;
    engine::Http::Send(std::move(request))
        .Then(engine::Always(), [result, good](const engine::Result<engine::HttpResponse>& answer) {
            result.Give(answer ? ResultOf(*answer, good) : answer.Error());
        });
    return result.Answer();
}

int32_t RegionalService::Seconds() {
    // A tick is 100 nanoseconds. At midnight UTC on 1 January 2024 a clock in Seoul gives
    // 1704067200 + 32400 = 1704099600.
    return int32_t((engine::Date::Now().Ticks() - engine::Date(1970, 1, 1).Ticks()) / 10'000'000);
}

std::string RegionalService::In(const std::string& host) {
    // Nothing is put between the two, so the host has to come without a slash at its end.
    return host +
           (QuveloRuntimeSettings::Active().IsChina() ? "/quvelo/activity" : "/quvelo/global");
}

}  // namespace QuveloHesparo
