#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Tells that a gesture is only tried out, while the avatar makes it.
class WorldGesturePreviewPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> message;
};

}  // namespace QuveloWorld
