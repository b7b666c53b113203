#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/Math.h"

/// The product's own colours, and those that the service writes.
class QuveloColor {
public:
    enum class Names : int32_t { Highlight = 0, Red = 1, Black = 100, White = 200 };

    /// White for an unknown name.
    static constexpr engine::Color GetColor(Names name) {
        switch (name) {
            case Names::Highlight: return {0x5C / 255.0F, 0x46 / 255.0F, 1, 1};
            case Names::Red: return {1, 64 / 255.0F, 100 / 255.0F, 1};
            case Names::Black: return {0, 0, 0, 1};
            case Names::White: break;
        }
        return {1, 1, 1, 1};
    }
    /// Of hex digits without "#"; white for anything else.
    static engine::Color ParseColor(std::string_view digits) {
        return engine::Color::Parse("#" + std::string(digits)).value_or(GetColor(Names::White));
    }
};
