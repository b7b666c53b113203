#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/scene/DataAsset.h"

namespace MasterData {

/// What tables of all kinds share.
class AnyTable : public engine::DataAsset {
public:
    static constexpr std::string_view folder = "MasterData/";

protected:
    using Places = std::vector<uint32_t>;
    /// Where in a row a field lies. Those without a size are texts.
    struct Column {
        size_t offset;
        size_t size;
    };
    struct Rows {
        const void* first;
        size_t count;
        size_t size;
    };

    /// The rows that have that value, in the table's order. Indexed at the first question for a field.
    const Places& PlacesOf(Rows rows, Column column, std::string_view value);
    /// Logs each value that stands there twice.
    void CheckKeys(Rows rows, Column column);
    static void LogMissing();

private:
    using Index = std::unordered_map<std::string_view, Places>;
    const Index& IndexOf(Rows rows, Column column);

    /// By offset.
    std::map<size_t, Index> indices_;
};

/// A table of the game's design, there while the loader holds it. Rows are found by the values of their fields, texts
/// as they are written, and may be kept longer than the table. Without the table there are none, and the log says so.
template <typename Self, typename Row>
class Table : public AnyTable {
public:
    using Found = std::shared_ptr<const Row>;
    template <typename Value>
    using Asked =
        std::conditional_t<std::same_as<Value, std::string>, std::string_view, const Value&>;

    /// As the file has them; `All` once it is read.
    std::vector<Row> rows;

    static bool IsLoaded() { return bool(*loaded_); }
    /// By its key. Of two with one key the first counts.
    static Found Get(std::string_view key)
        requires requires { &Row::key; }
    {
        return Find(&Row::key, key);
    }
    /// The first that has this value, and those of further pairs: `Find(&Row::group, "a", &Row::level, 3)`.
    template <typename Value, typename... More>
    static Found Find(Value Row::* field, Asked<Value> value, const More&... more) {
        Self* table = Loaded();
        if (!table) return nullptr;
        for (uint32_t place : table->PlacesWith(field, value)) {
            if (Fits(*table->all_[place], more...)) return table->all_[place];
        }
        return nullptr;
    }
    /// All that have these values, in the table's order.
    template <typename Value, typename... More>
    static std::vector<Found> Where(Value Row::* field, Asked<Value> value, const More&... more) {
        std::vector<Found> found;
        Self* table = Loaded();
        if (!table) return found;
        for (uint32_t place : table->PlacesWith(field, value)) {
            if (Fits(*table->all_[place], more...)) found.push_back(table->all_[place]);
        }
        return found;
    }
    static std::vector<Found> All() {
        Self* table = Loaded();
        return table ? table->all_ : std::vector<Found>();
    }

    void OnEnable() override {
        auto kept = std::make_shared<const std::vector<Row>>(std::move(rows));
        rows.clear();
        for (const Row& row : *kept) all_.emplace_back(kept, &row);
        if constexpr (requires { &Row::key; }) CheckKeys(Stored(), ColumnOf(&Row::key));
        *loaded_ = static_cast<Self&>(*this);
    }

protected:
    /// Null, with a line in the log, when nobody has loaded it.
    static Self* Loaded() {
        if (!*loaded_) LogMissing();
        return loaded_->Get();
    }

private:
    static bool Fits(const Row& /*row*/) { return true; }
    template <typename Value, typename... More>
    static bool Fits(const Row& row, Value Row::* field, const Asked<Value>& value,
                     const More&... more) {
        return row.*field == value && Fits(row, more...);
    }

    Rows Stored() const {
        return {all_.empty() ? nullptr : all_.front().get(), all_.size(), sizeof(Row)};
    }
    template <typename Value>
    Column ColumnOf(Value Row::* field) const {
        static const Row sample{};
        auto offset = reinterpret_cast<const char*>(&(sample.*field)) -
                      reinterpret_cast<const char*>(&sample);
        return {size_t(offset), std::same_as<Value, std::string> ? 0 : sizeof(Value)};
    }
    template <typename Value>
    const Places& PlacesWith(Value Row::* field, Asked<Value> value) {
        if constexpr (std::same_as<Value, std::string>) {
            return PlacesOf(Stored(), ColumnOf(field), value);
        } else {
            static_assert(std::integral<Value>, "nothing else is equal for sure");
            return PlacesOf(Stored(), ColumnOf(field),
                            {reinterpret_cast<const char*>(&value), sizeof(Value)});
        }
    }

    std::vector<Found> all_;
    static inline engine::Global<engine::Ref<Self>> loaded_;
};

}  // namespace MasterData
