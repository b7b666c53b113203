/*
 * Ties four scenes to their counterparts in the shell, in both directions. An "open" from the
 * shell is turned into a link and handed to Links::OpenWithUrl, so nothing here builds a scene
 * itself. What happens in the scene afterwards goes back as a named call on the same proxy that
 * carried the "open" handler.
 */
#include "module/app/bridge/NativeProxyScenes.h"

#include "engine/base/OfUser.h"
#include "module/app/application/Links.h"
#include "module/host-bridge/NativeProxy.h"

namespace {

using Plugins::NativeRenderer::NativeProxy;

const NativeProxy party("party.NativeProxyParty", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyParty::Open);
});
const NativeProxy zombie("zombie.NativeProxyZombie", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyZombie::Open);
});
const NativeProxy scheme("scene.NativeProxySchemeScene", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxySchemeScene::Open);
});
const NativeProxy regional("template.NativeProxyTemplate", [](engine::ShellHandler& handler) {
    handler.On("open", NativeProxyTemplate::Open);
});

// One slot serves all requests for default members, so a newer request takes the place of an
// earlier caller's callback.
engine::OfUser<std::function<void(std::string)>> defaultSelectedMembersCallback;

}  // namespace

void NativeProxyParty::Open() { Links::OpenWithUrl("QUVELO://GAMELOAD", true); }
void NativeProxyParty::SceneLoaded() { party.Call("onSceneLoaded"); }
void NativeProxyParty::ReturnFromParty(bool showRegistration) {
    party.Call("onReturnFromParty", showRegistration);
}

void NativeProxyZombie::Open(int port) {
    Links::OpenWithUrl("QUVELO://MINIGAMELOAD:" + std::to_string(port), true);
}
void NativeProxyZombie::SceneLoaded() { zombie.Call("onSceneLoaded"); }
void NativeProxyZombie::ReturnFromZombie() { zombie.Call("onReturnFromZombie"); }

void NativeProxySchemeScene::Open(const std::string& url) { Links::OpenWithUrl(url, true); }
void NativeProxySchemeScene::SceneLoaded() { scheme.Call("onSceneLoaded"); }
void NativeProxySchemeScene::SceneClose() { scheme.Call("onSceneClose"); }

void NativeProxyTemplate::Open(const std::string& query) {
    Links::OpenWithUrl("QUVELO://DOVDOV?" + query, true);
}
void NativeProxyTemplate::SceneLoaded() { regional.Call("onSceneLoaded"); }
void NativeProxyTemplate::ReturnFromTemplate() { regional.Call("onReturnFromTemplate"); }
void NativeProxyTemplate::GetDefaultSelectedMembers(int memberCount,
                                                    std::function<void(std::string)> callback) {
    regional.Call("getDefaultSelectedMembers", memberCount,
                  regional.AnswerLast("onDefaultSelectedMembersCallback",
                                      defaultSelectedMembersCallback, std::move(callback)));
}
