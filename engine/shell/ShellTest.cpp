#include "engine/shell/Shell.h"

#include <gtest/gtest.h>

#include "engine/base/Attention.h"
#include "engine/shell/ShellMethods.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;

const ShellMethods methods(R"(
    test.Proxy
        setEngineHandler(com.ostrelvo.engine.test.Handler)
        isShowing()
        getDUID(test.Listener)
        fails()
        many(int, float, text, texts?, floats)
    test.Box
        new(android.app.Activity)
        copy(test.Box): test.Box
        .put(text)
        .put(long)
)");

std::shared_ptr<ShellHandler> Register(const std::string& interface) {
    auto handler = std::make_shared<ShellHandler>("com.ostrelvo.engine." + interface);
    Shell::Call("com.ostrelvo.engine.test.Proxy", "setEngineHandler", handler);
    return handler;
}

TEST(Shell, CallsKeepTheirKindsAndReleaseTheirClass) {
    TestWorld world;
    world.shell.Answer("isShowing", true);
    world.shell.Answer("fails", [](auto) -> ShellValue { throw ShellError("broken"); });
    EXPECT_TRUE(Shell::Call("com.ostrelvo.engine.test.Proxy", "isShowing").To<bool>());
    Shell::Call("test.Proxy", "many", 1, 1.0F, "a\"b", nullptr, std::vector<float>{0.5F, 2});
    EXPECT_THROW(Shell::Call("test.Proxy", "fails"), ShellError);
    EXPECT_EQ(Shell::Open(), 0);
    EXPECT_EQ(world.shell.Calls(),
              (Lines{"test.Proxy.isShowing()", R"(test.Proxy.many(1,1.0,"a\"b",null,[0.5,2.0]))",
                     "test.Proxy.fails()"}));
}

TEST(Shell, WhatNoPhoneWouldTakeIsRefusedByName) {
    TestWorld world;
    auto box = Shell::Create("test.Box", Shell::Activity());
    Shell::CallOn(box, "put", int64_t(1));
    EXPECT_EQ(Shell::Call("test.Box", "copy", box).Describe(), "\"<test.Box>\"");
    world.shell.Calls();
    struct Case {
        std::function<void()> call;
        std::string refusal;
    };
    const Case cases[] = {
        {[] { Shell::Call("test.None", "fails"); }, "the shell has no class test.None"},
        {[] { Shell::Call("test.Proxy", "put"); }, "the shell has no test.Proxy.put"},
        {[] { Shell::Call("test.Proxy", "fails", 1); }, "test.Proxy.fails takes (), not (int)"},
        {[] { Shell::Create("test.Box", nullptr); },
         "test.Box.new takes (android.app.Activity), not (null)"},
        {[&box] { Shell::CallOn(box, "put", 1); },
         "test.Box.put takes (text) or (long), not (int)"},
        {[] { Shell::Call("test.Box", "put", "a"); }, "the shell has no test.Box.put"},
        {[] { Shell::Call("test.Box", "copy", Shell::Activity()); },
         "test.Box.copy takes (test.Box), not (android.app.Activity)"},
        {[&world] { world.shell.Callback("c1")->Call("put", {}); }, "the shell has no c1.put"},
    };
    for (const Case& each : cases) {
        world.Expect(each.refusal);
        try {
            each.call();
            ADD_FAILURE() << each.refusal;
        } catch (const ShellError& error) {
            EXPECT_EQ(error.what(), each.refusal);
        }
    }
    EXPECT_EQ(world.shell.Calls(), Lines());
}

TEST(Shell, HandlersAreFoundByNameAndNumberOfValues) {
    TestWorld world;
    std::string told;
    auto handler = Register("test.Handler");
    handler->On("rate", [&](int32_t rate) { told += "set " + std::to_string(rate); });
    handler->On("rate", [] { return 60; });
    EXPECT_EQ(world.shell.CallModule("test.Handler.rate"), ShellValue(60));
    world.shell.CallModule("test.Handler.rate", 29.9F);
    world.shell.CallModule("test.Handler.rate", 1e20F);
    EXPECT_EQ(told, "set 29set 2147483647");
    handler->On("fail", [] { throw std::runtime_error("broken"); });
    EXPECT_THROW(world.shell.CallModule("test.Handler.fail"), ShellError);
    EXPECT_THROW(world.shell.CallModule("test.Handler.rate", 1, 2), ShellError);
    EXPECT_THROW(world.shell.CallModule("test.Handler.rate", "x"), ShellError);
}

TEST(Shell, AQuestionIsNoAttention) {
    TestWorld world;
    auto handler = Register("test.Handler");
    handler->On("status", [] { return 2; }).On("open", [] {});
    Attention::Called();
    world.Run(5);
    world.shell.CallModule("test.Handler.status");
    EXPECT_GT(Attention::Rest(), 4);
    world.shell.CallModule("test.Handler.open");
    EXPECT_LT(Attention::Rest(), 1);
}

TEST(Shell, CallsFromItsThreadsRunOnTheMainThreadInOrder) {
    TestWorld world;
    std::string told;
    auto handler = Register("test.Handler");
    handler->On("tell", [&](std::string text) { told += OnMainThread() ? text : "?"; });
    handler->On("ask", [&] { return told; });
    std::string answer;
    std::atomic<bool> done = false;
    std::jthread shell([&] {
        world.shell.CallModule("test.Handler.tell", "a");
        world.shell.CallModule("test.Handler.tell", "b");
        answer = world.shell.CallModule("test.Handler.ask").To<std::string>();
        done = true;
    });
    while (!done) world.Step();
    EXPECT_EQ(answer, "ab");
}

TEST(Shell, CallsThatStillWaitWhenTheWorldEndsFail) {
    std::string failure;
    std::jthread shell;
    {
        TestWorld world;
        auto handler = Register("test.Handler");
        handler->On("ask", [] { return 1; });
        shell = std::jthread([&failure, handler] {
            try {
                handler->FromShell("ask", {});
            } catch (const ShellError& error) {
                failure = error.what();
            }
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    shell.join();
    EXPECT_EQ(failure, "the module has ended");
}

TEST(Shell, ListenersHearOneAnswerInALaterFrame) {
    TestWorld world;
    int heard = 0;
    world.shell.Answer("getDUID", [](std::span<const ShellValue> values) -> ShellValue {
        auto listener = values[0].To<std::shared_ptr<ShellHandler>>();
        listener->FromShell("onGetDUID", {"device-1"});
        listener->FromShell("onGetDUID", {"device-2"});
        return {};
    });
    auto listener = std::make_shared<ShellListener>("test.Listener");
    listener->On("onGetDUID", [&](const std::string& id) { heard += id == "device-1" ? 1 : 10; });
    Shell::Call("test.Proxy", "getDUID", listener);
    EXPECT_EQ(heard, 0);
    world.Step();
    EXPECT_EQ(heard, 1);
}

}  // namespace
}  // namespace engine
