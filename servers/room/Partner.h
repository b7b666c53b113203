#pragma once

#include <string>

/// A member's note: whom they talk to in private; "" for nobody.
struct Partner : std::string {};
