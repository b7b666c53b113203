#pragma once

#include <string_view>

namespace QuveloWorld {

/// The feature that shows the buttons over the world.
class IWorldHud {
public:
    virtual ~IWorldHud() = default;
    /// Whether the element has a place now, by what the user is doing; a panel may cover it all the same.
    virtual bool Has(std::string_view element) const = 0;
};

}  // namespace QuveloWorld
