#pragma once

#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/DataAsset.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// A thing for the left hand. Its name is the object's id.
class WorldAttachObjectSetting : public engine::DataAsset {
public:
    /// Its key in the common pool.
    std::string attach;
    /// How likely it is, compared with others that stand to choice.
    float rate = 0;
    // How the arm holds it: 0 to 1.
    float leftHandGrip = 0;
    float leftHandTwisted = 0;
    float leftArmWeight = 0;
};

/// What a player holds: an object of the map or an item, which is seen in place of the object. Who makes a gesture,
/// swims or flies has empty hands meanwhile.
class AvatarHands : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// Null: nothing.
    void LoadAttachObject(const std::string& objectId, const WorldAttachObjectSetting* setting);
    /// As long as the source lives, unless it takes that back. Of several the latest counts.
    void LoadAttachItem(const engine::Tracked& source, const std::string& itemKey,
                        const WorldAttachObjectSetting* setting);
    void UnloadAttachItem(const engine::Tracked& source);
    /// By the key in the pool, as maps ask for it.
    bool HasAttach(std::string_view attach) const;
    /// "" for none.
    const std::string& AttachObject() const { return object_.id; }
    /// The same, "" while it isn't seen.
    std::string SeenObject() const { return areNeeded_ || item_.setting ? "" : object_.id; }
    const std::string& AttachItem() const { return item_.id; }
    /// One of the two is another one; it has its new value.
    engine::Event<> changed;
    /// Nothing is seen in them while somebody needs them, or until that ends.
    void Free(const engine::Tracked& who, bool needed);

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnFrame() override;

private:
    struct Held {
        std::string id;
        engine::Shared<const WorldAttachObjectSetting> setting;
        VezeZurozu::Net::PoolSlot model;
    };
    struct Laid {
        engine::Ref<const engine::Tracked> source;
        std::string id;
        engine::Shared<const WorldAttachObjectSetting> setting;
    };
    void Take(Held& held, const std::string& id, const WorldAttachObjectSetting* setting);
    void LoadModel(Held& held);
    bool AreNeeded();
    void Show();
    void Hold(const WorldAttachObjectSetting* setting);

    Held object_;
    Held item_;
    /// Items that were laid there; the last one is in the hand.
    std::vector<Laid> laid_;
    std::vector<engine::Ref<const engine::Tracked>> needers_;
    bool areNeeded_ = false;
    /// The source of one of the two layers that hold something; the other one's is this.
    engine::Scope grip_;
};

}  // namespace QuveloWorld
