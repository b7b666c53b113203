/*
 * Collects changes to a figure and lays them over its animated pose. Begin empties the lists, the
 * Attach methods and AddBodyMask fill them, and Execute then works through them: weights first,
 * then moved bones, then joints that copy a bone. Execute notes how the moved bones stood, and
 * Restore puts them back from those notes, so the animation should run between Restore and the
 * next Execute. The baked corners are a separate cache that stays as it is until ClearBaked or
 * Begin.
 */
#include "module/QUVELO/body/QuveloModifierContext.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Quvelo {

using engine::Ref;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;

namespace {
constexpr engine::Quaternion unturned{1, 0, 0, 0};
}

QuveloModifierContext::QuveloModifierContext(SkinnedModel& body) : body_(body) {}

// --- Collecting ------------------------------------------------------------------------------------

void QuveloModifierContext::Begin() {
    Restore();
    proxies_.clear();
    followers_.clear();
    laps_.clear();
    joints_.clear();
    bodyMask_.clear();
    ClearBaked();
}

void QuveloModifierContext::AttachTransform(SceneObject& bone, const LocalPose& by) {
    bool hasPosition = !engine::AboutEqual(by.position, Vector3(0));
    bool hasRotation = !engine::AboutEqual(by.rotation, unturned);
    bool hasScale = !engine::AboutEqual(by.scale, Vector3(1));
    // A move that changes nothing gets no entry, so it costs nothing in each frame.
    if (!hasPosition && !hasRotation && !hasScale) return;
    auto known =
        std::ranges::find(proxies_, &bone, [](const Proxy& proxy) { return proxy.bone.Get(); });
    if (known == proxies_.end()) {
        // Adding may move the whole list in memory, so the iterator has to be taken anew.
        proxies_.push_back({Ref(bone)});
        known = proxies_.end() - 1;
    }
    known->hasPosition |= hasPosition;
    known->hasRotation |= hasRotation;
    known->hasScale |= hasScale;
    known->by.position += by.position;
    // Positions add up, scales multiply, and a later turn is applied within the earlier one, so
    // the order of calls matters for turns. Scales of 2 and 1.5 give 3.
    known->by.rotation = known->by.rotation * by.rotation;
    known->by.scale *= by.scale;
}

void QuveloModifierContext::AttachBlendShape(SkinnedModel& figure, size_t shape, int bodyShape) {
    if (bodyShape < 0 || size_t(bodyShape) >= body_->mesh->ShapeCount()) return;
    followers_.push_back({Ref(figure), shape, size_t(bodyShape)});
}

void QuveloModifierContext::AttachLap(SkinnedModel& figure, size_t shape) {
    // The shape must be one that IsLap accepts: the index found here later picks one of three
    // values without another check.
    const auto kind = std::ranges::find(laps, figure.mesh->ShapeAt(shape).name) - laps.begin();
    laps_.push_back({Ref(figure), shape, size_t(kind)});
}

void QuveloModifierContext::AttachJointMapping(SceneObject& bone, SceneObject& target) {
    joints_.push_back({Ref(bone), Ref(target)});
}

void QuveloModifierContext::AddBodyMask(std::span<const int32_t> corners) {
    if (corners.empty()) return;
    size_t count = body_->mesh->Read().positions.size();
    auto isOutside = [count](int32_t corner) { return corner < 0 || size_t(corner) >= count; };
    // Checked before anything is changed, so a throw leaves the mask as it was.
    if (std::ranges::any_of(corners, isOutside)) throw std::out_of_range("no corner of the body");
    // Sized only once there is something to hide, since an empty mask means that all is seen.
    // Corners from earlier calls stay marked.
    bodyMask_.resize(count);
    for (int32_t corner : corners) bodyMask_[size_t(corner)] = true;
}

std::vector<Vector3> QuveloModifierContext::CornersOf(SkinnedModel& figure) {
    engine::Mesh baked;
    figure.Bake(baked);
    const SceneObject& object = figure.Object();
    // Takes the object's place and turn but a scale of one, so its scale is not applied here.
    engine::Matrix4 toWorld = engine::Placement(object.Position(), object.Rotation(), Vector3(1));
    std::vector<Vector3> corners;
    corners.reserve(baked.Read().positions.size());
    for (const Vector3& corner : baked.Read().positions) {
        corners.emplace_back(toWorld * engine::Vector4(corner, 1));
    }
    return corners;
}

