#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace Quvelo {

class QuveloContext;

/// Lets a strand of hair or a ribbon swing behind the avatar's moves: this bone and those right below it.
class SwingBone : public engine::Component {
public:
    /// Bones that swing have this in their names, and after it how much: "tail_physics_5_30_50". The numbers say
    /// how fast the bone follows a move, a turn, and back to where it rests. With a fourth one it rests hanging down, up
    /// to so many degrees from where the model has it.
    static constexpr std::string_view Mark = "_physics";

    engine::Ref<QuveloContext> context;

    /// Below 1 all of them lag less behind; 0 not at all.
    static void SetVelocityScale(float scale);
    /// Back to rest, as if nothing had moved.
    void Reset();

    /// After the avatars' own bones, before the cameras.
    static constexpr int Order = 50;
    void OnStart() override;
    void OnLateFrame() override;

private:
    struct Node {
        engine::Ref<engine::SceneObject> bone;
        engine::Quaternion initialRotation{1, 0, 0, 0};
        engine::Quaternion lastRotation{1, 0, 0, 0};
        engine::Vector3 lastPosition{0, 0, 0};
    };
    void ReadDrags();
    void Swing(Node& node, engine::Vector3 above) const;
    /// How a bone rests now, below its parent.
    engine::Quaternion RestOf(const Node& node) const;

    std::vector<Node> nodes_;
    float drag_ = 5;
    float angularDrag_ = 30;
    float restoreDrag_ = 50;
    float hangs_ = 0;
};

}  // namespace Quvelo
