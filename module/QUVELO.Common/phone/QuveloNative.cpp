/*
 * Answers where the phone is and how strong it is, from the `Device`, the preferences and calls
 * through `Shell`. The country is either a stored forced one or the device's, and failed shell
 * calls are logged and answered with an empty text. For the strength, memory, graphics and
 * processor are each graded by `GradeOf`, `Grade` takes their mean, and the recommended frame rate
 * and resolution follow from that.
 */
#include "module/QUVELO.Common/phone/QuveloNative.h"

#include <algorithm>
#include <span>

#include "engine/base/Date.h"
#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/device/Device.h"
#include "module/QUVELO.Common/phone/AskPhone.h"

// Same names and order as the enum in the header. The order carries meaning: `GradeOf` computes
// grades from numbers, and `RecommendedFPS` uses them as an index.
ENGINE_ENUM(QuveloSystemGrade, Unknown, F, C, B, A, S)

using engine::Device;
using engine::Shell;

namespace {
// Both are kept in `engine::Preferences` directly, so they hold for the phone, whichever user is
// signed in.
const engine::HeldKey isForced("UsingForceCountryCode");
const engine::HeldKey forcedCountry("ForceCountryCode");
}  // namespace

// --- Where -----------------------------------------------------------------------------------------

bool QuveloNative::UsingForceCountryCode() { return engine::Preferences::Int(isForced) == 1; }
void QuveloNative::SetUsingForceCountryCode(bool value) {
    engine::Preferences::SetInt(isForced, value);
}
std::string QuveloNative::ForceCountryCode() { return engine::Preferences::Text(forcedCountry); }
void QuveloNative::SetForceCountryCode(const std::string& code) {
    engine::Preferences::SetText(forcedCountry, code);
}

std::string QuveloNative::GetCountryCode() {
    // With forcing on and no code stored, the answer is empty; the device's country doesn't step
    // in.
    return UsingForceCountryCode() ? ForceCountryCode()
                                   : engine::Text::Upper(Device::Now().country);
}
std::string QuveloNative::SimCountryCode() {
    try {
        auto phone = Shell::CallOn(Shell::Activity(), "getSystemService", "phone")
                         .To<std::shared_ptr<engine::ShellTarget>>();
        // Tablets have none.
        return phone ? engine::Text::Upper(TextOf(Shell::CallOn(phone, "getSimCountryIso"))) : "";
    } catch (const engine::ShellError& error) {
        engine::Log::Error("NOT FOUND SIM CARD ERROR. " + std::string(error.what()));
        return "";
    }
}
std::string QuveloNative::GetTimeZone() { return engine::Date::ZoneName(); }

std::string QuveloNative::PopPushPayloadJsonStr() {
    const std::string store = "quvelo.application.QuveloSharedPreferences";
    try {
        auto payload = Shell::Call(store, "getString", "MESSAGE_PAYLOAD");
        // Emptied only after it was read, so that a second call finds nothing. If either call
        // throws, the answer is "".
        Shell::Call(store, "setString", "MESSAGE_PAYLOAD", "");
        return TextOf(payload);
    } catch (const engine::ShellError& error) {
        engine::Log::Error(error.what());
        return "";
    }
}

bool QuveloNative::IsAppInstalled(const std::string& packageName) {
    return std::ranges::count(Device::Now().applications, packageName) > 0;
}

// --- How strong ------------------------------------------------------------------------------------

namespace {

/// The first limit that the value passes; what isn't known is in the middle.
QuveloSystemGrade GradeOf(int value, const int (&limits)[4]) {
    // The limits have to fall from first to last, and a value must exceed one to pass it. With
    // memory's limits 2048 is an A, but 2047 passes only 1023 and is a B.
    for (int i = 0; i < 4; ++i) {
        if (value > limits[i]) return QuveloSystemGrade(5 - i);
    }
    // Zero or less means unknown and gives B; a known 300 that passes nothing gives F.
    return value < 1 ? QuveloSystemGrade::B : QuveloSystemGrade::F;
}

}  // namespace

QuveloSystemGrade QuveloSystemInfo::MemoryGrade() {
    return GradeOf(Device::Now().memoryMb, {4095, 2047, 1023, 511});
}
QuveloSystemGrade QuveloSystemInfo::GPUGrade() {
    return GradeOf(Device::Now().graphicsMb, {2047, 1023, 767, 511});
}
QuveloSystemGrade QuveloSystemInfo::ProcessorGrade() {
    const Device& device = Device::Now();
    // An unknown clock counts as 1024, so the number of processors decides: 2 give 2048, an A, and
    // 4 give 4096, an S.
    int mhz = device.processorMhz == 0 ? 1024 : device.processorMhz;
    return GradeOf(mhz * device.processors, {4095, 2047, 1023, 511});
}
QuveloSystemGrade QuveloSystemInfo::Grade() {
    // Whole division rounds down: S, S and A are 14 / 3, an A. As no part is below F, the mean
    // isn't either.
    return QuveloSystemGrade((int(MemoryGrade()) + int(GPUGrade()) + int(ProcessorGrade())) / 3);
}

int QuveloSystemInfo::RecommendedFPS() {
    // Indexed by grade from Unknown to S, so a new grade needs an entry at its place.
    constexpr int rates[] = {30, 10, 20, 30, 60, 60};
    return rates[int(Grade())];
}
int QuveloSystemInfo::RecommendedResolution() {
    return Grade() >= QuveloSystemGrade::B ? 750 : 375;
}

std::string QuveloSystemInfo::Dump() {
    const Device& device = Device::Now();
    return engine::Format(
        "[System Grades]\nMemory Grade : {0}({1})\nGPU Grade : {2}({3})\nProcessor Grade : {4}({5} "
        "* {6})",
        engine::EnumName(MemoryGrade()), device.memoryMb, engine::EnumName(GPUGrade()),
        device.graphicsMb, engine::EnumName(ProcessorGrade()), device.processorMhz,
        device.processors);
}
