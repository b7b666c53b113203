#pragma once

#include <functional>
#include <string>

namespace VezeZurozu::Net {

/// What the foundation asks of the folders above it. They install their answers at start-up; until then
/// the plain ones here count.
struct Environment {
    std::function<bool()> debugMode = [] { return false; };
    /// As the runtime settings name them, "GLOBAL" and "INHOUSE" say.
    std::function<std::string()> region = [] { return std::string(); };
    std::function<std::string()> mode = [] { return std::string(); };
    std::function<std::string()> countryCode = [] { return std::string(); };
    std::function<std::string()> appVersion = [] { return std::string(); };
    std::function<std::string()> requestLanguage = [] { return std::string(); };
    std::function<std::string()> userId = [] { return std::string("defaultId"); };
    /// The remote world properties' bound of the breadcrumb trail.
    std::function<int()> maxBreadcrumbs = [] { return 0; };
    /// The log service: a project key and the address it collects at; settings of the build.
    std::function<std::string()> logServiceKey = [] { return std::string(); };
    std::function<std::string()> logServiceHost = [] { return std::string(); };

    static Environment& Now();
};

}  // namespace VezeZurozu::Net
