#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/catalogue/QuveloContentExtensions.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/catalogue/SavedOutfit.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace {

constexpr int64_t hour = 3'600'000;

std::vector<std::string> IdsOf(const std::vector<QuveloContent>& contents) {
    std::vector<std::string> ids;
    for (const QuveloContent& content : contents) ids.push_back(content.id);
    return ids;
}

class ContentsTest : public testing::Test {
protected:
    void Own(const std::string& id, int64_t until = 0) {
        QuveloInventory::Now() = {[=](std::string_view asked) {
                                      return asked == id ? std::optional(until) : std::nullopt;
                                  },
                                  [=] { return std::vector{id}; }};
    }
    engine::TestWorld world;
    int64_t now = FilterableContent::NowDate();
};

TEST_F(ContentsTest, TheClockIsTheServicesOwnInEveryZone) {
    engine::Date::SetZone("Asia/Seoul");
    world.Step();
    EXPECT_EQ(FilterableContent::NowDate(), engine::Time::UtcMs());
    engine::Date::SetZone("UTC");
}

TEST_F(ContentsTest, BadgesTellWhatIsNew) {
    struct Case {
        int64_t began;
        const char* creator;
        const char* badge;
        std::string expected;
    };
    const Case cases[] = {
        {-8 * 24 * hour, "", "", ""},
        {-(8 * 24 - 1) * hour, "", "", QuveloContent::NewBadge},
        {hour, "", "", ""},
        {-hour, "somebody", "", QuveloContent::CreatorBadge},
        {-hour, "somebody", "SALE", "SALE"},
    };
    for (const Case& test : cases) {
        QuveloContent content;
        content.startDate = now + test.began;
        content.creator = test.creator;
        content.type = "creator";
        content.badge = test.badge;
        EXPECT_EQ(content.Badge(), test.expected);
    }
}

TEST_F(ContentsTest, OwnedThingsOutliveTheirTime) {
    struct Case {
        bool isExpired;
        bool isOver;
        bool isOwned;
        float price;
        /// valid, visible, usable, for sale
        std::string expected;
    };
    const Case cases[] = {
        {false, false, false, 0, "valid visible usable "},
        {false, false, false, 5, "valid visible sold "},
        {false, true, false, 5, "visible "},
        {false, true, true, 5, "valid visible usable "},
        {true, false, false, 5, ""},
        {true, false, true, 5, "valid visible usable "},
    };
    for (const Case& test : cases) {
        QuveloContent content;
        content.id = "hat";
        content.isExpired = test.isExpired;
        content.endDate = test.isOver ? now - 1 : 0;
        content.price = test.price;
        Own(test.isOwned ? "hat" : "shoes");
        std::string found;
        if (content.IsValid()) found += "valid ";
        if (content.IsVisible()) found += "visible ";
        if (content.CanUse()) found += "usable ";
        if (content.CanPurchase()) found += "sold ";
        EXPECT_EQ(found, test.expected);
    }
}

TEST_F(ContentsTest, BoundsAreFourNumbersOrAll) {
    QuveloContent content;
    content.bounds = "0.1_0.2_0.5_0.5_7";
    EXPECT_EQ(content.Bounds(), (engine::Rect{0.1F, 0.2F, 0.5F, 0.5F}));
    for (const char* odd : {"", "1_2_3", "a_b_c_d"}) {
        content.bounds = odd;
        EXPECT_EQ(content.Bounds(), (engine::Rect{0, 0, 1, 1})) << odd;
    }
}

TEST_F(ContentsTest, AListLosesWhatHasNoIdAndFindsItsNotices) {
    MessageBoxContent notice;
    notice.title = "Rental";
    QuveloContents::popupMap()["rent"] = std::make_shared<const MessageBoxContent>(notice);
    auto read = QuveloContents::Parse(
        R"({"contents":[{"id":"a","popup":"rent","property":19,"fixedTermItems":[{"fixedTerm":30,
        "price":9},{"fixedTerm":7,"price":3}],"isFixedTerm":true},{"title":"b"},{"id":"c"}]})");
    EXPECT_EQ(IdsOf(read.contents), (std::vector<std::string>{"a", "c"}));
    EXPECT_EQ(read.contents[0].Popup->title, "Rental");
    EXPECT_EQ(read.contents[0].property, QuveloPropertyFlag::ClothesTop);
    EXPECT_EQ(read.contents[0].shortestFixedTermPrice(), 3);
    world.Expect(" at ");
    EXPECT_TRUE(QuveloContents::Parse("{\"contents\":").contents.empty());
}

/// A shell that has loaded all but "late".
class ShellCatalogueTest : public ContentsTest {
protected:
    ShellCatalogueTest() {
        world.shell.Answer("isNullContent", [](std::span<const engine::ShellValue> values) {
            return engine::ShellValue(values[0].To<std::string>() == "late");
        });
        world.shell.Answer("findContentJson", [](std::span<const engine::ShellValue> values) {
            auto id = values[0].To<std::string>();
            return engine::ShellValue(id == "unknown" ? "" : R"({"id":")" + id + R"("})");
        });
    }
    void AnswerLater(const std::string& method, const std::string& json) {
        world.shell.Answer(method, [json](std::span<const engine::ShellValue> values) {
            auto listener = values.back().To<std::shared_ptr<engine::ShellHandler>>();
            std::thread([=] { listener->FromShell("onFindContentsJson", {json}); }).join();
            return engine::ShellValue();
        });
    }
};

