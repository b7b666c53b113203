/*
 * Counts how many users hold each table and drops it when the last one gives it back. Load counts
 * tables that are already held at once and fetches the others; each outcome goes through one
 * shared Request, whose promise is given when the last name is settled. Every successful load
 * needs its own Release, which Stash puts off until Unstash.
 */
#include "module/app/master-data/Loader.h"

#include <map>

#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/app/master-data/Table.h"

namespace MasterData {

namespace {

using VezeZurozu::Net::Debug;

struct Held {
    engine::Shared<AnyTable> table;
    int users = 0;
};
struct State {
    std::map<std::string, Held> held;
    Loader::Names stash;
    engine::Scope scope;
};
engine::Global<State> state;

/// One question for several tables.
struct Request {
    size_t missing = 0;
    Loader::Names failed;
    engine::Promise<Loader::Names> promise;

    void Came(const std::string& name, bool succeeded) {
        if (!succeeded) failed.push_back(name);
        if (--missing == 0) promise.Give(failed);
    }
};

bool Take(const std::string& name, const engine::Result<engine::Shared<AnyTable>>& table) {
    if (!table) {
        Debug::LogError("[MasterDataLoader] '" + name + "' is failed to load.");
        return false;
    }
    Debug::LogWarning("[MasterDataLoader] '" + name + "' is loaded.");
    Held& held = state->held[name];
    // Two loads of one name may overlap: the later one finds a table here, keeps it and only adds
    // its user.
    if (!held.table) held.table = *table;
    ++held.users;
    return true;
}

}  // namespace

engine::Answer<Loader::Names> Loader::Load(Names names) {
    auto request = std::make_shared<Request>();
    // Set to the full count before the loop, because held tables call Came at once. With two
    // names, one of them held, it goes from 2 to 1 and reaches 0 only when the other has come or
    // failed.
    request->missing = names.size();
    if (names.empty()) request->promise.Give(Names());
    for (const std::string& name : names) {
        auto found = state->held.find(name);
        if (found != state->held.end()) {
            ++found->second.users;
            request->Came(name, true);
            continue;
        }
        AssetAddressing::LoadAsset<AnyTable>(std::string(AnyTable::folder) + name)
            .answer.Then(state->scope, [request, name](const auto& table) {
                request->Came(name, Take(name, table));
            });
    }
    return request->promise.Answer();
}

void Loader::Release(const Names& names) {
    for (const std::string& name : names) {
        auto found = state->held.find(name);
        // Names that aren't held are passed over, such as those that failed to load.
        if (found == state->held.end() || --found->second.users > 0) continue;
        state->held.erase(found);
        Debug::LogWarning("[MasterDataLoader] '" + name + "' is deleted.");
    }
}

void Loader::Stash(const Names& names) {
    state->stash.insert(state->stash.end(), names.begin(), names.end());
}

void Loader::Unstash() { Release(std::exchange(state->stash, {})); }

}  // namespace MasterData
