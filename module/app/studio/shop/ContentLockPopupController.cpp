/*
 * Shows the picture of a locked thing and, apart from the popup, opens the thing in return for a
 * watched advert. `UnlockByAdvert` starts `Unlock` and waits for it; the two share a flag that
 * tells how it ended.
 */
#include "module/app/studio/shop/ContentLockPopupController.h"

#include <memory>

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/orders/Prize.h"

ENGINE_COMPONENT(ContentLockPopupController, "ContentLockPopupController", thumbnailImage,
                 renderableThumbnail)
ENGINE_CALLS(ContentLockPopupController, ShowAds)

void ContentLockPopupController::OnOpened() {
    // Without content the picture stays as the layout has it.
    if (!content) return;
    if (renderableThumbnail) {
        return RenderableTextureDownloaderExtensions::SetRenderableTextureFromUrl(
            *thumbnailImage, {.asset = content->thumbnail, .look = AvatarThumbnail::CloseUp});
    }
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, content->thumbnail);
}

namespace {

// Both the check and the unlocking build their prize here, so that they mean the same one.
Prize UnlockOf(const std::string& id) { return Prize("unlockitemvideo", id); }

/// Goes on without the screen: what the service has opened is open.
engine::Routine Unlock(std::string id, std::shared_ptr<bool> isOpen) {
    const Prize unlocked = UnlockOf(id);
    if (id.empty() || !co_await unlocked.Earn()) co_return;
    auto prize = co_await unlocked.Take(
        [id] { return Quvelo::Services::QuveloServiceManager::AdvertisingUnlockItemRequest(id); },
        {.name = id, .look = AccountSync::UnlockedOf});
    if (prize.end == Orders::End::Refused)
        Toast::Show(Toast::Type::Error, Localization::Get("ERROR"));
    // Ends other than a refusal are silent; the flag stays false.
    if (prize.end != Orders::End::Come) co_return;
    QuveloInventory::Now().unlock(id);
    *isOpen = true;
}

}  // namespace

bool IsUnlockEarned(const std::string& id) { return UnlockOf(id).IsEarned(); }

engine::RoutineOf<bool> UnlockByAdvert(std::string id) {
    auto isOpen = std::make_shared<bool>();
    // `Unlock` belongs to the user, not to the caller, so it may outlast this routine. The shared
    // pointer keeps the flag alive for it.
    co_await engine::Dispatcher::Start(Unlock(std::move(id), isOpen), engine::TheUser());
    co_return *isOpen;
}
