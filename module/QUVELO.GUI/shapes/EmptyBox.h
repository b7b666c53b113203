#pragma once

#include "engine/ui/Graphic.h"

/// Takes room and touches and shows nothing.
class EmptyBox : public engine::Graphic {
public:
    void OnFill(engine::UiMesh&) override {}

protected:
    bool HasChanged(float) override { return false; }
};
