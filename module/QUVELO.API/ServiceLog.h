#pragma once

#include <string>
#include <string_view>

/// What of the service's traffic may stand in a log.
class ServiceLog {
public:
    /// JSON with "***" in place of passwords, codes, receipts and tokens. Of other texts only the length.
    static std::string WithoutSecrets(std::string_view text);
};
