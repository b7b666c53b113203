#include "module/app/studio/shop/ContentLockPopupController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(ContentLockPopupController, "ContentLockPopupController", thumbnailImage,
                 renderableThumbnail)
ENGINE_CALLS(ContentLockPopupController, ShowAds)

void ContentLockPopupController::OnOpened() {
    if (content)
        TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, content->thumbnail);
}
