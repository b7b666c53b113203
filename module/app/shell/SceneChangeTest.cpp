#include "module/app/application/SceneChange.h"

#include <gtest/gtest.h>

namespace {

using Open = SceneChange::Open;
using Wanted = SceneChange::Wanted;

/// In the words of docs/architecture.md.
std::string Say(SceneChange::Way way) {
    std::string words;
    if (way.arrives) words += "arrive ";
    if (way.closes) words += "close ";
    if (way.goesHome) words += "home ";
    if (way.follows) words += "follow ";
    return words;
}

TEST(SceneChange, KnowsWhatBecomesOfWhatIsOpen) {
    struct Row {
        Open open;
        std::array<const char*, 4> ways;
    };
    constexpr std::array wishes{Wanted::OtherPlace, Wanted::SamePlace, Wanted::Screen,
                                Wanted::Quests};
    const Row rows[] = {
        {Open::Home, {"follow ", "follow ", "follow ", "follow "}},
        {Open::ScreenAtHome, {"close follow ", "close follow ", "close follow ", "close follow "}},
        {Open::World, {"close follow ", "close follow ", "close home follow ", "close follow "}},
        {Open::OtherPlace,
         {"close follow ", "close follow ", "close home follow ", "close home follow "}},
        {Open::OnTheWay, {"close follow ", "", "close home follow ", "arrive "}},
    };
    for (const Row& row : rows) {
        for (size_t i = 0; i < wishes.size(); ++i)
            EXPECT_EQ(Say(SceneChange::WayTo(wishes[i], row.open)), row.ways[i])
                << int(row.open) << " " << i;
    }
}

}  // namespace
