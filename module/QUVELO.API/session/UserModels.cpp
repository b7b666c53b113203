/*
 * Gives the user and account records their behaviour and tells the engine the names of their
 * fields and enum values. Most methods only interpret text the service sent, and an unknown enum
 * name becomes a fixed fallback value. Some answers don't come from the record alone: the default
 * locale and the active character are read from the shared QuveloUserInfo, and the age limit from
 * the current language and date.
 */
#include "module/QUVELO.API/session/UserModels.h"

#include <unordered_set>

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

// Names from the service are matched against this list, so renaming a value changes which texts
// are understood.
ENGINE_ENUM(QuveloAllowedStatus, NOT_DETERMINED, ALL, FOLLOWING, NONE)
ENGINE_ENUM(DeleteAccountReviewType, Error, Battery, Push, Item, Account, Service, Others)
ENGINE_RECORD(QuveloAuthModel, newPlayer, isSuccess, userId, displayName, authToken, hasPassword,
              hasMobile, agreeTerms)
ENGINE_RECORD(QuveloDeleteAccount, reason, reviewTypeStr)
ENGINE_RECORD(QuveloPushAllowedModel, follower, gift, message, news, pushAllowed,
              silentModeStartTime, silentModeEndTime, silentMode)
ENGINE_RECORD(QuveloSubscriptionModel, expiresDate, isTrialPeriod, orderPlatform, productId,
              purchaseDate, isAutoRenewing)
ENGINE_RECORD(QuveloSubscription, subscriptions)
ENGINE_RECORD(QuveloTeenPurchaseAmountModel, amount, date, isSuccess)
ENGINE_RECORD(QuveloSimpleUserInfo, userId, hashCode, quveloId, name, profilePic, followerCount,
              followingCount, following, creationDate, userRegistrationDate, officialAccount,
              officialAccountType)
ENGINE_RECORD(QuveloUsersInfo, users)
ENGINE_RECORD(QuveloShortUserInfo, userId, characterId, profilePic, name, isFollowing,
              isOfficialAccount)
ENGINE_RECORD(QuveloFollowUser, userId, profilePic, isCreator, subProfilePic, name, description,
              isFollowing, isBookmarked, isOfficialAccount, officialAccountType,
              messageAllowedTarget, followerCount, followingCount, postCount)
ENGINE_RECORD(QuveloFollow, followerUsers, followingUsers, followingBookmarkUsers, recommendUsers,
              users, followerUserCount, followingUserCount, recommendUserCount)
ENGINE_DERIVED(QuveloSocialFriends, FilterableContent, snsFriends)
ENGINE_RECORD(QuveloBlockUsers, blockingList, userId)
ENGINE_RECORD(QuveloCharacterInfo, id, image, name)
ENGINE_RECORD(QuveloCharacterInfos, maxCharacterSlot, characters)
ENGINE_RECORD(QuveloCharacters, characters)
ENGINE_RECORD(QuveloCounter, greetingsLikeCount, notiCount, giftCount, followerCount,
              followingCount, coin, hasQuestNoti, dailyBonus, quveloPackCount, hasBasicPack,
              questRewardedCount, questCount, hasQuestReward, followingBookmarkCount, vokk,
              feedCreateCount)

using engine::Date;

namespace {
// The flag decides first. A type text on an account that isn't official is ignored and not even
// looked up.
std::optional<QuveloOfficialAccount> AccountOf(bool isOfficial, const std::string& type) {
    if (!isOfficial) return std::nullopt;
    return QuveloOfficialAccounts::Find(type);
}

/// In whole years.
int AgeOn(const Date& today, const Date& birth) {
    // Pairs compare the month first and the day only if the months are equal. For a birth on
    // 2011-01-02 and today 2024-01-01, (1, 1) is less than (1, 2), so the result is 13 - 1 = 12.
    // Somebody born on 29 February grows older on 1 March in common years.
    bool hadBirthday =
        std::pair(today.Month(), today.Day()) >= std::pair(birth.Month(), birth.Day());
    return today.Year() - birth.Year() - (hadBirthday ? 0 : 1);
}
}  // namespace

// The letter case has to match here, unlike in ReviewType.
QuveloAllowedStatus ReadAllowedStatus(const std::string& name) {
    return engine::ReadEnum<QuveloAllowedStatus>(name).value_or(
        QuveloAllowedStatus::NOT_DETERMINED);
}

// Takes any letter case, so "battery" gives Battery. A name that isn't in the enum gives Error.
DeleteAccountReviewType QuveloDeleteAccount::ReviewType() const {
    return engine::ReadEnum<DeleteAccountReviewType>(reviewTypeStr, engine::LetterCase::Any)
        .value_or(DeleteAccountReviewType::Error);
}

QuveloPrivacyModel::QuveloPrivacyModel(std::optional<Date> birth, std::optional<bool> isMale,
                                       std::string locale)
    : birth(birth), isMale(isMale), locale(std::move(locale)) {
    // The parameter of the same name has been moved from by now, hence this->. The country is
    // taken once, and a later change of the user's country doesn't reach this object.
    if (this->locale.empty()) this->locale = QuveloUserInfo::Instance().ipCountry;
}

bool QuveloPrivacyModel::isAmericanAge() const {
    if (!birth) return false;
    // The language sets the limit; locale has no part in it.
    SystemLanguage language = QuveloRuntimeSettings::Active().DefaultLanguage();
    int least = 13;
    if (language == SystemLanguage::Korean) least = 14;
    if (language == SystemLanguage::Japanese) least = 15;
    // Who reaches the limit today is old enough: with a limit of 13, an age of 12 gives true and
    // 13 gives false.
    return AgeOn(Date::Now(), *birth) < least;
}

std::optional<QuveloOfficialAccount> QuveloSimpleUserInfo::OfficialAccountInfo() const {
    return AccountOf(officialAccount, officialAccountType);
}
std::optional<QuveloOfficialAccount> QuveloFollowUser::OfficialAccountInfo() const {
    return AccountOf(isOfficialAccount, officialAccountType);
}

// The bookmarked ids are gathered first, then the other list is thinned out by them. Users without
// an id go as well. The user counts stay as they came, and a second call changes nothing more.
void QuveloFollow::Cleanup() {
    // Holds views into the ids of followingBookmarkUsers, so that list must not change while the
    // set is in use. Only followingUsers is erased from below.
    std::unordered_set<std::string_view> bookmarked;
    for (QuveloFollowUser& user : followingBookmarkUsers) {
        user.isBookmarked = true;
        bookmarked.insert(user.userId);
    }
    std::erase_if(followingUsers, [&bookmarked](const QuveloFollowUser& user) {
        return user.userId.empty() || bookmarked.contains(user.userId);
    });
}

bool QuveloCharacterInfo::isActivated() const {
    // Compared at each call, so the answer follows when the user's characterId changes.
    return id == QuveloUserInfo::Instance().characterId;
}
