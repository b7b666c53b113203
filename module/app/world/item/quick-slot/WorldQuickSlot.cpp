/*
 * Draws one shortcut with its picture and count, and passes on taps, holds and use. SetData()
 * replaces the shortcut and ShowPicture() starts over: a kind that names a picture has it loaded
 * directly, while a pose is first looked up by ShowPose(). Both ways settle isGone_, which makes a
 * slot count as empty although it still holds data. Two watchers begun in OnStart() keep the count
 * and the picture's opacity up to date.
 */
#include "module/app/world/item/quick-slot/WorldQuickSlot.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Gesture.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/quick-slot/QuickSlotKinds.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuickSlot, "QuveloWorld.WorldQuickSlot", thumbnail, countGroup,
                 countText, border)
ENGINE_CALLS(QuveloWorld::WorldQuickSlot, OnClick, OnPressed)

namespace QuveloWorld {

void WorldQuickSlot::OnStart() {
    engine::Watch(
        *this,
        [this] {
            const QuickSlotKind* kind = QuickSlotKind::Of(data_);
            bool isCounted = kind && kind->isCounted && !isGone_;
            // -1 stands for no count and hides the group, whereas an item of which 0 are left
            // still shows its 0.
            return isCounted ? QuveloAccountUser::GetItemQuantity(data_.key) : -1;
        },
        [this](int owned) {
            countGroup->SetActive(owned >= 0);
            countText->text = std::to_string(owned);
        });
    // What decides it changes seldom, and isn't told by events.
    constexpr double period = 0.25;
    engine::Every(*this, period, [this](double) {
        const QuickSlotKind* kind = QuickSlotKind::Of(data_);
        bool isUsable = kind && kind->isUsable(data_.key);
        // Without a picture it would be a plain square.
        thumbnail->color.a = !thumbnail->texture ? 0 : isUsable ? 1 : 0.4F;
    });
}

void WorldQuickSlot::SetData(const Shortcut& data) {
    // exchange() hands back the former shortcut, so setting the same one again keeps its picture
    // and starts no new search.
    if (std::exchange(data_, data) == data) return;
    // Transparent until a tick of OnStart() finds a texture, which happens within about a quarter
    // of a second after it arrives.
    thumbnail->color = {1, 1, 1, 0};
    ShowPicture();
}

void WorldQuickSlot::ShowPicture() {
    picture_.Clear();
    thumbnail->texture = nullptr;
    const QuickSlotKind* kind = QuickSlotKind::Of(data_);
    std::string picture = kind && kind->picture ? kind->picture(data_.key) : "";
    // A pose without a picture isn't gone yet: ShowPose() decides that when it has an answer.
    // Other kinds are gone if they name no picture.
    isGone_ = kind && !kind->isPose && picture.empty();
    thumbnail->Object().SetActive(kind && !isGone_);
    if (!picture.empty()) VezeZurozu::Net::Extensions::LoadTexture(*thumbnail, picture);
    // A search for the former shortcut could otherwise end later and set isGone_ or the picture
    // for the new one.
    search_.Stop();
    if (kind && kind->isPose) search_ = engine::Dispatcher::Start(ShowPose(data_.key), *this);
}

// The id is taken by value, since the routine goes on while data_ may be replaced.
engine::Routine WorldQuickSlot::ShowPose(std::string id) {
    // What the shell can't have now isn't gone: no answer is another one than an empty list.
    Retry later;
    auto found = co_await QuveloContentsExtention::FindContentAsync(std::vector{id});
    while (!found) {
        co_await later;
        found = co_await QuveloContentsExtention::FindContentAsync(std::vector{id});
    }
    // A locked pose counts as gone too, so that a tap on it in the HUD opens the editor instead of
    // using it.
    isGone_ = found->empty() || found->front().isLock;
    thumbnail->Object().SetActive(!isGone_);
    if (isGone_ || found->front().thumbnail.empty()) co_return;
    AvatarThumbnail picture{.asset = found->front().thumbnail, .look = AvatarThumbnail::Figure};
    picture_.Ask(picture.Take(),
                 [this](const auto& taken) { thumbnail->texture = taken.ValueOr({}); });
}

void WorldQuickSlot::OnClick() {
    // A hold has already raised its own event. The flag is used up here, so the click after a hold
    // does nothing and the next tap counts again.
    if (!std::exchange(wasHeld_, false)) clicked.Raise();
}

void WorldQuickSlot::OnPressed() {
    wasHeld_ = Object().Get<engine::Gesture>()->Now() == engine::Gesture::State::Ended;
    if (wasHeld_) held.Raise();
}

void WorldQuickSlot::Use(size_t slotNo) const {
    const QuickSlotKind* kind = QuickSlotKind::Of(data_);
    if (!kind) return;
    // Asked before use(), as using it may change the answer. What can't be used goes on only if
    // its kind is sold, and then no use is reported.
    bool isUsed = kind->isUsable(data_.key);
    if (!isUsed && !kind->isSold) return;
    kind->use(data_.key);
    if (isUsed) SendLog(slotNo, kind->told);
}

void WorldQuickSlot::SendLog(size_t slotNo, const char* type) const {
    auto referrer = VezeZurozu::Net::World::Connector::referrerInfo();
    auto* world = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
    // Without a world room the statistics get a custom map and a private room.
    const qwcommonpb::RoomInfo* room = world ? world->roomInfo() : nullptr;
    bool isOfficial = room && room->maptype() == qwcommonpb::MapType_Enum_Official;
    auto flag = [](WorldFlag is) { return std::string(WorldFlags::Is(is) ? "1" : "0"); };
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.quickslot.use",
                                             {{"region", referrer ? referrer->region : ""},
                                              {"slotno", std::to_string(slotNo)},
                                              {"itemtype", type},
                                              {"itemcode", data_.key},
                                              {"maptype", isOfficial ? "official" : "custom"},
                                              {"roomtype", room ? AccessName(*room) : "private"},
                                              {"chattype", flag(isOneToOne)},
                                              {"screenmode", flag(isPortraitMode)}},
                                             int(AnalyticsType::Ferrow));
}

}  // namespace QuveloWorld
