/*
 * Passes calls both ways between the shell and a scene. What the shell asks or reports goes to the
 * functions in the one shared `scene`, which are looked up at each call, so they can be set or
 * emptied at any time; an empty one leads to a log entry instead of a call. The public functions
 * go the other way, and those that notify the shell are each a single call on the bridge.
 */
#include "module/app/bridge/NativeProxyGameSystem.h"

#include "engine/base/Log.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/host-bridge/NativeProxy.h"

using engine::Log;

namespace {

using Scene = NativeProxyGameSystem::Scene;
engine::Global<Scene> scene;

// For reports that need no answer.
void Run(const std::function<void()>& call, const char* name) {
    if (call) return call();
    Log::Error(std::string(name) + " is null!");
}

// An empty question gives the default value of its type, so the shell gets an empty text or a
// count of 0 rather than an exception.
template <typename T>
T Ask(const std::function<T()>& question, const char* name, const char* answerFormat) {
    if (!question) {
        Log::Error(std::string(name) + " is null!");
        return {};
    }
    T answer = question();
    // It may tell of members: only for debugging.
    VezeZurozu::Net::Debug::LogFormat(answerFormat, answer);
    return answer;
}

const Plugins::NativeRenderer::NativeProxy bridge(
    "NativeProxyGameSystem", [](engine::ShellHandler& handler) {
        handler.On("onHomeOpened", [] { Run(scene->onHomeOpened, "OnHomeOpenedDelegate"); });
        handler.On("onHomeClosed", [] { Run(scene->onHomeClosed, "OnHomeClosedDelegate"); });
        handler.On("onConnect", [] { Run(scene->onConnect, "OnConnectionCallbackDelegate"); });
        handler.On("onDisconnect", [] { Run(scene->onDisconnect, "OnDisconnectDelegate"); });
        handler.On("onExit", [] {
            // Doesn't use `Run`, which would log an error: a missing exit function is only worth a
            // note.
            if (scene->onExit) return scene->onExit();
            Log::Info("OnExitDelegate is null!");
        });
        handler.On("getRoomMember", [] {
            Log::Info("NativeProxyGameSystem.GetRoomMember()");
            return Ask(scene->getRoomMember, "OnGetRoomMemberDelegate", "json : {0}");
        });
        handler.On("getRoomMaxMemberCount", [] {
            return int32_t(Ask(scene->getRoomMaxMemberCount, "OnGetRoomMaxMemberCountDelegate",
                               "count : {0}"));
        });
        handler.On("getCurrentMapCode", [] {
            return Ask(scene->getCurrentMapCode, "OnGetCurrentMapCodeDelegate", "mapCode : {0}");
        });
    });

}  // namespace

// This is the shared state itself, not a copy, so what is assigned here counts from the shell's
// next call on. The functions stay until they are overwritten; whoever sets them has to empty them
// before the things they capture go away.
Scene& NativeProxyGameSystem::Current() { return *scene; }
void NativeProxyGameSystem::LoadingStarted() { bridge.Call("onLoadingStarted"); }
void NativeProxyGameSystem::LoadingFinished() { bridge.Call("onLoadingFinished"); }
void NativeProxyGameSystem::WillDestroy() { bridge.Call("onWillDestroy"); }
void NativeProxyGameSystem::Destroyed() { bridge.Call("onDestroyed"); }
void NativeProxyGameSystem::MemberChanged(const std::string& json) {
    bridge.Call("onMemberChanged", json);
}
void NativeProxyGameSystem::OpenToast(const std::string& message) {
    bridge.Call("openToast", message);
}
void NativeProxyGameSystem::OpenPopup(const std::string& message, const std::string& confirm,
                                      const std::string& cancel) {
    bridge.Call("openPopup", message, confirm, cancel);
}
void NativeProxyGameSystem::OpenProfile(const std::string& userId) {
    bridge.Call("openProfile", userId);
}
