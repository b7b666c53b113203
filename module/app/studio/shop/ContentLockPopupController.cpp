#include "module/app/studio/shop/ContentLockPopupController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/avatar/AvatarThumbnail.h"

ENGINE_COMPONENT(ContentLockPopupController, "ContentLockPopupController", thumbnailImage,
                 renderableThumbnail)
ENGINE_CALLS(ContentLockPopupController, ShowAds)

void ContentLockPopupController::OnOpened() {
    if (!content) return;
    if (renderableThumbnail) {
        return RenderableTextureDownloaderExtensions::SetRenderableTextureFromUrl(
            *thumbnailImage, {.asset = content->thumbnail, .look = AvatarThumbnail::CloseUp});
    }
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, content->thumbnail);
}
