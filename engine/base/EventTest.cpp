/*
 * Checks the promises that events, shared assets, answers and callbacks make when something ends
 * at an awkward moment: during a raise, before an answer comes, or without an answer at all. Most
 * outcomes are gathered in a string or vector, so order and number of calls are compared together.
 * Answers are heard only when the world steps, which is why many tests look both before and after
 * a step.
 */
#include "engine/base/Event.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "engine/base/Answer.h"
#include "engine/base/PlaceMap.h"
#include "engine/base/SureCallback.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

TEST(Event, ToldAreThoseWhoWereThereAndHaveNotEnded) {
    std::string told;
    Scope owner;
    auto leaving = std::make_unique<Scope>();
    Event<int> event;
    // Declared ahead of the first listener, which captures it by reference and ends it during the
    // raise, when it has long been assigned.
    Connection second;
    event.Add(owner, [&](int) {
        told += "a";
        second.End();
        leaving.reset();
        event.Add(owner, [&](int) { told += "new"; });
        // Comes after the addition, so it drops "new" as well, while the running raise goes on
        // with its own list.
        event.Clear();
    });
    second = event.Add(owner, [&](int) { told += "b"; });
    event.Add(*leaving, [&](int) { told += "c"; });
    event.Add(owner, [&](int value) { told += std::to_string(value); });
    event.Raise(7);
    // "b" was ended and the owner of "c" is gone, but the fourth listener was there from the start
    // and still adds "7".
    EXPECT_EQ(told, "a7");
    event.Raise(8);
    // The first raise left the event empty, so the 8 reaches nobody.
    EXPECT_EQ(told, "a7");
}

TEST(Event, MayDieWhileItIsRaised) {
    int told = 0;
    Scope owner;
    auto event = std::make_unique<Event<std::string>>();
    // Destroys the event from inside its own raise. The list and the raised string are held by the
    // raise itself, so the second listener still gets "four" and counts 4.
    event->Add(owner, [&](const std::string&) { event.reset(); });
    event->Add(owner, [&](const std::string& text) { told += int(text.size()); });
    event->Raise("four");
    EXPECT_EQ(told, 4);
}

TEST(Shared, FreesTheAssetWithItsLastHolderAndIsFalseOnceDestroyed) {
    TestWorld world;
    struct Thing : Asset {
        explicit Thing(int& ended) : ended(ended) {}
        ~Thing() override { ++ended; }
        int& ended;
    };
    int ended = 0;
    {
        auto first = Make<Thing>(ended);
        auto second = first;
        // Only one of two holders lets go, so the destructor must not have run yet.
        first = nullptr;
        EXPECT_EQ(ended, 0);
    }
    EXPECT_EQ(ended, 1);
    auto held = Make<Thing>(ended);
    DestroyNow(*held);
    // The handle turns false at once although it was never reset. The destructor is counted after
    // the step, and one more than before means it ran once.
    EXPECT_FALSE(held);
    world.Step();
    EXPECT_EQ(ended, 2);
}

TEST(Answer, IsHeardOnceInALaterFrameByOwnersThatStillAre) {
    TestWorld world;
    std::string heard;
    Scope stays;
    auto goes = std::make_unique<Scope>();
    Promise<int> promise;
    auto note = [&heard](const char* who) {
        return [&heard, who](const Result<int>& r) {
            heard += who + (r ? std::to_string(*r) : r.Error().text);
        };
    };
    promise.Answer().Then(stays, note("a"));
    promise.Answer().Then(*goes, note("b"));
    promise.Give(1);
    // A promise takes only its first value; this 2 must not show up anywhere.
    promise.Give(2);
    EXPECT_EQ(heard, "");
    // The owner goes between the giving and the hearing, so "b" stays silent although its answer
    // was already there.
    goes.reset();
    world.Step();
    EXPECT_EQ(heard, "a1");
    // Asking after the answer was given makes no shortcut: this listener also waits for the next
    // step, and then hears the same 1.
    promise.Answer().Then(stays, note("late"));
    EXPECT_EQ(heard, "a1");
    world.Step();
    EXPECT_EQ(heard, "a1late1");
}

