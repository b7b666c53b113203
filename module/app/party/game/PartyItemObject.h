#pragma once

#include <functional>
#include <string>

#include "engine/animation/Humanoid.h"
#include "module/app/party/avatar/QuveloLoadingContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloParty {

/// Something that an avatar wears in a game; stands on its template.
class PartyItemObject : public engine::Component {
public:
    /// At that bone, else below the player.
    bool useBoneTransform = true;
    engine::HumanBone container = engine::HumanBone::Spine;
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;
    /// Effects at the player when it comes and goes; "" for none.
    std::string fxOnAttach;
    engine::Vector3 fxOnAttachPosition;
    std::string fxOnRemove = "FX_WItem_Init";
    engine::Vector3 fxOnRemovePosition;

    /// What one player wears. Gives it back in its end, without an effect.
    class Container {
    public:
        /// In place of what was there. `onLoad` isn't called when the item can't be had.
        void Load(const QuveloLoadingContainer& wearer, const std::string& key,
                  std::function<void(engine::SceneObject&)> onLoad = {});
        /// With the item's effect.
        void Unload();
        void Clear() { item_.Clear(); }
        void Show(bool value);
        /// Null while it comes.
        engine::SceneObject* Item() const { return item_.Get(); }

    private:
        void PutOn(engine::SceneObject& item) const;

        engine::Ref<const QuveloLoadingContainer> wearer_;
        VezeZurozu::Net::PoolSlot item_;
        bool isShown_ = true;
    };
};

}  // namespace QuveloParty
