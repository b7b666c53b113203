#pragma once

#include "engine/ui/Picture.h"
#include "module/app/world/item/Reward.h"

namespace QuveloWorld {

/// Shows what a reward looks like.
class RewardPicture : public engine::Component {
public:
    engine::Ref<engine::SceneObject> coin;
    engine::Ref<engine::SceneObject> vokk;
    /// For everything else.
    engine::Ref<engine::Picture> picture;

    void Show(const Reward::View& view) const;
    /// A picture of the content, as "Item/Cake".
    void ShowPicture(const std::string& key) const;

private:
    void Switch(const engine::SceneObject* shown) const;
};

}  // namespace QuveloWorld
