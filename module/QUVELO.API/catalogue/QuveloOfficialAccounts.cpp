/*
 * Keeps two tables of official accounts: one by type in capitals, which Find uses, and one by the
 * document's own keys, which GetAccount uses. Initialize fills them from the catalogue, and
 * SetOfficialAccounts replaces both when the shell pushes its data. Whether they count as
 * initialized depends on the table by type alone.
 */
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"

#include <unordered_map>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"

ENGINE_RECORD(QuveloOfficialAccount, type, badge, canReceiveGift, canReceiveMessage,
              canWriteFeedURL, userId, profileUrl, urlScheme)
ENGINE_ENUM(QuveloOfficialAccountType, OFFICIAL_QUVELO)

namespace {

using Accounts = std::unordered_map<std::string, QuveloOfficialAccount>;
struct State {
    Accounts byType;
    Accounts byKey;
};
engine::Global<State> state;

Accounts ReadByType(const engine::Json& results) {
    Accounts accounts;
    for (const engine::Json& item : results) {
        auto account = engine::FromJson<QuveloOfficialAccount>(item);
        // The key is made before the account is moved into the table. "brand" and "Brand" both
        // become "BRAND", and the later one wins; an account without a type is left out.
        std::string key = engine::Text::Upper(account.type);
        if (!key.empty()) accounts.insert_or_assign(key, std::move(account));
    }
    return accounts;
}

// Gives a copy, so the result stays valid when the tables are replaced.
std::optional<QuveloOfficialAccount> In(const Accounts& accounts, const std::string& key) {
    auto found = accounts.find(key);
    return found == accounts.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

// Stands in for types that Find doesn't know: gifts and messages are allowed, the ids are empty,
// and Badge() falls back to DefaultBadge.
QuveloOfficialAccount QuveloOfficialAccount::Default() {
    QuveloOfficialAccount account;
    account.canReceiveGift = true;
    account.canReceiveMessage = true;
    return account;
}

bool QuveloOfficialAccounts::IsInitialized() { return !state->byType.empty(); }

QuveloOfficialAccount QuveloOfficialAccounts::Find(std::string_view type) {
    return In(state->byType, engine::Text::Upper(type)).value_or(QuveloOfficialAccount::Default());
}
std::optional<QuveloOfficialAccount> QuveloOfficialAccounts::GetAccount(
    QuveloOfficialAccountType type) {
    // The key is the enumerator's name; unlike in Find, letter case counts.
    return In(state->byKey, engine::EnumName(type));
}

engine::Routine QuveloOfficialAccounts::Initialize() {
    if (IsInitialized()) co_return;
    const engine::Json& document = co_await QuveloContentVersions::OfficialAccounts();
    // The shell may have pushed accounts during the wait, and those take precedence.
    if (IsInitialized()) co_return;
    state->byType = ReadByType(document["results"]);
    // Without this list the table by key stays as it is.
    if (document.Has("accounts")) {
        state->byKey = engine::FromJson<Accounts>(document["accounts"]);
    }
}

void QuveloOfficialAccounts::SetOfficialAccounts(std::string_view json) {
    // Text that can't be read is treated as an empty document, so the results are then taken from
    // the catalogue.
    engine::Json pushed = engine::Json::Parse(json).ValueOr({});
    state->byKey = engine::FromJson<Accounts>(pushed["accounts"]);
    const engine::Json& results =
        pushed.Has("results") ? pushed["results"]
                              : QuveloContentVersions::OfficialAccounts().Document()["results"];
    state->byType = ReadByType(results);
}
