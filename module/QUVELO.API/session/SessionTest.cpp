/*
 * JSON goes in through static entry points such as Apply and SyncCredit, or as a canned HTTP
 * answer, and the expectations read back the shared instances that it changed. The order of calls
 * within a test matters, because each message lands on what the previous one left. The
 * engine::TestWorld supplies the clock that Run moves on, the restart, and the list of errors a
 * call is expected to log, which is given before that call. The tests on RecordingService fill
 * answers by address first, then start the request and run the world until it is done.
 */
#include "engine/base/Preferences.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/AccountRequests.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/QuveloContentsVersion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace {

using namespace Quvelo::Services;

TEST(QuveloAccountUser, TakesWhatTheShellTellsAndKeepsTheRest) {
    engine::TestWorld world;
    // One message fills three places that are read through different doors: the user record, the
    // item list and the subscriptions. The later messages carry only a user, so the items and the
    // subscription checked below must still be those from here.
    QuveloAccountUser::Apply(
        R"({"is1stDayPackAvailable":true,"hasItems":[{"id":"hat","qty":2,"expiringDate":4000000000000}],
            "currentSubscriptions":[{"productId":"gold"}],
            "user":{"userId":"u1","quveloId":"ann","coin":7,"name":"Ann",
                    "character":{"characterId":"c1","Properties":[{"name":"hair","value":"@H"}]}}})");
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    EXPECT_EQ(user.quveloId, "ann");
    EXPECT_TRUE(user.is1stDayPackAvailable);
    // A short description is filled up: it is looked into by place.
    EXPECT_EQ(user.character->Get(QuveloPropertyFlag::Hair), "@H");
    // RoomFloor isn't among the Properties of the message, and asking for it gives an empty text.
    EXPECT_EQ(user.character->Get(QuveloPropertyFlag::RoomFloor), "");
    EXPECT_EQ(user.character->characterId, "c1");

    // The reference user still sees this, as Apply changes the shared instance in place. Fields
    // that are left out aren't all treated alike: name stays "Ann", while quveloId becomes empty.
    QuveloAccountUser::Apply(R"({"user":{"coin":9}})");
    EXPECT_EQ(user.coin, 9);
    EXPECT_EQ(user.name, "Ann");
    EXPECT_EQ(user.quveloId, "");
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("hat"), 2);
    EXPECT_TRUE(QuveloAccountUser::IsSubscribed("gold"));
    EXPECT_EQ(QuveloInventory::Now().expiringDate("hat"), 4'000'000'000'000);

    // The text is broken JSON, cut off after a comma. Nothing of it may be taken over, so coin
    // stays 9 although a 1 could be read before the break.
    world.Expect("the account can't be read");
    QuveloAccountUser::Apply(R"({"user":{"coin":1},)");
    EXPECT_EQ(user.coin, 9);
}

TEST(QuveloAccountUser, CountsWhatWasBought) {
    engine::TestWorld world;
    // An empty id doesn't count as an item, and the list isn't even created for it.
    QuveloAccountUser::UpdateMyItem("");
    EXPECT_FALSE(QuveloAccountUser::Instance().hasItems);
    QuveloAccountUser::UpdateMyItem("hat");
    const int64_t date = engine::Time::UtcMs() + 5000;
    // The second purchase of the same id raises qty from 1 to 2 and sets the date on the entry
    // that is there, so the list still holds one entry.
    QuveloAccountUser::UpdateMyItemWithExpiringDate("hat", date);
    ASSERT_EQ(QuveloAccountUser::Instance().hasItems->size(), 1U);
    EXPECT_EQ(QuveloAccountUser::GetMyItem("hat")->qty, 2);
    EXPECT_EQ(QuveloAccountUser::GetMyItem("hat")->expiringDate, date);
    EXPECT_FALSE(QuveloAccountUser::HasItem("shoe"));
}

