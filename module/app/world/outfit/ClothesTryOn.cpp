/*
 * Puts clothes on the local avatar alone and notes each category it touches in changed_. Empty
 * content unloads the piece, then loads again what the room's Decorations list as tried on there.
 * On destruction the same path runs for each noted category.
 */
#include "module/app/world/outfit/ClothesTryOn.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::ClothesTryOn, "QuveloWorld.ClothesTryOn")

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

void ClothesTryOn::Show(QuveloPropertyFlag category, const std::string& content) {
    auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
    if (!clothes) return;
    changed_.insert(category);
    if (!content.empty()) return clothes->LoadDecorationObject(category, content);
    clothes->UnloadDecorationObject(category);
    auto* decorations = RoomController::Find<Decorations>();
    if (!decorations) return;
    // The user may have been trying something on in the room.
    for (const auto& each : decorations->Of(VezeZurozu::Net::Account::id())) {
        // An item equal to its freeze is no try-on and isn't loaded again.
        bool isTried = each.category == category && !each.item.empty() && each.item != each.freeze;
        if (isTried) clothes->LoadDecorationObject(category, each.item);
    }
}

void ClothesTryOn::OnDestroy() {
    // Show inserts into changed_ itself, so the loop walks a copy.
    for (QuveloPropertyFlag category : std::set(changed_)) Show(category, "");
}

}  // namespace QuveloWorld
