#include "module/app/room-common/People.h"

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/room-common/Blocks.h"
#include "module/app/room-common/Followings.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"

namespace {

using namespace VezeZurozu::Net;
using Lines = std::vector<std::string>;

// Shared by the fixture, the handlers and the callbacks. It outlives a single test, so the
// fixture's constructor empties it.
Lines told;

/// Agrees to every question and notes what the user reads.
class Agreeing : public RoomFeature, public NetworkErrorsBase::IHandlers, public IRoomErrors {
public:
    std::string unloadScene() const override { return {}; }
    std::string roomAddressAndId() const override { return {}; }
    // Returns the id itself, so expected lines can be written with ids.
    std::string GetUserName(const std::string& userId, bool, int) override { return userId; }
    void OnReconnect() override {}
    void OnExit() override {}
    void OnBeforeExitToHome() override {}
    void OnErrorHandled(const std::string&, const engine::RpcStatus&) override {}
    // Declines to reconnect.
    bool TryReconnect(const engine::RpcStatus&) override { return false; }
    // Notes the question and agrees within the same call, so "asks" stands before whatever the
    // agreement sets off.
    void OnSystemPopup(Popup popup) override {
        told.emplace_back("asks");
        popup.onOK();
    }
    void OnToast(std::string_view, const std::string& key,
                 const std::vector<engine::FormatValue>&) override {
        told.push_back(key);
    }
    void OnRpcException(const engine::RpcStatus& status, const std::string&,
                        const std::string&) override {
        // Errors are noted by their detail alone, in the same list as the toasts' keys.
        told.push_back(status.detail);
    }
};

class PeopleTest : public testing::Test {
protected:
    PeopleTest() {
        told.clear();
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        scene.Add<Agreeing>();
    }
    // Called after the feature under test was added, so the room finds it on the scene when it
    // starts.
    void Begin() {
        class Room : public RoomController {
            // These tests need no particular order of features.
            std::span<const std::string_view> FeatureOrder() const override { return {}; }
        };
        scene.Add<Room>();
        world.Step();
    }

    // Must stay above `scene`, whose initializer already creates an object in this world.
    engine::TestWorld world;
    engine::SceneObject& scene = world.Create("Room");
};

TEST_F(PeopleTest, SomebodyIsBlockedOnceTheServiceHasAgreed) {
    auto& blocks = scene.Add<Blocks>();
    Begin();
    BlockUserRegistry::Changed().Add(scene, [](const std::string& user, bool isBlocked) {
        told.push_back(user + (isBlocked ? " on" : " off"));
    });
    // `already` is how many are on the block list beforehand, an empty `errorCode` means that the
    // service agrees, and `told` is everything expected, in order.
    struct Case {
        bool blocks;
        IBlocks::Asks asks;
        size_t already;
        std::string errorCode;
        Lines told;
    };
    using enum IBlocks::Asks;
    // With 999 on the list one more is let in, with 1000 the user is refused after the question,
    // and reads the same as for the service's 39101. Refusals and failures leave out both the
    // registry event and "done". The row for unblocking expects "BOB", the spelling on the list,
    // though "bob" is passed.
    for (const Case& each :
         {Case{true, Yes, 0, "", {"asks", "bob on", "QW_Toast_BanUser", "done"}},
          Case{true, No, 999, "", {"bob on", "QW_Toast_BanUser", "done", "done"}},
          Case{true, Yes, 1000, "", {"asks", "10042"}}, Case{true, No, 0, "39101", {"10042"}},
          Case{true, No, 0, "39102", {"POPUP_BLOCK_OFFCIALACCOUNT"}},
          Case{true, No, 0, "1", {"COMMON_ERROR_NETWORK"}},
          Case{false, Yes, 0, "", {"asks", "BOB off", "QW_Toast_RemoveBanUser", "done"}},
          Case{false, No, 0, "1", {"COMMON_ERROR_NETWORK"}}}) {
        // Blank entries are enough here, since just their number matters.
        std::vector<BlockedUser> list(each.already);
        if (!each.blocks) list = {{.userId = "BOB"}};
        BlockUserRegistry::Set(list);
        // Emptied after the list was set, so that events from the preparation don't count.
        told.clear();
        world.http.Answer("https://api.test",
                          each.errorCode.empty()
                              ? R"({"isSuccess":true})"
                              : R"({"isSuccess":false,"errorCode":")" + each.errorCode + "\"}");
        auto done = [] { told.emplace_back("done"); };
        // A second tap is answered by the first one's answer.
        for (int i = 0; i < 2; ++i) {
            // With a question there is one call, so "asks" is expected once. Without one, two
            // calls follow each other before the world runs: success gives one event and one toast
            // but "done" twice, and a failure is told once.
            if (each.asks == Yes && i == 1) continue;
            if (each.blocks) {
                blocks.Block({.userId = "bob"}, each.asks, done, "QW_Toast_BanUser");
            } else {
                blocks.Unblock("bob", each.asks, done);
            }
        }
        world.Run(0.1);
        // Takes the lines out while comparing, so the next case starts with an empty list.
        EXPECT_EQ(std::exchange(told, {}), each.told) << each.errorCode << each.already;
    }
}

