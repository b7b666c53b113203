/*
 * Runs a module in place of its application, from set-up to the last frame. The constructor joins
 * script, menu, lobby and servers through callbacks, and `Run` then queues the first steps and
 * drives the frames. In a frame the world steps first, then the script, the pipe's lines, the
 * menu, the lobby at home and the window's events. Steps from a file, a pipe, the menu or a key
 * press all go through the one `script_`, and `Perform` decides who hears of a failure. `visited_`
 * holds another service's address from `Visit` until the user comes home.
 */
#include "host/Host.h"

#include <algorithm>
#include <csignal>
#include <stdexcept>
#include <thread>

#include "engine/audio/Sound.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Motion.h"
#include "engine/device/Screen.h"
#include "engine/scene/Edits.h"
#include "engine/shell/ShellMethods.h"
#include "host/Buttons.h"
#include "host/FrameTimes.h"
#include "host/KeyboardLine.h"
#include "host/Values.h"
#include "module/app/shell/Module.h"

namespace {

/// How the record tells what opened in other applications.
const engine::ShellMethods phone(R"(
    phone
        openUrl(text)
)");

/// Ctrl+C, where no script has an end.
volatile std::sig_atomic_t interrupted = 0;

std::string ReadFile(const std::filesystem::path& path) {
    auto text = engine::Files::ReadText(path);
    if (!text) throw std::invalid_argument(text.Error().text);
    return *text;
}

// Uses finger 1 because the window's pointer is finger 0 in `TakeEvents`: a jump during a drag
// must not end that drag. Without such a button on the screen nothing is pressed.
void Tap(const std::string& button) {
    constexpr int finger = 1;
    auto place = FindButton(button);
    if (!place) return;
    engine::Input::Press(finger, *place);
    engine::Input::Release(finger);
}

/// As the application does at its start.
void TellService(engine::ShellRecord& shell, FriendlyPhone& phone, const std::string& address) {
    // Kept here as well because the step "trouble" posts to `phone.service`, so it follows the
    // module to another service.
    phone.service = address;
    for (const char* host :
         {"setCoreHost", "setFrontGatewayProxyHost", "setWorldWebHost", "setCDNHost"}) {
        shell.CallModule(std::string("service.NativeProxyServiceHandler.") + host, address);
    }
}

// Keeps a steady rate by counting from the last deadline, not from now, so a frame that came late
// is made up for by shorter waits after it.
class Pace {
public:
    void WaitForNextFrame(int fps) {
        // A rate of zero or less means no waiting, and must not reach the division below.
        if (fps <= 0) return;
        next_ += std::chrono::nanoseconds(1'000'000'000 / fps);
        // Limits the debt to 100 ms. At 30 frames a second a frame lasts 33.3 ms, so after a stall
        // of two seconds about three frames run without a wait, not sixty.
        next_ = std::max(next_, std::chrono::steady_clock::now() - std::chrono::milliseconds(100));
        std::this_thread::sleep_until(next_);
    }

private:
    std::chrono::steady_clock::time_point next_ = std::chrono::steady_clock::now();
};

// Called while the host's members are being initialized: `shell_` is declared before `world_`, so
// it already exists when its address is taken here.
engine::WorldOptions ModuleOf(engine::ShellRecord& shell) {
    engine::WorldOptions module = ModuleOptions();
    module.shell = &shell;
    return module;
}

}  // namespace

Host::Host(const Options& options, const Player& player, std::filesystem::path caller)
    : options_(options),
      player_(player),
      caller_(caller),
      servers_(std::filesystem::canonical("/proc/self/exe").parent_path()),
      world_(ModuleOf(shell_)) {
    // Script, menu and lobby are filled here, not in the list above, because they are declared
    // before `world_`, which the script needs. That order also ends the world before them.
    // `caller` may be moved now, since `caller_` has its own copy.
    script_.emplace(shell_, phone_, world_, std::move(caller));
    // Runs when the user is home again, and uses `lobby_`, which is filled further down: it must
    // not be called before the constructor has ended. `visited_` is emptied as it is handed over,
    // so the same visit isn't reported twice.
    menu_.emplace(*script_, shell_, player, [this] {
        if (!visited_.empty()) service_.Meet(std::exchange(visited_, ""));
        // This also brings the module back from a visited service: after `Begin` the lobby's next
        // look counts as a change, which calls the second function given to it below.
        lobby_->Begin();
        shell_.CallModule("service.NativeProxyServiceHandler.setTestMode", false);
    });
    // The room server's, as the menu starts it.
    constexpr int roomService = 50053;
    // The first function is asked at each look whether the room server answers; the second runs
    // when that has changed, or at the first look after `Begin`.
    lobby_.emplace(
        shell_, boxes_, [] { return Servers::Answers(roomService); },
        [this](bool isOpen) {
            if (isOpen) {
                // Who has started it may close their window.
                servers_.Start("room-server", roomService);
                return Visit("http://127.0.0.1:" + std::to_string(roomService));
            }
            // Without a room server the module goes back to our own service.
            TellService(shell_, phone_, service_.Address());
        });
    script_->Teach("back", [this](const engine::Json&) {
        PressBack();
        return nullptr;
    });
    script_->Teach("server", [this](const engine::Json& step) {
        return servers_.Start(step["server"].AsText(), int(step["port"].AsInt()));
    });
    // The old film ends before a new one begins, even if both have the same path. Any value that
    // is not a text just ends it. An absolute path stays as it is when joined to the caller's
    // folder.
    script_->Teach("film", [this](const engine::Json& step) {
        film_.reset();
        if (step["film"].IsText()) film_.emplace(caller_ / step["film"].Text());
        return nullptr;
    });
    // Posts to the service the module was last told of, which may be a visited one. The reply is
    // dropped.
    script_->Teach("trouble", [this](const engine::Json& step) {
        engine::Http::Send({.url = phone_.service + "/troubles",
                            .method = "POST",
                            .body = step["trouble"].AsText()})
            .Then(engine::Always(), [](const auto&) {});
        return nullptr;
    });
    script_->Teach("service", [this](const engine::Json& step) {
        Visit(step["service"].AsText());
        return nullptr;
    });
}

// Remembers the address first, so that coming home can hand it to `service_` once more.
void Host::Visit(const std::string& service) {
    visited_ = service;
    service_.Meet(service);
    TellService(shell_, phone_, service);
}

// A place from the options wins, and a player without a neighbour gets the default. Otherwise the
// number's parity decides: player 1 gets {2, 2}, player 2 gets {1, 2}, so two successive numbers
// don't cover each other.
engine::Window::Part Host::Place() const {
    if (options_.place) return *options_.place;
    if (!player_.HasNeighbour()) return {};
    return {int(player_.Number()) % 2 + 1, 2};
}

/// Hands the window's events to the device, or takes them itself; false when the user closed it.
bool Host::TakeEvents() {
    using Kind = engine::WindowEvent::Kind;
    for (const engine::WindowEvent& event : window_->TakeEvents()) {
        switch (event.kind) {
            case Kind::Press: engine::Input::Press(0, event.place); break;
            case Kind::Move: engine::Input::Move(0, event.place); break;
            case Kind::Release: engine::Input::Release(0); break;
            case Kind::Wheel: engine::Input::TurnWheel(event.place, event.turn); break;
            case Kind::Steer: engine::Input::Steer(event.turn); break;
            case Kind::Jump:
                // While the keyboard is open, Space belongs to the text and must not make the
                // figure jump too.
                if (engine::Keyboard::Now() != engine::Keyboard::State::Visible) Tap("Jump");
                break;
            case Kind::Back: PressBack(); break;
            case Kind::Inspect: script_->Add(R"({"tree":"tree.json"})"); break;
            case Kind::Text: engine::Keyboard::Type(event.text); break;
            case Kind::Enter: engine::Keyboard::Type("\n"); break;
            case Kind::Erase: engine::Keyboard::Erase(); break;
            // Leaves the rest of the events untouched, as `Run` returns at once.
            case Kind::Close: return false;
            default: break;
        }
    }
    return true;
}

// An open box gets the key first; the module hears of it only if no box took it.
void Host::PressBack() {
    if (!boxes_.TakeBack()) engine::Input::PressBack();
}

void Host::SetUpDevice() {
    // The size of the device held upright; a wide one is held sideways.
    auto [shorter, longer] = std::minmax(options_.width, options_.height);
    engine::Screen::SetSize(shorter, longer);
    // For example, 1280 by 720 gives a device of 720 by 1280 turned on its side, while 720 by 1280
    // or a square stays upright.
    if (options_.width > options_.height) engine::Motion::Hold(engine::Orientation::LandscapeLeft);
    engine::Screen::SetFrameRate(options_.fps);
    engine::Device::Now().language = options_.language;
    engine::Device::Opened().Add(engine::Always(), [this](const std::string& url) {
        engine::Log::Info("the phone opens " + url);
        const engine::ShellValue opened(url);
        shell_.Call("phone", "openUrl", {&opened, 1});
    });
}

void Host::ReadScript() {
    // The answers have to be in place before the module's first step, so they are performed here,
    // in one go. A step that would need further frames leaves the script undone and is refused.
    if (options_.answers) {
        script_->Add(ReadFile(*options_.answers));
        script_->Step();
        if (!script_->Done()) throw std::invalid_argument("--answers takes only answers");
    }
    if (options_.script) script_->Add(ReadFile(*options_.script));
    if (!options_.script && !options_.piped) script_->Add(R"({"menu":true,"seconds":300})");
}

// A failing step of the script's file leaves `Run` as an exception. Once the file has ended, or
// without one, the script is stopped, the failure is told and the frames go on.
void Host::Perform(const std::function<void()>& steps) {
    try {
        steps();
    } catch (const std::exception& error) {
        if (options_.script && !hasEnded_) throw;
        script_->Stop();
        // Line breaks become spaces, so that a failure stays one line for whoever reads the
        // answers.
        const std::string failure = "failed: " + engine::Text::Replace(error.what(), "\n", " ");
        // A pipe has one answer for each of its steps, none for the menu's.
        if (options_.piped && !std::exchange(isAsked_, false)) return engine::Log::Info(failure);
        tell_(failure);
    }
}

// Each pass answers the line before and then takes the next, so several quick lines can be done in
// one frame. A step that needs more frames ends the loop, and its "done" follows in the frame in
// which the script is done. After a failure `isAsked_` is already false, so "failed" isn't
// followed by "done". Blank lines get no answer.
void Host::TakePipedSteps() {
    while (script_->Done()) {
        if (std::exchange(isAsked_, false)) tell_("done");
        auto line = pipe_.Next();
        if (!line) return;
        isAsked_ = !engine::Text::Trim(*line).empty();
        Perform([&] {
            script_->Add(*line);
            script_->Step();
        });
    }
}

void Host::TakeEdits() {
    for (const std::string& edit : engine::Edits::Take()) {
        engine::Log::Info(edit);
        // With a pipe, edits go to the log alone: an extra line would be taken for a step's
        // answer.
        if (!options_.piped) tell_(edit);
    }
}

bool Host::IsOver() const {
    if (script_->Quit() || interrupted) return true;
    // The pipe's end is not enough: its last step may still need frames, and its answer is told
    // before this is asked.
    if (options_.piped) return script_->Done() && pipe_.Closed();
    // Whoever has a window goes on.
    return options_.script && !window_ && script_->Done();
}

void Host::Run(const std::function<void(const std::string&)>& tell, LineFile* record) {
    tell_ = tell;
    // Set before the world's first step, so that the module's first calls are recorded too. The
    // pointer stays in `shell_` after `Run` has returned, so the record must outlive the calls. It
    // may be null.
    shell_.recorded = [record](const engine::ShellRecord::Entry& entry) {
        if (record) record->Write(RecordLine(entry));
    };
    SetUpDevice();
    ReadScript();
    std::optional<FrameTimes> times;
    if (options_.frames) times.emplace(*options_.frames);
    if (!options_.headless || options_.piped) engine::Edits::Begin();
    world_.Step();
    TellService(shell_, phone_, service_.Address());
    shell_.CallModule("service.NativeProxyServiceHandler.setWorldApiHost", "worlds");
    shell_.CallModule("service.NativeProxyServiceHandler.setNotices", service_.Notices());
    // Stays null without a display too, so everything below asks for `window_`, not for the
    // option.
    if (!options_.headless) window_ = engine::Window::Open("Quvelo", [this] { return Place(); });
    if (window_) engine::Mix::OpenSpeakers();
    if (!options_.script && !options_.piped) {
        // The handler does no more than set a flag, which `IsOver` reads once a frame; so Ctrl+C
        // ends `Run` by its normal return.
        std::signal(SIGINT, [](int) { interrupted = 1; });
        tell(window_ ? "The buttons lead everywhere; arrows steer, Space jumps, Escape goes back."
                     : "There is no display: it runs unseen. Ctrl+C ends it.");
    }
    Pace pace;
    KeyboardLine keyboard;
    while (world_.Step()) {
        if (times) times->EndFrame();
        if (film_) film_->EndFrame();
        // Stands outside `Perform`, so a record that can't be written ends the run even where
        // failed steps are forgiven.
        if (record) record->Check();
        keyboard.Update();
        Perform([this] { script_->Step(); });
        // Once true it stays true: the menu's later steps make the script undone again, but their
        // failures must not count as the file's.
        hasEnded_ = hasEnded_ || script_->Done();
        if (options_.piped) TakePipedSteps();
        menu_->Update();
        // Away from home the lobby rests, so it can't change the service under a user who is
        // elsewhere.
        if (menu_->IsShownAtHome()) lobby_->Update();
        TakeEdits();
        if (IsOver() || (window_ && !TakeEvents())) return;
        if (window_) window_->Show();
        // The module chooses its rate, up to what the device can do.
        pace.WaitForNextFrame(std::min(options_.fps, engine::Screen::FrameRate()));
    }
    // Reached only when the module itself has quit, which is a failure just for a script with
    // steps left.
    if (options_.script && !script_->Done())
        throw std::runtime_error("the module quit before the script's end");
}
