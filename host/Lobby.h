#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <span>

#include "engine/shell/ShellRecord.h"
#include "host/PhoneBoxes.h"

/// Lets friends find whoever is at home: while a game server runs the user waits in its lobby, and what comes from there,
/// invitations and questions, is asked in a box.
class Lobby {
public:
    /// `isOpen` tells whether a server runs; `changed` hears that, at first and whenever it is no longer so.
    Lobby(engine::ShellRecord& shell, PhoneBoxes& boxes, std::function<bool()> isOpen,
          std::function<void(bool)> changed);

    /// The user has come home.
    void Begin();
    /// Once a frame at home.
    void Update();

private:
    using Clock = std::chrono::steady_clock;
    using Values = std::span<const engine::ShellValue>;

    void ShowInvitation(Values values);
    void ShowQuestion(Values values);

    engine::ShellRecord& shell_;
    PhoneBoxes& boxes_;
    std::function<bool()> isOpen_;
    std::function<void(bool)> changed_;
    std::optional<bool> wasOpen_;
    Clock::time_point nextLook_;
};