TEST(QuveloAccountUser, WhatIsRentedGoesOnItsDateAndCanBeRentedAnew) {
    engine::TestWorld world;
    // The date is worked out at each call, so a later rental again lasts 5000 ms from its own
    // start.
    auto rent = [] {
        QuveloAccountUser::UpdateMyItemWithExpiringDate("hat", engine::Time::UtcMs() + 5000);
    };
    rent();
    // After 4 of the 5 seconds the hat is still there; the next 2 take the clock to 6, and it has
    // to be gone from the account and the inventory alike.
    world.Run(4);
    EXPECT_EQ(QuveloInventory::Now().ids()->size(), 1U);
    world.Run(2);
    EXPECT_FALSE(QuveloAccountUser::HasItem("hat"));
    EXPECT_TRUE(QuveloInventory::Now().ids()->empty());
    // Nothing of the expired rental is counted: the quantity begins again at 1, not 2.
    rent();
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("hat"), 1);
    // For good this time.
    world.Run(6);
    QuveloAccountUser::UpdateMyItem("hat");
    // A date of 0 stands for an item that doesn't run out.
    EXPECT_EQ(QuveloAccountUser::GetMyItem("hat")->expiringDate, 0);
    // This rental is put on top of the bought hat and its 5 seconds pass. The quantity must still
    // be settable afterwards.
    rent();
    world.Run(6);
    QuveloAccountUser::SetItemQuantity("hat", 3);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("hat"), 3);
}

TEST(QuveloAccountUser, WhoComesAfterARestartDoesntGetTheLastOnesThings) {
    engine::TestWorld world;
    QuveloAccountUser::Apply(R"({"user":{"userId":"ann","isRegistered":true}})");
    NativePreference::SetString("song", "ann's");
    // The preferences are saved before the restart, as the song has to be found again after it.
    engine::Preferences::Save();
    world.Restart();
    QuveloAccountUser::Apply(R"({"user":{"userId":"dora"}})");
    EXPECT_EQ(NativePreference::GetString("song"), "");
    // When dora came, the song was only out of her reach, not erased: ann finds it again once she
    // is back.
    QuveloAccountUser::Apply(R"({"user":{"userId":"ann","isRegistered":true}})");
    EXPECT_EQ(NativePreference::GetString("song"), "ann's");
}

TEST(QuveloUserInfo, TellsAboutItself) {
    engine::TestWorld world;
    QuveloUserInfo user;
    // The emoji is replaced by a single sign and the letters around it stay in place.
    user.name = "A😀b";
    user.neteaseToken = "hidden";
    user.messageAllowedTarget = "FOLLOWING";
    // Spelling counts down to the letter case. "FOLLOWING" is understood, while "following" falls
    // back to NOT_DETERMINED.
    user.openFollowInfoScope = "following";
    user.createdAsIso = "2024-01-01T00:00:00Z";
    EXPECT_EQ(user.NameWithoutEmoji(), "A⍰b");
    EXPECT_EQ(user.MessageAllowedTarget(), QuveloAllowedStatus::FOLLOWING);
    EXPECT_EQ(user.OpenFollowInfoScope(), QuveloAllowedStatus::NOT_DETERMINED);
    // The text form of a user must not give away the token.
    EXPECT_EQ(user.ToString().find("hidden"), std::string::npos);
    // What remains depends on the runtime mode. For the same creation time the span has 3 as its
    // minutes in the mode the test starts with, and 2 as its days in REAL.
    EXPECT_EQ(user.NewAccountReamingTime()->Minute(), 3);
    QuveloRuntimeSettings::Active().runtimeMode = QuveloRuntimeSettings::RuntimeServiceMode::REAL;
    EXPECT_EQ(user.NewAccountReamingTime()->Day(), 2);
    user.createdAsIso = "";
    // Without a creation time there is no span at all, rather than one of zero.
    EXPECT_FALSE(user.NewAccountReamingTime());
}

TEST(QuveloUserInfo, TakesBalancesFromTheShell) {
    engine::TestWorld world;
    QuveloUserInfo::SyncCredit(R"({"coin":7,"vokk":2,"slot":3})");
    // Neither a null nor a missing field overwrites a balance: vokk stays 2 and the slots stay 3.
    QuveloUserInfo::SyncCredit(R"({"coin":1,"vokk":null})");
    // Both errors are announced in the order of the two calls that cause them. An empty text has a
    // message of its own, apart from the one for broken JSON.
    world.Expect("SyncCredit Error! : json is null or empty!");
    world.Expect("SyncCredit Error! : ");
    QuveloUserInfo::SyncCredit("");
    QuveloUserInfo::SyncCredit("{");
    EXPECT_EQ(QuveloUserInfo::Instance().vokk, 2);
    EXPECT_EQ(QuveloUserInfo::Instance().maxCharacterSlot, 3);
}

