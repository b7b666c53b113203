#include "engine/base/Record.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.API/session/AccountRequests.h"
#include "module/QUVELO.API/session/FeedRequests.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.API/session/ProfileRequests.h"

namespace {

using namespace Quvelo::Services;
using namespace Quvelo::Services::QuveloServiceManager;

/// Somebody is signed in.
class SessionRequests : public RecordingService {
protected:
    SessionRequests() {
        QuveloUserInfo::Instance().userId = "user-1";
        QuveloUserInfo::Instance().characterId = "character-1";
    }
    const std::vector<uint8_t> picture = {1, 2, 3};
};

TEST_F(SessionRequests, OfTheAccount) {
    Expect({
        {[] { return SmsCountryCodeRequest(); }, "POST /api/SmsCountryCodeRequest {}"},
        {[] { return SmsVerificationRequest("82", "010"); },
         R"(POST /api/SmsVerificationRequest {"countryCode":"82","mobile":"010"})"},
        {[] { return SmsConfirmationRequest("010", "7"); },
         R"(POST /api/SmsConfirmationRequest {"mobile":"010","verifyCode":"7"})"},
        {[] { return TmpSmsDeleteRequest(); }, "POST /api/TmpSmsDeleteRequest {}"},
        {[] { return TmpEmailDeleteRequest(); }, "POST /api/TmpEmailDeleteRequest {}"},
        {[] { return UserMobileRegisterRequest("010", "p"); },
         R"(POST /api/UserMobileRegisterRequest {"displayName":"010","mobile":"010","password":"p"})"},
        {[] { return UserRegisterRequest("ann", "p"); },
         R"(POST /api/UserRegisterRequest_v2 {"userName":"ann","displayName":"ann","password":"p"})"},
        {[] { return EmailVerificationRequest("a@b"); },
         R"(POST /api/EmailVerificationRequest {"email":"a@b"})"},
        {[] { return EmailConfirmationRequest("a@b", "7"); },
         R"(POST /api/EmailConfirmationRequest {"email":"a@b","verifyCode":"7"})"},
        {[] { return PasswordVerificationRequest("p"); },
         R"(POST /api/PasswordVerificationRequest {"password":"p"})"},
        {[] { return ChangeUserDetailsRequest("010", QuveloAuthType::Contact); },
         R"(POST /api/ChangeUserDetailsRequest_v2 {"mobile":"010"})"},
        {[] { return ChangeUserDetailsRequest("x", QuveloAuthType::Social); },
         "POST /api/ChangeUserDetailsRequest_v2 {}"},
        {[] { return ForgetPasswordRequest("a@b", QuveloAuthType::Email); },
         R"(POST /api/ForgetPasswordRequest_v2 {"email":"a@b"})"},
        {[] { return RegisterEmail("a@b"); },
         R"(POST /api/EmailAuthenticationRequest {"params":"a@b"})"},
        {[] { return ConfirmEmail("7"); },
         R"(POST /api/EmailAuthenticationConfirmRequest {"activationCode":"7"})"},
        {[] { return SaveUserDataPolicyRequest("2001", "", "KR", "", true); },
         R"(POST /api/SaveUserDataPolicyRequest {"birth":"2001","country":"KR","childAgreed":true})"},
        {[] { return SaveUserDataPolicyRequest("", "", "", "", false); },
         R"(POST /api/SaveUserDataPolicyRequest {"childAgreed":false})"},
        {[] { return SaveUserPaymentAgreement(); }, "POST /api/SaveUserPaymentAgreement {}"},
        {[] { return KrMinorPaymentSmsRequest("010"); },
         R"(POST /api/KrMinorPaymentAgreement {"mobile":"010"})"},
        {[] { return DropOutMembershipRequest(); }, "POST /api/DropOutMembershipRequest {}"},
        {[] { return LogoutRequest(); }, "POST /api/LogoutRequest {}"},
        {[] { return DeleteDeviceUserRequest(); },
         R"(POST /api/internal/qa/DeleteDeviceUser {"userId":"user-1"})"},
        {[] { return PushRegistrationRequest("android", "p1"); },
         R"(POST /api/PushRegistrationRequest {"platform":"android","provider":"FCM","pushId":"p1"})"},
        {[] { return SaveMyPushAllowedStatusRequest(true, false, true, false, true, false); },
         R"(POST /api/SaveMyPushAllowedStatusRequest {"pushAllowed":true,"gift":false,"message":true,)"
         R"("news":false,"follower":true,"silentMode":false})"},
        {[] { return FindMyPushAllowedStatusRequest(); },
         "POST /api/FindMyPushAllowedStatusRequest {}"},
        {[] { return SaveSilentModeTimeRequest("22:00", "07:00"); },
         R"(POST /api/SaveSilentModeTimeRequest {"silentModeStartTime":"22:00","silentModeEndTime":"07:00"})"},
        {[] { return FindMyMessageAllowedStatusRequest(); },
         "POST /api/FindMyMessageAllowedStatusRequest {}"},
        {[] { return SaveMyMessageAllowedStatusRequest(true); },
         R"(POST /api/SaveMyMessageAllowedStatusRequest {"messageAllowed":true})"},
        {[] { return SaveMyMessageAllowedStatusRequest("ALL"); },
         R"(POST /api/SaveMyMessageAllowedStatusRequest {"messageAllowedTarget":"ALL"})"},
        {[] { return FindMyOpenFollowInfoScope(); }, "POST /api/FindMyOpenFollowInfoScope {}"},
        {[] { return FindUserOpenFollowInfoScope("u2"); },
         R"(POST /api/FindUserOpenFollowInfoScope {"userId":"u2"})"},
        {[] { return SaveMyOpenFollowInfoScope("ALL"); },
         R"(POST /api/SaveMyOpenFollowInfoScope {"scope":"ALL"})"},
        {[] { return PutUserAppProperty("k", "v"); },
         R"(POST /api/PutUserAppProperty {"key":"k","value":"v"})"},
        {[] { return GetUserAppProperty("k"); }, R"(POST /api/GetUserAppProperty {"key":"k"})"},
        {[] { return DelUserAppProperty("k"); }, R"(POST /api/DelUserAppProperty {"key":"k"})"},
        {[] { return AccumUserCounterRequest("world.playtime"); },
         R"(POST /api/AccumUserCounterRequest {"count":1,"counterCode":"world.playtime"})"},
        {[] { return AccumUserCounterRequest("c", "target", 5); },
         R"(POST /api/AccumUserCounterRequest {"count":5,"counterCode":"c","optionalTargetOid":"target"})"},
        {[] { return CheckProhibitedRequest("w"); },
         R"(POST /api/CheckProhibitedRequest {"keyword":"w"})"},
        {[] { return NeteaseFindTokenRequest(); }, "POST /api/NeteaseFindTokenRequest {}"},
        {[] { return SendBirdRegistrationRequest("ann"); },
         R"(POST /api/SendBirdRegistrationRequest {"name":"ann"})"},
    });
    QuveloRuntimeSettings::Active().region = QuveloRuntimeSettings::ServiceRegion::China;
    Expect(
        {{[] { return PushRegistrationRequest("android", "p1"); },
          R"(POST /api/PushRegistrationRequest {"platform":"android","provider":"GETUI","pushId":"p1"})"}});
}

TEST_F(SessionRequests, OfProfilesAndCharacters) {
    const QuveloPhotoBoothCharacter whole{.userId = "u2", .characterId = "c2"};
    const std::vector<RequestParameters> ids(1, {{"characterId", "c"}, {"ownerUserId", "u"}});
    Expect({
        {[] { return SaveProfileRequest("n", "j", "", "s"); },
         R"(POST /api/SaveProfileRequest_v2 {"name":"n","nationality":"","job":"j","statusMessage":"s"})"},
        {[&] { return UpdateUserProfileRequest(picture); },
         "POST /api/SaveProfileImageRequest profileImage=profileImage:image/png "
         "characterId=character-1"},
        {[&] { return UpdateUserBackgroundRequest(picture); },
         "POST /api/SaveBackgroundImageRequest backgroundImage=backgroundImage:image/png "
         "characterId=character-1"},
        {[&] { return SaveCharacterRequest("{}", {picture, picture, {}}, false); },
         "POST /api/SaveCharacterRequest image=image:image/png "
         "characterImage=characterImage:image/png "
         "characterRequest={} characterId=character-1"},
        {[&] { return SaveCharacterRequest("{}", {}, true); },
         "POST /api/SaveCharacterRequest characterRequest={}"},
        {[] { return CharacterActivateRequest("c"); },
         R"(POST /api/CharacterActivateRequest {"characterId":"c","params":null})"},
        {[] { return CharacterListRequest(); }, "POST /api/CharacterListRequest {}"},
        {[] { return GetVisitUser("u2"); },
         R"(POST /api/UserVisitRequest_v2 {"visitUserId":"u2","resolve":true})"},
        {[] { return GetUsersInfo({"u2", "u3"}); },
         R"(POST /api/UsersInfoRequest {"userIds":["u2","u3"]})"},
        {[] { return FindCharactersFull({"u2"}); },
         R"(POST /api/FindCharactersFull {"userIds":["u2"]})"},
        {[] { return FindLightCharacterByHashcode({"h"}); },
         R"(POST /api/FindLightCharacterByHashcode {"hashCodes":["h"],"resolve":true})"},
        {[] { return FindCharactersByHashcode({"h"}); },
         R"(POST /api/FindCharactersByHashcode {"hashCodes":["h"],"resolve":true})"},
        {[] { return FindCharactersFullByHashcode({"h"}); },
         R"(POST /api/FindCharactersFullByHashcode {"hashCodes":["h"],"resolve":true})"},
        {[] { return HashCharacterImportRequest("h"); },
         R"(POST /api/HashCharacterImportRequest {"hashCode":"h"})"},
        {[] { return CopyCharacterByHashcode("c", "h"); },
         R"(POST /api/CopyCharacterByHashcode {"characterId":"c","hashCode":"h"})"},
        {[&] { return FindCharacters<QuveloCharacters>(ids); },
         R"(POST /api/FindCharacters {"ids":[{"characterId":"c","ownerUserId":"u"}]})"},
        {[] { return FindCharactersByUserId<QuveloCharacters>({"u2"}); },
         R"(POST /api/FindCharactersByUserId {"userOids":["u2"]})"},
        {[&] { return CharactersMetadataRequest({whole, {.userId = "u3"}}); },
         R"(POST /api/FindCharacters {"ids":[{"ownerUserId":"u2","characterId":"c2"}],"resolve":true})"},
        {[] { return PhotoBoothFriendsRequest(); },
         R"(POST /api/PhotoBoothFriendsRequest {"params":{}})"},
        {[] { return GetEmojiList(); }, R"(POST /api/StickerListRequest {"playerId":"user-1"})"},
        {[&] { return SaveEmoji(picture); },
         "POST /api/StickerSaveRequest sticker=sticker:image/png"},
        {[&] { return SaveEmoji({}, "s1"); }, "POST /api/StickerSaveRequest stickerId=s1"},
        {[] { return DeleteEmoji("s1"); }, R"(POST /api/StickerDeleteRequest {"stickerId":"s1"})"},
        {[] { return DuplicateEmoji("", "s1"); },
         R"(POST /api/StickerCopyRequest {"ownerUserId":"user-1","stickerId":"s1"})"},
        {[&] { return CreateFace("h", picture, false); },
         "POST /face/v2/avatar image=image.dat:application/octet-stream hash=h gender=female "
         "landmarks= characterStrength=1.0 extraStrength=1.0"},
        {[&] { return SendAvatarLog(picture, "h", 1.5F); },
         "POST /face/v2/avatar/output image=image.dat:application/octet-stream hash=h "
         "processingTime=1.5"},
    });
    EXPECT_FALSE(CharactersMetadataRequest({}).WasSent());
    QuveloRuntimeSettings::SetAuthToken("");
    EXPECT_FALSE(SaveCharacterRequest("{}", {}, false).WasSent());
}

TEST_F(SessionRequests, OfItemsAndTheCatalogue) {
    using Places = QuveloBoothContentVisibility;
    const std::string who = R"("version":"1.0.0","platform":"Android","language":"English")";
    Expect({
        {[] { return WishItemListRequest(); }, "POST /api/WishItemListRequest {}"},
        {[] { return WishItemListRequest("hat"); },
         R"(POST /api/WishItemListRequest {"type":"hat"})"},
        {[] { return SomeonesWishItemListRequest("u2"); },
         R"(POST /api/SomeonesWishItemListRequest {"userId":"u2"})"},
        {[] { return AddWishItemRequest("i"); }, R"(POST /api/AddWishItemRequest {"itemId":"i"})"},
        {[] { return DeleteWishItemRequest("i"); },
         R"(POST /api/DeleteWishItemRequest {"itemId":"i"})"},
        {[] { return WishItemCountRequest("i"); },
         R"(POST /api/WishItemCountRequest {"itemId":"i"})"},
        {[] { return CharacterCoordiListRequest(); },
         R"(POST /api/CharacterCoordiListRequest {"characterId":"character-1","userId":"user-1"})"},
        {[] { return CharacterCoordiListRequest("s"); },
         R"(POST /api/CharacterCoordiListRequest {"characterId":"character-1","userId":"user-1","slotId":"s"})"},
        {[&] { return SaveCharacterCoordiRequest({}, {1, 0, 0, 1}, picture); },
         "POST /api/SaveCharacterCoordiRequest coordiImage=coordiImage:image/png "
         "characterId=character-1 "
         R"(characterCoordi={"colors":[{"property":"hair","color":"FF0000"}]})"},
        {[] { return SaveCharacterCoordiRequest(Texts{"i"}, {0, 0, 1, 1}, {}); },
         "POST /api/SaveCharacterCoordiRequest characterId=character-1 "
         R"(characterCoordi={"items":["i"],"colors":[{"property":"hair","color":"0000FF"}]})"},
        {[] { return DeleteCharacterCoordiRequest("s"); },
         R"(POST /api/DeleteCharacterCoordiRequest {"coordiSlotId":"s"})"},
        {[] { return ItemSearchRequest("w"); },
         R"(POST /api/ItemSearchRequest {"keyword":"w","cursor":"","size":30})"},
        {[] { return AdvertisingUnlockItemRequest("i"); },
         R"(POST /api/AdvertisingUnlockItemRequest {"itemCode":"i","params":null})"},
        {[] { return BestItemListRequest(); }, "POST /api/BestItemListRequest {}"},
        {[] { return GiftItemRankRequest(); }, "POST /api/GiftItemRankRequest {}"},
        {[] { return WishItemRankRequest(); }, "POST /api/WishItemRankRequest {}"},
        {[] { return GetContents({"i"}); },
         R"(POST /gateway/capi/v2/contents/ids {"ids":["i"],)" + who + "}"},
        {[] { return GetKeywordContents(Texts{"a", "b"}); },
         R"(POST /gateway/capi/v2/contents/official/keywords {"keywords":["a","b"],"mergeType":"or",)"
         R"("hasItems":null,)" +
             who + "}"},
        {[] { return GetBoothContents({}, {}, Places::ARCamera); },
         "POST /gateway/oapi/v3/booths {" + who + R"(,"visibility":["ar","camera"]})"},
        {[] { return GetBoothContents(Texts{"i"}, Texts{"k"}, Places::None); },
         "POST /gateway/oapi/v3/booths {" + who +
             R"(,"ids":["i"],"keywords":["k"],"visibility":[]})"},
        {[] { return GetBoothContents({}, {}, Places::All); },
         "POST /gateway/oapi/v3/booths {" + who +
             R"(,"visibility":["booth","ar","camera","live"]})"},
    });
    QuveloAccountUser::UpdateMyItem("hat");
    Expect(
        {{[] { return GetKeywordContents("a"); },
          R"(POST /gateway/capi/v2/contents/official/keyword {"keyword":"a","hasItems":["hat"],)" +
              who + "}"}});

    requests.clear();
    Wait(GetContentsVersion());
    Wait(GetPopup("a/../b"));
    ASSERT_EQ(requests.size(), 2U);
    const std::string query = "?platform=Android&version=1.0.0&language=English";
    EXPECT_EQ(Line(requests[0]), "GET /service/contents/version" + query);
    EXPECT_EQ(Line(requests[1]), "GET /service/popups/a%2F..%2Fb" + query);
    EXPECT_FALSE(requests[1].headers.Has("Authorization"));
}

TEST_F(SessionRequests, OfFollowersAndFriends) {
    Expect({
        {[] { return AddFollow("u2"); },
         R"(POST /api/FollowRequest_v2 {"followUserId":"u2","ignoreBlock":false})"},
        {[] { return UnFollow("u2"); }, R"(POST /api/UnFollowRequest_v3 {"followerUserId":"u2"})"},
        {[] { return FollowingBookmarkRequest("u2"); },
         R"(POST /api/FollowingBookmarkRequest {"followUserId":"u2"})"},
        {[] { return CancelFollowingBookmarkRequest("u2"); },
         R"(POST /api/CancelFollowingBookmarkRequest {"followUserId":"u2"})"},
        {[] { return FollowingBookmarkSortableRequest({"u3", "u2"}); },
         R"(POST /api/FollowingBookmarkSortableRequest {"sortable":["u3","u2"]})"},
        {[] { return GetFollowerList(); }, "POST /api/FollowerListRequest {}"},
        {[] { return GetFollowingList(); },
         R"(POST /api/FollowingListRequest_v2 {"lastOffset":{"seq":0}})"},
        {[] { return GetFollowingListWithSettings(); },
         R"(POST /api/FollowingListWithSettingsRequest {"lastOffset":{"seq":0}})"},
        {[] { return SomeonesFollowingListRequest("u2"); },
         R"(POST /api/SomeonesFollowingListRequest {"lastOffset":{"seq":0},"userId":"u2"})"},
        {[] { return SomeonesFollowerListRequest("u2"); },
         R"(POST /api/SomeonesFollowerListRequest {"lastOffset":{"seq":0},"userId":"u2"})"},
        {[] { return FollowingBookmarkListRequest(); },
         "POST /api/FollowingBookmarkListRequest {}"},
        {[] { return GetFriendSearch("w", "next"); },
         R"(POST /api/FriendNicknameSearch4FeedRequest {"keyword":"w","cursor":"next","size":30})"},
        {[] { return FriendSearchRequest("h"); },
         R"(POST /api/FriendSearchRequest {"hashCode":"h"})"},
        {[] { return FriendSearchPageRequest(); }, "POST /api/FriendSearchPageRequest {}"},
        {[] { return DiscoverPageRequest(); }, "POST /api/DiscoverPageRequest_v2 {}"},
        {[] { return DiscoverSnsFriendsRequest("net", {"1"}); },
         R"(POST /api/DiscoverSnsFriendsRequest {"snsIds":["1"],"snsType":"net"})"},
        {[] { return BlockUserRequest("u2"); }, R"(POST /api/BlockUser {"userId":"u2"})"},
        {[] { return UnBlockUserRequest("u2"); }, R"(POST /api/UnblockUser {"userId":"u2"})"},
        {[] { return FindMyBlockingList(); }, "POST /api/FindMyBlockingList {}"},
        {[] { return UserReport({{"suspect", "u2"}, {"meta", RequestParameters{{"a", 1}}}}); },
         R"(POST /api/UserReportRequest_v2 {"suspect":"u2","meta":{"a":1}})"},
    });
}

TEST_F(SessionRequests, OfPostsMessagesAndGifts) {
    Expect({
        {[&] { return UploadImage("p", picture); }, "POST /upload/iu p=p.png:image/png"},
        {[&] { return UploadVideoWithThumbnail(picture, picture); },
         "POST /upload/vu v_1=v_1.mp4:video/mp4 t_1=t_1.png:image/png"},
        {[] {
             return CreateFeed(
                 {.contents = "c", .link = "l", .linkTitle = "t", .mentions = {"u2"}});
         },
         R"(POST /social/user/post/create {"contents":"c","link":"l","linkTitle":"t","postContentsType":0,)"
         R"("commentPermitted":false,"mentions":["u2"],"medias":[],"tags":null,"sourceType":0})"},
        {[&] { return UploadFileRequest(picture); },
         "POST /service/user/social/upload image=image.dat:application/octet-stream"},
        {[] { return SendSimpleMessage("u2", "hi"); },
         "POST /service/sendbird/user/message to=u2&message=hi"},
        {[] { return GetNotificationList(); }, "POST /api/NotificationListRequest_v2 {}"},
        {[] { return DeleteSystemNotificationsRequest("7"); },
         R"(POST /api/DeleteSystemNotificationsRequest {"ids":["7"]})"},
        {[] { return GetCounter(); }, "POST /api/CounterRequest {}"},
        {[] { return ResetFeedCreateCountRequest(); }, "POST /api/ResetFeedCreateCountRequest {}"},
        {[] { return GetGiftList("g"); }, R"(POST /api/GiftListRequest_v3 {"giftId":"g"})"},
        {[] { return GetGiftBoxList("g"); }, R"(POST /api/GiftListRequest_v4 {"giftId":"g"})"},
        {[] { return GetGiftReceiveAll(); }, "POST /api/GiftReceiveAllRequest_v2 {}"},
        {[] { return GetGiftReceive("g"); }, R"(POST /api/GiftReceiveRequest_v2 {"giftId":"g"})"},
        {[] { return GiftSendRequest("b", "c", "i", "m", "u2"); },
         R"(POST /api/GiftSendRequest {"background":"b","category":"c","giftItem":"i","message":"m",)"
         R"("target":"u2"})"},
    });
}

}  // namespace
