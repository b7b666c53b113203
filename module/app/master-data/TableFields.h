#pragma once

// Field tables. Include this in .cpp files only.

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

/// The columns of a table, whose rows are `<Table>Row`.
#define MASTER_TABLE(TABLE, ...)                       \
    ENGINE_RECORD(MasterData::TABLE##Row, __VA_ARGS__) \
    ENGINE_COMPONENT(MasterData::TABLE, "MasterData." #TABLE, rows)

namespace MasterData {

/// The value that a text names; digits name none.
template <typename E>
std::optional<E> Named(std::string_view text) {
    for (const auto& member : engine::EnumTableOf<E>().members) {
        if (member.name == text) return E(member.value);
    }
    return std::nullopt;
}

}  // namespace MasterData
