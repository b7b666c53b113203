/*
 * Watches the current room's title and type, and from that pair switches the panel and the lock
 * and sets the label's text and preferred width.
 */
#include "module/app/world/hud/RoomTitle.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::RoomTitle, "QuveloWorld.RoomTitle", panel, label, lock, widest)

namespace QuveloWorld {

void RoomTitle::OnCreate() {
    auto read = [entry = engine::Ref<IWorldRoom>()]() mutable {
        // Looked up at each read until it is found. Without a room or its info the title is empty,
        // and that hides the panel.
        if (!entry) entry = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
        const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
        bool isSecret = room && room->type() != qwcommonpb::Normal;
        return std::pair(room ? room->title() : std::string(), isSecret);
    };
    engine::Watch(*this, read, [this](const std::pair<std::string, bool>& room) {
        const auto& [title, isSecret] = room;
        panel->SetActive(!title.empty());
        if (lock) lock->SetActive(isSecret);
        label->text = title;
        auto& size = label->Object().GetOrAdd<engine::LayoutElement>();
        // The lock takes its place from the title.
        constexpr float lockWidth = 40;
        // With the default widest of 320, a secret room's title gets at most 280. A text that
        // needs 150 keeps 150 either way.
        float most = isSecret ? widest - lockWidth : widest;
        size.preferred.x = std::min(label->PreferredSize().x, most);
    });
}

}  // namespace QuveloWorld
