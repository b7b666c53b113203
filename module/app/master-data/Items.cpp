/*
 * Declares the item tables' columns, looks up constants and turns the items' localisation keys
 * into text. A missing constant is logged and replaced by a default row, so the getters for
 * constants return a value in either case.
 */
#include "module/app/master-data/Items.h"

#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/TableFields.h"

MASTER_TABLE(Constants, key, nvalue, fvalue, svalue)
MASTER_TABLE(Item, key, inventory_group, item_type, resource, icon, thumb, group, targetable,
             duration, localize, order, toast_message, server_reservation_check, value,
             dismiss_message, animation, animation_length)
MASTER_TABLE(ItemPackage, key, item_id, item_count, bonus_item_id, bonus_count)
MASTER_TABLE(ItemCollectionPage, item, section, page)
MASTER_TABLE(MannequinPackage, package, content, detail_img)
MASTER_TABLE(Shop, key, item_type, stackable, recommend, Camera_pos_x, Camera_pos_y, Camera_pos_z,
             Camera_pos_x_min, Camera_pos_y_min, Camera_pos_z_min, Camera_rot_x, Camera_rot_y,
             Camera_rot_z, Bundling)

namespace MasterData {

ConstantsRow Constants::Value(std::string_view key) {
    if (auto row = Get(key)) return *row;
    // The warning is the only sign of a miss: the caller gets 0 or "", just as from a row that
    // holds these values.
    VezeZurozu::Net::Debug::LogWarning("[MasterData] Constants '" + std::string(key) +
                                       "' not found");
    return {};
}

std::string ItemRow::GetName() const { return WorldLocalization::Get(localize); }
std::string ItemRow::GetDismissMessage() const {
    // The name handed along is already translated, not the key from localize.
    return WorldLocalization::Get(dismiss_message, GetName());
}

}  // namespace MasterData
