#pragma once

#include <exception>
#include <string>

#include "engine/base/Ref.h"

namespace engine::detail {

/// For log lines: the type's name, and the object's for what belongs to one.
std::string Describe(const Tracked* thing);
std::string Describe(const std::exception_ptr& error);

}  // namespace engine::detail
