#pragma once

#include <string>
#include <string_view>

#include "engine/base/Math.h"

/// Of hex digits without "#", as the service writes colours; white for anything else.
inline engine::Color HexColor(std::string_view digits) {
    return engine::Color::Parse("#" + std::string(digits)).value_or(engine::Color{1, 1, 1, 1});
}
