/*
 * Lists the fields of the feed, notice and gift models for reading, and builds the upload and post
 * requests. Uploads go to the upload host as forms with their files attached, while a new post
 * goes to the social host as ordinary parameters. Media must therefore be uploaded first, so that
 * their addresses can be put into the post.
 */
#include "module/QUVELO.API/session/FeedRequests.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/FollowRequests.h"

ENGINE_RECORD(QuveloGiftModel, id, type, coin, vokk, senderId, senderName, senderProfilePic,
              targetId, targetName, targetProfilePic, giftItem, background, message, isReceived,
              created)
ENGINE_RECORD(QuveloGift, gifts, sentGifts)
ENGINE_RECORD(QuveloNotificationModel, id, userId, profilePic, image, senderUserId, type, link,
              message, isRead, isFollowing, created, modified, markUnRead)
ENGINE_RECORD(QuveloNotification, notifications, systemNotifications)
ENGINE_RECORD(QuveloFeedTag, tag, postCount)
ENGINE_RECORD(QuveloFeedTagSearchModel, tags)
ENGINE_RECORD(QuveloFeedUserCountModel, userId, postCount)
ENGINE_RECORD(QuveloFeedCountModel, users)
ENGINE_RECORD(AdditionalData, status, users)
ENGINE_RECORD(FeedData, status, users)
ENGINE_RECORD(UserSearchModel, nextCursor, result, feedData, additionalData)
ENGINE_RECORD(Quvelo::Services::QuveloServiceManager::UploadFileModel, url, isSuccess)
ENGINE_RECORD(Quvelo::Services::QuveloServiceManager::GiftSendResponseMode, coin, fails, vokk,
              totalBuyCoin, totalBuyVokk)
ENGINE_DERIVED(QuveloDiscoverSection, FilterableContent, id, title, users)
ENGINE_RECORD(QuveloDiscoverModel, discoverSections, recommendUsers)

namespace Quvelo::Services::QuveloServiceManager {

// The name serves twice: "cover" becomes both the form field and, with the ending added, the file
// name "cover.png". The picture is taken by value and moved on, which spares a copy when the
// caller moves it in.
QuveloServiceRequest<> UploadImage(const std::string& imageName, Picture imageData) {
    return Send({.request = "iu",
                 .parameters = {{imageName, RequestFile{std::move(imageData), imageName + ".png",
                                                        "image/png"}}},
                 .host = ServiceHost::Upload,
                 .isForm = true});
}

// Both files travel in one form under fixed names, the video as v_1 and its thumbnail as t_1. The
// shared number is what the answer's key "1" refers to.
QuveloServiceRequest<> UploadVideoWithThumbnail(std::vector<uint8_t> videoData, Picture imageData) {
    return Send({.request = "vu",
                 .parameters = {{"v_1", RequestFile{std::move(videoData), "v_1.mp4", "video/mp4"}},
                                {"t_1", RequestFile{std::move(imageData), "t_1.png", "image/png"}}},
                 .host = ServiceHost::Upload,
                 .isForm = true});
}

QuveloServiceRequest<> CreateFeed(const FeedPost& post) {
    // Every field of FeedPost is passed on under its own name; postContentsType isn't the caller's
    // choice and is always 0.
    return Send({.request = "user/post/create",
                 .parameters = {{"contents", post.contents},
                                {"link", post.link},
                                {"linkTitle", post.linkTitle},
                                {"postContentsType", 0},
                                {"commentPermitted", post.commentPermitted},
                                {"mentions", post.mentions},
                                {"medias", post.medias},
                                {"tags", post.tags},
                                {"sourceType", post.sourceType}},
                 .host = ServiceHost::Social});
}

}  // namespace Quvelo::Services::QuveloServiceManager
