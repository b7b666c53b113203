/*
 * Gives a garment the body joints named "_scale" that it lacks, so that it moves with the skin
 * that hangs on them. ApplyModifier tries this once, when the metadata first holds deformations:
 * NeedsRigging decides, AutoRigging does the work. Rig edits copies of the cloth's bones, bind
 * poses and weights, which refer to each other by index, and AutoRigging writes them back together
 * at the end. The patch of skin below each cloth corner is found by a nearest search for garments
 * in A-pose, otherwise read from a list that comes with the asset.
 */
#include "module/QUVELO/wardrobe/QuveloCloth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

using engine::BoneWeights;
using engine::Matrix4;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;

namespace {

/// Squared metres between the cloth and the skin that still moves it.
constexpr float reach = 0.03F;

bool IsScaleJoint(const std::string& name) { return name.ends_with("_scale"); }

/// The strongest four of both.
BoneWeights Mix(const BoneWeights& a, const BoneWeights& b, float share) {
    // Parts are summed per bone before the choice, so a bone in both sets counts once. With a =
    // 0.6 on bone 1 and 0.4 on bone 2, b = 1 on bone 7 and share 0.5, the result is 0.5 on bone 7,
    // 0.3 on bone 1, 0.2 on bone 2.
    std::vector<std::pair<float, uint16_t>> all;
    auto add = [&all](const BoneWeights& weights, float part) {
        for (size_t i = 0; i < 4; ++i) {
            auto known =
                std::ranges::find(all, weights.bones[i], &std::pair<float, uint16_t>::second);
            if (known == all.end()) known = all.insert(all.end(), {0, weights.bones[i]});
            known->first += weights.weights[i] * part;
        }
    };
    add(a, 1 - share);
    add(b, share);
    // Pairs compare by weight first, so the strongest come to the front; equal weights go by the
    // higher bone number.
    std::ranges::sort(all, std::greater());
    BoneWeights mixed{.weights = {}};
    for (size_t i = 0; i < std::min<size_t>(all.size(), 4); ++i) {
        mixed.weights[i] = all[i].first;
        mixed.bones[i] = all[i].second;
    }
    return mixed;
}

/// A cloth's bones and weights, to which those of the skin below it are added.
class Rig {
public:
    Rig(const SkinnedModel& cloth, const SkinnedModel& body, const engine::Geometry& skin)
        : bones(cloth.bones),
          bindPoses(cloth.mesh->Read().bindPoses),
          weights(cloth.mesh->Read().weights),
          body_(body),
          skin_(skin) {
        for (const auto& bone : body.bones) ofBody_.push_back(Find(bone.Get()));
        isNew_.resize(body.bones.size());
    }

    std::vector<engine::Ref<SceneObject>> bones;
    std::vector<Matrix4> bindPoses;
    std::vector<BoneWeights> weights;

    /// Those that hang on the cloth's own bones; whether there are any.
    bool AddScaleJoints() {
        // Must run before Follow, which does nothing while no joint is marked as new. Find also
        // sees joints taken earlier in this loop, so a scale joint below another one is accepted
        // if its parent comes first in the body's list.
        for (size_t i = 0; i < ofBody_.size(); ++i) {
            const SceneObject* joint = body_.bones[i].Get();
            if (ofBody_[i] >= 0 || !joint || !IsScaleJoint(joint->name)) continue;
            if (Find(joint->Parent()) < 0) continue;
            Take(i);
            isNew_[i] = true;
        }
        return std::ranges::count(isNew_, true) > 0;
    }
    /// If a new joint moves the skin there, the cloth goes along, the less the farther it is.
    void Follow(size_t corner, int source, float squaredDistance) {
        if (source < 0 || size_t(source) >= skin_.weights.size()) return;
        BoneWeights below = skin_.weights[size_t(source)];
        bool isScaled = false;
        // Ordinary body bones that Take adds later aren't marked as new, so a corner whose skin
        // hangs on those alone keeps its own weights.
        for (size_t i = 0; i < 4; ++i) isScaled |= below.weights[i] > 0 && isNew_[below.bones[i]];
        if (!isScaled) return;
        // The numbers change from the body's to the cloth's. Slots without weight become 0 instead
        // of going through Take, which would append a bone that nothing uses.
        for (size_t i = 0; i < 4; ++i) {
            below.bones[i] = below.weights[i] > 0 ? uint16_t(Take(below.bones[i])) : 0;
        }
        // At squared distance 0 the share is 1 and the skin's weights replace the cloth's; at
        // 0.015 it is 0.5, and at 0.03 the cloth keeps its own.
        weights[corner] =
            Mix(weights[corner], below, std::min(1.0F, (reach - squaredDistance) / reach));
    }

private:
    int Find(const SceneObject* wanted) const {
        auto found = std::ranges::find(bones, wanted, [](const auto& bone) { return bone.Get(); });
        return wanted && found != bones.end() ? int(found - bones.begin()) : -1;
    }
    /// The number in the cloth of a bone of the body.
    int Take(size_t bone) {
        // Each body bone is appended at most once; later calls get the number stored below.
        if (ofBody_[bone] >= 0) return ofBody_[bone];
        // It stands to the nearest bone of the cloth above as it does in the body.
        int known = -1;
        const SceneObject* above = body_.bones[bone].Get();
        while (known < 0 && above) {
            above = above->Parent();
            known = Find(above);
        }
        // If no bone above is known to the cloth, its first bone serves as the reference.
        size_t like = size_t(std::max(known, 0));
        auto inBody = std::ranges::find(ofBody_, int(like)) - ofBody_.begin();
        Matrix4 pose = skin_.bindPoses[bone];
        if (size_t(inBody) < ofBody_.size()) {
            // The first two factors are the joint's place relative to the reference bone in the
            // body, the last carries it over to the cloth. With the reference at height 1 and the
            // joint at 1.2 in the body, a cloth whose reference rests at 0.9 gets the joint at
            // 1.1.
            pose = pose * engine::Inverse(skin_.bindPoses[size_t(inBody)]) * bindPoses[like];
        }
        // The number is the size before the push. Bones and bind poses must grow together, or the
        // later ones would pair wrongly.
        ofBody_[bone] = int(bones.size());
        bones.push_back(body_.bones[bone]);
        bindPoses.push_back(pose);
        return ofBody_[bone];
    }

