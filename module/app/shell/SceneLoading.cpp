/*
 * Takes the application from scene to scene and settles beforehand what must be closed or asked.
 * Want numbers each wish and calls its follow callback only if HasWay finds the way free. To,
 * Onward and LeadOut instead put a Wish into the shared state, where a single FollowAll routine
 * works until none is left. A newer wish usually replaces the older one, so the routines compare
 * theirs with the state after their waits. Out of an area the way leads through its exit scene,
 * until LeaveArea is called or patience ends.
 */
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/LastPicture.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/application/UserSession.h"
#include "module/app/popup/Popup.h"
#include "module/app/popup/UnsavedWork.h"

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
    // Awaited before anything is unloaded, and stopped when a newer wish arrives.
    std::function<Routine()> before;
    /// For the last one of a user: when he is out.
    std::function<Routine()> left;
    /// Where it was asked for.
    engine::Scene from = Scenes::Active();
};

struct Area {
    std::string entrance;
    std::string exit;
};

struct State {
    // The wish being followed, or the one that has just replaced it. Routines compare the pointer,
    // not the scene, to learn whether theirs is outdated.
    std::shared_ptr<const Wish> wish;
    bool isRunning = false;
    // Set from EnterArea until LeaveArea or the end of TakeExit.
    std::optional<Area> area;
    /// How often something was wanted.
    int wanted = 0;
    /// Hears when nothing comes of the last wish.
    std::function<void()> refused;
};
engine::Global<State> state;

/// Whether it leads out of an area that has to be tidied first. Who hasn't come in yet may enter anew.
bool LeadsOut(const Wish& wish) {
    // A scene that doesn't exist leads nowhere, so a wrong name doesn't tidy up the area.
    if (!state->area || wish.isDirect || !Scenes::Exists(wish.scene)) return false;
    const std::string& entrance = state->area->entrance;
    // With the entrance "worldload", a wish for "worldload" leads out from a room inside, but not
    // while "worldload" itself is still active.
    return !IsSame(wish.scene, entrance) || !IsSame(Scenes::Active().Name(), entrance);
}

/// Ends when all is put back.
Routine TakeExit() {
    Loading::LoadingScope loading = Loading::Create("LoadScene");
    // Copied, because LeaveArea may empty the area during the waits below.
    std::string exit = state->area->exit;
    if (!IsSame(Scenes::Active().Name(), exit)) {
        QuveloApplication& application = *QuveloApplication::Instance();
        RaiseOnce(application.beforeSceneUnloaded, Scenes::Active().Name());
        application.CleanUp();
        // Without the exit scene nobody can be expected to call LeaveArea, so the area is given up
        // at once instead of after the whole wait.
        if (!co_await Scenes::Load(exit)) state->area.reset();
    }
    constexpr double patience = 10;
    // LeaveArea ends this wait by clearing the area. After 10 seconds of real time the change goes
    // on regardless, and the area is dropped below.
    co_await engine::Until([until = engine::Time::Real() + patience] {
        return !state->area || engine::Time::Real() > until;
    });
    state->area.reset();
}

Routine Follow(std::shared_ptr<const Wish> wish) {
    // Holding the wish keeps its address from being used again, so comparing pointers is reliable.
    auto isOutdated = [wish] { return wish != state->wish; };
    if (wish->before) {
        // Runs as a routine of its own, so that it can be stopped halfway when a newer wish
        // arrives.
        auto before = engine::Dispatcher::Start(wish->before());
        co_await engine::Until([&] { return before.Done() || isOutdated(); });
        before.Stop();
    }
    if (isOutdated()) co_return;
    if (LeadsOut(*wish)) co_await TakeExit();
    if (isOutdated()) co_return;
    // The last check is behind us: from here on the scene is loaded even if another wish comes,
    // which then has its turn in FollowAll.
    if (wish->left) co_await wish->left();
    if (wish->isDirect) {
        std::ignore = co_await Scenes::Load(wish->scene);
    } else {
        co_await QuveloApplication::Instance()->InternalLoadSceneAsync(wish->scene,
                                                                       Scenes::Mode::Single);
    }
}

