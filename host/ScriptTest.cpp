#include "host/Script.h"

#include <gtest/gtest.h>

#include <atomic>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <thread>

#include "engine/rpc/Channel.h"
#include "engine/rpc/Server.h"
#include "engine/shell/ShellMethods.h"
#include "host/Values.h"

namespace {

using engine::Shell;
using engine::ShellHandler;
using engine::ShellListener;
using engine::ShellTarget;
using engine::ShellValue;

const engine::ShellMethods methods(R"(
    test.Proxy
        setEngineHandler(com.ostrelvo.engine.test.Handler)
        getId(text, test.Listener, int)
        stored(float)
)");

/// A phone whose module is one handler, "test.Handler".
struct Phone {
    engine::ShellRecord shell;
    FriendlyPhone friendly{shell};
    std::optional<Script> script;
    engine::World world{{.shell = &shell, .draws = false}};
    std::shared_ptr<ShellHandler> handler =
        std::make_shared<ShellHandler>("com.ostrelvo.engine.test.Handler");

    Phone() { Shell::Call("com.ostrelvo.engine.test.Proxy", "setEngineHandler", handler); }

    void Begin(std::string_view text) {
        script.emplace(shell, friendly, world);
        script->Add(text);
    }
    void Run(std::string_view text) {
        Begin(text);
        while (!script->Done()) {
            script->Step();
            world.Step();
        }
    }
};

TEST(Script, CallsAreAnsweredAndWaitedForFromBothThreads) {
    Phone phone;
    std::string id;
    phone.handler->On("open", [&](int32_t number, std::shared_ptr<ShellTarget> callback) {
        auto listener = std::make_shared<ShellListener>("test.Listener");
        listener->On("onId", [&id, callback, number](std::string text) {
            id = text;
            Shell::Tell(callback, "onConnectionCallback", number + 1);
        });
        Shell::Call("com.ostrelvo.engine.test.Proxy", "getId", "first", listener, 3);
    });
    phone.handler->On("id", [&] { return id; });
    phone.Run(R"({"answer":"test.Proxy.getId","callback":["onId","device-1"]}
{"call":"test.Handler.open","args":[1,{"callback":"c1"}]}
{"wait":{"callback":"c1","method":"onConnectionCallback","args":[2]},"seconds":5}
{"call":"test.Handler.id","thread":"shell","expect":"device-1"}
{"call":"test.Handler.id","expect":"device-1"})");
    EXPECT_EQ(id, "device-1");
}

TEST(Script, AFailedStepIsNamed) {
    struct Case {
        const char* step;
        const char* reason;
    };
    constexpr Case cases[] = {
        {R"({"call":"test.Handler.one","expect":1.0})", "the answer was 1"},
        {R"({"call":"test.Handler.two"})", "no method two"},
        {R"({"call":"test.Handler.two","thread":"shell"})", "no method two"},
        {R"({"wait":{"method":"never"},"seconds":0})", "too long"},
        {R"({"permission":["camera","MAYBE"]})", "can't be MAYBE"},
        {R"({"pick":"/missing.jpg"})", "no file /missing.jpg"},
    };
    Phone phone;
    phone.handler->On("one", [] { return 1; });
    for (const Case& each : cases) {
        try {
            phone.Run(std::string("{\"frames\":1}\n") + each.step);
            ADD_FAILURE() << each.step << " did not fail";
        } catch (const std::runtime_error& error) {
            EXPECT_TRUE(std::string_view(error.what()).starts_with("step 2, ")) << error.what();
            EXPECT_NE(std::string_view(error.what()).find(each.reason), std::string::npos)
                << error.what();
        }
    }
    for (const char* nonsense : {"{", R"({"dance":1})", R"({"seconds":"a"})", R"({"steer":[0]})",
                                 R"({"touch":[[1,2],[3]]})", R"({"tap":"World","seconds":"soon"})",
                                 R"({"face":{"at":0.5}})"}) {
        EXPECT_THROW(phone.Begin(nonsense), std::invalid_argument) << nonsense;
    }
}

TEST(Script, ASlowServerIsHeardLateAndInItsOrder) {
    std::mutex lock;
    std::string heard;
    std::atomic<int> answered = 0;
    Phone phone;
    engine::RpcServer server([&](const std::shared_ptr<engine::ServerCall>& call) {
        call->received = [&answered, weak = std::weak_ptr(call)](const std::string& message) {
            weak.lock()->Send(message);
            ++answered;
        };
    });
    engine::Channel channel(server.Address());
    auto stream = channel.Open("/echo", {.received = [&](const std::string& message) {
                                   std::lock_guard guard(lock);
                                   heard += message;
                               }});
    auto hears = [&](const std::string& expected) {
        for (int i = 0; i < 5000; ++i) {
            phone.world.Step();
            if (std::lock_guard guard(lock); heard == expected) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    };
    phone.Run(R"({"slow":{"server":1000}})");
    for (const char* message : {"a", "b", "c"}) stream->Write(message);
    while (answered < 3) phone.world.Step();
    phone.Run(R"({"seconds":0.1})");
    EXPECT_TRUE(hears(""));
    phone.Run(R"({"slow":null})");
    stream->Write("d");
    EXPECT_TRUE(hears("abcd")) << heard;
}

TEST(Script, QuittingEndsAStepThatIsUnderWay) {
    for (const char* step :
         {R"({"call":"test.Handler.one","thread":"shell"})", R"({"scene":"gallery"})"}) {
        Phone phone;
        phone.handler->On("one", [] { return 1; });
        phone.Begin(step);
        phone.script->Step();
        EXPECT_FALSE(phone.script->Done()) << step;
    }
}

TEST(FriendlyPhone, TheUserAllowsAndPicksAsTheScriptSays) {
    Phone phone;
    std::string told;
    auto ask = [&](const std::string& plugin, const std::string& method, auto... values) {
        ShellValue answer =
            Shell::Call("me.quvelo.plugins." + plugin, method, Shell::Activity(), values...);
        if (answer.Kind() == engine::ShellKind::Text) told += answer.To<std::string>() + ";";
        phone.world.Step();
    };
    auto asked =
        std::make_shared<ShellListener>("me.quvelo.plugins.permission.PermissionCallback", true);
    asked->On("onPermission", [&](std::string result) { told += result + ";"; });
    const std::string permission = "permission.NativePermission";
    ask(permission, "checkPermission", "CAMERA");
    ask(permission, "requestPermission", "CAMERA", asked);
    ask(permission, "checkPermission", "CAMERA");
    phone.Run(R"({"permission":["camera","DENIED_TEMPORARY"]})");
    ask(permission, "requestPermission", "CAMERA", asked);
    ask(permission, "checkPermission", "CAMERA");
    EXPECT_EQ(told, "DENIED;ALLOWED;ALLOWED;DENIED_TEMPORARY;DENIED;");

    told.clear();
    auto picked =
        std::make_shared<ShellListener>("me.quvelo.plugins.cameraroll.PickedMediaCallback", true);
    picked->On("onPicked", [&](bool valid, bool video, std::string path) {
        told += std::string(valid ? "valid " : "none ") + (video ? "video " : "") + path + ";";
    });
    ask("cameraroll.NativeCameraRoll", "pickMedia", "Pick", 0, true, false, picked);
    phone.Run(R"({"pick":"README.md"})");
    ask("cameraroll.NativeCameraRoll", "pickMedia", "Pick", 0, true, false, picked);
    EXPECT_EQ(told, "none ;valid " + std::filesystem::absolute("README.md").string() + ";");
}

TEST(FriendlyPhone, KeepsLinksThatTheModuleHasNoPlaceFor) {
    Phone phone;
    std::string opened;
    auto scenes =
        std::make_shared<ShellHandler>("com.ostrelvo.engine.scene.NativeProxySchemeSceneHandler");
    scenes->On("open", [&](std::string url) { opened += url; });
    Shell::Call("com.ostrelvo.engine.scene.NativeProxySchemeScene", "setEngineHandler", scenes);
    Shell::Call("com.ostrelvo.engine.service.NativeProxyService", "onOpenWithUrl",
                "quvelo://home/menu", true);
    phone.world.Step();
    EXPECT_EQ(opened, "");
}

TEST(Record, KeepsTheOrderOfCallsTheirFailuresAndNoSecrets) {
    Phone phone;
    std::vector<std::string> lines;
    phone.shell.recorded = [&](const engine::ShellRecord::Entry& entry) {
        std::string line = RecordLine(entry);
        lines.push_back(line.substr(line.find("\"to\"")));
    };
    phone.handler->On("setAuthToken",
                      [](std::string) { Shell::Call("test.Proxy", "stored", 1.0F); });
    phone.handler->On("fail", []() -> int32_t { throw std::runtime_error("broken"); });
    phone.shell.CallModule("test.Handler.setAuthToken", "abc");
    EXPECT_THROW(phone.shell.CallModule("test.Handler.fail"), std::runtime_error);
    EXPECT_EQ(
        lines,
        (std::vector<std::string>{
            R"("to":"module","class":"test.Handler","method":"setAuthToken","args":["***"],"result":null})",
            R"("to":"shell","class":"test.Proxy","method":"stored","args":[1.0]})",
            R"("to":"module","class":"test.Handler","method":"fail","args":[],"error":"broken"})"}));
}

}  // namespace
