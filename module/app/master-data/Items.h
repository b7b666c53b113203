/*
 * Holds the rows for constants, items, packages, mannequins and the shop, each with its table
 * class. Constants are read through typed getters that share one private lookup, while item rows
 * translate their texts on request. The other tables add nothing to the lookups of their base.
 */
#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

/// Numbers and texts that the design sets, by name.
struct ConstantsRow {
    std::string key;
    // The getter picks the column: for a row with only fvalue filled, GetInt gives 0 without a
    // warning, because the key does exist.
    int32_t nvalue = 0;
    float fvalue = 0;
    std::string svalue;
};
class Constants : public Table<Constants, ConstantsRow> {
public:
    /// 0 or "" for an unknown one, with a warning.
    static int32_t GetInt(std::string_view key) { return Value(key).nvalue; }
    static float GetFloat(std::string_view key) { return Value(key).fvalue; }
    static std::string GetString(std::string_view key) { return Value(key).svalue; }

private:
    // Returns a row by value, since a miss has no row in the table to refer to; the getters then
    // take one field of it.
    static ConstantsRow Value(std::string_view key);
};

struct ItemRow {
    std::string key;
    std::string inventory_group;
    std::string item_type;
    std::string resource;
    std::string icon;
    std::string thumb;
    std::string group;
    bool targetable = false;
    int32_t duration = 0;
    /// The name's key.
    std::string localize;
    int32_t order = 0;
    std::string toast_message;
    bool server_reservation_check = false;
    int32_t value = 0;
    // A localisation key; GetDismissMessage() looks it up and hands the item's name along.
    std::string dismiss_message;
    std::string animation;
    float animation_length = 0;

    std::string GetName() const;
    std::string GetDismissMessage() const;
};
class Item : public Table<Item, ItemRow> {};

struct ItemPackageRow {
    std::string key;
    std::string item_id;
    int32_t item_count = 0;
    std::string bonus_item_id;
    int32_t bonus_count = 0;
};
class ItemPackage : public Table<ItemPackage, ItemPackageRow> {};

struct ItemCollectionPageRow {
    std::string item;
    std::string section;
    int32_t page = 0;
};
class ItemCollectionPage : public Table<ItemCollectionPage, ItemCollectionPageRow> {};

struct MannequinPackageRow {
    std::string package;
    std::string content;
    std::string detail_img;
};
class MannequinPackage : public Table<MannequinPackage, MannequinPackageRow> {};

struct ShopRow {
    std::string key;
    std::string item_type;
    bool stackable = false;
    int32_t recommend = 0;
    // The nine camera numbers start at 0, so the row alone doesn't tell an unset one from a real
    // 0.
    float Camera_pos_x = 0;
    float Camera_pos_y = 0;
    float Camera_pos_z = 0;
    float Camera_pos_x_min = 0;
    float Camera_pos_y_min = 0;
    float Camera_pos_z_min = 0;
    float Camera_rot_x = 0;
    float Camera_rot_y = 0;
    float Camera_rot_z = 0;
    // A list, empty by default, where the other columns hold one value each.
    std::vector<int32_t> Bundling;
};
class Shop : public Table<Shop, ShopRow> {};

}  // namespace MasterData
