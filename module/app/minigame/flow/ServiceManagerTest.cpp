/*
 * Tests which tables a version check downloads and what it leaves on disk. Publish puts answers on
 * a simulated content server. CheckAgain runs one check to its end and sums it up in a string: the
 * error text, empty on success, then "+" and the first letter of each table asked for. Within a
 * test the checks build on one another, as each finds the files that the earlier ones left.
 */
#include <gtest/gtest.h>

#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/testing/TestWorld.h"
#include "module/app/minigame/flow/MiniGame4ServiceManager.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/net/Settings.h"

using namespace MiniGame;

namespace {

// The answer has no value until the check is over, which lets an empty string mean success.
// Routine and caller share it, so it lives as long as either needs it.
engine::Routine Check(std::shared_ptr<std::optional<std::string>> answer) {
    auto checked = co_await MiniGame4ServiceManager::CheckVersion();
    *answer = checked ? "" : checked.Error().text;
}

/// A content server with the tables "a" and "b", and with their versions.
class ServiceManagerTest : public testing::Test {
protected:
    void Publish(const std::string& name, const std::string& text) {
        world.http.Answer(Settings::instance()->GlobalConfigAPI + name + ".json", text);
    }
    // The version numbers are the tables' contents as well: PublishAll(1, 2) offers {"a":[1]} and
    // {"b":[2]}, so the text on disk tells which version it came from.
    void PublishAll(int a, int b) {
        Publish("zombie_version",
                engine::Format(R"({{"zombie_version":[{{"fileName":"a","version":{0}}},)"
                               R"({{"fileName":"b","version":{1}}}]}})",
                               a, b));
        Publish("a", engine::Format(R"({{"a":[{0}]}})", a));
        Publish("b", engine::Format(R"({{"b":[{0}]}})", b));
    }
    /// Why it failed, and the tables that were fetched.
    std::string CheckAgain() {
        size_t before = world.http.Requests().size();
        auto answer = std::make_shared<std::optional<std::string>>();
        engine::Dispatcher::Start(Check(answer));
        EXPECT_TRUE(world.RunUntil([&] { return answer->has_value(); }));
        std::string told = answer->value_or("nothing");
        // The first request of a check is for the list of versions, so the tables begin one later.
        for (size_t i = before + 1; i < world.http.Requests().size(); ++i) {
            std::string url = world.http.Requests()[i].url;
            told += "+" + url.substr(url.rfind('/') + 1, 1);
        }
        return told;
    }

    engine::TestWorld world;
};

}  // namespace

TEST_F(ServiceManagerTest, BringsTheTablesThatHaveChangedOrCantBeRead) {
    PublishAll(1, 1);
    EXPECT_EQ(CheckAgain(), "+a+b");
    EXPECT_EQ(CheckAgain(), "");
    PublishAll(1, 2);
    EXPECT_EQ(CheckAgain(), "+b");
    // The version of "a" is still 1 here; the broken JSON on disk alone causes the new download.
    ASSERT_TRUE(engine::Files::Write(MsConfigData::Folder() / "a.json", R"({"a":[)"));
    EXPECT_EQ(CheckAgain(), "+a");
    // The first visit was cut short before the list was written.
    engine::Files::Delete(MsConfigData::Folder() / "zombie_version.json");
    PublishAll(2, 3);
    EXPECT_EQ(CheckAgain(), "+a+b");
}

TEST_F(ServiceManagerTest, WhatFailedIsFoundAgain) {
    PublishAll(1, 1);
    CheckAgain();
    PublishAll(2, 2);
    Publish("b", R"({"b":[2)");
    EXPECT_EQ(CheckAgain(), "download file error+a+b");
    // The new "a" arrived whole, but because "b" was broken the old "a" stays on disk. That is why
    // the next check asks for both again.
    EXPECT_EQ(engine::Files::ReadText(MsConfigData::Folder() / "a.json").ValueOr(""),
              R"({"a":[1]})");
    PublishAll(2, 2);
    EXPECT_EQ(CheckAgain(), "+a+b");
    Publish("zombie_version", "");
    EXPECT_EQ(CheckAgain(), "json error");
    Publish("zombie_version", R"({"zombie_version":[{"fileName":"../a"}]})");
    EXPECT_EQ(CheckAgain(), "json error");
}

TEST_F(ServiceManagerTest, WhatFindsNoRoomIsPlayedWithAllTheSame) {
    Publish("zombie_version", R"({"zombie_version":[{"fileName":"zombie_effect","version":1}]})");
    Publish("zombie_effect", R"({"zombie_effect":[{"id":99}]})");
    engine::detail::SetDiskRoom(0);
    EXPECT_EQ(CheckAgain(), "+z");
    // With no room on the disk the row comes from the text held in memory, which goes before any
    // file.
    EXPECT_TRUE(MsConfigData::Find<ZombieEffectVOData>(99));
    engine::detail::SetDiskRoom(-1);
    EXPECT_EQ(CheckAgain(), "+z") << "and kept this time";
    EXPECT_EQ(CheckAgain(), "");
}
