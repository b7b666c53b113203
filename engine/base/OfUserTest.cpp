/*
 * Lets two user states begin, logs the user out and checks the order of their ends, a listener
 * that falls silent and a plain Global that stays.
 */
#include "engine/base/OfUser.h"

#include "engine/testing/TestWorld.h"

namespace {

engine::Global<std::vector<std::string>> ended;

struct Mine {
    std::string name;
    ~Mine() { ended->push_back(name); }
};
engine::OfUser<Mine> old;
engine::OfUser<Mine> young;
engine::OfUser<Mine> late;
engine::Global<int> kept;

TEST(OfUser, EndsWithTheUserTheYoungestFirstAndBeginsAnewForTheNext) {
    engine::TestWorld world;
    ended->clear();
    old->name = "old";
    *kept = 1;
    young->name = "young";
    int heard = 0;
    engine::Event<> event;
    event.Add(engine::TheUser(), [&heard] { ++heard; });
    event.Raise();
    engine::EndUser();
    event.Raise();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(*ended, (std::vector<std::string>{"young", "old"}));
    EXPECT_EQ(*kept, 1);
    // Asked before the next line, since reaching through old begins a new Mine, whose name is
    // empty.
    EXPECT_FALSE(old);
    EXPECT_EQ(old->name, "");
    // Who was never there has no end.
    EXPECT_FALSE(late);
}

}  // namespace
