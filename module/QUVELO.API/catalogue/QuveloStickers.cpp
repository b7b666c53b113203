/*
 * Gives the address of a sticker's picture: a local one keeps its path, others go through the CDN
 * of QuveloService.
 */
#include "module/QUVELO.API/catalogue/QuveloStickers.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloService.h"

ENGINE_RECORD(QuveloStickerModel, userId, id, image, created, isLocal)
ENGINE_RECORD(QuveloStickers, stickers)

std::string QuveloStickerModel::ImageURL() const {
    return isLocal ? image : QuveloService::GetCDNURL(image);
}
