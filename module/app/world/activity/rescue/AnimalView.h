#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/Picture.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld::Game {

/// An animal that turns on a small stage, shown by the picture beside it.
class AnimalView : public engine::Component {
public:
    /// Has a camera, and an object "Place" for the animal.
    engine::Shared<engine::Template> stage;

    void Show(const std::string& animal, int32_t level);
    /// For one that isn't rescued yet.
    void SetGray(bool isGray) const;

    void OnDestroy() override;

private:
    engine::Ref<engine::SceneObject> standing_;
    std::string animal_;
    int32_t level_ = 0;
    VezeZurozu::Net::PoolSlot model_;
};

}  // namespace QuveloWorld::Game
