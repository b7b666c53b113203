/*
 * Packs pairs of texts into a JSON object and sends it as a custom event, where empty texts and
 * "null" are left out.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "module/QUVELO.API/QuveloAnalytics.h"

/// Events whose parameters are all texts.
struct QuveloAnalyticsExtensions {
    using Parameters = std::vector<std::pair<std::string, std::string>>;

    // `sinks` holds the bits of AnalyticsType: 3 is Amplitude and Ferrow together. Values belong
    // between 0 and 255, the range of its underlying type.
    static void SendAnalytics(const std::string& event, const Parameters& parameters, int sinks) {
        engine::Json data = engine::Json::Object();
        for (const auto& [name, value] : parameters) data.Set(name, value);
        QuveloAnalytics::CustomEvent(event, data, AnalyticsType(sinks));
    }
};
