#pragma once

#include <string>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"

/// Whether worlds are open in the country where the user is. It is found out once; the service says how.
class WorldGeoLocation {
public:
    static WorldGeoLocation& Instance();
    /// The next `Instance` finds out anew.
    static void Dispose();

    engine::Routine InitalizeFromService();

    /// From the end of the first check on, whatever has come of it.
    bool IsInitialized = false;
    bool IsAvailable = false;
    /// The service's rules were read, and they say no.
    bool IsRefused = false;

    /// A text in an answer: "results:0/country" is the member of the first element. "" when it isn't there.
    static std::string GetStringValue(std::string_view json, std::string_view field);

private:
    engine::Routine Check();
    void Decide(const engine::Json& rules, const std::string& country);
};
