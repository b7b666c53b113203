/*
 * Collects time-stamped breadcrumbs in state shared by the whole process and posts them with log
 * records. Send goes through MakeData, which joins the message, the environment and the trail, to
 * SendJson, which posts the result and logs the outcome. Because Send does nothing while the trail
 * is empty, a Breadcrumb has to come before it.
 */
#include "module/QUVELO.Common/content/Velnar.h"

#include <climits>
#include <deque>
#include <optional>

#include "engine/base/Date.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/net/Http.h"
#include "module/QUVELO.Common/base/Debug.h"

using VezeZurozu::Net::VELNAR;

ENGINE_RECORD(VELNAR::JsonData, projectName, projectVersion, body, logSource, logType, platform,
              country, region, stage, lang, userId, breadcrumbs, extra)

namespace VezeZurozu::Net {

namespace {

/// Those of the first record count for all later ones.
struct Identity {
    std::string region;
    std::string stage;
    std::string country;
};

struct State {
    // Unset until the first breadcrumb, and again after Reset.
    std::optional<int> maxBreadcrumbs;
    std::optional<Identity> identity;
    std::deque<std::string> breadcrumbs;
};
engine::Global<State> state;

const Identity& TheIdentity() {
    if (!state->identity) {
        const Environment& now = Environment::Now();
        // Region and mode are lowered, the country code stays as it is.
        state->identity = {engine::Text::Lower(now.region()), engine::Text::Lower(now.mode()),
                           now.countryCode()};
    }
    return *state->identity;
}

}  // namespace

void VELNAR::Breadcrumb(std::string_view message) {
    if (message.empty()) return;
    if (!state->maxBreadcrumbs) state->maxBreadcrumbs = Environment::Now().maxBreadcrumbs();
    state->breadcrumbs.push_back("[" + engine::Date::Now().Text("HH:mm:ss") + "] " +
                                 std::string(message));
    // With a bound of 5 the fifth entry pushes the oldest out and 4 remain. With a bound of 1 or
    // less each entry goes at once, so Send has nothing to post. One removal is enough, since the
    // bound can't change while there are entries.
    if (int(state->breadcrumbs.size()) >= *state->maxBreadcrumbs) state->breadcrumbs.pop_front();
    Debug::Log("<color=#FFB912>[BREADCRUMB]</color>><color=#12ADFF>" + std::string(message) +
               "</color>");
}

void VELNAR::Send(std::string_view message, std::string_view extra) {
    // Sending leaves the trail as it is, so the next record carries the same breadcrumbs again
    // until they are pushed out or Reset.
    if (!state->breadcrumbs.empty()) SendJson(MakeData(message, extra));
}

void VELNAR::SendDebug(std::string_view message, std::string_view extra) {
    if (Environment::Now().debugMode()) Send(message, extra);
}

void VELNAR::Reset() {
    // Both go together: a smaller bound read over an old trail would need more than the one
    // removal that Breadcrumb makes. The identity stays.
    state->breadcrumbs.clear();
    state->maxBreadcrumbs.reset();
}

VELNAR::JsonData VELNAR::MakeData(std::string_view message, std::string_view extra) {
    const Identity& identity = TheIdentity();
    const Environment& now = Environment::Now();
    // Version, language and user are read anew for each record, unlike the identity. The
    // initializers must keep the order of the fields in JsonData.
    return {.projectName = now.logServiceKey(),
            .projectVersion = now.appVersion(),
            .body = "[" + identity.stage + "] " + std::string(message),
            .logSource = "world-http",
            .logType = "world-client",
            .platform = "android",
            .country = identity.country,
            .region = identity.region,
            .stage = identity.stage,
            .lang = now.requestLanguage(),
            .userId = now.userId(),
            .breadcrumbs = {state->breadcrumbs.begin(), state->breadcrumbs.end()},
            .extra = std::string(extra)};
}

void VELNAR::SendJson(const JsonData& data) {
    engine::Json json = engine::ToJson(data);
    engine::HttpRequest request{.url = Environment::Now().logServiceHost() + "/_store",
                                .method = "POST"};
    request.headers.Set("Content-Type", "application/json");
    // The body must be written before the key is removed: the service gets projectName, the text
    // for the log doesn't.
    request.body = json.Write();
    json.Remove("projectName");  // the key is nobody's business
    engine::Http::Send(std::move(request))
        .Then(engine::Always(),
              [posted = json.Write()](const engine::Result<engine::HttpResponse>& answer) {
                  if (answer->Success()) {
                      Debug::Log("[VELNAR] Success: " + posted);
                  } else {
                      Debug::LogError("[VELNAR] Error: " + answer->error);
                  }
              });
}

}  // namespace VezeZurozu::Net
