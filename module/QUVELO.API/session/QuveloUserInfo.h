#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloStickers.h"
#include "module/QUVELO.API/session/UserModels.h"

/// A user as the service describes one. Times are milliseconds since 1970 UTC.
class QuveloUserInfo {
public:
    std::string userId;
    std::string characterId;
    std::string quveloId;
    int32_t maxCharacterSlot = 0;
    std::string email;
    bool isRegistered = false;
    bool hasFacebook = false;
    bool hasTwitter = false;
    bool hasWechat = false;
    bool hasGoogle = false;
    bool hasKakao = false;
    bool hasLine = false;
    bool hasQq = false;
    bool hasApple = false;
    bool hasAccount = false;
    bool hasExternalIds = false;
    std::optional<Quvelo::QuveloMetadata> character;
    int32_t characterCount = 1;
    std::string profilePic;
    std::string characterPic;
    std::string backgroundPic;
    std::string name;
    std::string displayName;
    std::string statusMessage;
    int32_t coin = 0;
    int32_t vokk = 0;
    int32_t dailyBonus = 0;
    std::string socialProvider;
    int32_t greetingsLikeCount = 0;
    int32_t followerCount = 0;
    int32_t followingCount = 0;
    std::string nationality;
    std::string job;
    int32_t notiCount = 0;
    int32_t giftCount = 0;
    int32_t unreadMessageCount = 0;
    std::string hashCode;
    int32_t feedCreateCount = 0;
    bool isCreator = false;
    bool isOfficialAccount = false;
    std::string officialAccountType;
    std::string neteaseToken;
    bool isFollowing = false;
    bool isFollower = false;
    bool hasBasicPack = false;
    int32_t quveloPackCount = 0;
    std::vector<QuveloStickerModel> stickers;
    bool isBlocked = false;
    std::string blockCode;
    std::string blockReason;
    bool hasQuestReward = false;
    int32_t questRewardedCount = 0;
    int32_t questCount = 0;
    bool hasRandomBoxes = false;
    int32_t postCount = 0;
    bool isSmsVerification = false;
    bool isEmailVerification = false;
    bool hasPassword = false;
    bool hasEmail = false;
    bool hasMobile = false;
    std::string mobile;
    bool isBanDevice = false;
    int32_t followingBookmarkCount = 0;
    int64_t created = 0;
    std::string createdAsIso;
    int32_t hasItemCount = 0;
    bool isFreshUser = false;
    bool is1stDayPackAvailable = false;
    bool isPaidUser = false;
    bool isInternal = false;
    bool askPersonalDataPolicy = false;
    std::string ipCountry;
    bool agreeTerms = false;
    bool isDropped = false;
    bool myBlocking = false;
    bool isPaymentAgreement = false;
    int64_t paymentAgreementDate = 0;
    std::string birthDate;
    std::string openFollowInfoScope;
    std::string messageAllowedTarget;

    /// The signed-in one.
    static QuveloUserInfo& Instance();

    /// Signed in, also without an account.
    static bool IsActived();
    bool IsLoggedIn() const { return isRegistered || hasExternalIds; }
    bool HasCharacter() const { return !characterId.empty(); }
    bool NeedsEmailActivation() const;
    std::optional<QuveloOfficialAccount> OfficialAccountInfo() const;
    std::string NameWithoutEmoji() const { return WithoutEmoji(name); }
    std::string JobWithoutEmoji() const { return WithoutEmoji(job); }
    std::string NationalityWithoutEmoji() const { return WithoutEmoji(nationality); }
    QuveloAllowedStatus OpenFollowInfoScope() const {
        return ReadAllowedStatus(openFollowInfoScope);
    }
    QuveloAllowedStatus MessageAllowedTarget() const {
        return ReadAllowedStatus(messageAllowedTarget);
    }
    /// When the account stops being a new one; an error when it doesn't say since when it is there.
    engine::Result<engine::Date> NewAccountReamingTime() const;
    QuveloFollowUser ToFollowUser() const;
    /// The plain fields as JSON, without tokens.
    std::string ToString() const;

    /// Asks the service whether the signed-in user has agreed to the terms; a failure changes nothing.
    static engine::Routine GetTermsAgree();
    /// Balances as the shell knows them.
    static void SyncCredit(std::string_view json);

private:
    static std::string WithoutEmoji(std::string_view text);
};

/// The signed-in user's account, as the shell gives it.
class QuveloAccountUser {
public:
    struct InventoryItem {
        int64_t created = 0;
        int64_t expiringDate = 0;
        std::string id;
        int32_t qty = 0;
    };

    std::vector<std::string> excludeItems;
    /// Empty is another thing than not told.
    std::optional<std::vector<InventoryItem>> hasItems;
    bool hasRandomBoxes = false;
    bool is1stDayPackAvailable = false;
    bool isInternal = false;
    std::vector<std::string> unlockItems;
    QuveloUserInfo user;
    std::vector<QuveloSubscriptionModel> currentSubscriptions;

    static const QuveloAccountUser& Instance();
    /// What the JSON leaves out stays as it was, but for the user's public id. A text that can't be read changes
    /// nothing.
    static void Apply(std::string_view json);

    // --- What the user owns

    static bool HasItem(std::string_view id) { return GetMyItem(id) != nullptr; }
    /// Null when it isn't owned, or any more; valid until the inventory changes.
    static const InventoryItem* GetMyItem(std::string_view id);
    static int32_t GetItemQuantity(std::string_view id);
    /// After a purchase, until the shell tells the account anew.
    static void UpdateMyItem(const std::string& id);
    static void UpdateMyItemWithExpiringDate(const std::string& id, int64_t expiringDate);
    static void SetItemQuantity(const std::string& id, int32_t quantity);
    /// All that the service says the user has now, and has unlocked. An account without things may leave them out.
    static void TakeItems(const engine::Json& account);
    /// Also one that has expired.
    static bool IsSubscribed(std::string_view productId);
};
