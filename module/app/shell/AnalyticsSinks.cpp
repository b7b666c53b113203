/*
 * Passes events, durations, counts and payments from the analytics hub on to the shell or into the
 * log. Two of the four sinks share a base that drops events whose mask lacks their own bit, writes
 * the data as JSON and hands it to NativeProxyAnalytics. Durations gather in that base until
 * SendAllDuration, and counts gather in the Amplitude sink until SendEventCount. The other two
 * sinks write to the log and send nothing.
 */
#include "module/app/shell/AnalyticsSinks.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/bridge/NativeProxyRequests.h"

using engine::Json;

namespace {

/// Adds up durations, and hands events to the shell under its own mark.
class ShellAnalytics : public IQuveloAnalytics {
public:
    // Keeps the pointer and no copy of the text, so durationEvent has to outlive the sink. The
    // subclasses pass literals.
    ShellAnalytics(AnalyticsType own, const char* durationEvent)
        : own_(own), durationEvent_(durationEvent) {}

    void CustomEvent(const std::string& name, const Json& data, AnalyticsType mask) override {
        if (!IsFor(mask)) return;
        // Missing data goes out as an empty text, not as JSON.
        NativeProxyAnalytics::OnCustomEvent(name, data.Missing() ? "" : data.Write(), own_);
    }
    // The whole name goes out as "place". Only a name of exactly two parts also reaches SetMap:
    // "room|M1" gives the place "room" and the mapcode "M1". Sending with own_ as the mask gets
    // the event past the check in CustomEvent.
    void SendDuration(const std::string& name, float duration) override {
        Json data = Json::Object();
        data.Set("place", name).Set("ms", duration);
        auto parts = engine::Text::Split(name, '|');
        if (parts.size() == 2) SetMap(data, parts[0], parts[1]);
        CustomEvent(durationEvent_, data, own_);
    }
    // Sums by name, so 200 and then 300 under one name leave as a single 500. An empty name, or a
    // time of 0 or less, is dropped.
    void AppendDuration(const std::string& name, float duration, AnalyticsType mask) override {
        if (!name.empty() && duration > 0 && IsFor(mask)) durations_[name] += duration;
    }
    void SendAllDuration() override {
        // The exchange empties the sums before the first is sent, so a duration appended meanwhile
        // waits for the next call and can't disturb this loop.
        for (const auto& [name, duration] : std::exchange(durations_, {})) {
            SendDuration(name, duration);
        }
    }
    void ClearDuration() override { durations_.clear(); }

protected:
    bool IsFor(int mask) const { return (mask & own_) != 0; }
    // Leaves "place" with the whole name, '|' included, and adds the mapcode beside it.
    virtual void SetMap(Json& data, const std::string& /*place*/, const std::string& mapcode) {
        data.Set("mapcode", mapcode);
    }

private:
    AnalyticsType own_;
    const char* durationEvent_;
    std::map<std::string, float> durations_;
};

class QuveloFerrowAnalytics : public ShellAnalytics {
public:
    QuveloFerrowAnalytics() : ShellAnalytics(AnalyticsType::Ferrow, "qvl.duration") {}
};

// Counts come in two kinds, plain numbers in counts_ and named numbers under one key in groups_.
// Both leave together in one event, where each key is a field, which is why a key can't be of both
// kinds.
class QuveloAmplitudeAnalytics : public ShellAnalytics {
public:
    QuveloAmplitudeAnalytics() : ShellAnalytics(AnalyticsType::Amplitude, "app_duration") {}

