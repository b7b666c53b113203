/*
 * Runs the application's start-up. Work is installed under a name, and two routines, one for the
 * required and one for the optional steps, look it up by name and run it in the order of their
 * lists. Each sets a flag at its end; the watch set up in OnCreate waits for both flags, raises
 * the completed event and tells the shell. A list is looked up once, when its routine begins, so
 * work has to be installed before that.
 */
#include "module/app/application/QuveloApplication.h"

#include <map>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/samples/SchemeSampleController.h"
#include "module/host-bridge/NativeEngineFramework.h"

ENGINE_COMPONENT(QuveloApplication, "QuveloApplication", sharedCanvas, toastCanvas, loadingCanvas)

namespace {

using engine::Log;

struct State {
    engine::Ref<QuveloApplication> instance;
    std::map<std::string, QuveloApplication::Initializer> work;
};
engine::Global<State> state;

// The last slot of each list is empty and never reported: it counts in the length.
constexpr const char* requiredSteps[] = {"NativeFramework", "Screen", "UI", "Character", nullptr};
// Ten steps and the empty slot make a length of 11, so the last report of this list says 10 of 11.
constexpr const char* optionalSteps[] = {
    "Check System", "URL Schemes", "Localizations",   "WorldLobby",     "Keywords", "Analytics",
    "Platforms",    "Services",    "OfficialAccount", "Booth Contents", nullptr};

std::vector<std::optional<QuveloApplication::Initializer>> StepsOf(
    std::span<const char* const> names) {
    std::vector<std::optional<QuveloApplication::Initializer>> steps;
    for (const char* name : names) {
        // An empty slot stays in the result, so that positions and length are those of the list of
        // names.
        if (!name) {
            steps.emplace_back();
        } else if (auto found = state->work.find(name); found != state->work.end()) {
            // A copy, so installing the same name again doesn't change a list that is already
            // running.
            steps.emplace_back(found->second);
        } else {
            // A name without installed work still becomes a step: it does nothing, but its start
            // and end are reported like the others.
            steps.emplace_back(
                QuveloApplication::Initializer{.name = name, .action = {}, .enumerator = {}});
        }
    }
    return steps;
}

/// The start-up goes on with a shell that lacks the method or fails in it.
void TellShell(const std::function<void()>& call) {
    try {
        call();
    } catch (const engine::ShellError& error) {
        Log::Error(error.what());
    }
}

// Listens to initializeProgressChanged and passes each report on to the shell. A shell that fails
// here costs only the report, not the step.
void ReportStep(const std::string& name, float duration, float current, float total) {
    TellShell([&] {
        NativeProxyService::OnQuveloApplicationInitializeProcess(name, duration, current, total);
    });
}

}  // namespace

QuveloApplication* QuveloApplication::Instance() {
    // The search is repeated as long as none is known. Callers get null, with a warning, when no
    // scene holds one.
    if (!state->instance) state->instance = engine::Scenes::First<QuveloApplication>();
    if (!state->instance) Log::Warning("QuveloApplication is not founded");
    return state->instance.Get();
}

void QuveloApplication::OnCreate() {
    // Somebody may have looked for it before this.
    if (state->instance && state->instance.Get() != this)
        throw std::logic_error("QuveloApplication is Already created");
    state->instance = *this;
    Object().Survive();
    // Added before OnStart starts the lists, so the shell hears of the first step too.
    initializeProgressChanged.Add(*this, ReportStep);
    TellShell(NativeEngineFramework::PreInitialize);
    QuveloRuntimeSettings::Active().Initialize();
    TellShell([] { NativeProxyService::GetDUID(QuveloService::SetDUID); });
    NativeEngineFramework::FollowRecommendedFrameRate();
    WatchInitialized();
}

void QuveloApplication::WatchInitialized() {
    // The lists may end in either order; the later one makes the condition true. Listeners of the
    // event hear of it before the shell does.
    engine::WatchOnce(
        *this, [this] { return isRequireInitialized_ && isOptionalInitialized_; },
        [](bool done) { return done; },
        [this](bool) {
            isInitialized_ = true;
            OnInitializeCompleted.Raise();
            TellShell(NativeEngineFramework::Initialize);
            Log::Info("Application Initialize Completed.");
        });
}

void QuveloApplication::OnStart() {
    // Both lists are under way at the same time and take turns at their waits. An optional step
    // therefore can't count on a required one being done.
    Start(RunRequiredList());
    Start(RunOptionalList());
    SchemeSampleController::WatchGesture(*this);
    QuveloService::NotAuthorized().Add(*this, [](const QuveloService::Unauthorized& answer) {
        OnNotAuthorized(answer.status, answer.text);
    });
}

void QuveloApplication::OnQuit() {
    Log::Info("OnApplicationQuit");
    QuveloAnalytics::SendEventCount();
    QuveloAnalytics::SendAllDuration();
}

// --- Start-up lists --------------------------------------------------------------------------------

void QuveloApplication::Install(Initializer work) {
    std::string name = work.name;
    // Installing a name a second time replaces the earlier work. The name is copied beforehand
    // because the work is moved away in this call.
    state->work.insert_or_assign(name, std::move(work));
}

engine::Routine QuveloApplication::RunRequiredList() {
    co_await InitializeProcess(StepsOf(requiredSteps));
    isRequireInitialized_ = true;
    TellShell(NativeEngineFramework::RequireInitialize);
}

engine::Routine QuveloApplication::RunOptionalList() {
    co_await InitializeProcess(StepsOf(optionalSteps));
    isOptionalInitialized_ = true;
}

engine::Routine QuveloApplication::InitializeProcess(
    std::vector<std::optional<Initializer>> initializers) {
    // Without one there is what the phone keeps.
    constexpr double patience = 4;
    // Each list waits here for itself: not at all with a network, and about 4 seconds of real time
    // without one.
    double began = engine::Time::Real();
    co_await engine::Until([began] {
        return engine::Device::Now().network != engine::Network::None ||
               engine::Time::Real() - began > patience;
    });
    auto total = float(initializers.size());
    for (size_t i = 0; i < initializers.size(); ++i) {
        if (!initializers[i]) continue;
        // The reference stays valid across the waits below, since the list is a by-value parameter
        // and lives as long as the routine.
        const Initializer& step = *initializers[i];
        auto position = float(i + 1);
        // A duration of -1 means that the step begins; the second report carries the measured
        // milliseconds. In the required list "Screen" is reported as 2 of 5, both times.
        initializeProgressChanged.Raise(step.name, -1, position, total);
        Quvelo::StopwatchLogger stopwatch(step.name);
        // The action runs to its end before the enumerator is awaited, and the measured time
        // covers both.
        if (step.action) step.action();
        if (step.enumerator) co_await step.enumerator();
        initializeProgressChanged.Raise(step.name, float(stopwatch.ElapsedMilliseconds()), position,
                                        total);
    }
}

// --- Too many devices ------------------------------------------------------------------------------

void QuveloApplication::OnNotAuthorized(int status, const std::string& text) {
    constexpr std::string_view tooManyDevices = "30413";
    auto json = status == 401 ? engine::Json::Parse(text) : engine::Json();
    // Only a 401 whose body has this error code, as text, explains itself with a toast. The logout
    // request below goes out for any status.
    if (json && (*json)["errorCode"] == engine::Json(tooManyDevices)) {
        Toast::Show(Toast::Type::Error, Localization::Get("LOGOUT_TOOMANY_DEVICE"));
    }
    NativeProxyService::OnLogoutRequest();
}
