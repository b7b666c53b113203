/*
 * Checks in which order found contents come back, when the shell is asked again, and who gets to
 * see contents that are over. The fixture answers the shell's questions itself with the JSON held
 * in `things` and counts them in `asked`. The tests fill `things`, run searches through Ids and
 * compare the ids, which come back joined into one text.
 */
#include "module/app/camera/booth/ContentsUtils.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace {

template <typename T>
engine::Routine Join(engine::RoutineOf<std::vector<std::shared_ptr<const T>>> search,
                     std::string* into) {
    for (const auto& thing : co_await std::move(search)) *into += thing->id + " ";
}

class ContentsUtilsTest : public testing::Test {
protected:
    ContentsUtilsTest() {
        Answer("onFindBoothContentsJson", "onFindBoothContentsJson");
        Answer("onFindKeywordContentsJson", "onFindContentsJson");
    }
    void Answer(const std::string& question, const std::string& answer) {
        world.shell.Answer(question, [this, answer](std::span<const engine::ShellValue> values) {
            ++asked;
            // The handler is the last of the values. The JSON is put together when the question
            // comes, so a test may change `things` between two searches.
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                answer, {R"({"contents":[)" + things + "]}"});
            return engine::ShellValue();
        });
    }
    std::string Ids(auto search) {
        std::string ids;
        // Join writes through the pointer, so the world has to settle before `ids` is returned.
        engine::Dispatcher::Start(Join(std::move(search), &ids));
        world.Settle();
        return ids;
    }

    engine::TestWorld world;
    std::string things;
    int asked = 0;
};

TEST_F(ContentsUtilsTest, TheNewestComeFirstAndWhatWasFoundStaysFound) {
    using Places = QuveloBoothContentVisibility;
    auto booths = [this](Places places) {
        return Ids(ContentsUtils::FindBoothContents("summer", places));
    };
    EXPECT_EQ(booths(Places::Camera), "");
    things = R"({"id":"old","content":{"id":"1","startDate":1000}},
                {"id":"new","content":{"id":"2","startDate":2000}})";
    EXPECT_EQ(booths(Places::Camera), "new old ");
    EXPECT_EQ(asked, 2) << "nothing found is asked for again";
    EXPECT_EQ(booths(Places::Camera), "new old ");
    EXPECT_EQ(asked, 2);
    // The same word for another place is a question of its own: the count goes from 2 to 3.
    booths(Places::AR);
    EXPECT_EQ(asked, 3);
}

TEST_F(ContentsUtilsTest, OnlyThoseWhoMakeTheModuleSeeWhatIsOver) {
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    things = R"({"id":"over","startDate":1000,"endDate":2000},{"id":"now"})";
    QuveloRuntimeSettings::Active().runtimeMode = Mode::REAL;
    EXPECT_EQ(Ids(ContentsUtils::FindContents("hat")), "now ");
    QuveloRuntimeSettings::Active().runtimeMode = Mode::INHOUSE;
    // Another word than before, so that nothing remembered for "hat" can be the answer.
    EXPECT_EQ(Ids(ContentsUtils::FindContents("cap")), "over now ");
}

}  // namespace
