/*
 * Holds what the application tells the service about itself and builds addresses from it.
 * Everything lies in one shared state: QuveloRuntimeSettings::Initialize fills in hosts, language
 * and user agent, and the setters bring the version, the DUID and the source of the user. The
 * address functions read that state at each call, so a changed host or language counts from the
 * next address on, while addresses already built keep the old one. The requests at the end go
 * through Fetch with a whole address and so don't pass through CreateWebRequest and its headers.
 */
#include "module/QUVELO.API/QuveloService.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace {

struct State {
    QuveloService::Hosts hosts;
    std::string userAgent;
    std::string version;
    std::string language;
    std::string duid;
    // Answers with an empty user, so that User can be called before anyone has called SetUser.
    std::function<QuveloService::SignedInUser()> user = [] {
        return QuveloService::SignedInUser();
    };
    engine::Event<const QuveloService::Unauthorized&> notAuthorized;
};
engine::Global<State> state;

// Adds the one "/" between the two and changes nothing else, so the host must not end with one and
// the path must not begin with one.
std::string Join(const std::string& host, std::string_view path) {
    return host + "/" + std::string(path);
}

/// By its number, 1.10 is newer than 1.9. None for anything but two to four numbers.
std::optional<std::vector<int32_t>> ReadVersion(std::string_view text) {
    std::vector<int32_t> numbers;
    for (const std::string& part : engine::Text::Split(text, '.')) {
        auto number = engine::Text::Read<int32_t>(part);
        // One part that isn't a number spoils the whole version: "1.2.x" gives none, not 1.2.
        if (!number) return std::nullopt;
        numbers.push_back(*number);
    }
    if (numbers.size() < 2 || numbers.size() > 4) return std::nullopt;
    return numbers;
}

// Has no "?" or "&" in front; the caller puts the "?" there.
std::string Identity() {
    return "platform=" + QuveloService::Platform() + "&version=" + QuveloService::Version() +
           "&language=" + QuveloService::Language();
}

/// Ids may name folders; one that leads out of them gives nothing.
std::string AssetPath(std::string_view assetId) {
    std::string path;
    // Split before escaping, so that the slashes between folders stay while other special
    // characters are escaped: "a/b?c" becomes "a/b%3Fc".
    for (const std::string& name : engine::Text::Split(assetId, '/')) {
        // Refuses the whole id and doesn't just skip the name. Callers see the empty path and give
        // an empty address.
        if (name == "." || name == "..") return {};
        path += (path.empty() ? "" : "/") + engine::Url::Escape(name);
    }
    return path;
}

}  // namespace

// --- Who this is -----------------------------------------------------------------------------------

QuveloService::Hosts& QuveloService::hosts() { return state->hosts; }

std::vector<std::string> QuveloService::OwnHosts() {
    const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    const Hosts& now = state->hosts;
    std::vector<std::string> names;
    // Takes the hosts in use as well as those in the settings, since hosts() can be changed apart
    // from them.
    for (const std::string* address :
         {&now.API, &now.CDN, &now.Asset, &now.Web, &now.Contents, &settings.APIHost,
          &settings.frontGatewayProxyAPIHost, &settings.worldWebHost, &settings.groupApiHost,
          &settings.groupUDHost, &settings.gameSystemApiHost, &settings.faceToAvatarHost}) {
        if (auto url = engine::Url::Parse(*address)) names.push_back(url->Host());
    }
    return names;
}
std::string& QuveloService::UserAgent() { return state->userAgent; }
std::string QuveloService::Platform() { return engine::Device::Now().platform; }

std::string QuveloService::Version() {
    // A version that was set goes before the device's; setting "" brings the device's back.
    return state->version.empty() ? engine::Device::Now().appVersion : state->version;
}
void QuveloService::SetVersion(std::string version) { state->version = std::move(version); }

bool QuveloService::IsNewerThanApp(std::string_view version) {
    auto wanted = ReadVersion(version);
    auto present = ReadVersion(Version());
    // Vectors compare number by number from the front, so {1, 10} is above {1, 9}. If one is the
    // beginning of the other, the longer is greater: 1.2.0 counts as newer than 1.2. If either
    // version can't be read, the answer is false.
    return wanted && present && *wanted > *present;
}

std::string QuveloService::Language() {
    // Before SetLanguage, or after it was given "", the active settings are asked each time.
    if (!state->language.empty()) return state->language;
    return engine::EnumName(QuveloRuntimeSettings::Active().DefaultLanguage());
}
void QuveloService::SetLanguage(std::string language) { state->language = std::move(language); }

