#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"

namespace VezeZurozu::Net::World {

/// From whom the user takes invitations.
enum class InviteMode : int32_t { FOLLOWING, ALL, NO };

/// A question to the user; the keys of its texts are read already.
struct Question {
    std::string title;
    std::string text;
    std::string confirm;
    /// "" for a notice.
    std::string cancel;
    /// Whether it was confirmed. Any thread.
    std::function<void(bool)> answered = [](bool) {};

    /// With the usual title and buttons.
    static Question Of(std::string text, std::function<void(bool)> answered);
};

/// What the lobby's connection asks of the features around it. They install their answers at start-up; until then
/// the plain ones here count.
struct LobbyFeatures {
    /// Brings the lists of maps and events; anew from the service when asked to.
    std::function<engine::Routine(bool update)> loadWorldContents = [](bool) { return Nothing(); };
    /// The lists of visited and favourite maps belong to the former user.
    std::function<void()> forgetMapLists = [] {};
    /// Maps, search filter and settings of new rooms belong to the former region.
    std::function<void()> forgetMapSearch = [] {};
    std::function<InviteMode()> inviteMode = [] { return InviteMode::FOLLOWING; };
    /// How many may be in a room of that map on this device.
    std::function<int(const std::string& mapCode)> roomCapacity = [](const std::string&) {
        return 0;
    };

    static LobbyFeatures& Now();
    /// On the shell's own screen.
    static bool IsAtHome();
    /// Where the user is: over the home screen, which is the shell's, that one asks.
    static void Ask(Question question);

private:
    static engine::Routine Nothing() { co_return; }
};

}  // namespace VezeZurozu::Net::World
