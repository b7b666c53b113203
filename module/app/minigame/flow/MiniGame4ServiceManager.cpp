#include "module/app/minigame/flow/MiniGame4ServiceManager.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/scene/Ask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/minigame/flow/AssetList.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/net/Settings.h"

namespace MiniGame {

/// One of the tables: the file's name without ending, and what it holds.
struct ZombieVersionVOData {
    int32_t version = 0;
    std::string fileName;
};

namespace {

using engine::Error;
using engine::Result;

constexpr const char* versions = "zombie_version";

/// The rows of a table, whose key is the file's name. None when it is cut short or something else.
std::optional<engine::Json> RowsOf(const std::string& name, const Result<std::string>& text) {
    auto json = engine::Json::Parse(text.ValueOr(""));
    if (!json || !(*json)[name].IsList()) return std::nullopt;
    return (*json)[name];
}

std::vector<ZombieVersionVOData> VersionsIn(const std::optional<engine::Json>& rows) {
    return rows ? engine::FromJson<std::vector<ZombieVersionVOData>>(*rows)
                : std::vector<ZombieVersionVOData>();
}

std::filesystem::path FileOf(const std::string& name) {
    return MsConfigData::Folder() / (name + ".json");
}
Result<std::string> ReadHere(const std::string& name) {
    return engine::Files::ReadText(FileOf(name));
}

engine::RoutineOf<Result<std::string>> Ask(std::string name) {
    const Settings* settings = Settings::instance();
    if (!settings) co_return Error{"no settings"};
    bool isChina = QuveloRuntimeSettings::Active().IsChina();
    const std::string& address = isChina ? settings->ChinaConfigAPI : settings->GlobalConfigAPI;
    auto response =
        co_await engine::Http::Send({.url = address + engine::Url::Escape(name) + ".json"});
    if (!response) co_return response.Error();
    if (!response->Success()) co_return Error{response->error};
    co_return response->body;
}

/// Tables are compared place by place.
std::vector<std::string> Changed(const std::vector<ZombieVersionVOData>& server) {
    const auto here = VersionsIn(RowsOf(versions, ReadHere(versions)));
    std::vector<std::string> names;
    for (size_t i = 0; i < server.size(); ++i) {
        const std::string& name = server[i].fileName;
        // One whose version isn't known may be of any age.
        bool isSame = i < here.size() && here[i].version == server[i].version;
        if (!isSame || !RowsOf(name, ReadHere(name))) names.push_back(name);
    }
    return names;
}

}  // namespace

engine::RoutineOf<Result<>> MiniGame4ServiceManager::CheckVersion() {
    const Result<std::string> list = co_await Ask(versions);
    if (!list) co_return list.Error();
    const auto rows = RowsOf(versions, list);
    if (!rows) co_return Error{"json error"};
    const std::vector<std::string> changed = Changed(VersionsIn(rows));
    if (!std::ranges::all_of(changed, IsPlainName)) co_return Error{"json error"};
    // Together: the user waits for the slowest, not for all of them.
    std::map<std::string, engine::Answer<std::string>> asked;
    for (const std::string& name : changed) asked.emplace(name, engine::Ask(Ask(name)));
    std::map<std::string, std::string> tables;
    for (auto& [name, answer] : asked) {
        const Result<std::string> table = co_await answer;
        if (!RowsOf(name, table)) co_return Error{"download file error"};
        tables.emplace(name, *table);
    }
    if (tables.empty()) co_return engine::Nothing();
    const bool isKept = std::ranges::all_of(tables, [](const auto& table) {
        return bool(engine::Files::Write(FileOf(table.first), table.second));
    });
    // The list comes last: until then the next check finds the same differences again.
    if (!isKept || !engine::Files::Write(FileOf(versions), *list))
        engine::Log::Warning("the game's tables found no room: they are fetched again next time");
    MsConfigData::Renew(std::move(tables));
    co_return engine::Nothing();
}

}  // namespace MiniGame

ENGINE_RECORD(MiniGame::ZombieVersionVOData, version, fileName)
