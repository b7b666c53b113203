/*
 * Keeps the signed-in user and what the account owns in one Session, and lends both to the service
 * and the inventory through callbacks. Apply reads a full account answer, while SyncCredit,
 * TakeItems and the item methods change parts of it. Items lie in a list with an index from id to
 * position, and whatever replaces or extends the list must keep the index in step. Rented items
 * stay in the list after their time but count as not owned.
 */
#include "module/QUVELO.API/session/QuveloUserInfo.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/AccountRequests.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"

// These names are the JSON keys for reading and writing. ToString removes some of them by name, so
// a renamed field must be changed there too.
ENGINE_RECORD(QuveloUserInfo, userId, characterId, quveloId, maxCharacterSlot, email, isRegistered,
              hasFacebook, hasTwitter, hasWechat, hasGoogle, hasKakao, hasLine, hasQq, hasApple,
              hasAccount, hasExternalIds, character, characterCount, profilePic, characterPic,
              backgroundPic, name, displayName, statusMessage, coin, vokk, dailyBonus,
              socialProvider, greetingsLikeCount, followerCount, followingCount, nationality, job,
              notiCount, giftCount, unreadMessageCount, hashCode, feedCreateCount, isCreator,
              isOfficialAccount, officialAccountType, neteaseToken, isFollowing, isFollower,
              hasBasicPack, quveloPackCount, stickers, isBlocked, blockCode, blockReason,
              hasQuestReward, questRewardedCount, questCount, hasRandomBoxes, postCount,
              isSmsVerification, isEmailVerification, hasPassword, hasEmail, hasMobile, mobile,
              isBanDevice, followingBookmarkCount, created, createdAsIso, hasItemCount, isFreshUser,
              is1stDayPackAvailable, isPaidUser, isInternal, askPersonalDataPolicy, ipCountry,
              agreeTerms, isDropped, myBlocking, isPaymentAgreement, paymentAgreementDate,
              birthDate, openFollowInfoScope, messageAllowedTarget)
ENGINE_RECORD(QuveloAccountUser::InventoryItem, created, expiringDate, id, qty)
ENGINE_RECORD(QuveloAccountUser, excludeItems, hasItems, hasRandomBoxes, is1stDayPackAvailable,
              isInternal, unlockItems, user, currentSubscriptions)

namespace {

using engine::Json;
using engine::Log;

/// The shell writes it.
const engine::HeldKey emailActivation("EMAIL_ACTIVATION");

/// Rented for a while, which has passed.
bool IsOver(const QuveloAccountUser::InventoryItem& item) {
    // Zero means no end. The end itself already counts as over: an item expiring at 5000 is owned
    // at 4999 and gone at 5000.
    return item.expiringDate != 0 && item.expiringDate <= engine::Time::UtcMs();
}

// The two records and the index live together so that they change together. Building a Session
// also sets the callbacks through which QuveloService and QuveloInventory read it.
struct Session {
    Session() {
        QuveloService::SetUser([] {
            const QuveloUserInfo& user = QuveloUserInfo::Instance();
            return QuveloService::SignedInUser{user.userId, user.characterId};
        });
        // Null means not owned or over; zero means owned for good.
        QuveloInventory::Now().expiringDate = [](std::string_view id) -> std::optional<int64_t> {
            const auto* item = QuveloAccountUser::GetMyItem(id);
            return item ? std::optional(item->expiringDate) : std::nullopt;
        };
        // Null while no item list has come, which differs from an empty list of an account that
        // owns nothing. Quantity isn't looked at, so an item with a quantity of zero is still
        // listed.
        QuveloInventory::Now().ids = []() -> std::optional<std::vector<std::string>> {
            const auto& items = QuveloAccountUser::Instance().hasItems;
            if (!items) return std::nullopt;
            std::vector<std::string> ids;
            for (const auto& item : *items) {
                if (!IsOver(item)) ids.push_back(item.id);
            }
            return ids;
        };
        QuveloInventory::Now().isUnlocked = [](std::string_view id) {
            return std::ranges::count(QuveloAccountUser::Instance().unlockItems, id) > 0;
        };
        QuveloInventory::Now().unlock = [this](std::string id) {
            account.unlockItems.push_back(std::move(id));
        };
    }
    /// Null for an item that isn't owned. Lists ask for each of their cells.
    QuveloAccountUser::InventoryItem* Find(std::string_view id) {
        // Finds rented items that are over as well, so that UpdateMyItem can renew them; GetMyItem
        // filters them out. The pointer points into the list and is good only until the list grows
        // or is replaced.
        auto found = places.find(id);
        return found == places.end() ? nullptr : &(*account.hasItems)[found->second];
    }
    // Must run after each replacement of `hasItems`. Of items with the same id the first one is
    // indexed, since emplace doesn't overwrite, and items without an id can't be found.
    void IndexItems() {
        places.clear();
        if (!account.hasItems) return;
        for (size_t i = 0; i < account.hasItems->size(); ++i) {
            const std::string& id = (*account.hasItems)[i].id;
            if (!id.empty()) places.emplace(id, i);
        }
    }

