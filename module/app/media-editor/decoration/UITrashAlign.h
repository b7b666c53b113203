#pragma once

#include "engine/ui/UiRect.h"

/// Keeps the bar with the trash below the preview, and down to the screen's edge.
class UITrashAlign : public engine::Component {
public:
    engine::Ref<engine::UiRect> preview;

    void OnStart() override;

private:
    void Align(float baseHeight) const;
};
