/*
 * Plain records for what the service says about accounts, subscriptions, followed users,
 * characters and counters. Each field has a default, so a fresh object is defined before anything
 * is read into it. Values such as enum names and official account types are kept as the text that
 * came, and small methods interpret them on demand. Some of these methods also need the signed-in
 * user, the language or the clock, so their answer can change while the record doesn't.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Date.h"
#include "module/QUVELO.API/FilterableContent.h"
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"
#include "module/QUVELO/description/QuveloMetadata.h"

// What the service says about users and their accounts. Times are milliseconds since 1970 UTC.

/// Who may see whom a user follows, or write to them.
enum class QuveloAllowedStatus : uint8_t { NOT_DETERMINED, ALL, FOLLOWING, NONE };
// Gives NOT_DETERMINED for a name that isn't exactly one of the values.
QuveloAllowedStatus ReadAllowedStatus(const std::string& name);

// --- Signing in and out

struct QuveloAuthModel {
    bool newPlayer = false;
    bool isSuccess = false;
    std::string userId;
    std::string displayName;
    std::string authToken;
    bool hasPassword = false;
    bool hasMobile = false;
    bool agreeTerms = false;
};

enum class DeleteAccountReviewType : uint8_t {
    // Also the answer for a review type that can't be read, so it doesn't have to come from the
    // service.
    Error,
    Battery,
    Push,
    Item,
    Account,
    Service,
    Others
};
struct QuveloDeleteAccount {
    std::string reason;
    // The type as text. ReviewType interprets it anew at each call and leaves it as it is.
    std::string reviewTypeStr;
    DeleteAccountReviewType ReviewType() const;
};

// birth and isMale may be unknown, which is different from any given value: without birth,
// isAmericanAge is false.
struct QuveloPrivacyModel {
    std::optional<engine::Date> birth;
    std::optional<bool> isMale;
    /// The signed-in user's country unless given.
    std::string locale;

    QuveloPrivacyModel(std::optional<engine::Date> birth, std::optional<bool> isMale,
                       std::string locale = {});
    /// Too young to decide alone.
    bool isAmericanAge() const;
};

struct QuveloPushAllowedModel {
    bool follower = false;
    bool gift = false;
    bool message = false;
    bool news = false;
    bool pushAllowed = false;
    // Both times are kept as text and aren't interpreted here. Whether silent mode is on is told
    // by silentMode, not by these being filled.
    std::string silentModeStartTime;
    std::string silentModeEndTime;
    bool silentMode = false;
};

struct QuveloSubscriptionModel {
    // In milliseconds. The default of 0 is a date in 1970, so a subscription that was never filled
    // in looks long expired.
    int64_t expiresDate = 0;
    bool isTrialPeriod = false;
    std::string orderPlatform;
    std::string productId;
    int64_t purchaseDate = 0;
    bool isAutoRenewing = false;

    engine::Date ExpiresDateTime() const { return engine::Date::Local(expiresDate); }
    /// Negative once it has expired.
    engine::TimeSpan ExpireTimeSpan() const { return ExpiresDateTime() - engine::Date::Now(); }
};
struct QuveloSubscription {
    std::vector<QuveloSubscriptionModel> subscriptions;
};
struct QuveloTeenPurchaseAmountModel {
    int32_t amount = 0;
    // Text, unlike the dates of a subscription, which are numbers.
    std::string date;
    bool isSuccess = false;
};

// --- Other users

struct QuveloSimpleUserInfo {
    std::string userId;
    std::string hashCode;
    std::string quveloId;
    std::string name;
    std::string profilePic;
    int32_t followerCount = 0;
    int32_t followingCount = 0;
    bool following = false;
    // This date and the next are text as well and aren't converted here.
    std::string creationDate;
    std::string userRegistrationDate;
    bool officialAccount = false;
    std::string officialAccountType;

    // Needs the flag and the type together: without officialAccount there is no value, whatever
    // the type says.
    std::optional<QuveloOfficialAccount> OfficialAccountInfo() const;
};
struct QuveloUsersInfo {
    std::vector<QuveloSimpleUserInfo> users;
};

// Has the flag for official accounts but no type, so the account's details can't be looked up from
// this record.
struct QuveloShortUserInfo {
    std::string userId;
    std::string characterId;
    std::string profilePic;
    std::string name;
    bool isFollowing = false;
    bool isOfficialAccount = false;
};

struct QuveloFollowUser {
    std::string userId;
    std::string profilePic;
    bool isCreator = false;
    std::string subProfilePic;
    std::string name;
    std::string description;
    bool isFollowing = false;
    // QuveloFollow::Cleanup sets this for everybody in the bookmarked list.
    bool isBookmarked = false;
    bool isOfficialAccount = false;
    std::string officialAccountType;
    std::string messageAllowedTarget;
    int32_t followerCount = 0;
    int32_t followingCount = 0;
    int32_t postCount = 0;

    std::optional<QuveloOfficialAccount> OfficialAccountInfo() const;
    // Reads the text at each call, so a change of messageAllowedTarget shows at once.
    QuveloAllowedStatus MessageAllowedTarget() const {
        return ReadAllowedStatus(messageAllowedTarget);
    }
};
// The same user may stand in several lists, each with a copy of its own; a change to one copy
// doesn't reach the others.
struct QuveloFollow {
    std::vector<QuveloFollowUser> followerUsers;
    std::vector<QuveloFollowUser> followingUsers;
    std::vector<QuveloFollowUser> followingBookmarkUsers;
    std::vector<QuveloFollowUser> recommendUsers;
    std::vector<QuveloFollowUser> users;
    // Separate fields, not worked out from the lists. Cleanup may shorten followingUsers, but it
    // leaves followingUserCount alone.
    int32_t followerUserCount = 0;
    int32_t followingUserCount = 0;
    int32_t recommendUserCount = 0;

    /// Marks the bookmarked users and takes them out of the other followed ones.
    void Cleanup();
};
struct QuveloSocialFriends : FilterableContent {
    std::vector<QuveloFollowUser> snsFriends;
};
struct QuveloBlockUsers {
    std::vector<QuveloFollowUser> blockingList;
    std::string userId;
};

// --- Characters and counters

struct QuveloCharacterInfo {
    std::string id;
    std::string image;
    std::string name;
    /// It is the signed-in user's present one.
    bool isActivated() const;
};
// Holds short entries of id, image and name, whereas QuveloCharacters holds whole descriptions.
struct QuveloCharacterInfos {
    int32_t maxCharacterSlot = 0;
    std::vector<QuveloCharacterInfo> characters;
};
struct QuveloCharacters {
    std::vector<Quvelo::QuveloMetadata> characters;
};

// Starts at zero and false throughout, so in a fresh object a counter that wasn't reported can't
// be told from a real zero.
struct QuveloCounter {
    int32_t greetingsLikeCount = 0;
    int32_t notiCount = 0;
    int32_t giftCount = 0;
    int32_t followerCount = 0;
    int32_t followingCount = 0;
    int32_t coin = 0;
    bool hasQuestNoti = false;
    int32_t dailyBonus = 0;
    int32_t quveloPackCount = 0;
    bool hasBasicPack = false;
    int32_t questRewardedCount = 0;
    int32_t questCount = 0;
    bool hasQuestReward = false;
    int32_t followingBookmarkCount = 0;
    int32_t vokk = 0;
    int32_t feedCreateCount = 0;
};
