#pragma once

#include <string>
#include <string_view>

namespace engine {

/// What people write and read: without broken characters, control characters, what turns the order of all that follows,
/// and marks that reach over the screen. A line break becomes a blank unless there are several lines. Any thread.
std::string PlainText(std::string_view text, bool severalLines);

}  // namespace engine