TEST_F(ShellCatalogueTest, AsksOnceForEachAndWaitsForWhatIsNotLoaded) {
    AnswerLater("onFindContentsJson", R"({"contents":[{"id":"late"}]})");
    auto answer = QuveloContentsExtention::FindContentAsync({"late", "a", "a", "unknown", "b"});
    ASSERT_TRUE(world.RunUntil([&] { return answer.Ready(); }));
    EXPECT_EQ(IdsOf(*answer.Get()), (std::vector<std::string>{"a", "b", "late"}));
    const std::string module = "contents.NativeProxyContents.";
    EXPECT_EQ(
        world.shell.Calls(),
        (std::vector<std::string>{
            module + R"(isNullContent("late"))", module + R"(isNullContent("a"))",
            module + R"(findContentJson("a"))", module + R"(isNullContent("unknown"))",
            module + R"(findContentJson("unknown"))", module + R"(isNullContent("b"))",
            module + R"(findContentJson("b"))",
            module +
                R"(onFindContentsJson(["late"],"<com.ostrelvo.engine.contents.NativeProxyContentsCallbackListener>"))"}));

    auto one = QuveloContentsExtention::FindContentAsync("late");
    ASSERT_TRUE(world.RunUntil([&] { return one.Ready(); }));
    EXPECT_EQ(one.Get()->id, "late");
    EXPECT_FALSE(QuveloContentsExtention::FindContentAsync("unknown").Get());
}

TEST_F(ShellCatalogueTest, AnOutfitIsWholeOrNotThere) {
    AnswerLater("onFindContentsJson", "");
    auto find = [this](std::vector<std::string> ids) {
        auto answer = FindOutfit({.items = std::move(ids)});
        EXPECT_TRUE(world.RunUntil([&] { return answer.Ready(); }));
        return answer.Get() ? IdsOf(*answer.Get()) : std::vector<std::string>();
    };
    EXPECT_EQ(find({"a", "unknown", "b"}), (std::vector<std::string>{"a", "b"}));
    EXPECT_TRUE(find({"a", "late"}).empty());
    EXPECT_TRUE(find({"unknown"}).empty());
}

TEST_F(ShellCatalogueTest, ASilentShellHoldsNoScreenForEver) {
    engine::Dispatcher::Start([]() -> engine::Routine {
        co_await QuveloContentsExtention::FindContentCoroutine({"late"});
    }());
    EXPECT_TRUE(Loading::HasLoading());
    world.Run(61);
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(ShellCatalogueTest, AShellThatLacksTheMethodIsAnError) {
    world.Expect("no such method");
    world.shell.Answer("onFindContentsJson", [](auto) -> engine::ShellValue {
        throw engine::ShellError("no such method");
    });
    auto answer = QuveloContentsExtention::FindContentAsync("late");
    ASSERT_TRUE(world.RunUntil([&] { return answer.Ready(); }));
    EXPECT_FALSE(answer.Get());
}

TEST_F(ShellCatalogueTest, SearchesTellWhatTheUserOwns) {
    Own("mine");
    AnswerLater("onFindKeywordContentsJson", R"({"contents":[{"id":"wave"}]})");
    auto answer = QuveloContentsExtention::SearchContentsAsync(
        {.keywords = {"gesture"}, .withPurchase = true, .order = QuveloContentOrder::LowPrice});
    world.RunUntil([&] { return answer.Ready(); });
    EXPECT_EQ(IdsOf(*answer.Get()), std::vector<std::string>{"wave"});
    EXPECT_TRUE(world.shell.Calls()[0].starts_with(
        "contents.NativeProxyContents.onFindKeywordContentsJson([\"gesture\"],false,true,3,false,"
        "true,[\"mine\"],"));
}

TEST_F(ShellCatalogueTest, DescriptionsFindTheirContentsThere) {
    QuveloContents::Install();
    Quvelo::QuveloMetadata avatar;
    avatar.Set(QuveloPropertyFlag::Hair, "@curls");
    avatar.Set(QuveloPropertyFlag::Lips, "bundle#curls");
    EXPECT_EQ(avatar.GetContent(QuveloPropertyFlag::Hair)->Id(), "curls");
    EXPECT_FALSE(avatar.GetContent(QuveloPropertyFlag::Lips));
}

TEST_F(ShellCatalogueTest, ContentsForPropertiesOfTheFutureChangeNothing) {
    auto read = QuveloContents::Parse(R"({"contents":[{"id":"a","property":200}]})");
    Quvelo::QuveloMetadata avatar;
    std::string before = avatar.ToJSON();
    avatar.SetContent(read.contents.at(0));
    avatar.SetColor(read.contents[0].property, "ff0000");
    EXPECT_EQ(avatar.Get(read.contents[0].property), "");
    EXPECT_EQ(avatar.ToJSON(), before);
}

TEST_F(ShellCatalogueTest, TakenOffThingsGiveWayToTheDefault) {
    world.shell.Answer("findContentJson", [](std::span<const engine::ShellValue> values) {
        return engine::ShellValue(R"({"id":")" + values[0].To<std::string>() +
                                  R"(","property":48})");
    });
    Quvelo::QuveloMetadata avatar;
    avatar.Set(QuveloPropertyFlag::AccessoryBag, "@bag");
    QuveloContentExtensions::TakeOff(
        avatar, [](const QuveloContent& content) { return content.id == "bag"; });
    EXPECT_EQ(avatar.Get(QuveloPropertyFlag::AccessoryBag), "");
}

}  // namespace
