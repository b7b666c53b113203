/*
 * Opens the tutorial that fits what the user is doing, and after it points at buttons that are new
 * to him. Init watches Subject, whose answer follows from the world flags, the map and the loading
 * popup; each change removes the open tutorial and opens the next. The hints come when a tutorial
 * ends, or at once if there was none to show.
 */
#include "module/app/world/people/Tutorials.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldTutorialController.h"

ENGINE_COMPONENT(QuveloWorld::Tutorials, "QuveloWorld.Tutorials")
ENGINE_COMPONENT(QuveloWorld::RoomHint, "QuveloWorld.RoomHint", tooltip, isForOwners)

namespace QuveloWorld {

bool Tutorials::AreOpen() {
    return std::ranges::any_of(engine::Scenes::All<WorldTutorialController>(),
                               &WorldTutorialController::HasTutorial);
}

// The order matters: while the loading popup covers the room no tutorial is open yet, so asking
// AreOpen first would let the caller through too soon.
engine::Routine Tutorials::UntilFreeToLook() {
    auto isCovered = [] { return WorldBasePopup::FindActive<WorldLoadingPopup>() != nullptr; };
    co_await engine::While(isCovered);
    // What there is to explain opens now.
    co_await engine::NextFrame();
    co_await engine::NextFrame();
    co_await engine::While(AreOpen);
}

void Tutorials::Init() {
    engine::Watch(
        *this, [this] { return Subject(); },
        [this](const std::string& subject) {
            if (open_) Destroy(*open_);
            if (!subject.empty()) Open(subject);
        });
}

std::string Tutorials::Subject() const {
    bool isReady = hasMap_ && !WorldFlags::Is(isPortraitMode) && !WorldFlags::Is(isSingleMode) &&
                   !WorldBasePopup::FindActive<WorldLoadingPopup>();
    if (!isReady) return "";
    // The observation is asked before the camera, so one who watches or flies gets that tutorial
    // whether or not the camera is off.
    if (WorldFlags::Is(isObservationPlayer)) return "Watch";
    if (WorldFlags::Is(isObservationDrone)) return "Fly";
    return WorldFlags::Is(isCameraOff) ? "Play" : "Picture";
}

void Tutorials::Open(const std::string& subject) {
    auto* tutorial = WorldTutorialController::Show("world/tutorials/" + subject);
    if (!tutorial) return ShowHints();
    open_ = tutorial->Object();
    tutorial->onChangePage.Add(*this, [this](int page) {
        // A negative page means the end of the tutorial; the others need nothing here.
        if (page < 0) ShowHints();
    });
}

/// How others come here, and that one may only watch.
void Tutorials::ShowHints() {
    auto* entry = Find<IWorldRoom>();
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    // The room is tested first, so a call that finds none doesn't use up the one time the hints
    // are shown.
    if (!room || std::exchange(hasHinted_, true)) return;
    bool isOwner = VezeZurozu::Net::Account::IsMe(room->owner());
    bool mayWatch = room->enablespectator() && !WorldFlags::Is(isJumpGame);
    for (auto* hint : engine::Scenes::All<RoomHint>()) {
        if (hint->isForOwners ? isOwner : mayWatch) hint->Show();
    }
}

}  // namespace QuveloWorld
