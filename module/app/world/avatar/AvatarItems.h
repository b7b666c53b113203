#pragma once

#include <map>
#include <string>

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// The models of items that a player has on; they come again with each new avatar.
class AvatarItems : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// `resource` is that of the item's row: "FX_SuperJump".
    void Show(const std::string& item, const std::string& resource);
    void Remove(const std::string& item);
    /// Nobody sees it.
    void Clear() { items_.clear(); }

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    struct Item {
        std::string resource;
        VezeZurozu::Net::PoolSlot model;
    };
    void Load(const std::string& key, Item& item, bool isNew);
    void Mount(engine::SceneObject& model, const std::string& key, bool isNew) const;

    std::map<std::string, Item> items_;
    bool hasAvatar_ = false;
};

}  // namespace QuveloWorld
