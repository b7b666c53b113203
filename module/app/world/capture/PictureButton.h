#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// On a screen that is worth being posted: takes a picture of it, without itself.
class PictureButton : public engine::Component {
public:
    void OnCreate() override;
    /// Where nothing takes pictures it isn't there.
    void OnStart() override;

private:
    engine::Routine Take();
};

}  // namespace QuveloWorld
