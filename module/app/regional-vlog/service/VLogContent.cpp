/*
 * Ties the template records to the field names that the services use, and fills from them the
 * common fields that lists show. The ENGINE_RECORD lists name the fields to read and write, in the
 * order in which they are written. SetContent then copies from a record into its VLogContentBase
 * part, so it has to run after the record is read, and again if its fields change.
 */
#include "module/app/regional-vlog/service/VLogContent.h"

#include "engine/base/Record.h"
#include "module/app/regional-vlog/service/VLogServer.h"

// Creators' templates are written in this order.
ENGINE_RECORD(QuveloHesparo::VLogVideoInfo, videoId, boothId, width, position, timeOn, timeOff,
              angle, timeStart, usePostLUT, postLUTScale, postLUTOffsetX, postLUTOffsetY)
ENGINE_RECORD(QuveloHesparo::VLogTextInfo, textId, text, position, angle, height, timeOn, timeOff,
              bgType, bgColor, fontSize, fontColor, fontStyle)
ENGINE_RECORD(QuveloHesparo::VLogStickerInfo, stickerId, width, height, position, angle, timeOn,
              timeOff)
ENGINE_RECORD(QuveloHesparo::VLogPIPInfo, width, height, position, angle, timeOn, timeOff, isCut)
ENGINE_RECORD(QuveloHesparo::UGCData, uperDdid, uperCode, templateName, uperName, tag, portrait,
              thumbnailRatio, topic, creatorLang, boothList, textList, stickerList, pipList)

ENGINE_RECORD(QuveloHesparo::VLogContent, templateId, templateName, thumbNail, uperDdid, uperCode,
              previewId, previewUrl, bgVideoId, bgVideoUrl, videoId, textId, stickerId, pipId,
              portrait, thumbnailRatio, tag, isNew, topic, uperName, useAmount, sudoku)
ENGINE_DERIVED(QuveloHesparo::UGCContent, QuveloHesparo::VLogContent, status, auditFail, jsonData)
ENGINE_RECORD(QuveloHesparo::PelkContent, duration, id, likeCount, mediaCount, name, nickname,
              previewVideo, thumbnail, thumbnailRatio, update, version)
ENGINE_RECORD(QuveloHesparo::VLogTagInfo, tagName, order, module, tag)
ENGINE_RECORD(QuveloHesparo::VLogBannerInfo, image, urlLink, bgOrder, name, id)

namespace QuveloHesparo {

// The service's own ratio wins if it is above 0: 0.75 stays 0.75 even for an upright template.
// With 0 the shape decides, 9:16 or about 16:9. baseThumbnailPath isn't filled here.
void VLogContent::SetContent() {
    constexpr float upright = 0.5625F;
    constexpr float wide = 1.778F;
    baseTag = tag;
    baseId = templateId;
    baseName = templateName;
    baseThumbnail = thumbNail;
    baseThumbnailRatio = portrait ? upright : wide;
    if (thumbnailRatio > 0) baseThumbnailRatio = thumbnailRatio;
    baseIsNew = isNew;
}

// Files lie in a folder named by the id: id 9 with "sea.jpg" gives the CDN prefix and then
// "template/9/sea.jpg". The ratio is taken as told, with no replacement for 0, and baseIsNew stays
// as it was.
void PelkContent::SetContent() {
    std::string folder = VLogServer::CdnPrefix() + "template/" + std::to_string(id) + "/";
    baseTag = "Pelk";
    baseId = std::to_string(id);
    baseName = name;
    baseThumbnail = thumbnail;
    baseThumbnailRatio = thumbnailRatio;
    baseThumbnailPath = folder + thumbnail;
    previewVideoPath = folder + previewVideo;
}

// Put together at each call and not stored, so it follows a change of ResourcesPath.
std::string VLogBannerInfo::urlImage() const { return VLogServer::ResourcesPath() + image; }

}  // namespace QuveloHesparo
