#include "module/QUVELO.API/QuveloServiceManager.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Notices.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"

namespace Quvelo::Services::QuveloServiceManager {

namespace {

engine::Global<std::string> userAgent;

/// In the order of the languages. Some differ from the standard, and the service counts on it.
constexpr const char* languageCodes[] = {
    "af", "ar", "eu", "be", "bg", "es", "zh", "cs", "da", "nl", "en",    "et",    "fo", "fi", "fr",
    "de", "el", "he", "hu", "is", "id", "it", "ja", "ko", "lv", "lt",    "no",    "pl", "pt", "ro",
    "ru", "sr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi", "zh-CN", "zh-CN", "en"};

struct Continent {
    std::string_view code;
    std::string_view countries;
};
constexpr Continent continents[] = {
    {"AF",
     "AO BF BI BJ BW CD CF CG CI CM CV DJ DZ EG EH ER ET GA GH GM GN GQ GW KE KM LR LS LY MA "
     "MG ML MR MU MW MZ NA NE NG RE RW SC SD SH SL SN SO ST SZ TD TG TN TZ UG YT ZA ZM ZW"},
    {"AN", "AQ BV GS HM TF"},
    {"AS",
     "AE AF AM AP AZ BD BH BN BT CC CX CY GE ID IL IN IO IQ IR JO KG KH KW KZ LA LB LK MM MO "
     "MV MY NP OM PH PK PS QA SA SG SY TJ TL TM UZ YE"},
    {"EA", "CN HK JP KP KR MN TH TW VN"},
    {"EU",
     "AD AL AT AX BA BE BG BY CH CZ DE DK EE ES EU FI FO FR FX GB GG GI GR HR HU IE IM IS IT "
     "JE LI LT LU LV MC MD ME MK MT NL NO PL PT RO RS RU SE SI SJ SK SM TR UA VA"},
    {"NA",
     "AG AI AN AW BB BL BM BS BZ CA CR CU DM DO GD GL GP GT HN HT JM KN KY LC MF MQ MS MX NI "
     "PA PM PR SV TC TT US VC VG VI"},
    {"OC", "AS AU CK FJ FM GU KI MH MP NC NF NR NU NZ PF PG PN PW SB TK TO TV UM VU WF WS"},
    {"SA", "AR BO BR CL CO EC FK GF GY PE PY SR UY VE"},
};

}  // namespace

// --- Who asks --------------------------------------------------------------------------------------

std::string getLanguageCode(SystemLanguage language) {
    if (QuveloRuntimeSettings::Active().IsChina()) return "zh";
    auto place = size_t(language);
    return place < std::size(languageCodes) ? languageCodes[place] : "en";
}

std::string GetPlatform() {
    constexpr std::string_view known[] = {"android", "ios", "osx", "windows", "linux", "webgl"};
    std::string name = engine::Text::Lower(engine::Device::Now().platform);
    return std::ranges::find(known, name) != std::end(known) ? name : "unknown";
}

const std::string& getUserAgent() {
    if (!userAgent->empty()) return *userAgent;
    const engine::Device& device = engine::Device::Now();
    auto language = engine::ReadEnum<SystemLanguage>(device.language);
    std::string country = QuveloNative::GetCountryCode();
    *userAgent = engine::Format(
        "{0}.{1}/{2} ({0}; U; {3}; {4}-{5}; occ-{5}; {6})", GetPlatform(),
        QuveloRuntimeSettings::Active().IsChina() ? "quvelo_cn" : "quvelo_global",
        device.appVersion, device.system,
        getLanguageCode(language.value_or(SystemLanguage::Unknown)), country, device.model);
    return *userAgent;
}

std::string region() { return engine::Preferences::Text(RegionKey); }

std::string_view GetContinent() {
    std::string country = engine::Text::Upper(QuveloNative::GetCountryCode());
    const auto* found = std::ranges::find_if(continents, [&country](const Continent& continent) {
        return country.size() == 2 && continent.countries.contains(country);
    });
    return found == std::end(continents) ? "NA" : found->code;
}

// --- Answers ---------------------------------------------------------------------------------------

void SendAsync(const QuveloServiceRequestBase& request) {
    QuveloServiceRequest<>(request).Then(engine::Always(), [](const auto&) {});
}

void ShowErrorCodeToast(const QuveloServiceRequestBase& request,
                        const std::map<std::string, std::string>& errorCodes) {
    std::string code = request.ErrorCode();
    std::string message;
    if (code.empty()) {
        message = Localization::Get("COMMON_ERROR_UNKNOWN");
    } else if (auto known = errorCodes.find(code); known != errorCodes.end()) {
        message = known->second;
    } else {
        message = Localization::Get("COMMON_ERROR_NETWORK_OCCURED") + "\nError " + code;
    }
    Notices::error(message);
}

}  // namespace Quvelo::Services::QuveloServiceManager
