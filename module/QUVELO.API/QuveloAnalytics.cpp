/*
 * Passes events, payments, durations and counts on to a shared list of services. The static
 * methods go through Tell, which calls the same method on each service in turn; what is told
 * before a service is added never reaches it. CustomEvent first strips data that says nothing, and
 * OnPay converts the amount. The component takes the time between Begin and Send and reports it
 * through AppendDuration.
 */
#include "module/QUVELO.API/QuveloAnalytics.h"

#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/Notices.h"

ENGINE_COMPONENT(QuveloAnalyticsComponent, "QuveloAnalyticsComponent", enableCheckDuration,
                 durationKey)

namespace {

engine::Global<std::vector<std::unique_ptr<IQuveloAnalytics>>> services;

// Takes a pointer to a virtual method, so the override of each service runs. The values are passed
// by const reference and not moved, because the next service needs them too.
template <typename... Parameters, typename... Values>
void Tell(void (IQuveloAnalytics::*operation)(Parameters...), const Values&... values) {
    for (const auto& service : *services) (service.get()->*operation)(values...);
}

// Builds a new object and leaves the caller's data as it is: {"a":"Null","b":"","c":0} becomes
// {"c":0}. Anything other than an object becomes missing data.
engine::Json Telling(const engine::Json& data) {
    if (!data.IsObject()) return {};
    engine::Json telling = engine::Json::Object();
    for (auto [name, value] : data.Members()) {
        bool isBlank =
            value.IsText() && (value.Text().empty() ||
                               engine::Text::Equal(value.Text(), "null", engine::LetterCase::Any));
        if (!value.Empty() && !isBlank) telling.Set(name, value);
    }
    return telling;
}

}  // namespace

void QuveloAnalytics::Add(std::unique_ptr<IQuveloAnalytics> service) {
    services->push_back(std::move(service));
}

void QuveloAnalytics::CustomEvent(const std::string& name, const engine::Json& data,
                                  AnalyticsType mask) {
    // Without services there is no notice in debug mode either.
    if (services->empty()) return;
    engine::Json telling = Telling(data);
    Tell(&IQuveloAnalytics::CustomEvent, name, telling, mask);
    if (!QuveloRuntimeSettings::Active().debugMode) return;
    // An event "open" with the place "shop" is shown as "open > shop".
    std::string place = telling["place"].AsText();
    Notices::debug(place.empty() ? name : name + " > " + place);
}

void QuveloAnalytics::OnPay(Payment payment, AnalyticsType mask) {
    // The payment is a copy, so the caller's amount stays: 12 reaches the services as 1200. The
    // product has to fit 32 bits, which allows amounts up to 21,474,836.
    payment.amount *= 100;
    Tell(&IQuveloAnalytics::OnPay, payment, mask);
}

void QuveloAnalytics::SendDuration(const std::string& name, float duration) {
    Tell(&IQuveloAnalytics::SendDuration, name, duration);
}
void QuveloAnalytics::AppendDuration(const std::string& name, float duration, AnalyticsType mask) {
    Tell(&IQuveloAnalytics::AppendDuration, name, duration, mask);
}
void QuveloAnalytics::AppendEventCount(const std::string& key, int32_t count, AnalyticsType mask) {
    Tell(&IQuveloAnalytics::AppendEventCount, key, count, mask);
}
void QuveloAnalytics::AppendEventCounts(const std::string& key,
                                        const std::map<std::string, int32_t>& values,
                                        AnalyticsType mask) {
    Tell(&IQuveloAnalytics::AppendEventCounts, key, values, mask);
}
void QuveloAnalytics::SendEventCount(AnalyticsType mask) {
    Tell(&IQuveloAnalytics::SendEventCount, mask);
}
void QuveloAnalytics::SendAllDuration() { Tell(&IQuveloAnalytics::SendAllDuration); }
void QuveloAnalytics::ClearDuration() { Tell(&IQuveloAnalytics::ClearDuration); }

// Also runs when a pause ends; the former start is overwritten, so the span begins anew at the
// return.
void QuveloAnalyticsComponent::Begin() { enableTimestamp_ = engine::Time::UtcMs(); }

void QuveloAnalyticsComponent::Send() const {
    // A negative start means that Begin hasn't run yet.
    if (!enableCheckDuration || enableTimestamp_ < 0) return;
    // The duration is in milliseconds: a quarter of a second is told as 250.
    QuveloAnalytics::AppendDuration(durationKey.empty() ? Object().name : durationKey,
                                    float(engine::Time::UtcMs() - enableTimestamp_));
}
