#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace VezeZurozu::Net {

/// Puts a text of the worlds into the label beside it, once, cut to a width.
class FixedWidthEllipsisLocalizedTextSetter : public engine::Component {
public:
    std::string localizedKey;
    std::string ellipsisText = "...";
    int width = 0;

    void OnStart() override;
};

/// The same, cut to the label's own width less a space, again whenever that width changes.
class VariableWidthEllipsisLocalizedTextSetter : public engine::Component {
public:
    std::string localizedKey;
    std::string ellipsisText = "...";
    int space = 0;

    void OnStart() override;
};

}  // namespace VezeZurozu::Net
