#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/base/Json.h"
#include "engine/scene/Component.h"

/// Which services record an event; they add up.
enum AnalyticsType : uint8_t {
    Amplitude = 1,
    Ferrow = 2,
    TalkingData = 4,
    AppsFlyer = 8,
    All = 255
};

/// A service that records what users do. Each decides by the mask whether an event is for it.
class IQuveloAnalytics {
public:
    struct Payment {
        std::string account;
        std::string orderId;
        /// In hundredths when it reaches a service.
        int32_t amount = 0;
        std::string currencyType;
        std::string payType;
    };

    virtual ~IQuveloAnalytics() = default;
    /// The data is an object or missing.
    virtual void CustomEvent(const std::string& /*name*/, const engine::Json& /*data*/,
                             AnalyticsType /*mask*/) {}
    virtual void SendDuration(const std::string& /*name*/, float /*duration*/) {}
    virtual void OnPay(const Payment& /*payment*/, AnalyticsType /*mask*/) {}
    /// Durations and counts add up until they are sent.
    virtual void AppendDuration(const std::string& /*name*/, float /*duration*/,
                                AnalyticsType /*mask*/) {}
    virtual void AppendEventCount(const std::string& /*key*/, int32_t /*count*/,
                                  AnalyticsType /*mask*/) {}
    virtual void AppendEventCounts(const std::string& /*key*/,
                                   const std::map<std::string, int32_t>& /*values*/,
                                   AnalyticsType /*mask*/) {}
    virtual void SendEventCount(AnalyticsType /*mask*/) {}
    virtual void SendAllDuration() {}
    virtual void ClearDuration() {}
};

/// Tells every service, in the order added; without any it does nothing.
class QuveloAnalytics {
public:
    using Payment = IQuveloAnalytics::Payment;

    static void Add(std::unique_ptr<IQuveloAnalytics> service);

    /// Without the data that says nothing: null, "" and "null". Debug mode shows the event.
    static void CustomEvent(const std::string& name, const engine::Json& data = {},
                            AnalyticsType mask = All);
    static void SendDuration(const std::string& name, float duration);
    static void OnPay(Payment payment, AnalyticsType mask = All);
    static void AppendDuration(const std::string& name, float duration, AnalyticsType mask = All);
    static void AppendEventCount(const std::string& key, int32_t count = 1,
                                 AnalyticsType mask = All);
    static void AppendEventCounts(const std::string& key,
                                  const std::map<std::string, int32_t>& values,
                                  AnalyticsType mask = All);
    static void SendEventCount(AnalyticsType mask = All);
    static void SendAllDuration();
    static void ClearDuration();
};

/// Measures how long its object is seen.
class QuveloAnalyticsComponent : public engine::Component {
public:
    bool enableCheckDuration = false;
    /// The object's name unless given.
    std::string durationKey;

    void OnEnable() override { Begin(); }
    void OnDisable() override { Send(); }
    void OnPause(bool isPaused) override { isPaused ? Send() : Begin(); }

private:
    void Begin();
    void Send() const;

    int64_t enableTimestamp_ = -1;
};
