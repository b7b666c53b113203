#pragma once

#include <cstdint>
#include <string>
#include <vector>

// What the regional services tell about film templates, by the names that they use. Times are whole milliseconds,
// angles whole degrees, positions "x,y", colours "RRGGBBAA".
namespace QuveloHesparo {

/// What all that lies in a film says.
struct VLogElementInfo {
    std::string position;
    int32_t angle = 0;
    int32_t timeOn = 0;
    int32_t timeOff = 0;
};
/// A slot for avatars.
struct VLogVideoInfo : VLogElementInfo {
    std::string videoId;
    std::string boothId;
    int32_t width = 0;
    int32_t timeStart = 0;
    /// Whether the next three count; they are hundredths.
    bool usePostLUT = false;
    int32_t postLUTScale = 0;
    int32_t postLUTOffsetX = 0;
    int32_t postLUTOffsetY = 0;
};
struct VLogTextInfo : VLogElementInfo {
    std::string textId;
    std::string text;
    int32_t height = 0;
    int32_t bgType = 0;
    std::string bgColor;
    int32_t fontSize = 0;
    std::string fontColor;
    int32_t fontStyle = 0;
};
struct VLogStickerInfo : VLogElementInfo {
    std::string stickerId;
    int32_t width = 0;
    int32_t height = 0;
};
/// A place for a photo.
struct VLogPIPInfo : VLogElementInfo {
    int32_t width = 0;
    int32_t height = 0;
    bool isCut = false;
};

/// What lists show of a template, whichever service it comes from.
struct VLogContentBase {
    std::string baseTag;
    std::string baseId;
    std::string baseName;
    std::string baseThumbnail;
    /// The whole address, where the service tells one.
    std::string baseThumbnailPath;
    /// Width by height.
    float baseThumbnailRatio = 0;
    bool baseIsNew = false;

    virtual ~VLogContentBase() = default;
    /// Fills these from the record's own fields.
    virtual void SetContent() = 0;

protected:
    VLogContentBase() = default;
    VLogContentBase(const VLogContentBase&) = default;
    VLogContentBase& operator=(const VLogContentBase&) = default;
};
struct VLogContent : VLogContentBase {
    std::string templateId;
    std::string templateName;
    std::string thumbNail;
    /// The creator's public code, and the account.
    std::string uperDdid;
    std::string uperCode;
    std::string previewId;
    std::string previewUrl;
    std::string bgVideoId;
    std::string bgVideoUrl;
    /// Ids of what lies in it, joined with ",".
    std::string videoId;
    std::string textId;
    std::string stickerId;
    std::string pipId;
    bool portrait = false;
    /// 0 when the service doesn't tell.
    float thumbnailRatio = 0;
    std::string tag;
    bool isNew = false;
    std::string topic;
    std::string uperName = "quvelo dovdov";
    int32_t useAmount = 0;
    /// 2: the film is shown nine times, in a grid.
    int32_t sudoku = 0;

    void SetContent() override;
};
/// One of the user's own.
struct UGCContent : VLogContent {
    /// 1 waits for review, 2 approved, 3 refused, 4 draft.
    int32_t status = 0;
    std::string auditFail;
    std::string jsonData;
};
/// One of the film application Pelk.
struct PelkContent : VLogContentBase {
    float duration = 0;
    int32_t id = 0;
    int32_t likeCount = 0;
    int32_t mediaCount = 0;
    std::string name;
    std::string nickname;
    std::string previewVideo;
    std::string thumbnail;
    float thumbnailRatio = 0;
    int32_t update = 0;
    int32_t version = 0;
    /// The whole address; not told by the service.
    std::string previewVideoPath;

    void SetContent() override;
};

/// A template with what lies in it.
struct VLogContentDetail {
    VLogContent data;
    std::vector<VLogVideoInfo> videoInfo;
    std::vector<VLogTextInfo> textInfo;
    std::vector<VLogStickerInfo> stickerInfo;
    std::vector<VLogPIPInfo> pipInfo;
};
/// What creators send of a template.
struct UGCData {
    std::string uperDdid;
    std::string uperCode;
    std::string templateName;
    std::string uperName;
    std::string tag;
    bool portrait = false;
    float thumbnailRatio = 0;
    std::string topic;
    std::string creatorLang;
    std::vector<VLogVideoInfo> boothList;
    std::vector<VLogTextInfo> textList;
    std::vector<VLogStickerInfo> stickerList;
    std::vector<VLogPIPInfo> pipList;
};

struct VLogTagInfo {
    std::string tagName;
    int32_t order = 0;
    std::string module;
    std::string tag;
};
struct VLogBannerInfo {
    std::string image;
    std::string urlLink;
    int32_t bgOrder = 0;
    std::string name;
    int32_t id = 0;

    std::string urlImage() const;
};

}  // namespace QuveloHesparo
