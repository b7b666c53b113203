/*
 * Holds the user's id, login token and server headers in one state for each user. The id and the
 * token are fetched from the service layer when first needed and kept until they are set or reset.
 * The headers in use are a copy of one of the named sets, so removing a set doesn't touch them.
 */
#include "module/app/world-network/connection/Account.h"

#include "engine/base/OfUser.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/world-network/connection/ServiceLayer.h"

namespace VezeZurozu::Net {

namespace {

struct State {
    std::string id;
    std::string quveloToken;
    engine::RpcHeaders metadata;
    std::map<std::string, engine::RpcHeaders, std::less<>> sets;
    engine::Scope epoch;
};
engine::OfUser<State> state;

}  // namespace

const std::string& Account::id() {
    if (state->id.empty()) state->id = ServiceLayer::Now().userId();
    // The fallback is stored as well, so a session that starts later is noticed only after Reset
    // or SetId.
    if (state->id.empty()) state->id = "defaultId";
    return state->id;
}

void Account::SetId(std::string id) { state->id = std::move(id); }

// Asking for the id can itself store the fallback.
bool Account::IsMe(std::string_view accountId) {
    return engine::Text::Equal(accountId, id(), engine::LetterCase::Any);
}

const std::string& Account::quveloToken() {
    // An empty answer isn't replaced by a fallback, so the next call asks again.
    if (state->quveloToken.empty()) state->quveloToken = ServiceLayer::Now().authToken();
    return state->quveloToken;
}

void Account::SetQuveloToken(std::string token) { state->quveloToken = std::move(token); }

const engine::RpcHeaders& Account::metadata() { return state->metadata; }

bool Account::HasMetadata(std::string_view key) { return state->sets.contains(key); }

void Account::RemoveMetadata(std::string_view key) {
    auto found = state->sets.find(key);
    if (found != state->sets.end()) state->sets.erase(found);
}

void Account::CreateMetadata(std::string_view key, std::string serverToken, std::string region) {
    state->metadata = {{"token", std::move(serverToken)},
                       {"region", std::move(region)},
                       {"version", QuveloService::Version()},
                       {"platform", QuveloService::Platform()}};
    state->sets.insert_or_assign(std::string(key), state->metadata);
}

void Account::SetCurrentMetadata(std::string_view key) {
    auto found = state->sets.find(key);
    // With an unknown kind the headers in use stay as they were.
    if (found == state->sets.end()) {
        throw std::out_of_range("no headers for the server kind " + std::string(key));
    }
    state->metadata = found->second;
}

void Account::Reset(std::string_view key) {
    if (key.empty()) {
        state->sets.clear();
    } else {
        RemoveMetadata(key);
    }
    // These go whatever the key is: after Reset("world") the "party" set remains, but isn't in use
    // until SetCurrentMetadata picks it.
    state->metadata.clear();
    state->quveloToken.clear();
    state->id.clear();
    state->epoch.Restart();
}

int Account::ResetCount() { return int(state->epoch.Id()); }

}  // namespace VezeZurozu::Net