Routine FollowAll() {
    struct Running {
        Running() {
            state->isRunning = true;
            LastPicture::Keep();
        }
        ~Running() {
            // The routine may be destroyed when the global state is already gone.
            if (!state) return;
            state->isRunning = false;
            state->wish.reset();
            LastPicture::LetGo();
        }
    } running;
    while (auto wish = state->wish) {
        co_await Follow(wish);
        // Clears only its own wish. One that came in the meantime stays and is followed in the
        // next turn of the loop.
        if (wish == state->wish) state->wish.reset();
    }
}

void Ask(Wish wish) {
    // A wish with left, once set, can't be replaced by anything. Otherwise a wish for the scene
    // already wanted is dropped, in any letter case, unless it brings a left of its own: LeadOut
    // gets through even while "home" is wanted.
    bool isLast = state->wish && state->wish->left;
    if (isLast || (state->wish && !wish.left && IsSame(state->wish->scene, wish.scene))) return;
    state->wish = std::make_shared<const Wish>(std::move(wish));
    // The wish has to be set before the start, as FollowAll ends as soon as it finds none.
    if (!state->isRunning) engine::Dispatcher::Start(FollowAll());
}

}  // namespace

void SceneChange::To(std::string scene, std::function<Routine()> before) {
    Ask({.scene = std::move(scene), .before = std::move(before)});
}

void SceneChange::Onward(std::string scene) {
    const auto& wish = state->wish;
    // Behind one entrance there are many rooms: another one's loading scene has the same name.
    bool beginsAnew = wish && !wish->isDirect && wish->from == Scenes::Active();
    bool goesElsewhere = wish && !IsSame(wish->scene, Scenes::Active().Name());
    // Coming from "home" with a wish for "worldload", the call made in "worldload" passes both
    // tests and replaces that wish by a direct one. Had "home" been wanted meanwhile, the names
    // would differ and the call would do nothing.
    if (!beginsAnew && !goesElsewhere) Ask({.scene = std::move(scene), .isDirect = true});
}

Routine SceneChange::LeadOut(std::function<Routine()> left) {
    // What he wanted ends with him.
    ++state->wanted;
    // Taken out of the state before the call, so it can't be called a second time by a wish made
    // inside it.
    if (auto refused = std::exchange(state->refused, {})) refused();
    Ask({.scene = "home", .left = std::move(left)});
    auto wish = state->wish;
    // Ask may have kept an earlier last wish; then this waits for the end of that one.
    co_await engine::Until([wish] { return wish != state->wish; });
}

std::string SceneChange::Next() { return state->wish ? state->wish->scene : ""; }

bool SceneChange::EnterArea(std::string_view entrance, std::string_view exit) {
    if (state->area) return false;
    state->area = Area{std::string(entrance), std::string(exit)};
    return true;
}

bool SceneChange::LeaveArea() {
    auto area = std::exchange(state->area, std::nullopt);
    // True only if there was an area and the pending wish goes elsewhere than to its exit scene.
    // The area is cleared in either case.
    return area && state->wish && !IsSame(state->wish->scene, area->exit);
}

// --- X is wanted while Y is open ------------------------------------------------------------------

SceneChange::Way SceneChange::WayTo(Wanted wanted, Open open) {
    constexpr Way stay{};
    constexpr Way follow{.follows = true};
    constexpr Way close{.closes = true, .follows = true};
    constexpr Way overHome{.closes = true, .goesHome = true, .follows = true};
    constexpr Way later{.arrives = true};
    static constexpr Way table[][4] = {
        // Another place, the same place, a screen, quests.
        {follow, follow, follow, follow},    // home
        {close, close, close, close},        // a screen at home
        {close, close, overHome, close},     // a world
        {close, close, overHome, overHome},  // another place
        {close, stay, overHome, later},      // on the way
    };
    // Rows go by the values of Open and columns by those of Wanted, so a change to either enum
    // must be made in the table too. A screen wanted in another place gives row 3, column 2:
    // close, go home, follow.
    return table[size_t(open)][size_t(wanted)];
}