const std::vector<Vector3>& QuveloModifierContext::BodyVertices() {
    if (bodyVertices_.empty()) bodyVertices_ = CornersOf(*body_);
    return bodyVertices_;
}

// --- Each frame ------------------------------------------------------------------------------------

engine::Quaternion QuveloModifierContext::TurnOf(std::string_view name) const {
    const auto& bones = body_->bones;
    auto bone = std::ranges::find_if(
        bones, [name](const auto& each) { return each && each->name == name; });
    if (bone == bones.end()) return unturned;
    // Bind poses are numbered like the bones. One leads from the mesh into the bone at rest, so
    // its turn cancels the rest and leaves what the bone has turned since.
    const engine::Matrix4& rest = body_->mesh->Read().bindPoses[size_t(bone - bones.begin())];
    return (*bone)->Rotation() * glm::quat_cast(rest);
}

std::array<float, 3> QuveloModifierContext::ThighsRaised() const {
    const engine::Quaternion hips = engine::Inverse(TurnOf("pelvis"));
    auto degrees = [&](std::string_view thigh) {
        // Taking out the turn of the hips keeps a leaning or turning body from counting as a
        // raised thigh. A leg straight down gives 0 degrees, one straight ahead along z gives 90.
        Vector3 way = hips * TurnOf(thigh) * Vector3(0, -1, 0);
        return glm::degrees(std::atan2(way.z, -way.y));
    };
    const float left = degrees("upperLeg_L");
    const float right = degrees("upperReg_R");
    // The lower thigh decides: up to 10 degrees gives 0, from 80 on gives 1, and the next line
    // softens both ends. At 27.5 degrees this is 0.25, which becomes about 0.16.
    const float both = std::clamp((std::min(left, right) - 10) / 70, 0.0F, 1.0F);
    const float sits = both * both * (3 - 2 * both);
    // Who stands at ease needs none, which costs less.
    auto ahead = [sits](float by) { return std::clamp((by - 12) / 70, 0.0F, 1.0F) * (1 - sits); };
    return {sits, ahead(left - right), ahead(right - left)};
}

void QuveloModifierContext::Execute(bool isKept) {
    // Otherwise the moves would add up: a bone at 1 moved by 0.2 would stand at 1.4 after a second
    // call.
    Restore();
    if (followsExpressions) expressions.Execute();
    for (const Follower& each : followers_) {
        SkinnedModel* figure = each.figure.Get();
        float weight = body_->ShapeWeight(each.bodyShape);
        // Written only when it differs, and skipped for a figure that is gone.
        if (figure && figure->ShapeWeight(each.shape) != weight) {
            figure->SetShapeWeight(each.shape, weight);
        }
    }
    if (!laps_.empty()) {
        const std::array<float, 3> raised = ThighsRaised();
        for (const Lap& each : laps_) {
            const float weight = 100 * raised[each.kind];
            SkinnedModel* figure = each.figure.Get();
            if (figure && figure->ShapeWeight(each.shape) != weight)
                figure->SetShapeWeight(each.shape, weight);
        }
    }
    for (const Proxy& proxy : proxies_) {
        if (!proxy.bone) continue;
        SceneObject& bone = *proxy.bone;
        LocalPose before = LocalPose::Of(bone);
        // Holds a copy of the proxy, so Restore still knows what to put back after the list of
        // proxies has changed.
        if (isKept) applied_.push_back({proxy, before});
        const LocalPose& by = proxy.by;
        if (proxy.hasPosition) bone.SetLocalPosition(before.position + by.position);
        if (proxy.hasRotation) bone.SetLocalRotation(before.rotation * by.rotation);
        if (proxy.hasScale) bone.SetLocalScale(before.scale * by.scale);
    }
    for (const Joint& joint : joints_) {
        // Comes last so that the target also gets the moves made above. Targets are not noted for
        // Restore; the next call overwrites them.
        if (joint.bone && joint.target) LocalPose::Of(*joint.bone).Put(*joint.target);
    }
}

void QuveloModifierContext::Restore() {
    for (const auto& [proxy, pose] : applied_) {
        if (!proxy.bone) continue;
        if (proxy.hasPosition) proxy.bone->SetLocalPosition(pose.position);
        if (proxy.hasRotation) proxy.bone->SetLocalRotation(pose.rotation);
        if (proxy.hasScale) proxy.bone->SetLocalScale(pose.scale);
    }
    applied_.clear();
}

}  // namespace Quvelo
