#include "engine/base/Log.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/QuveloApplication.h"

namespace {

/// Tells the listeners of an event that lasts for one scene change, and forgets them, also when one fails.
void RaiseOnce(engine::Event<const std::string&>& event, const std::string& scene) {
    struct Forget {
        engine::Event<const std::string&>& event;
        ~Forget() { event.Clear(); }
    } forget{event};
    event.Raise(scene);
}

}  // namespace

void QuveloApplication::LoadSceneAsync(std::string sceneName, engine::Scenes::Mode mode) {
    Start(InternalLoadSceneAsync(std::move(sceneName), mode));
}

void QuveloApplication::LoadBackSceneAsync(engine::Scenes::Mode mode) {
    LoadSceneAsync(PrevSceneName, mode);
}

engine::Routine QuveloApplication::InternalLoadSceneAsync(std::string sceneName,
                                                          engine::Scenes::Mode mode) {
    if (!engine::Scenes::Exists(sceneName)) {
        engine::Log::Error("there is no scene \"" + sceneName + "\"");
        co_return;
    }
    Loading::LoadingScope loading = Loading::Create("LoadScene");
    PrevSceneName = engine::Scenes::Active().Name();
    RaiseOnce(beforeSceneUnloaded, PrevSceneName);
    CleanUp();
    engine::Result<engine::Scene> scene = co_await engine::Scenes::Load(sceneName, mode);
    if (!scene) {
        engine::Log::Error(scene.Error().text);
        co_return;
    }
    RaiseOnce(afterSceneLoaded, sceneName);
}

void QuveloApplication::CleanUp() {
    if (!sharedCanvas) return;
    for (const auto& child : sharedCanvas->Children()) Destroy(*child);
}
