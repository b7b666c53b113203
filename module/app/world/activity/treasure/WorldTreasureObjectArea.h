#pragma once

#include <string>
#include <vector>

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// A place where a treasure chest may turn up. The server knows it by its number in the map.
class WorldTreasureObjectArea : public WorldObjectArea {
public:
    /// How a kind of chest looks here.
    struct Resource {
        /// "" for the usual one.
        std::string levelKey;
        engine::Ref<engine::SceneObject> resource;
    };
    /// Without any, what stands on this object is the chest.
    std::vector<Resource> level;

    bool isActivated() const { return isActivated_; }
    /// A kind that has no look here is taken from the common pool; "" is any that has one.
    void SetActive(bool active, const std::string& levelKey = {});
    void PlayParticle(std::string_view effect) const;

    ICON_TYPE Icon() const override { return ICON_TYPE::TREASURE; }
    void OnClick() override;
    void OnStart() override;

    /// Null for a number without a place.
    static WorldTreasureObjectArea* Get(int index);
    static std::vector<WorldTreasureObjectArea*> All();

private:
    const Resource* FindResource(const std::string& levelKey) const;

    bool isActivated_ = false;
    int index_ = -1;
    VezeZurozu::Net::PoolSlot box_;
};

}  // namespace QuveloWorld
