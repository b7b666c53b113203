#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <stdexcept>
#include <thread>

#include "engine/audio/Sound.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Motion.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Window.h"
#include "host/FrameTimes.h"
#include "host/FriendlyPhone.h"
#include "host/KeyboardLine.h"
#include "host/Options.h"
#include "host/PhoneRecorder.h"
#include "host/Script.h"
#include "host/ShellCatalogue.h"
#include "host/Values.h"
#include "module/app/shell/Module.h"
#include "servers/service/Service.h"

namespace {

constexpr int failed = 1;
constexpr int wrongOptions = 2;

/// Without a script the host does what the shell's home button does.
constexpr const char* openHome = R"({"wait":{"method":"onInitialize"}}
{"call":"scene.NativeProxySchemeSceneHandler.open","args":["quvelo://home"]})";

std::string ReadFile(const std::filesystem::path& path) {
    auto text = engine::Files::ReadText(path);
    if (!text) throw std::invalid_argument(text.Error().text);
    return *text;
}

/// Hands the window's events to the device; false when the user closed it.
bool TakeEvents(engine::Window& window) {
    using Kind = engine::WindowEvent::Kind;
    for (const engine::WindowEvent& event : window.TakeEvents()) {
        switch (event.kind) {
            case Kind::Press: engine::Input::Press(0, event.place); break;
            case Kind::Move: engine::Input::Move(0, event.place); break;
            case Kind::Release: engine::Input::Release(0); break;
            case Kind::Wheel: engine::Input::TurnWheel(event.place, event.turn); break;
            case Kind::Back: engine::Input::PressBack(); break;
            case Kind::Text: engine::Keyboard::Type(event.text); break;
            case Kind::Enter: engine::Keyboard::Type("\n"); break;
            case Kind::Erase: engine::Keyboard::Erase(); break;
            case Kind::Close: return false;
            default: break;
        }
    }
    return true;
}

/// As the application does at its start.
void TellService(engine::ShellRecord& shell, const Service& service) {
    for (const char* host :
         {"setCoreHost", "setFrontGatewayProxyHost", "setWorldWebHost", "setCDNHost"}) {
        shell.CallModule(std::string("service.NativeProxyServiceHandler.") + host,
                         service.Address());
    }
    shell.CallModule("service.NativeProxyServiceHandler.setWorldApiHost", "worlds");
    shell.CallModule("service.NativeProxyServiceHandler.setNotices", service.Notices());
}

class Pace {
public:
    void WaitForNextFrame(int fps) {
        if (fps <= 0) return;
        next_ += std::chrono::nanoseconds(1'000'000'000 / fps);
        next_ = std::max(next_, std::chrono::steady_clock::now() - std::chrono::milliseconds(100));
        std::this_thread::sleep_until(next_);
    }

private:
    std::chrono::steady_clock::time_point next_ = std::chrono::steady_clock::now();
};

int Run(const Options& options) {
    engine::Files::SetRoot(options.data);
    engine::ShellRecord shell;
    FriendlyPhone phone(shell);
    PhoneRecorder recorder(shell);
    ShellCatalogue catalogue(shell, "host/catalogue.json");
    std::ofstream record;
    if (options.record) record.open(*options.record);
    if (options.record && !record)
        throw std::invalid_argument("can't write " + options.record->string());
    shell.recorded = [&](const engine::ShellRecord::Entry& entry) {
        if (record.is_open()) record << RecordLine(entry) << std::endl;
    };

    engine::WorldOptions module = ModuleOptions();
    module.shell = &shell;
    std::optional<Script> script;
    engine::World world(module);
    // The size of the device held upright; a wide one is held sideways.
    auto [shorter, longer] = std::minmax(options.width, options.height);
    engine::Screen::SetSize(shorter, longer);
    if (options.width > options.height) engine::Motion::Hold(engine::Orientation::LandscapeLeft);
    engine::Screen::SetFrameRate(options.fps);
    engine::Device::Opened().Add(engine::Always(), [&shell](const std::string& url) {
        engine::Log::Info("the phone opens " + url);
        const engine::ShellValue opened(url);
        shell.Call("phone", "openUrl", {&opened, 1});
    });
    if (options.answers) {
        Script answers(ReadFile(*options.answers), shell, phone, world);
        answers.Step();
        if (!answers.Done()) throw std::invalid_argument("--answers takes only answers");
    }
    script.emplace(options.script ? ReadFile(*options.script) : openHome, shell, phone, world);

    std::optional<FrameTimes> times;
    if (options.frames) times.emplace(*options.frames);
    Service service;
    world.Step();
    TellService(shell, service);
    std::unique_ptr<engine::Window> window;
    if (!options.headless) window = engine::Window::Open("Quvelo");
    if (window) engine::Mix::OpenSpeakers();
    Pace pace;
    KeyboardLine keyboard;
    while (world.Step()) {
        if (times) times->EndFrame();
        keyboard.Update();
        script->Step();
        if (script->Quit() || (options.script && script->Done())) return 0;
        if (window && !TakeEvents(*window)) return 0;
        if (window) window->Show();
        // The module chooses its rate, up to what the device can do.
        pace.WaitForNextFrame(std::min(options.fps, engine::Screen::FrameRate()));
    }
    if (options.script && !script->Done())
        throw std::runtime_error("the module quit before the script's end");
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        Options options = Options::Read(count, arguments);
        if (options.help) {
            std::cout << "./run [options]\n" << Options::usage;
            return 0;
        }
        return Run(options);
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n" << Options::usage;
        return wrongOptions;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return failed;
    }
}
