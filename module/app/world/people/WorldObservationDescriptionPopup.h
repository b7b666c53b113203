#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// One line about whom or what somebody watches who doesn't play.
class WorldObservationDescriptionPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> description;

    void SetDescription(const std::string& text) { description->text = text; }
};

}  // namespace QuveloWorld
