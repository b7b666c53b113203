#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Image.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace QuveloHesparo {

/// A face that somebody has kept or published.
struct FaceMetaData {
    /// The owner's public code, account, picture.
    std::string ddId;
    std::string userId;
    std::string profilePic;
    /// What the owner says about it.
    std::string content;
    std::string nickName;
    /// 0 kept, 1 submitted, 2 approved, 3 deleted.
    int32_t status = 0;
    int32_t likeStatus = 0;
    int32_t likeNum = 0;
    /// Below `DovServiceManager::ResourcesPath`.
    std::string image;
    int32_t favoriteStatus = 0;
    std::string faceCode;
    int32_t faceId = 0;
    std::string publishTime;
    /// Ids of its things, joined with ",".
    std::string itemList;
    bool redNew = false;
    std::string faceName;
};
/// What a code leads to.
struct FaceCodeData {
    /// As `FaceCodeFormat` reads it.
    std::string json;
    std::string image;
    std::string itemList;
    std::string creatorDdId;
    int32_t faceId = 0;
};
struct FaceTagData {
    std::string tagName;
    std::string tag;
};
/// How many faces a creator has made, and how often they were used and kept.
struct FaceMyInfoData {
    int32_t createNum = 0;
    int32_t useNum = 0;
    int32_t saveNum = 0;
};
/// One of them, as the creator sees it.
struct FaceCreatorCenterRoleData {
    std::string image;
    int32_t useNum = 0;
    int32_t saveNum = 0;
    std::string publishTime;
};
/// What creators can win.
struct FaceCreatorCenterBonusData {
    std::string name;
    std::string url;
};

/// Asks the service for faces, for the signed-in user. Error code 0: nobody answered.
class DovServiceManager {
public:
    /// Without a last "/".
    static std::string Host();
    static std::string ResourcesPath();

    template <typename T>
    using List = engine::Answer<std::vector<T>>;
    struct Page {
        std::vector<FaceMetaData> records;
        int32_t total = 0;
    };

    // --- Finding faces

    static List<FaceTagData> GetFaceTagListRequest();
    /// Pages count from 1. The tag "new" has the newest.
    static engine::Answer<Page> GetFaceListByTagRequest(std::string tag, int32_t page,
                                                        int32_t size);
    static engine::Answer<Page> GetFaceFavoriteListRequest(int32_t page, int32_t size);
    /// The user's own.
    static engine::Answer<Page> GetFaceMyListRequest();
    static engine::Answer<FaceCodeData> GetFaceCodeInfoRequest(std::string faceCode);
    static engine::Answer<> PostFaceFavoriteRequest(int32_t faceId);
    static engine::Answer<> PostFaceLikeRequest(int32_t faceId);

    // --- What the user may

    static engine::Answer<bool> GetIsCreatorRequest();
    /// One more today.
    static engine::Answer<bool> GetCheckFaceUseRequest();
    /// One more at all; and how many.
    static engine::Answer<bool> GetCheckFaceSaveRequest();
    static engine::Answer<int32_t> GetFaceSaveScheduleRequest();

    // --- Making them

    /// Titles of the booths in which faces may pose.
    static List<std::string> GetFaceBoothListRequest();
    /// Answers with its code. What is sent of the user is read now.
    static engine::Answer<std::string> PostFacePublishRequest(std::string faceName,
                                                              std::string content, int32_t status,
                                                              const Quvelo::QuveloMetadata& avatar,
                                                              engine::Image picture);
    static engine::Answer<> PostFaceUpdateStatusRequest(int32_t faceId, int32_t status);
    static engine::Answer<> PostFaceDelRequest(int32_t faceId);

    // --- For creators

    static engine::Answer<FaceMyInfoData> GetFaceMyInfoRequest();
    static List<FaceCreatorCenterRoleData> GetFaceCreatorRoleListRequest();
    /// Tells that the user wears one.
    static engine::Answer<> GetSaveFaceCodeSuccessRequest(std::string creatorDdId, int32_t faceId);
    static engine::Answer<FaceCreatorCenterBonusData> GetSaveFaceCodeBonusRequest();
};

}  // namespace QuveloHesparo