    QuveloUserInfo user;
    QuveloAccountUser account;
    // Holds positions rather than pointers, because a growing vector moves its items. std::less<>
    // allows lookup by string_view without building a string.
    std::map<std::string, size_t, std::less<>> places;
};
engine::OfUser<Session> session;

}  // namespace

// --- The user --------------------------------------------------------------------------------------

QuveloUserInfo& QuveloUserInfo::Instance() { return session->user; }

bool QuveloUserInfo::IsActived() { return QuveloRuntimeSettings::Authenticated(); }

// The stored key alone is enough to stop asking, whatever its value, even while the account still
// has no email.
bool QuveloUserInfo::NeedsEmailActivation() const {
    return email.empty() && !NativePreference::HasKey(emailActivation);
}

std::optional<QuveloOfficialAccount> QuveloUserInfo::OfficialAccountInfo() const {
    return ToFollowUser().OfficialAccountInfo();
}

// Replaces rather than removes: each code point above 0xFFFF becomes one ⍰. "Hi😀" gives "Hi⍰", and
// an emoji with a skin tone gives two. Symbols up to 0xFFFF, such as ❤, stay.
std::string QuveloUserInfo::WithoutEmoji(std::string_view text) {
    std::u32string points = engine::Text::To32(text);
    for (char32_t& point : points) {
        if (point > 0xFFFF) point = U'⍰';
    }
    return engine::Text::From32(points);
}

// Gives the moment the new account's time ends, not a span: a day after creation on the real
// service, three minutes on the others. Created at 10:00, that is 10:00 the next day or 10:03. An
// unreadable creation date gives an error.
engine::Result<engine::Date> QuveloUserInfo::NewAccountReamingTime() const {
    auto since = engine::Date::Read(createdAsIso);
    if (!since) return engine::Error{"\"" + createdAsIso + "\" is no date"};
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    Mode mode = QuveloRuntimeSettings::Active().runtimeMode;
    bool isReal = mode == Mode::REAL || mode == Mode::REAL_DEBUG;
    return *since + engine::TimeSpan::OfSeconds(isReal ? 24 * 60 * 60 : 3 * 60);
}

QuveloFollowUser QuveloUserInfo::ToFollowUser() const {
    return {.userId = userId,
            .profilePic = profilePic,
            .name = name,
            .isFollowing = isFollowing,
            .isOfficialAccount = isOfficialAccount,
            .officialAccountType = officialAccountType};
}

// Starts from all recorded fields, takes out the token and some others, then adds values that are
// computed rather than stored.
std::string QuveloUserInfo::ToString() const {
    Json all = engine::ToJson(*this);
    for (const char* left :
         {"neteaseToken", "character", "stickers", "created", "paymentAgreementDate"}) {
        all.Remove(left);
    }
    all.Set("IsActived", IsActived()).Set("IsLoggedIn", IsLoggedIn());
    all.Set("HasCharacter", HasCharacter()).Set("NeedsEmailActivation", NeedsEmailActivation());
    all.Set("NameWithoutEmoji", NameWithoutEmoji()).Set("JobWithoutEmoji", JobWithoutEmoji());
    all.Set("NationalityWithoutEmoji", NationalityWithoutEmoji());
    return all.Write();
}

engine::Routine QuveloUserInfo::GetTermsAgree() {
    namespace Manager = Quvelo::Services::QuveloServiceManager;
    auto answer = co_await Manager::GetUserAppProperty("agreeTermsDate");
    // An answer that tells of an error says nothing about the terms.
    if (!answer.isSuccess()) co_return;
    Instance().agreeTerms = answer.Json()["value"].Kind() != engine::JsonKind::Null;
}

// Updates only the balances named as numbers: {"coin":120} sets `coin` and leaves `vokk` and the
// slots alone. "slot" goes to `maxCharacterSlot`. Unreadable text is logged and changes nothing.
void QuveloUserInfo::SyncCredit(std::string_view json) {
    if (json.empty()) return Log::Error("SyncCredit Error! : json is null or empty!");
    auto credit = Json::Parse(json);
    if (!credit || !credit->IsObject()) {
        return Log::Error("SyncCredit Error! : " + (credit ? "no object" : credit.Error().text));
    }
    // What it doesn't tell stays.
    auto take = [&credit](int32_t& balance, const char* name) {
        const Json& told = (*credit)[name];
        if (told.IsNumber()) balance = int32_t(told.AsInt());
    };
    QuveloUserInfo& user = Instance();
    take(user.coin, "coin");
    take(user.vokk, "vokk");
    take(user.maxCharacterSlot, "slot");
}

