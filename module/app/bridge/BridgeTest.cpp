/*
 * Tests the bridge to the shell against a simulated one, whose answers the tests supply. One test
 * lets the setup of a single module fail and looks whether the others still work. The other keeps
 * the listeners that the shell is handed and calls them by hand, to see which caller is told.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/shell/Module.h"

namespace {

TEST(Bridge, AModuleThatTheShellLacksLeavesTheOthersAlone) {
    engine::TestWorld world(ModuleOptions());
    world.shell.Answer("party.NativeProxyParty.setEngineHandler", [](auto) -> engine::ShellValue {
        throw engine::ShellError("no such class");
    });
    world.Expect("party.NativeProxyParty is not registered: no such class");
    world.Step();
    EXPECT_TRUE(world.shell.HasHandler("scene.NativeProxySchemeSceneHandler"));
    EXPECT_TRUE(world.shell.HasHandler("framework.NativeEngineFrameworkHandler"));
    EXPECT_EQ(world.shell.CallModule("framework.NativeEngineFrameworkHandler.recommendFrameRate"),
              engine::ShellValue(30));
}

TEST(Bridge, TheLastCallerHearsWhoIsSelected) {
    engine::TestWorld world;
    std::vector<std::shared_ptr<engine::ShellHandler>> listeners;
    world.shell.Answer(
        "getDefaultSelectedMembers", [&](std::span<const engine::ShellValue> values) {
            // The listener is the second argument; they are kept in the order of the calls.
            listeners.push_back(values[1].To<std::shared_ptr<engine::ShellHandler>>());
            return engine::ShellValue();
        });
    std::string told;
    for (const char* caller : {"a", "b"}) {
        NativeProxyTemplate::GetDefaultSelectedMembers(
            2, [&told, caller](const std::string& json) { told += caller + json; });
    }
    // Both listeners answer, yet the expected text is "b[]b[]": even the first one's answer
    // reaches the newest callback, and "a" hears nothing.
    for (const auto& listener : listeners) {
        listener->FromShell("onDefaultSelectedMembersCallback", {"[]"});
    }
    world.Step();
    EXPECT_EQ(told, "b[]b[]");

    // Who asks again from inside the answer is still whole afterwards.
    NativeProxyTemplate::GetDefaultSelectedMembers(
        2, [&told, mark = std::string(100, 'x')](const std::string&) {
            // This replaces the callback that is just running. A mark of 100 letters is too long
            // to be held inside the string object, so using it afterwards shows whether the
            // callback's captures have outlived the replacement.
            NativeProxyTemplate::GetDefaultSelectedMembers(2, {});
            told = mark;
        });
    // The loop above has left listeners 0 and 1, so 2 belongs to the outer call here.
    listeners[2]->FromShell("onDefaultSelectedMembersCallback", {"[]"});
    world.Step();
    EXPECT_EQ(told, std::string(100, 'x'));
}

}  // namespace