TEST(Answer, IsCancelledWhenWhoeverShouldGiveItIsGone) {
    TestWorld world;
    std::vector<std::string> heard;
    auto note = [&heard](const Result<int>& r) { heard.push_back(r ? "given" : r.Error().text); };
    // Hands the promise to a listener that throws before it can give anything. The copy in that
    // listener is then the last one, and its end is what cancels the answer.
    auto failing = [](const Promise<int>& promise) {
        Promise<> first;
        first.Answer().Then(Always(), [promise](const Result<>&) {
            throw std::runtime_error("broken");
            promise.Give(1);
        });
        first.Give(Nothing());
    };
    {
        Promise<int> dropped;
        dropped.Answer().Then(Always(), note);
        Promise<int> broken;
        broken.Answer().Then(Always(), note);
        failing(broken);
        Promise<int> onAnotherThread;
        onAnotherThread.Answer().Then(Always(), note);
        // The exchange leaves the local variable empty, so the thread's function holds the only
        // share and the promise ends without this thread's doing.
        std::thread([promise = std::exchange(onAnotherThread, {})] {}).join();
        Promise<int> given;
        given.Answer().Then(Always(), note);
        given.Give(1);
    }
    world.Expect("broken");
    // `first` has to be heard before its listener can throw, so the cancellation of `broken` may
    // need more than a single step.
    world.Run(0.1);
    // The order among the four promises isn't part of what is checked.
    std::ranges::sort(heard);
    EXPECT_EQ(heard, (std::vector<std::string>{"cancelled", "cancelled", "cancelled", "given"}));
}

TEST(SureCallback, IsCalledOnceAlsoWhenItIsDropped) {
    TestWorld world;
    std::vector<std::string> heard;
    std::function<void(bool, const std::string&)> note = [&heard](bool isGood,
                                                                  const std::string& text) {
        heard.push_back((isGood ? "good " : "bad ") + text);
    };
    {
        SureCallback called(note, false, "dropped");
        std::function<void(bool, const std::string&)> copy = called;
        copy(true, "first");
        // Copies share the one call, and `copy` has used it up, so "second" is ignored.
        called(true, "second");
        // Never called, so its end calls `note` with the arguments given here. The call waits for
        // the next step, which is why only "good first" is there before it.
        SureCallback dropped(note, false, "dropped");
    }
    EXPECT_EQ(heard, std::vector<std::string>{"good first"});
    world.Step();
    EXPECT_EQ(heard, (std::vector<std::string>{"good first", "bad dropped"}));
}

TEST(Answer, ThatNeverComesEndsWithTheWorld) {
    auto held = std::make_shared<int>(1);
    {
        TestWorld world;
        Promise<int> asked;
        Promise<int> told;
        // Builds a ring on purpose: the listener of `asked` holds `told`, and the cancel function
        // of `told` holds `asked`. Neither would be freed by counting alone, so a use count of 1
        // for `held` shows that the end of the world breaks the ring.
        asked.Answer().Then(Always(), [told, held](const Result<int>& r) { told.Give(r); });
        told.OnCancel([asked] { asked.Answer().Cancel(); });
    }
    EXPECT_EQ(held.use_count(), 1);
}

TEST(Answer, OnceCancelledIsSilentAndTellsTheWorker) {
    TestWorld world;
    int stopped = 0;
    int heard = 0;
    Promise<int> promise;
    promise.OnCancel([&] { ++stopped; });
    promise.Answer().Then(Always(), [&](const auto&) { ++heard; });
    promise.Answer().Cancel();
    // Comes too late: the cancelled answer keeps its error, and the listener hears neither the
    // value nor the cancellation.
    promise.Give(1);
    world.Step();
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(heard, 0);
    EXPECT_TRUE(promise.Answer().Get().Error().IsCancelled());
}

TEST(Latest, KeepsOnlyTheLastQuestionsAnswerAndGivesTheOthersBack) {
    TestWorld world;
    std::vector<int> back;
    std::vector<int> shown;
    {
        Latest<int> latest([&](int& value) { back.push_back(value); });
        auto show = [&](const Result<int>& r) { shown.push_back(*r); };
        Promise<int> first;
        Promise<int> second;
        latest.Ask(first.Answer(), show);
        latest.Ask(second.Answer(), show);
        // Answered in reverse order, so that the outdated answer arrives last and would replace
        // the 2 if arrival decided. Instead the 1 goes to the give-back function.
        second.Give(2);
        first.Give(1);
        world.Step();
        EXPECT_EQ(shown, std::vector<int>{2});
        EXPECT_EQ(back, std::vector<int>{1});
    }
    // The value that was shown is given back too, once `latest` ends.
    EXPECT_EQ(back, (std::vector<int>{1, 2}));
}

TEST(PlaceMap, GivesANewKeyThePlaceFreedLast) {
    PlaceMap<std::string, int> map;
    for (const char* key : {"a", "b", "c"}) map.Set(key, 0);
    map.Remove("a");
    map.Remove("b");
    // Takes a freed place ahead of "c", so the walk meets "d" first; at the end of the list it
    // would come after "c".
    map.Set("d", 0);
    std::string order;
    map.Each([&](const std::string& key, int) {
        order += key;
        // Removing during the walk is allowed, and what was removed isn't visited any more: "c" is
        // missing from the order.
        map.Remove("c");
    });
    EXPECT_EQ(order, "d");
    EXPECT_EQ(map.Size(), 1U);
}

}  // namespace
}  // namespace engine
