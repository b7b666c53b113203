#pragma once

#include "engine/ui/Picture.h"

/// Shows the user's avatar in a square; it draws only as long as this is shown.
class QuveloMainContextRenderer : public engine::Picture {
public:
    void OnEnable() override;
    void OnDisable() override;
};
