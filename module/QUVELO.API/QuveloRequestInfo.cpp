/*
 * Turns the description of a request into an HTTP request and sends it. The chosen host decides
 * the address and also which headers tell who asks, while the method and the form flag decide
 * whether the parameters become a query, a form or a JSON body. SendRequest checks that there is
 * an address before it lets CreateWebRequest build anything. The address has to be complete before
 * the authorizations are set, because it decides whether the token may go along. Settings are read
 * anew for each request, so a switch of mode or host counts from the next one.
 */
#include "module/QUVELO.API/QuveloRequestInfo.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "engine/net/Form.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/ServiceLog.h"

namespace Quvelo::Services {

using engine::Url;

// The number is dropped, which is why it has no name here. A float or an int64_t has its own
// constructor and keeps its value.
RequestValue::RequestValue(double) : json(engine::Json::Object()) {
    engine::Log::Error("double IS NOT SUPPORTED YET.");
}

// Takes over the JSON side of each member only. CreateWebRequest makes its JSON body this way too,
// so a file among the members is set as the null that stands beside it.
RequestValue::RequestValue(const RequestParameters& members) : json(engine::Json::Object()) {
    for (const auto& [name, value] : members) json.Set(name, value.json);
}

namespace {

// --- Where to --------------------------------------------------------------------------------------

/// Somebody who develops the world's service may run it under a path of their own.
std::string WorldAddress(const QuveloRuntimeSettings& settings) {
    std::string address = settings.worldWebHost;
    // An empty address has to stay empty: with a path added it would pass for a real one in
    // SendRequest.
    if (address.empty() ||
        settings.runtimeMode != QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE) {
        return address;
    }
    if (!address.ends_with('/')) address += "/";
    return address + engine::Preferences::Text(QuveloServiceManager::DeveloperPath);
}

std::string AddressOf(ServiceHost host) {
    const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    auto gateway = [&settings](const char* kind) {
        const std::string& address = settings.frontGatewayProxyAPIHost;
        return address.empty() ? address : address + kind;
    };
    switch (host) {
        case ServiceHost::API: return settings.APIHost;
        case ServiceHost::Social: return settings.groupApiHost;
        case ServiceHost::CAPI: return gateway("/capi");
        case ServiceHost::OAPI: return gateway("/oapi");
        case ServiceHost::WAPI: return gateway("/wapi");
        case ServiceHost::World: return WorldAddress(settings);
        case ServiceHost::Upload: return settings.groupUDHost;
        // Comes from the hosts that SetFrontGateway writes, not from a field of the settings as
        // the others do.
        case ServiceHost::Service: return QuveloService::hosts().API;
        case ServiceHost::FaceToAvatar: return settings.faceToAvatarHost;
    }
    return {};
}

// --- Who asks --------------------------------------------------------------------------------------

/// The token is for the service's own hosts, and nobody on the way may read it.
bool MayCarryToken(const std::string& address) {
    auto url = Url::Parse(address);
    // What can't be read as an address gets no token.
    if (!url) return false;
    constexpr std::string_view ownMachine[] = {"127.0.0.1", "localhost", "[::1]", "::1"};
    return url->Scheme() == "https" ||
           std::ranges::find(ownMachine, url->Host()) != std::end(ownMachine);
}

void SetAuthorizations(engine::HttpRequest& request, ServiceHost host) {
    const QuveloService::SignedInUser user = QuveloService::User();
    // Uploads name the user in this one header and leave at once, without the token or the DUID.
    if (host == ServiceHost::Upload) {
        request.headers.Set("V-UZIVOD-IZAD-OD", user.userId);
        return;
    }
    bool namesUser = host == ServiceHost::Service || host == ServiceHost::FaceToAvatar;
    std::string token =
        MayCarryToken(request.url) ? QuveloRuntimeSettings::AuthToken() : std::string();
    // Hosts that are told the user get this header even without a token, then as Bearer "". For
    // the others it is left out.
    if (!token.empty() || namesUser) {
        request.headers.Set("Authorization", "Bearer \"" + token + "\"");
    }
    if (namesUser) {
        request.headers.Set("X-Authorization-User", user.userId);
        request.headers.Set("X-Authorization-Character", user.characterId);
    }
    request.headers.Set("X-QUVELO-DUID", QuveloService::DUID());
}

// --- What is sent ----------------------------------------------------------------------------------

std::vector<std::string> QueryTexts(const std::string& name, const engine::Json& value) {
    // A text gives one entry and a list gives one for each element, so an empty list leaves its
    // name out of the query. Numbers, bools and null end in std::invalid_argument, which
    // CreateWebRequest doesn't catch; the caller has to turn them into texts first.
    if (value.IsText()) return {std::string(value.Text())};
    std::vector<std::string> texts;
    for (const engine::Json& element : value) {
        if (!element.IsText()) throw std::invalid_argument(name + " has more than texts");
        texts.emplace_back(element.Text());
    }
    if (!value.IsList()) throw std::invalid_argument(name + " is neither a text nor a list");
    return texts;
}

/// Equal names stand together, in the letter case of the first one.
std::string Query(const RequestParameters& parameters) {
    std::vector<std::pair<std::string, std::string>> pairs;
    for (const auto& parameter : parameters) {
        std::string name = parameter.first;
        auto place = pairs.end();
        // Runs on after a match on purpose: place ends up behind the last equal name, and name
        // takes the spelling already in use. From a=1, b=2, A=3 comes a=1, a=3, b=2. Without a
        // match the new pair goes to the end.
        for (auto pair = pairs.begin(); pair != pairs.end(); ++pair) {
            if (!engine::Text::Equal(pair->first, name, engine::LetterCase::Any)) continue;
            place = pair + 1;
            name = pair->first;
        }
        for (std::string& text : QueryTexts(name, parameter.second.json)) {
            // Inserting may move the whole vector, so place is taken from the result. The step
            // past the new pair keeps the texts of a list in their order.
            place = pairs.insert(place, {name, std::move(text)}) + 1;
        }
    }
    return Url::JoinQuery(pairs);
}

void WriteForm(const RequestParameters& parameters, ServiceHost host,
               engine::HttpRequest& request) {
    // These two hosts get the fields as they were given, with empty texts and file names. The
    // others get no empty texts, and their form is multipart even when it holds no file.
    bool isPlain = host == ServiceHost::Service || host == ServiceHost::FaceToAvatar;
    engine::Form form;
    for (const auto& [name, value] : parameters) {
        const RequestFile& file = value.file;
        if (!file.bytes.empty()) {
            // The file name decides about both: without one, the field's name and image/png are
            // used together.
            bool isNamed = isPlain || !file.fileName.empty();
            form.AddFile(name, file.bytes, isNamed ? file.fileName : name,
                         isNamed ? file.contentType : "image/png");
        } else if (std::string text = value.json.AsText(); isPlain || !text.empty()) {
            form.Add(name, text);
        }
    }
    form.WriteTo(request, isPlain ? engine::Form::Kind::Fitting : engine::Form::Kind::Multipart);
}

}  // namespace

// Doesn't check for an empty address; SendRequest does that before it calls. Whoever calls this
// directly must do the same.
engine::HttpRequest CreateWebRequest(const QuveloRequestInfo& info) {
    engine::HttpRequest request;
    request.method = info.method;
    request.url = AddressOf(info.host) + "/" + info.request;
    // Somebody looks at a spinner. What is sent in a form may be large, and takes its time.
    constexpr float patience = 20;
    if (!info.isForm) request.connectTimeout = request.silenceTimeout = patience;
    std::string kind = info.method;
    std::string shown;
    // GET comes before the form flag, so its parameters go into the address even when the flag is
    // set.
    if (info.method == "GET") {
        std::string query = Query(info.parameters);
        // The route may bring a query of its own: "list?page=2" with q=a becomes
        // "list?page=2&q=a".
        if (!query.empty()) request.url += (request.url.contains('?') ? "&" : "?") + query;
    } else if (info.isForm) {
        WriteForm(info.parameters, info.host, request);
        kind += ":FORM";
    } else {
        // Without parameters the body is an empty object, not an empty text.
        request.body = RequestValue(info.parameters).json.Write();
        request.headers.Set("Content-Type", "application/json");
        shown = ServiceLog::WithoutSecrets(request.body);
    }
    // Must come after the address is set, as MayCarryToken reads it from the request.
    SetAuthorizations(request, info.host);
    if (QuveloRuntimeSettings::Active().debugMode) {
        engine::Log::Info(engine::Format("[SEND:{0}] {1}\n{2}", kind, request.url, shown));
    }
    return request;
}

QuveloServiceRequestBase SendRequest(const QuveloRequestInfo& info) {
    // Asked of the host alone, because the joined address is never empty: it has at least the "/".
    // The caller gets an unsent request that carries the error, in place of an exception.
    if (AddressOf(info.host).empty()) {
        std::string error = info.request + ": its service has no address";
        engine::Log::Warning(error);
        return QuveloServiceRequestBase::Unsent(error);
    }
    return QuveloServiceRequestBase::Send(CreateWebRequest(info),
                                          {.debugMode = QuveloRuntimeSettings::Active().debugMode,
                                           .cacheable = info.cacheable && info.method == "GET",
                                           .cacheKey = info.cacheKey});
}

}  // namespace Quvelo::Services
