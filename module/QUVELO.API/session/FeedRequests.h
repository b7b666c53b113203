/*
 * Declares what the service says about gifts, notices, feed tags and user searches, and the
 * requests for posting, uploading, messaging and giving. Simple requests are constants, some of
 * which also name a host and ask to be sent as a form. Those that must build their parameters,
 * such as uploads and posts, are functions. Uploads through UploadImage answer with raw JSON,
 * whereas UploadFileRequest fills a model.
 */
#pragma once

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

// --- What the service says about posts, notices and gifts; times are milliseconds since 1970 UTC

struct QuveloGiftModel {
    std::string id;
    std::string type;
    int64_t coin = 0;
    int32_t vokk = 0;
    std::string senderId;
    std::string senderName;
    std::string senderProfilePic;
    std::string targetId;
    std::string targetName;
    std::string targetProfilePic;
    std::string giftItem;
    std::string background;
    std::string message;
    bool isReceived = false;
    int64_t created = 0;
};
// Both directions share one model, which is why a gift carries the sender's as well as the
// target's details.
struct QuveloGift {
    std::vector<QuveloGiftModel> gifts;
    std::vector<QuveloGiftModel> sentGifts;
};

struct QuveloNotificationModel {
    std::string id;
    std::string userId;
    std::string profilePic;
    std::string image;
    std::string senderUserId;
    std::string type;
    std::string link;
    std::string message;
    bool isRead = false;
    bool isFollowing = false;
    int64_t created = 0;
    int64_t modified = 0;
    bool markUnRead = false;
};
// User and system notices have the same shape and differ by the list they are in.
struct QuveloNotification {
    std::vector<QuveloNotificationModel> notifications;
    std::vector<QuveloNotificationModel> systemNotifications;
};

struct QuveloFeedTag {
    std::string tag;
    int32_t postCount = 0;
};
struct QuveloFeedTagSearchModel {
    std::vector<QuveloFeedTag> tags;
};
struct QuveloFeedUserCountModel {
    std::string userId;
    int32_t postCount = 0;
};
struct QuveloFeedCountModel {
    std::vector<QuveloFeedUserCountModel> users;
};

// Has the same fields as FeedData but is a separate type, so the two can't be assigned to each
// other.
struct AdditionalData {
    int32_t status = 0;
    std::vector<QuveloUserInfo> users;
};
struct FeedData {
    int32_t status = 0;
    std::vector<QuveloUserInfo> users;
};
struct UserSearchModel {
    std::string nextCursor;
    std::vector<QuveloFollowUser> result;
    FeedData feedData;
    AdditionalData additionalData;
};

/// Posts, uploads, messages, notices and gifts.
namespace Quvelo::Services::QuveloServiceManager {

// This isSuccess is a field of the answer's body, apart from the request's own isSuccess().
struct UploadFileModel {
    std::string url;
    bool isSuccess = false;
};
/// Balances after a gift was sent.
struct GiftSendResponseMode {
    int32_t coin = 0;
    // A list beside the balances, so an answer can report failures and new balances together.
    std::vector<std::string> fails;
    int32_t vokk = 0;
    int32_t totalBuyCoin = 0;
    int32_t totalBuyVokk = 0;
};

// --- Posts and uploads

/// The answer's "success" has the address under the picture's name, for a video under "1".
QuveloServiceRequest<> UploadImage(const std::string& imageName, Picture imageData);
QuveloServiceRequest<> UploadVideoWithThumbnail(std::vector<uint8_t> videoData, Picture imageData);

// Fields have defaults, so a caller may name just those it needs, in the order declared here.
struct FeedPost {
    std::string contents;
    std::string link;
    std::string linkTitle;
    bool commentPermitted = false;
    /// Users' ids.
    Texts mentions;
    /// Addresses.
    Texts medias;
    int32_t sourceType = 0;
    /// Objects, if any.
    std::optional<std::vector<RequestParameters>> tags = {};
};
QuveloServiceRequest<> CreateFeed(const FeedPost& post);
// Takes the picture alone and sends it under the fixed name "image"; unlike UploadImage it goes to
// the service host.
constexpr Request<UploadFileModel(Picture)> UploadFileRequest{
    AsForm{}, ServiceHost::Service, "user/social/upload", {"image"}};

// --- Messages, notices and counters

constexpr Request<void(Text, Text)> SendSimpleMessage{
    AsForm{}, ServiceHost::Service, "sendbird/user/message", {"to", "message"}};
constexpr Request<QuveloNotification()> GetNotificationList{"NotificationListRequest_v2"};
// A function rather than a constant because the service expects a list: the id "7" is sent as ids
// with the single entry "7". The answer has the type of GetNotificationList's.
inline QuveloServiceRequest<QuveloNotification> DeleteSystemNotificationsRequest(
    const std::string& id) {
    return Send<QuveloNotification>(
        {.request = "DeleteSystemNotificationsRequest", .parameters = {{"ids", Texts{id}}}});
}
constexpr Request<QuveloCounter()> GetCounter{"CounterRequest"};
constexpr Request<void()> ResetFeedCreateCountRequest{"ResetFeedCreateCountRequest"};

// --- Gifts; lists go on after the last one already shown

constexpr Request<QuveloGift(Text)> GetGiftList{"GiftListRequest_v3", {"giftId"}};
// Same argument and answer type as GetGiftList, but another version of the service's request, so
// the two aren't interchangeable by name.
constexpr Request<QuveloGift(Text)> GetGiftBoxList{"GiftListRequest_v4", {"giftId"}};
constexpr Request<void()> GetGiftReceiveAll{"GiftReceiveAllRequest_v2"};
// Takes one gift by its id, while GetGiftReceiveAll needs none.
constexpr Request<void(Text)> GetGiftReceive{"GiftReceiveRequest_v2", {"giftId"}};
// Five texts in a row, with the target last. A swapped pair would still compile, so check calls
// against the names listed here.
constexpr Request<GiftSendResponseMode(Text, Text, Text, Text, Text)> GiftSendRequest{
    "GiftSendRequest", {"background", "category", "giftItem", "message", "target"}};

}  // namespace Quvelo::Services::QuveloServiceManager
