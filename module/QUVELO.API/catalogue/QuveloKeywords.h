#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

/// What people see in place of the catalogue's keywords.
class QuveloKeywords {
public:
    static bool IsInitialized();
    static engine::Routine Initialize();
    /// In any letter case; the keyword itself when nothing is known for it.
    static std::string Get(std::string_view keyword);
};