// --- The account -----------------------------------------------------------------------------------

const QuveloAccountUser& QuveloAccountUser::Instance() { return session->account; }

// Reads the answer over the present account, so fields it doesn't mention keep their values. That
// is why the order counts: another user's data must be cleared before reading, and the index
// rebuilt after it. Unreadable JSON returns before anything is touched.
void QuveloAccountUser::Apply(std::string_view json) {
    auto given = Json::Parse(json);
    if (!given || !given->IsObject()) {
        return Log::Error("the account can't be read: " +
                          (given ? "no object" : given.Error().text));
    }
    QuveloAccountUser& account = session->account;
    const std::string id((*given)["user"]["userId"].Text());
    bool isLoggedIn = session->user.IsLoggedIn();
    // Without this, a list the new answer leaves out would still show the previous user's items.
    if (isLoggedIn && !id.empty() && id != session->user.userId) account = {};
    // Who signs up stays the same user. After a start nobody is here yet, and the last one may have been somebody else.
    PhoneUser::SignIn(id, !isLoggedIn && PhoneUser::Is(session->user.userId));
    // Cleared first, so an answer without a `quveloId` leaves it empty instead of keeping the old
    // one.
    account.user.quveloId.clear();
    engine::ReadInto(account, *given);
    session->IndexItems();
    // Replaces the whole user, so the two flags kept on the account are copied after it.
    session->user = account.user;
    session->user.is1stDayPackAvailable = account.is1stDayPackAvailable;
    session->user.hasRandomBoxes = account.hasRandomBoxes;
}

const QuveloAccountUser::InventoryItem* QuveloAccountUser::GetMyItem(std::string_view id) {
    const InventoryItem* item = session->Find(id);
    return item && !IsOver(*item) ? item : nullptr;
}

int32_t QuveloAccountUser::GetItemQuantity(std::string_view id) {
    const InventoryItem* item = GetMyItem(id);
    return item ? item->qty : 0;
}

// Adds one: a quantity of 2 becomes 3, and an item not yet owned starts at 1. One that is over is
// replaced by a fresh record first, so 5 expired ones become 1, not 6.
void QuveloAccountUser::UpdateMyItem(const std::string& id) {
    if (id.empty()) return;
    auto& items = session->account.hasItems;
    if (!items) items.emplace();
    if (InventoryItem* item = session->Find(id)) {
        if (IsOver(*item)) *item = {.created = engine::Time::UtcMs(), .id = id, .qty = 0};
        ++item->qty;
        return;
    }
    // The size before push_back is the new item's position: with three items in the list, it is 3.
    session->places.emplace(id, items->size());
    items->push_back({.created = engine::Time::UtcMs(), .id = id, .qty = 1});
}

// Also raises the quantity by one. After UpdateMyItem the id is indexed, so Find can't return null
// here.
void QuveloAccountUser::UpdateMyItemWithExpiringDate(const std::string& id, int64_t expiringDate) {
    if (id.empty()) return;
    UpdateMyItem(id);
    session->Find(id)->expiringDate = expiringDate;
}

// UpdateMyItem creates the record if needed, and the 1 it counts is overwritten at once. Setting
// zero keeps the item in the list.
void QuveloAccountUser::SetItemQuantity(const std::string& id, int32_t quantity) {
    if (id.empty()) return;
    if (!HasItem(id)) UpdateMyItem(id);
    session->Find(id)->qty = quantity;
}

// Replaces the list with the told items, filling gaps from known ones: if 3 are owned and only a
// new date is told, the quantity stays 3. The new list is built aside because GetMyItem still
// reads the old one.
void QuveloAccountUser::TakeItems(const Json& account) {
    std::vector<InventoryItem> items;
    for (const Json& told : account["hasItems"]) {
        const InventoryItem* known = GetMyItem(told["id"].Text());
        // What isn't told of one stays.
        InventoryItem item = known ? *known : InventoryItem();
        engine::ReadInto(item, told);
        items.push_back(std::move(item));
    }
    session->account.hasItems = std::move(items);
    session->IndexItems();
    // An empty list clears the unlocked items; anything that isn't a list leaves them as they are.
    if (account["unlockItems"].IsList())
        session->account.unlockItems =
            engine::FromJson<std::vector<std::string>>(account["unlockItems"]);
}

// Only presence in the account's list counts; no date is checked here.
bool QuveloAccountUser::IsSubscribed(std::string_view productId) {
    const auto& all = Instance().currentSubscriptions;
    return std::ranges::find(all, productId, &QuveloSubscriptionModel::productId) != all.end();
}