    const SkinnedModel& body_;
    const engine::Geometry& skin_;
    /// For each bone of the body its number in the cloth, or -1.
    std::vector<int> ofBody_;
    std::vector<bool> isNew_;
};

}  // namespace

void QuveloCloth::ApplyModifier(QuveloModifierContext& modifiers) {
    // The flag is set before the check, so a garment that is refused isn't examined again. While
    // there are no deformations it stays unset and a later call can still rig.
    if (!isRigged_ && !Context().Metadata.Deformations.empty()) {
        isRigged_ = true;
        if (NeedsRigging()) AutoRigging();
    }
    QuveloWearable::ApplyModifier(modifiers);
}

bool QuveloCloth::IsAPose(const std::vector<engine::Ref<SceneObject>>& bones,
                          const std::vector<Matrix4>& bindPoses) {
    constexpr std::array arms{"upperArm", "upperArmTwist", "lowerArm", "lowerArmTwist", "hand"};
    constexpr float eighthOfCircle = 0.785F;
    for (size_t i = 0; i < std::min(bones.size(), bindPoses.size()); ++i) {
        if (!bones[i]) continue;
        const std::string& name = bones[i]->name;
        bool isArm = std::ranges::any_of(
            arms, [&name](std::string arm) { return name == arm + "_L" || name == arm + "_R"; });
        if (!isArm) continue;
        // The inverse of a bind pose is the bone's transform at rest, from which its rotation is
        // taken.
        engine::Quaternion q = glm::quat_cast(engine::Matrix4(engine::Inverse(bindPoses[i])));
        // The turn about z: for a pure turn of 60 degrees this gives 1.047, which passes the
        // limit, for 30 degrees 0.524, which doesn't. One such arm bone is enough.
        float angle = std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z));
        if (angle > eighthOfCircle) return true;
    }
    return false;
}

bool QuveloCloth::NeedsRigging() const {
    const SkinnedModel* cloth = WearableRenderer();
    if (!cloth || !cloth->mesh || Extra().SecondIntValues.empty()) return false;
    for (const auto& bone : cloth->bones) {
        if (!bone) continue;
        // A garment that brings its own scale joints is left alone. The first matching bone in the
        // list decides, be it one of these or an iScale bone.
        if (IsScaleJoint(bone->name)) return false;
        if (bone->name == "iScale_L" || bone->name == "iScale_R") {
            return PropertyFlag() != QuveloPropertyFlag::ClothesDress;
        }
    }
    return true;
}

void QuveloCloth::AutoRigging() {
    SkinnedModel& cloth = *WearableRenderer();
    const engine::Geometry& shape = cloth.mesh->Read();
    // Bones and bind poses are paired by index, so lists of unequal length can't be extended.
    if (shape.bindPoses.size() != cloth.bones.size() || shape.weights.empty()) return;
    Rig rig(cloth, *Context().Renderer(), Context().BaseModel()->mesh->Read());
    if (!rig.AddScaleJoints()) return;
    const auto& tree = Context().BaseModel()->vertexTree;
    if (tree && IsAPose(cloth.bones, shape.bindPoses)) {
        // On the resting body its arms lie where the skin's do.
        std::vector<Vector3> corners = QuveloModifierContext::CornersOf(cloth);
        for (size_t i = 0; i < corners.size(); ++i) {
            // Starts at the limit for each corner; if it stays there, the share in Follow is 0.
            float distance = reach;
            int source = tree->FindNearest(corners[i], distance);
            rig.Follow(i, source, distance);
        }
    } else {
        for (size_t i = 0; i < rig.weights.size(); ++i) {
            // Distance 0 means a share of 1: where the listed skin corner hangs on a new joint,
            // its weights are taken over entirely.
            rig.Follow(i, Extra().SecondIntValues[i], 0);
        }
    }
    // A full copy, so that everything but bind poses and weights stays as it was.
    engine::Geometry rigged = shape;
    rigged.bindPoses = std::move(rig.bindPoses);
    rigged.weights = std::move(rig.weights);
    OwnMesh().Write(std::move(rigged));
    cloth.bones = std::move(rig.bones);
}

}  // namespace Quvelo
