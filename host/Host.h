#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/graphics/Window.h"
#include "engine/shell/ShellRecord.h"
#include "engine/world/World.h"
#include "host/FilmStrip.h"
#include "host/FriendlyPhone.h"
#include "host/HomeMenu.h"
#include "host/LineFile.h"
#include "host/Lobby.h"
#include "host/Options.h"
#include "host/PhoneBoxes.h"
#include "host/PhoneRecorder.h"
#include "host/Player.h"
#include "host/Script.h"
#include "host/Servers.h"
#include "host/ShellCatalogue.h"
#include "host/StepPipe.h"
#include "servers/service/Service.h"

/// The stand-in shell: loads the module, answers it, performs steps, shows what it draws.
class Host {
public:
    /// Relative paths in steps begin in the caller's folder.
    Host(const Options& options, const Player& player, std::filesystem::path caller);

    /// Until the script or the user ends it. `tell` says something to the person at the terminal.
    void Run(const std::function<void(const std::string&)>& tell, LineFile* record);

private:
    /// That one counts in place of our own.
    void Visit(const std::string& service);
    engine::Window::Part Place() const;
    bool TakeEvents();
    void PressBack();
    void SetUpDevice();
    void ReadScript();
    /// Throws when a step of a file has failed; others are told, and it goes on.
    void Perform(const std::function<void()>& steps);
    void TakePipedSteps();
    /// Shows what people have changed in templates.
    void TakeEdits();
    bool IsOver() const;

    const Options& options_;
    const Player& player_;
    std::filesystem::path caller_;
    std::function<void(const std::string&)> tell_;
    engine::ShellRecord shell_;
    FriendlyPhone phone_{shell_};
    PhoneRecorder recorder_{shell_};
    ShellCatalogue catalogue_{shell_, "host/catalogue.json"};
    Servers servers_;
    PhoneBoxes boxes_;
    // The module may call them until its end.
    std::optional<Script> script_;
    std::optional<HomeMenu> menu_;
    std::optional<Lobby> lobby_;
    engine::World world_;
    Service service_;
    /// Another service, while the user is away from home.
    std::string visited_;
    std::optional<FilmStrip> film_;
    std::unique_ptr<engine::Window> window_;
    StepPipe pipe_;
    /// The file's last step is done; what follows are the menu's.
    bool hasEnded_ = false;
    /// A piped step is under way.
    bool isAsked_ = false;
};
