/*
 * Decides whether worlds are open to the user by comparing a country code with lists from the
 * service. The check fetches the rules, picks those for this platform, finds the country by the
 * source they name and then decides. The country is looked up only when there is a list to compare
 * it with. If the rules can't be fetched or read, no decision is made and the flags keep their
 * values, so nobody is refused for that.
 */
#include "module/app/entry/WorldGeoLocation.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/net/Http.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"

using engine::Json;
using engine::Text;
using VezeZurozu::Net::Debug;

namespace {

engine::Global<WorldGeoLocation> instance;

using Country = engine::RoutineOf<std::string>;

Country AskSim() {
    using Permission = NativePermission;
    auto answer = co_await Permission::RequestPermission(Permission::Type::PHONE_STATE);
    // A refused permission and a missing answer both end in "", which Decide treats as a country
    // that can't be found.
    bool isAllowed = answer && *answer == Permission::Result::ALLOWED;
    co_return isAllowed ? QuveloNative::SimCountryCode() : "";
}

/// The first service that answers with a country.
Country AskServices(Json services) {
    for (const Json& service : services) {
        auto answer = co_await engine::Http::Send({.url = service["url"].AsText()});
        if (!answer || !answer->Success()) continue;
        std::string code =
            WorldGeoLocation::GetStringValue(answer->body, service["field"].AsText());
        // Only two characters count as a country: "kr" is returned as "KR", while "" or "Korea"
        // leads on to the next service. Capitals matter, as Lists compares exactly.
        if (code.size() == 2) co_return Text::Upper(code);
    }
    co_return "";
}

Country Find(std::string source, Json settings) {
    if (source == "usim") co_return co_await AskSim();
    if (source == "ip") co_return co_await AskServices(settings["ipGeoUrls"]);
    // Nothing tells where the device is.
    if (source == "gps") co_return "";
    // Any other source ends here, also a name this code doesn't know.
    co_return QuveloNative::GetCountryCode();
}

/// As the log names the sources.
std::string TagOf(std::string_view source) {
    return source == "usim" ? "U" : source == "ip" ? "I" : source == "gps" ? "G" : "D";
}

bool Lists(const Json& countries, const std::string& country) {
    return std::any_of(countries.begin(), countries.end(),
                       [&country](const Json& each) { return each.AsText() == country; });
}

}  // namespace

WorldGeoLocation& WorldGeoLocation::Instance() { return *instance; }
void WorldGeoLocation::Dispose() { *instance = {}; }

std::string WorldGeoLocation::GetStringValue(std::string_view json, std::string_view field) {
    auto parsed = Json::Parse(json);
    if (!parsed || field.empty()) return "";
    const Json* node = &*parsed;
    for (const std::string& step : Text::Split(field, '/')) {
        size_t colon = step.rfind(':');
        // A step such as "geo:2" is split at its last colon into the member "geo" and its element
        // 2. "geo:x" has no number after the colon and is taken whole as a member's name. A
        // negative index counts as 0.
        auto index =
            colon == step.npos ? std::nullopt : Text::Read<int32_t>(step.substr(colon + 1));
        node = &(*node)[index ? step.substr(0, colon) : step];
        if (index) node = &(*node)[size_t(std::max(*index, 0))];
    }
    return node->AsText();
}

void WorldGeoLocation::Decide(const Json& rules, const std::string& country) {
    const Json& allowed = rules["countries"];
    // An empty list of allowed countries leaves nobody outside. With KR and JP in it, US is
    // outside; KR is let in unless the blocked list names it too.
    bool isOutside = allowed.Size() > 0 && !Lists(allowed, country);
    // Nobody is refused for a country that can't be found.
    IsRefused = !country.empty() && (isOutside || Lists(rules["blockedCountries"], country));
    IsAvailable = !IsRefused;
}

engine::Routine WorldGeoLocation::InitalizeFromService() {
    if (IsInitialized) co_return;
    co_await Check();
    // Whoever turned back meanwhile is asked about again.
    IsInitialized = true;
}

engine::Routine WorldGeoLocation::Check() {
    auto answer = co_await engine::Http::Send(
        {.url = QuveloService::GetServiceURLWithQueryString("properties/WORLD_GEOLOCATION")});
    if (!answer || !answer->Success()) {
        co_return Debug::LogWarning("[WorldGeoLocation] InitializeFromService() failed: " +
                                    (answer ? answer->error : answer.Error().text));
    }
    auto document = Json::Parse(answer->body);
    const Json config = document ? (*document)["json"]["config"] : Json();
    // Rules for this platform replace those under "all" completely; the two aren't merged.
    const Json rules = config[config.Has(QuveloService::Platform()) ? QuveloService::Platform()
                                                                    : std::string("all")];
    if (!rules.Has("type")) co_return Debug::LogWarning("[IConfigParser] json parsing failed.");
    // Without lists the country can't change the result, so neither a permission nor a service is
    // asked. The country stays "", and Decide makes worlds available.
    bool hasLists = rules["countries"].Size() + rules["blockedCountries"].Size() > 0;
    std::string country;
    if (hasLists) {
        // The document holds a value here: without one the rules would have no "type" and the
        // routine would have ended above.
        country = co_await Find(rules["type"].AsText(), (*document)["json"]["settings"]);
        Debug::Log("[ICountryCodeParser] Retrieved: '" + TagOf(rules["type"].AsText()) + "-" +
                   country + "'");
    }
    Decide(rules, country);
}
