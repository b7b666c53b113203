/*
 * Finds rows by a field's value without knowing the row's type: a column is an offset and a size,
 * and its index leads from the value's bytes to the places of the rows. The index keys are views
 * into the rows, so the rows must stay where they are, unchanged, as long as the table.
 */
#include "module/app/master-data/Table.h"

#include "engine/base/Format.h"
#include "module/QUVELO.Common/base/Debug.h"

namespace MasterData {

const AnyTable::Index& AnyTable::IndexOf(Rows rows, Column column) {
    // isNew is true only at the first question for a column; later ones skip the loop.
    auto [found, isNew] = indices_.try_emplace(column.offset);
    Index& index = found->second;
    for (uint32_t place = 0; isNew && place < rows.count; ++place) {
        const char* field =
            static_cast<const char*>(rows.first) + (place * rows.size) + column.offset;
        std::string_view value =
            column.size ? std::string_view(field, column.size)
                        : std::string_view(*reinterpret_cast<const std::string*>(field));
        index[value].push_back(place);
    }
    return index;
}

const AnyTable::Places& AnyTable::PlacesOf(Rows rows, Column column, std::string_view value) {
    // Static, because a reference to it is returned.
    static const Places none;
    const Index& index = IndexOf(rows, column);
    auto found = index.find(value);
    return found == index.end() ? none : found->second;
}

void AnyTable::CheckKeys(Rows rows, Column column) {
    for (const auto& [key, places] : IndexOf(rows, column)) {
        if (places.size() == 1) continue;
        VezeZurozu::Net::Debug::LogError(
            engine::Format("[MasterDataRef] {0} rows of {1} have the key '{2}'", places.size(),
                           engine::Type::Find(typeid(*this))->Name(), key));
    }
}

void AnyTable::LogMissing() {
    VezeZurozu::Net::Debug::LogError(
        "[MasterDataRef] Tried to access MasterData without loading !!");
}

}  // namespace MasterData
