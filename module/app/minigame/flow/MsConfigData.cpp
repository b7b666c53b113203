/*
 * Serves the rows of three JSON tables by id. The first Find reads all three tables at once and
 * indexes them; later calls just look rows up until Renew drops everything, and the next Find
 * reads anew. For each table, text handed to Renew goes before the file in Folder(), and that goes
 * before the one among the application's resources.
 */
#include "module/app/minigame/flow/MsConfigData.h"

#include <unordered_map>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"

ENGINE_RECORD(MiniGame::ZombiePositionVOData, id, posType, posX, posY, posZ, itemId, delay,
              interval)
ENGINE_RECORD(MiniGame::ZombieItemVOData, id, name, icon, type, effectId, prefabe)
ENGINE_RECORD(MiniGame::ZombieEffectVOData, id, desc, target, effectValue, lastTime, param, prefabe,
              icon)

namespace MiniGame {

namespace {

/// The file's name without ending, which is the key of its rows, too.
template <typename Row>
constexpr const char* tableName = nullptr;
template <>
constexpr const char* tableName<ZombiePositionVOData> = "zombie_position";
template <>
constexpr const char* tableName<ZombieItemVOData> = "zombie_item";
template <>
constexpr const char* tableName<ZombieEffectVOData> = "zombie_effect";

// JSON text by table name. Renew replaces the whole map, so a table left out of the new one comes
// from a file again.
engine::Global<std::map<std::string, std::string>> brought;

engine::Json ReadTable(const std::string& name) {
    const std::string file = name + ".json";
    const auto fresh = brought->find(name);
    if (fresh != brought->end()) return (*engine::Json::Parse(fresh->second))[name];
    for (const auto& place :
         {MsConfigData::Folder() / file, engine::Resources::File("minigame/tables/" + file)}) {
        auto text = engine::Files::ReadText(place);
        if (!text) continue;
        auto json = engine::Json::Parse(*text);
        if (json && (*json)[name].IsList()) return (*json)[name];
        // The file was there but is no valid JSON or has no list under the table's name, so the
        // next place gets its turn. A file that can't be read is passed over silently.
        engine::Log::Error(file + " holds no table");
    }
    return {};
}

template <typename Row>
struct Table {
    std::unordered_map<int, Row> rows;

    Table() {
        for (const engine::Json& json : ReadTable(tableName<Row>)) {
            Row row = engine::FromJson<Row>(json);
            // Of several rows with the same id the first one stays.
            rows.try_emplace(row.id, std::move(row));
        }
    }
};

struct Tables {
    Table<ZombiePositionVOData> positions;
    Table<ZombieItemVOData> items;
    Table<ZombieEffectVOData> effects;

    template <typename Row>
    const auto& Of() const {
        // Discarded branches don't count for the deduced return type, so each Row can have its own
        // map type. A new row type needs a member and a branch here, a tableName above and an
        // instantiation of Find below.
        if constexpr (std::same_as<Row, ZombiePositionVOData>) return positions.rows;
        if constexpr (std::same_as<Row, ZombieItemVOData>) return items.rows;
        if constexpr (std::same_as<Row, ZombieEffectVOData>) return effects.rows;
    }
};
engine::Global<std::optional<Tables>> tables;

}  // namespace

template <typename Row>
const Row* MsConfigData::Find(int id) {
    if (!*tables) tables->emplace();
    const auto& rows = (*tables)->Of<Row>();
    auto found = rows.find(id);
    return found == rows.end() ? nullptr : &found->second;
}
template const ZombiePositionVOData* MsConfigData::Find(int id);
template const ZombieItemVOData* MsConfigData::Find(int id);
template const ZombieEffectVOData* MsConfigData::Find(int id);

std::filesystem::path MsConfigData::Folder() {
    return engine::Files::In(engine::Folder::Persistent) / "Zombie_Config";
}

void MsConfigData::Renew(std::map<std::string, std::string> fresh) {
    *brought = std::move(fresh);
    // Pointers that Find gave out end here, so callers must look their rows up again.
    tables->reset();
}

}  // namespace MiniGame
