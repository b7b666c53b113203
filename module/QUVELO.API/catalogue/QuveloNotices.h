#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/MessageBoxContent.h"

/// What the service has to say, by the place where it is shown.
class QuveloNotices {
public:
    /// Things of the catalogue refer to them.
    std::vector<MessageBoxContent> popups;
    std::vector<MessageBoxContent> Camera;
    std::vector<MessageBoxContent> World;
    /// Objects in worlds refer to them.
    std::vector<MessageBoxContent> WorldMessages;

    static const QuveloNotices& Instance();
    static bool IsInitialized();
    /// From the catalogue, unless they are there.
    static engine::Routine Initialize();
    /// From the shell. Throws std::invalid_argument for what is no JSON.
    static void SetNotices(std::string_view json);
};