std::string QuveloService::LanguageCode() {
    constexpr std::pair<std::string_view, const char*> codes[] = {
        {"Chinese", "zh-CN"}, {"ChineseSimplified", "zh-CN"},
        {"Japanese", "ja"},   {"Korean", "ko"},
        {"Russian", "ru"},    {"Thai", "th"},
        {"Spanish", "es"},    {"Indonesian", "id"},
        {"Portuguese", "pt"}, {"Italian", "it"},
    };
    std::string name = Language();
    const auto* found = std::ranges::find(codes, name, [](const auto& code) { return code.first; });
    // Every name outside the table gives "en", "Unknown" among them.
    return found == std::end(codes) ? "en" : found->second;
}

// Refers to the shared state, so a later SetDUID changes what the caller holds; copy it to keep
// it.
const std::string& QuveloService::DUID() { return state->duid; }
void QuveloService::SetDUID(std::string duid) { state->duid = std::move(duid); }

// Asks the function anew each time, so a change of user shows without another SetUser.
QuveloService::SignedInUser QuveloService::User() { return state->user(); }
// Must be given something callable, because User calls it without a check and an empty
// std::function throws.
void QuveloService::SetUser(std::function<SignedInUser()> user) { state->user = std::move(user); }

engine::Event<const QuveloService::Unauthorized&>& QuveloService::NotAuthorized() {
    return state->notAuthorized;
}

// --- Addresses -------------------------------------------------------------------------------------

std::string QuveloService::ContentsURL() {
    return Join(state->hosts.Contents, "v2/contents?") + Identity();
}
std::string QuveloService::ContentsVersionURL() {
    return Join(state->hosts.API, "contents/version?") + Identity();
}
std::string QuveloService::GetAssetURL(std::string_view assetId) {
    const std::string path = AssetPath(assetId);
    // Without this, an empty or refused id would give the address of the folder itself.
    // GetAssetInfoURL does the same.
    if (path.empty()) return {};
    return Join(state->hosts.Asset, "assets/") + path + "?language=" + Language();
}
std::string QuveloService::GetAssetInfoURL(std::string_view assetId) {
    const std::string path = AssetPath(assetId);
    if (path.empty()) return {};
    return Join(state->hosts.Asset, "assets/2019/") + path + "/header?platform=" + Platform();
}
std::string QuveloService::GetCDNURL(std::string_view path) { return Join(state->hosts.CDN, path); }
std::string QuveloService::GetWebURL(std::string_view path) { return Join(state->hosts.Web, path); }
std::string QuveloService::GetServiceURL(std::string_view path) {
    return Join(state->hosts.API, path);
}
// The path must not bring a query of its own, as a "?" is added in any case. This holds for the
// three functions after it too.
std::string QuveloService::GetCDNURLWithQueryString(std::string_view path) {
    return GetCDNURL(path) + "?" + Identity();
}
std::string QuveloService::GetWebURLWithQueryString(std::string_view path) {
    return GetWebURL(path) + "?" + Identity();
}
std::string QuveloService::GetServiceURLWithQueryString(std::string_view path) {
    return GetServiceURL(path) + "?" + Identity();
}
std::string QuveloService::GetContentsURLWithQueryString(std::string_view path) {
    return Join(state->hosts.Contents, path) + "?" + Identity();
}

std::string QuveloService::GetVOCURL(std::string_view userId, std::string_view topic) {
    const engine::Device& device = engine::Device::Now();
    // The model, the system and the topic are free texts, so the pairs go through JoinQuery and
    // aren't strung together as in Identity. The user's id is sent as supportCode.
    return GetWebURL("voc") + "?" +
           engine::Url::JoinQuery({{"platform", Platform()},
                                   {"version", Version()},
                                   {"language", Language()},
                                   {"deviceModel", device.model},
                                   {"supportCode", std::string(userId)},
                                   {"os", device.system},
                                   {"mem", std::to_string(device.memoryMb)},
                                   {"gmem", std::to_string(device.graphicsMb)},
                                   {"topic", std::string(topic)}});
}

// --- Requests --------------------------------------------------------------------------------------

QuveloServiceRequest<> QuveloService::GetContents() {
    engine::Log::Info(ContentsURL());
    // Fetched as cacheable. The address holds platform, version and language, so a change of any
    // of them asks for a different address.
    return Quvelo::Services::Fetch(ContentsURL(), true);
}
QuveloServiceRequest<> QuveloService::GetMetadataFromHash(std::string_view hash, bool resolve) {
    return GetMetadataFromHash(state->hosts.API, hash, resolve);
}
QuveloServiceRequest<> QuveloService::GetMetadataFromHash(std::string_view host,
                                                          std::string_view hash, bool resolve) {
    // The hash is escaped because it is one step of the path; a "/" in it would otherwise begin
    // another.
    return Quvelo::Services::Fetch(std::string(host) + "/user/" + engine::Url::Escape(hash) +
                                   "?platform=" + Platform() + "&language=" + Language() +
                                   "&version=" + Version() +
                                   "&resolve=" + (resolve ? "true" : "false"));
}
