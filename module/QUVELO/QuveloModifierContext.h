#pragma once

#include <span>
#include <vector>

#include "module/QUVELO/BoneStore.h"
#include "module/QUVELO/QuveloBlendShapeExpressionCache.h"

namespace Quvelo {

/// Everything that changes a figure beyond its animation: bones that are moved, shapes that clothes take over from
/// the body, and the part of the body that clothes hide. It is collected anew with each change of the figure, and put
/// on top of the animation in each frame.
class QuveloModifierContext {
public:
    struct Expression {
        engine::Vector3 position{0, 0, 0};
        engine::Quaternion rotation{1, 0, 0, 0};
        engine::Vector3 scale{1, 1, 1};

        bool IsNeutral() const;
    };

    explicit QuveloModifierContext(engine::SkinnedModel& body);

    // --- Collecting

    /// Forgets what was collected.
    void Begin();
    /// Several on one bone are combined.
    void AttachTransform(engine::SceneObject& bone, const Expression& expression);
    /// The figure's shape takes the weight of the body's; a number that the body doesn't have is ignored.
    void AttachBlendShape(engine::SkinnedModel& figure, size_t shape, int bodyShape);
    /// The target stands in its parent as the bone does.
    void AttachJointMapping(engine::SceneObject& bone, engine::SceneObject& target);
    /// Corners of the body that nobody sees; throws for one that it doesn't have.
    void AddBodyMask(std::span<const int32_t> corners);
    /// One for each corner of the body; empty when all of it is seen.
    const std::vector<bool>& BodyMask() const { return bodyMask_; }

    /// The body's corners as they are now; worked out once until `ClearBaked`.
    const std::vector<engine::Vector3>& BodyVertices();
    void ClearBaked() { bodyVertices_.clear(); }

    // --- Each frame

    /// On top of where the bones are now; what an earlier call did is taken back first. `isKept`: `Restore` can take
    /// it back.
    void Execute(bool isKept = true);
    /// Before the animation, so that nothing adds up.
    void Restore();

private:
    struct Proxy {
        engine::Ref<engine::SceneObject> bone;
        Expression expression{};
        bool hasPosition = false;
        bool hasRotation = false;
        bool hasScale = false;
    };
    /// How a bone stood before.
    struct Applied {
        Proxy proxy;
        LocalPose pose;
    };

public:
    /// While it lives, what was done to the figure is left alone; then it can be taken back again.
    class Store {
    public:
        explicit Store(QuveloModifierContext& context)
            : context_(context), applied_(std::move(context.applied_)) {
            context_.applied_.clear();
        }
        ~Store() { context_.applied_ = std::move(applied_); }
        Store(const Store&) = delete;
        Store& operator=(const Store&) = delete;

    private:
        QuveloModifierContext& context_;
        std::vector<Applied> applied_;
    };

    QuveloBlendShapeExpressionCache expressions;
    /// Off for a figure whose face nobody sees.
    bool followsExpressions = true;

private:
    struct Follower {
        engine::Ref<engine::SkinnedModel> figure;
        size_t shape;
        size_t bodyShape;
    };
    struct Joint {
        engine::Ref<engine::SceneObject> bone;
        engine::Ref<engine::SceneObject> target;
    };

    engine::Ref<engine::SkinnedModel> body_;
    std::vector<Proxy> proxies_;
    std::vector<Follower> followers_;
    std::vector<Joint> joints_;
    std::vector<bool> bodyMask_;
    std::vector<engine::Vector3> bodyVertices_;
    std::vector<Applied> applied_;
};

}  // namespace Quvelo