TEST_F(RecordingService, OnlyASuccessfulAnswerTellsOfTheTerms) {
    // The cases run in this order on one shared instance. The empty body comes right after an
    // answer that set the flag, and the flag is expected to be true still; moved to the front,
    // that case would test something else.
    const std::pair<const char*, bool> cases[] = {
        {R"({"isSuccess":false,"errorCode":"1"})", false},
        {R"({"isSuccess":true,"value":null})", false},
        {R"({"isSuccess":true,"value":"2024"})", true},
        {"", true},
    };
    for (const auto& [body, agrees] : cases) {
        answers["/api/GetUserAppProperty"] = {.status = 200, .body = body};
        auto asked = engine::Dispatcher::Start(QuveloUserInfo::GetTermsAgree());
        world.RunUntil([&] { return asked.Done(); }, 1000);
        EXPECT_EQ(QuveloUserInfo::Instance().agreeTerms, agrees) << body;
    }
    answers["/api/GetUserAppProperty"] = {.status = 200,
                                          .body = R"({"isSuccess":true,"value":2.5})"};
    // The same number can be asked for as a double or as its text.
    EXPECT_EQ(Wait(QuveloServiceManager::GetUserProperty<double>("k")).Value(), 2.5);
    EXPECT_EQ(Wait(QuveloServiceManager::GetUserProperty<std::string>("k")).Value(), "2.5");
}

TEST_F(RecordingService, AnAreaIsNewUntilItWasShown) {
    using Versions = QuveloContentsVersion;
    // The answer is stored under this whole address, so platform, version and language have to be
    // the ones the request really sends.
    const std::string url =
        "/service/contents/version?platform=Android&version=1.0.0&language=English";
    auto ask = [&](const char* body) {
        answers[url] = {.status = 200, .body = body};
        auto asked = engine::Dispatcher::Start(Versions::GetContentsVersion());
        world.RunUntil([&] { return asked.Done(); }, 1000);
    };
    ask(R"({"room":"1"})");
    EXPECT_TRUE(Versions::Instance().roomIsUpdated);
    // Marks the version last heard of as shown. The same "1" then no longer counts as new, but "2"
    // will.
    Versions::UpdateContentVersion(Versions::ROOM_KEY);
    EXPECT_FALSE(Versions::Instance().roomIsUpdated);
    ask(R"({"room":"1"})");
    EXPECT_FALSE(Versions::Instance().roomIsUpdated);
    ask(R"({"room":"2"})");
    // An empty answer tells nothing, so the flag raised by version "2" has to survive it.
    ask("");
    EXPECT_TRUE(Versions::Instance().roomIsUpdated);
}

TEST(QuveloFollow, ListsABookmarkedUserOnce) {
    QuveloFollow follow;
    // Of three followed users one stays: "" has no id and "b" is also bookmarked, which leaves
    // "a".
    follow.followingUsers = {{.userId = "a"}, {.userId = ""}, {.userId = "b"}};
    follow.followingBookmarkUsers = {{.userId = "b"}};
    follow.Cleanup();
    ASSERT_EQ(follow.followingUsers.size(), 1U);
    EXPECT_EQ(follow.followingUsers[0].userId, "a");
    EXPECT_TRUE(follow.followingBookmarkUsers[0].isBookmarked);
}

TEST(QuveloPrivacyModel, AgesDifferByLanguage) {
    engine::TestWorld world;  // 2024-01-01
    QuveloUserInfo::Instance().ipCountry = "KR";
    // Turns 13 on the very day the world starts: 2024 - 2011 = 13, which is no longer below the
    // limit. Born one day later, the person is still 12.
    QuveloPrivacyModel thirteen(engine::Date(2011, 1, 1), {});
    EXPECT_EQ(thirteen.locale, "KR");
    EXPECT_FALSE(thirteen.isAmericanAge());
    EXPECT_TRUE(QuveloPrivacyModel(engine::Date(2011, 1, 2), {}).isAmericanAge());
    // The limit is looked up at each call, so the same object changes its answer: 13 is below the
    // 14 that holds for Korean.
    engine::Device::Now().language = "Korean";
    EXPECT_TRUE(thirteen.isAmericanAge());
    // Without a date of birth nobody is taken for too young.
    EXPECT_FALSE(QuveloPrivacyModel({}, {}).isAmericanAge());
}

}  // namespace
