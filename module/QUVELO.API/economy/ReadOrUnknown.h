#pragma once

#include <string_view>

#include "engine/base/Enum.h"

/// The service writes enums by their names, in any letter case.
template <typename E>
E ReadOrUnknown(std::string_view text) {
    return engine::ReadEnum<E>(text, engine::LetterCase::Any).value_or(E::Unknown);
}
