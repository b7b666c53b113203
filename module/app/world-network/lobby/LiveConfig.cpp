#include "module/app/world-network/lobby/LiveConfig.h"

#include <algorithm>
#include <map>

#include "engine/base/Enum.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/net/Http.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/application/Links.h"
#include "module/app/world-network/connection/ServiceLayer.h"

using engine::Text;
using VezeZurozu::Net::LiveConfig;

ENGINE_RECORD(LiveConfig::GameServerCountry, en)
ENGINE_RECORD(LiveConfig, name, minVersion, iOsAppUrl, aosAppUrl, maintenance, maintenanceMessage,
              gameServer, gameServerCountry, cdnUrl, cdnVersion, requestKeywordUrl, hashTag,
              globalHashTag, subjects, globalSubjects, wl, rvs, pwu)

namespace VezeZurozu::Net {

namespace {

const engine::HeldKey stored("VEZEZUROZU.LIVE.CONFIG.{0}");

engine::Result<LiveConfig> Read(std::string_view json) {
    auto parsed = engine::Json::Parse(json);
    if (!parsed) return parsed.Error();
    if (!parsed->IsObject()) return engine::Error{"not an object"};
    return engine::FromJson<LiveConfig>(*parsed);
}

bool ListsUser(const std::vector<std::string>& ids) {
    std::string user = ServiceLayer::Now().userId();
    return !user.empty() && std::ranges::any_of(ids, [&](const std::string& id) {
        return Text::Equal(id, user, engine::LetterCase::Any);
    });
}

struct Parsed {
    std::string text;
    LiveConfig config;
};
engine::Global<std::map<std::string, Parsed, std::less<>>> parsedConfigs;

// --- Getting it ------------------------------------------------------------------------------------

std::string Address(const std::string& config) {
    return QuveloService::GetServiceURL("world/config/" + config) +
           "?platform=" + QuveloService::Platform() + "&version=" + QuveloService::Version() +
           "&language=" + engine::EnumName(QuveloRuntimeSettings::Active().DefaultLanguage());
}

/// Pages of hotels and proxies come with status 200, too.
engine::Error Store(const std::string& name, const engine::HttpResponse& response) {
    if (!response.Success()) return {response.error, response.status};
    auto config = Read(response.body);
    if (!config) return config.Error();
    if (!config->IsValid()) return {"a configuration without a name"};
    engine::Preferences::SetText(stored.Of(name), response.body);
    return {};
}

void Send(const std::string& config, const std::string& name,
          std::function<void(const engine::Error&)> completed) {
    Debug::Log("[LiveConfig] Request(" + config + ")");
    auto answer = engine::Http::Send({.url = Address(config), .timeout = 20});
    answer.Then(engine::Always(), [config, name, completed = std::move(completed)](
                                      const engine::Result<engine::HttpResponse>& response) {
        engine::Error error = response ? Store(name, *response) : response.Error();
        if (!error.text.empty()) Debug::Log("[Error(90001)] " + config + " - " + error.text);
        completed(error);
    });
}

}  // namespace

engine::Answer<> LiveConfig::Request(std::string name) {
    engine::Promise<> promise;
    auto give = [promise](const engine::Error& error) {
        promise.Give(error.text.empty() ? engine::Result<>(engine::Nothing()) : error);
    };
    Send(name + Text::Replace(QuveloService::Version(), ".", ""), name,
         [name, give](const engine::Error& error) {
             if (error.text.empty()) return give(error);
             Send(name, name, give);
         });
    return promise.Answer();
}

// --- What is stored --------------------------------------------------------------------------------

const LiveConfig& LiveConfig::current(std::string_view name) {
    std::string text = engine::Preferences::Text(stored.Of(name));
    auto found = parsedConfigs->find(name);
    if (found == parsedConfigs->end() || found->second.text != text) {
        Parsed parsed{.text = std::move(text), .config = {}};
        parsed.config.Load(name, parsed.text);
        found = parsedConfigs->insert_or_assign(std::string(name), std::move(parsed)).first;
    }
    return found->second.config;
}

void LiveConfig::Load(std::string_view configName, std::string_view json) {
    std::string text =
        json.empty() ? engine::Preferences::Text(stored.Of(configName)) : std::string(json);
    if (!text.empty()) {
        if (auto read = Read(text)) {
            *this = *std::move(read);
        } else {
            Debug::LogError("LiveConfig invalid json: " + read.Error().text);
        }
    }
    if (cdnVersion.empty()) cdnVersion = QuveloService::Version();
}

void LiveConfig::Save(std::string_view configName) const {
    engine::Preferences::SetText(stored.Of(configName), engine::ToJson(*this).Write());
}

void LiveConfig::Clear(std::string_view configName) {
    engine::Preferences::Delete(stored.Of(configName));
}

// --- What it says ----------------------------------------------------------------------------------

bool LiveConfig::IsUnderMaintenance() const { return maintenance && !ListsUser(wl); }
bool LiveConfig::IsReviewer() const { return ListsUser(rvs); }
bool LiveConfig::IsPowerUser() const { return ListsUser(pwu); }

void LiveConfig::OpenStore() const {
    // The address comes from outside: a link of the product itself would do things here.
    for (std::string_view scheme : {"https://", "http://", "market://"}) {
        if (aosAppUrl.starts_with(scheme)) return Links::OpenWithUrl(aosAppUrl, false);
    }
}

const std::string& LiveConfig::gameServerByCountry() {
    if (cachedCountryServer_.empty()) cachedCountryServer_ = FindGameServer();
    Debug::LogWarning("[LiveConfig] gameServer by Country => " + cachedCountryServer_);
    return cachedCountryServer_;
}

std::string LiveConfig::FindGameServer() const {
    if (QuveloRuntimeSettings::Active().IsChina()) {
        return gameServer;
    }
    std::string country = Text::Upper(QuveloNative::GetCountryCode());
    if (country.empty()) country = "NULL";
    std::string last = gameServer;
    for (const std::string& entry : gameServerCountry.en) {
        auto parts = Text::Split(entry, '@');
        if (parts.size() != 2 || parts[0].empty() || parts[1].empty()) {
            Debug::LogWarning("[LiveConfig] gameServer by Country (" + country +
                              ") => invalid server format: " + entry);
            continue;
        }
        last = parts[0];
        if (Text::Upper(parts[1]).contains(country)) break;
    }
    return last;
}

}  // namespace VezeZurozu::Net
