#pragma once

#include <string>
#include <string_view>

#include "engine/base/Event.h"
#include "engine/base/Files.h"
#include "engine/base/Key.h"

/// Whose settings and files lie open on this phone. Each user finds his own again, and nobody else's. After a restart
/// it is the one who was there last, until an account comes.
class PhoneUser {
public:
    static bool Is(std::string_view id);
    /// Who is new here goes on with what has no owner yet. `stays`: a guest has signed up, and what he made is his.
    static void SignIn(const std::string& id, bool stays = false);
    static void SignOut();
    /// Other settings count from now on.
    static engine::Event<>& Changed();

    /// Under which a setting of his is stored.
    static engine::Key Key(const engine::Key& key);
    /// For his files; it may not be there yet.
    static engine::Files::Path Folder();
};
