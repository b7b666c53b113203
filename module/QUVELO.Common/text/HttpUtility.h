#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/net/Url.h"

class HttpUtility {
public:
    struct AnyCase {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };
    using QueryStrings = std::map<std::string, std::string, AnyCase>;

    /// Parameters with a name and a value; equal names are joined with ",".
    static QueryStrings GetQueryStrings(const engine::Url& url);
};