// Unlike a repeated tap, opposite wishes must not be merged: block, unblock and block again are
// carried out one after another.
TEST_F(PeopleTest, WhatIsWishedMeanwhileIsDoneAfterwards) {
    auto& blocks = scene.Add<Blocks>();
    Begin();
    world.http.Answer("https://api.test", R"({"isSuccess":true})");
    using enum IBlocks::Asks;
    // Has no callback, so it leaves only its toast. Each of the other two gives its toast first
    // and then its own word, which makes five lines.
    blocks.Block({.userId = "bob"}, No, {}, "QW_Toast_BanUser");
    blocks.Unblock("bob", No, [] { told.emplace_back("free"); });
    blocks.Block({.userId = "bob"}, No, [] { told.emplace_back("blocked"); }, "QW_Toast_BanUser");
    world.Run(0.2);
    EXPECT_EQ(std::exchange(told, {}), (Lines{"QW_Toast_BanUser", "QW_Toast_RemoveBanUser", "free",
                                              "QW_Toast_BanUser", "blocked"}));
    // The last wish decides the final state.
    EXPECT_TRUE(BlockUserRegistry::IsBlocked("bob"));
}

TEST_F(PeopleTest, FollowedUsersAreKnownInAnyLetterCase) {
    auto& followings = scene.Add<Followings>();
    followings.onFollowingChanged.Add(scene, [](const std::string& user, bool follows) {
        told.push_back(user + (follows ? " on" : " off"));
    });
    // Prepared before `Begin`, because the list is asked for when the room starts.
    world.http.Answer("https://api.test",
                      R"({"isSuccess":true,"followingUsers":[{"userId":"Bob","name":"Bob B."}]})");
    Begin();
    // Nothing is known until the answer has come, and that takes more than the step in `Begin`.
    EXPECT_FALSE(followings.IsFollowing("Bob"));
    world.Run(0.1);
    EXPECT_TRUE(followings.IsFollowing("bOB"));
    EXPECT_EQ(followings.NameOf("bob"), "Bob B.");
    // Changes nothing, as "Bob" is followed already, and so raises no event. The three lines below
    // come from the service's list in its own spelling, then from the unfollowing and from carl,
    // each as passed in.
    followings.SetFollowing("bob", true);
    followings.SetFollowing("bob", false);
    followings.SetFollowing("carl", true);
    EXPECT_EQ(told, (Lines{"Bob on", "bob off", "carl on"}));
}

TEST_F(PeopleTest, FollowedUsersAreAskedForAgainWhenTheAnswerGetsLost) {
    auto& followings = scene.Add<Followings>();
    // The first request fails with a server error, and no list comes of it.
    world.http.Answer("https://api.test", engine::HttpResponse{.status = 503});
    Begin();
    world.Run(0.1);
    world.http.Answer("https://api.test",
                      R"({"isSuccess":true,"followingUsers":[{"userId":"bob"}]})");
    // Nothing in the test asks again; within these five seconds the feature has to repeat the
    // request by itself.
    world.Run(5);
    EXPECT_TRUE(followings.IsFollowing("bob"));
}

}  // namespace