SceneChange::Open SceneChange::WhatIsOpen() {
    const std::string scene = Scenes::Active().Name();
    const auto& area = state->area;
    // Comes first, because a pending wish or a loading scene outweighs the place itself.
    if (state->wish || (area && (IsSame(scene, area->entrance) || IsSame(scene, area->exit))))
        return Open::OnTheWay;
    if (area) return IsSame(area->entrance, "worldload") ? Open::World : Open::OtherPlace;
    constexpr std::string_view places[] = {"gate", "dovdov", "gamesystem"};
    if (std::ranges::any_of(places, [&](auto place) { return IsSame(scene, place); }))
        return Open::OtherPlace;
    return Popup::PopupCount() > 0 ? Open::ScreenAtHome : Open::Home;
}

namespace {

Routine AllClosed() {
    // Shared with the callback, which may outlive this routine.
    auto isClosed = std::make_shared<bool>(false);
    Popup::CloseAll([isClosed] { *isClosed = true; });
    co_await engine::Until([isClosed] { return *isClosed; });
}

/// False when the user would rather keep what isn't saved, or wants something else by now.
engine::RoutineOf<bool> HasWay(SceneChange::Wanted wanted, int wish) {
    auto isOutdated = [wish] { return wish != state->wanted; };
    auto isOnTheWay = [] { return SceneChange::WhatIsOpen() == SceneChange::Open::OnTheWay; };
    auto way = SceneChange::WayTo(wanted, SceneChange::WhatIsOpen());
    // Quests wanted on the way wait for the arrival and are then judged anew: in a world the
    // second look gives close and follow.
    if (way.arrives) {
        co_await engine::Until([&] { return !isOnTheWay() || isOutdated(); });
        way = SceneChange::WayTo(wanted, SceneChange::WhatIsOpen());
    }
    if (isOutdated()) co_return false;
    // Work in the place itself is asked about only if the place is left. Quests in a world close
    // screens but stay there, so only the screens are asked.
    const bool leavesPlace = way.goesHome || wanted == SceneChange::Wanted::OtherPlace;
    if (way.closes && !co_await Popup::MayCloseAll()) co_return false;
    if (way.closes && leavesPlace && !co_await UnsavedWork::MayLeavePlace()) co_return false;
    if (isOutdated()) co_return false;
    // Who leaves the place leaves its screens with it. Else some may be closing already.
    if (way.follows && wanted != SceneChange::Wanted::OtherPlace) co_await AllClosed();
    if (way.goesHome && !isOutdated()) {
        SceneChange::To("home");
        // To only records the wish; the empty state tells that the change home is over, whether or
        // not it succeeded.
        co_await engine::Until([&] { return !state->wish || isOutdated(); });
    }
    co_return way.follows && !isOutdated();
}

Routine MakeWay(SceneChange::Wanted wanted, std::function<void()> follow,
                std::function<void()> refused) {
    const int wish = ++state->wanted;
    // At once: the new wish may open the same screen.
    if (auto former = std::exchange(state->refused, std::move(refused))) former();
    const bool hasWay = co_await HasWay(wanted, wish);
    // The newer wish has already called this one's refusal, and the refusal now in the state
    // belongs to that newer wish.
    if (wish != state->wanted) co_return;
    // Emptied before follow is called, so that a wish made inside follow doesn't refuse this one
    // afterwards.
    auto refusal = std::exchange(state->refused, {});
    if (hasWay) {
        follow();
    } else if (refusal) {
        refusal();
    }
}

}  // namespace

void SceneChange::Want(Wanted wanted, std::function<void()> follow, std::function<void()> refused) {
    UserSession::Hear([wanted, follow = std::move(follow), refused = std::move(refused)] {
        engine::Dispatcher::Start(MakeWay(wanted, follow, refused));
    });
}

int SceneChange::Wishes() { return state->wanted; }

// --- Scenes ----------------------------------------------------------------------------------------

void QuveloApplication::LoadSceneAsync(std::string sceneName, Scenes::Mode mode) {
    // Only a change that replaces the scene goes through the wishes. Other modes load at once,
    // beside whatever is being followed.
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
    // Noted before loading, while the old scene is still active; LoadBackSceneAsync returns to it.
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
