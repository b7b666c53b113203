#pragma once

#include <cstdint>
#include <string>

/// What the phone knows about where it is, and what else is on it.
class QuveloNative {
public:
    /// For testers: another country than the phone's.
    static bool UsingForceCountryCode();
    static void SetUsingForceCountryCode(bool value);
    static std::string ForceCountryCode();
    static void SetForceCountryCode(const std::string& code);

    /// Two large letters; a forced one as it was given.
    static std::string GetCountryCode();
    /// Two large letters, whatever the phone speaks; "" without a SIM card.
    static std::string SimCountryCode();
    static std::string GetTimeZone();
    /// The push message that started the application, once.
    static std::string PopPushPayloadJsonStr();
    /// By what the phone calls the application.
    static bool IsAppInstalled(const std::string& packageName);
};

enum class QuveloSystemGrade : int32_t { Unknown, F, C, B, A, S };

/// How strong the phone is.
class QuveloSystemInfo {
public:
    static QuveloSystemGrade Grade();
    static QuveloSystemGrade MemoryGrade();
    static QuveloSystemGrade GPUGrade();
    static QuveloSystemGrade ProcessorGrade();
    static int RecommendedFPS();
    static int RecommendedResolution();
    static std::string Dump();
};
