#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "module/QUVELO/body/BoneStore.h"
#include "module/QUVELO/body/QuveloBlendShapeExpressionCache.h"

namespace Quvelo {

/// Everything that changes a figure beyond its animation: bones that are moved, shapes that clothes take over from
/// the body, and the part of the body that clothes hide. It is collected anew with each change of the figure, and put
/// on top of the animation in each frame.
class QuveloModifierContext {
public:
    explicit QuveloModifierContext(engine::SkinnedModel& body);

    // --- Collecting

    /// Forgets what was collected.
    void Begin();
    /// Moves the bone by so much. Several moves of one bone are combined.
    void AttachTransform(engine::SceneObject& bone, const LocalPose& by);
    /// The figure's shape takes the weight of the body's; a number that the body doesn't have is ignored.
    void AttachBlendShape(engine::SkinnedModel& figure, size_t shape, int bodyShape);
    /// Shapes that say how cloth lies on the thighs: when both are raised, and when the left or the right one is far
    /// ahead.
    static constexpr std::array<std::string_view, 3> laps{"lap", "strideLeft", "strideRight"};
    static bool IsLap(const engine::Shape& shape) {
        return std::ranges::find(laps, shape.name) != laps.end();
    }
    /// The figure's shape, one of those, grows as its wearer's thighs move, and is whole for who sits or runs.
    void AttachLap(engine::SkinnedModel& figure, size_t shape);
    /// The target stands in its parent as the bone does.
    void AttachJointMapping(engine::SceneObject& bone, engine::SceneObject& target);
    /// Corners of the body that nobody sees; throws for one that it doesn't have.
    void AddBodyMask(std::span<const int32_t> corners);
    /// One for each corner of the body; empty when all of it is seen.
    const std::vector<bool>& BodyMask() const { return bodyMask_; }

    /// Where a figure's corners are now, in the world.
    static std::vector<engine::Vector3> CornersOf(engine::SkinnedModel& figure);
    /// The body's corners as they are now; worked out once until `ClearBaked`.
    const std::vector<engine::Vector3>& BodyVertices();
    void ClearBaked() { bodyVertices_.clear(); }

    // --- Each frame

    /// On top of where the bones are now; what an earlier call did is taken back first. `isKept`: `Restore` can take
    /// it back.
    void Execute(bool isKept = true);
    /// Before the animation, so that nothing adds up.
    void Restore();

    /// While it lives the figure is without all that; then it has it again.
    class Suspension {
    public:
        explicit Suspension(QuveloModifierContext& context)
            : context_(context), wasApplied_(!context.applied_.empty()) {
            context_.Restore();
        }
        ~Suspension() {
            if (wasApplied_) context_.Execute();
        }
        Suspension(const Suspension&) = delete;
        Suspension& operator=(const Suspension&) = delete;

    private:
        QuveloModifierContext& context_;
        bool wasApplied_;
    };

    QuveloBlendShapeExpressionCache expressions;
    /// Off for a figure whose face nobody sees.
    bool followsExpressions = true;

private:
    struct Proxy {
        engine::Ref<engine::SceneObject> bone;
        LocalPose by{};
        bool hasPosition = false;
        bool hasRotation = false;
        bool hasScale = false;
    };
    /// How a bone stood before.
    struct Applied {
        Proxy proxy;
        LocalPose pose;
    };
    struct Follower {
        engine::Ref<engine::SkinnedModel> figure;
        size_t shape;
        size_t bodyShape;
    };
    struct Lap {
        engine::Ref<engine::SkinnedModel> figure;
        size_t shape;
        /// Which of `laps`.
        size_t kind;
    };
    struct Joint {
        engine::Ref<engine::SceneObject> bone;
        engine::Ref<engine::SceneObject> target;
    };

    /// A bone's turn from its rest, in the world.
    engine::Quaternion TurnOf(std::string_view bone) const;
    /// How much each of `laps` shows, from 0 to 1.
    std::array<float, 3> ThighsRaised() const;

    engine::Ref<engine::SkinnedModel> body_;
    std::vector<Proxy> proxies_;
    std::vector<Follower> followers_;
    std::vector<Lap> laps_;
    std::vector<Joint> joints_;
    std::vector<bool> bodyMask_;
    std::vector<engine::Vector3> bodyVertices_;
    std::vector<Applied> applied_;
};

}  // namespace Quvelo
