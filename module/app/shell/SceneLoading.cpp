#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"

using engine::Routine;
using engine::Scenes;

namespace {

/// Tells the listeners of an event that lasts for one scene change, and forgets them, also when one fails.
void RaiseOnce(engine::Event<const std::string&>& event, const std::string& scene) {
    struct Forget {
        engine::Event<const std::string&>& event;
        ~Forget() { event.Clear(); }
    } forget{event};
    event.Raise(scene);
}

bool IsSame(std::string_view a, std::string_view b) {
    return engine::Text::Equal(a, b, engine::LetterCase::Any);
}

struct Wish {
    std::string scene;
    /// Without overlay and events.
    bool isDirect = false;
    std::function<Routine()> before;
};

struct Area {
    std::string entrance;
    std::string exit;
};

struct State {
    std::shared_ptr<const Wish> wish;
    bool isRunning = false;
    std::optional<Area> area;
};
engine::Global<State> state;

/// Whether it leads out of an area that has to be tidied first.
bool LeadsOut(const Wish& wish) {
    return state->area && !wish.isDirect && !IsSame(wish.scene, state->area->entrance) &&
           Scenes::Exists(wish.scene);
}

/// Ends when all is put back.
Routine TakeExit() {
    Loading::LoadingScope loading = Loading::Create("LoadScene");
    std::string exit = state->area->exit;
    if (!IsSame(Scenes::Active().Name(), exit)) {
        QuveloApplication& application = *QuveloApplication::Instance();
        RaiseOnce(application.beforeSceneUnloaded, Scenes::Active().Name());
        application.CleanUp();
        if (!co_await Scenes::Load(exit)) state->area.reset();
    }
    co_await engine::Until([] { return !state->area; });
}

Routine Follow(std::shared_ptr<const Wish> wish) {
    if (wish->before) co_await wish->before();
    if (wish != state->wish) co_return;
    if (LeadsOut(*wish)) co_await TakeExit();
    if (wish != state->wish) co_return;
    if (wish->isDirect) {
        std::ignore = co_await Scenes::Load(wish->scene);
    } else {
        co_await QuveloApplication::Instance()->InternalLoadSceneAsync(wish->scene,
                                                                       Scenes::Mode::Single);
    }
}

Routine FollowAll() {
    struct Running {
        Running() { state->isRunning = true; }
        ~Running() {
            if (!state) return;
            state->isRunning = false;
            state->wish.reset();
        }
    } running;
    while (auto wish = state->wish) {
        co_await Follow(wish);
        if (wish == state->wish) state->wish.reset();
    }
}

void Ask(Wish wish) {
    if (state->wish && IsSame(state->wish->scene, wish.scene)) return;
    state->wish = std::make_shared<const Wish>(std::move(wish));
    if (!state->isRunning) engine::Dispatcher::Start(FollowAll());
}

}  // namespace

void SceneChange::To(std::string scene, std::function<Routine()> before) {
    Ask({std::move(scene), false, std::move(before)});
}

void SceneChange::Onward(std::string scene) {
    bool goesElsewhere = state->wish && !IsSame(state->wish->scene, Scenes::Active().Name());
    if (!goesElsewhere) Ask({std::move(scene), true, {}});
}

std::string SceneChange::Next() { return state->wish ? state->wish->scene : ""; }

bool SceneChange::EnterArea(std::string_view entrance, std::string_view exit) {
    if (state->area) return false;
    state->area = Area{std::string(entrance), std::string(exit)};
    return true;
}

bool SceneChange::LeaveArea() {
    auto area = std::exchange(state->area, std::nullopt);
    return area && state->wish && !IsSame(state->wish->scene, area->exit);
}

void QuveloApplication::LoadSceneAsync(std::string sceneName, Scenes::Mode mode) {
    if (mode == Scenes::Mode::Single) return SceneChange::To(std::move(sceneName));
    Start(InternalLoadSceneAsync(std::move(sceneName), mode));
}

void QuveloApplication::LoadBackSceneAsync(Scenes::Mode mode) {
    LoadSceneAsync(PrevSceneName, mode);
}

Routine QuveloApplication::InternalLoadSceneAsync(std::string sceneName, Scenes::Mode mode) {
    if (!Scenes::Exists(sceneName)) {
        engine::Log::Error("there is no scene \"" + sceneName + "\"");
        co_return;
    }
    Loading::LoadingScope loading = Loading::Create("LoadScene");
    PrevSceneName = Scenes::Active().Name();
    RaiseOnce(beforeSceneUnloaded, PrevSceneName);
    CleanUp();
    engine::Result<engine::Scene> scene = co_await Scenes::Load(sceneName, mode);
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
