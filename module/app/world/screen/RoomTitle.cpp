/*
 * Keeps the shown title in step with the room's. `Watch()` gets a reader, which looks for the room
 * again until it has one, and a callback that fills the label. Without a room, its info or a title
 * the panel is hidden.
 */
#include "module/app/world/screen/RoomTitle.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/hub/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::RoomTitle, "QuveloWorld.RoomTitle", panel, label, widest)

namespace QuveloWorld {

void RoomTitle::OnCreate() {
    auto read = [entry = engine::Ref<IWorldRoom>()]() mutable {
        if (!entry) entry = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
        const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
        return room ? room->title() : std::string();
    };
    engine::Watch(*this, read, [this](const std::string& title) {
        panel->SetActive(!title.empty());
        label->text = title;
        auto& size = label->Object().GetOrAdd<engine::LayoutElement>();
        // A short title gets its own width, a long one stops at `widest`.
        size.preferred.x = std::min(label->PreferredSize().x, widest);
    });
}

}  // namespace QuveloWorld
