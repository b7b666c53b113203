/*
 * Keeps at most one scripted world below a "World" object and tells the shell when it comes and
 * goes. Load closes the former world, fetches the package, has its scene checked, and builds the
 * scene once the script context holds package and room. Close undoes this, and isOpen_ keeps its
 * message to the shell single.
 */
#include "module/app/game-system/CustomQuveloScriptSceneLoader.h"

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/scene/Template.h"
#include "module/QUVELO.Multiplay/Room.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/ScriptScene.h"
#include "module/app/bridge/NativeProxyGameSystem.h"
#include "module/app/bridge/NativeProxyScenes.h"

namespace QUVELO::GameSystem {

using QUVELO::Script::QuveloScriptContextComponent;
using QUVELO::Script::QuveloScriptPackage;

namespace {

/// Ids come with links: they must not lead out of the folder of the worlds.
bool IsName(const std::string& id) {
    // The test for empty comes first, as front() needs a character. "me.sample" passes, since a
    // dot is refused just at the front; "../texts" fails.
    return !id.empty() && id.front() != '.' && id.find_first_of("/\\:") == id.npos;
}

}  // namespace

engine::RoutineOf<bool> CustomQuveloScriptSceneLoader::Load(std::string id,
                                                            engine::Shared<Multiplay::Room> room) {
    Close();
    // Set before the first wait, so that a Close in the middle of loading still sends SceneClose.
    isOpen_ = true;
    NativeProxyGameSystem::LoadingStarted();
    NativeProxySchemeScene::SceneLoaded();
    engine::Shared<QuveloScriptPackage> package;
    if (IsName(id)) {
        package = (co_await engine::Resources::LoadLater<QuveloScriptPackage>("game-system/" + id))
                      .ValueOr(nullptr);
    }
    if (package && package->scene) {
        // A scene that fails the check counts as no world: LoadingFinished still goes out, and the
        // caller gets false.
        const auto sound = QUVELO::Script::CheckScene(package->scene->Root());
        if (!sound) {
            engine::Log::Error("the world " + id + ": " + sound.Error().text);
            package = nullptr;
        }
    }
    const bool isThere = package && package->scene;
    if (isThere) {
        // The scripts' environment is there before the scene.
        world_ = engine::SceneObject::Create("World");
        world_->Add<QuveloScriptContextComponent>([&](auto& added) {
            added.package = package;
            added.room = room;
        });
        engine::Instantiate(*package->scene, world_.Get());
    }
    NativeProxyGameSystem::LoadingFinished();
    co_return isThere;
}

void CustomQuveloScriptSceneLoader::Close() {
    // Leave, OnDestroy and the destructor may call this in turn; the later calls do nothing.
    if (!std::exchange(isOpen_, false)) return;
    if (world_) Destroy(*world_);
    world_ = nullptr;
    NativeProxySchemeScene::SceneClose();
}

}  // namespace QUVELO::GameSystem
