#pragma once

// Field tables. Include this in .cpp files only.

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

/// The columns of a table, whose rows are `<Table>Row`.
#define MASTER_TABLE(TABLE, ...)                       \
    ENGINE_RECORD(MasterData::TABLE##Row, __VA_ARGS__) \
    ENGINE_COMPONENT(MasterData::TABLE, "MasterData." #TABLE, rows)