    // Counts for the same key add up: 2 and then 3 are sent as 5. A count below 1 is ignored.
    void AppendEventCount(const std::string& key, int32_t count, AnalyticsType mask) override {
        if (key.empty() || count < 1 || !IsFor(mask) || IsOfOtherKind(key, groups_)) return;
        counts_[key] += count;
    }
    void AppendEventCounts(const std::string& key, const std::map<std::string, int32_t>& values,
                           AnalyticsType mask) override {
        if (key.empty() || !IsFor(mask) || IsOfOtherKind(key, counts_)) return;
        // Makes the group even if values is empty; the key then goes out with an empty object.
        auto& group = groups_[key];
        for (const auto& [name, count] : values) group[name] += count;
    }
    void SendEventCount(AnalyticsType mask) override {
        if (!IsFor(mask) || (counts_.empty() && groups_.empty())) return;
        Json data = Json::Object();
        for (const auto& [key, count] : counts_) data.Set(key, count);
        for (const auto& [key, group] : groups_) {
            Json each = Json::Object();
            for (const auto& [name, count] : group) each.Set(name, count);
            data.Set(key, each);
        }
        // Emptied before the event is sent, so that nothing is counted twice. This also frees each
        // key to come back as the other kind.
        counts_.clear();
        groups_.clear();
        CustomEvent("content_count", data, AnalyticsType::Amplitude);
    }

protected:
    // Sets "place" again, now to the part before the '|' alone.
    void SetMap(Json& data, const std::string& place, const std::string& mapcode) override {
        data.Set("place", place).Set("mapcode", mapcode);
    }

private:
    /// A key counts one thing or several, not both.
    template <typename Others>
    static bool IsOfOtherKind(const std::string& key, const Others& others) {
        // The kind a key had first holds until the next SendEventCount; a call of the other kind
        // is logged as an error and its counts are dropped.
        if (!others.contains(key)) return false;
        engine::Log::Error("\"" + key + "\" is counted in two ways");
        return true;
    }

    std::map<std::string, int32_t> counts_;
    std::map<std::string, std::map<std::string, int32_t>> groups_;
};

/// Records payments in the log only.
class QuveloAppsFlyerAnalytics : public IQuveloAnalytics {
public:
    void CustomEvent(const std::string& name, const Json&, AnalyticsType mask) override {
        if (mask & AnalyticsType::AppsFlyer)
            engine::Log::Info("AppsFlyerAnalytics.CustomEvent() " + name);
    }
    void OnPay(const Payment& payment, AnalyticsType mask) override {
        if (!(mask & AnalyticsType::AppsFlyer)) return;
        // Whole hundreds pick the row of the table: an amount of 399 is tier 3, which costs 3900
        // won.
        int32_t tier = payment.amount / 100;
        // A tier below 0 takes the first price, 0, and one past the end takes the last, 1190000.
        // The log shows the tier as it was before this limit.
        int32_t price = tireToKRW[size_t(std::clamp(tier, 0, int32_t(std::size(tireToKRW)) - 1))];
        engine::Log::Info(
            engine::Format("AppsFlyerAnalytics OnPay() - orderId : {0}, amount : {1}, KRW : {2}, "
                           "currencyType : {3}",
                           payment.orderId, tier, price, payment.currencyType));
    }

private:
    /// The price in won of each tier.
    static constexpr int32_t tireToKRW[] = {
        0,      1200,   2500,   3900,   4900,   5900,   7500,   8900,   9900,   11000,   12000,
        14000,  15000,  16000,  17000,  19000,  20000,  21000,  22000,  23000,  25000,   26000,
        27000,  29000,  30000,  31000,  32000,  33000,  35000,  36000,  37000,  39000,   40000,
        41000,  42000,  43000,  44000,  45000,  47000,  48000,  49000,  50000,  52000,   53000,
        54000,  55000,  57000,  58000,  59000,  60000,  65000,  69000,  75000,  79000,   89000,
        95000,  99000,  105000, 109000, 115000, 119000, 129000, 139000, 149000, 159000,  169000,
        179000, 199000, 209000, 219000, 229000, 239000, 249000, 259000, 269000, 279000,  299000,
        309000, 369000, 450000, 490000, 550000, 590000, 750000, 890000, 990000, 1090000, 1190000};
};

// Overrides payments alone; other calls get what IQuveloAnalytics does by default.
class QuveloTalkingDataAnalytics : public IQuveloAnalytics {
public:
    void OnPay(const Payment&, AnalyticsType mask) override {
        engine::Log::Info(
            engine::Format("OnPay - TakingData includeAnalyticsType : {0}", int(mask)));
    }
};

}  // namespace

// Makes new sinks at each call and gives them away to the hub, so it is meant to run once.
void AnalyticsSinks::Install() {
    QuveloAnalytics::Add(std::make_unique<QuveloAmplitudeAnalytics>());
    QuveloAnalytics::Add(std::make_unique<QuveloAppsFlyerAnalytics>());
    QuveloAnalytics::Add(std::make_unique<QuveloTalkingDataAnalytics>());
    QuveloAnalytics::Add(std::make_unique<QuveloFerrowAnalytics>());
}
