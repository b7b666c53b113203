#pragma once

#include <string>
#include "engine/scene/Component.h"

/// Writes a text from the table into the label beside it, once.
class LocalizationTextHelper : public engine::Component {
public:
    std::string key;
    void OnCreate() override;
};
