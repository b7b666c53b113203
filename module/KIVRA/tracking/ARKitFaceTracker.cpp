/*
 * Carries the last face anchor over to an avatar: weights to the shapes of its mesh and, if
 * wanted, the turn to its head and back. The anchor events only store what they tell; nothing
 * moves until UpdateBlendShapes or UpdateHeadTransform is called. OnStart has to come first, since
 * it subscribes to the events and finds the bones.
 */
#include "module/KIVRA/tracking/ARKitFaceTracker.h"

#include <cmath>
#include <numbers>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"

ENGINE_COMPONENT(ARKitFaceTracker, "ARKitFaceTracker", Target, blendShapePrefix, UseHeadTransform)

using engine::Quaternion;

namespace {

engine::Global<engine::Event<const ARKitFaceAnchor&>> added;
engine::Global<engine::Event<const ARKitFaceAnchor&>> updated;
engine::Global<engine::Event<>> removed;

bool IsKnown(const std::string& identifier) {
    if (identifier == "tongueOut") return true;
    // The table has entries without a name, which an empty identifier would match; NameOf, which
    // changes the first letter, relies on that refusal too.
    return !identifier.empty() && std::ranges::find(SenseTime::ExpressionNames, identifier) !=
                                      SenseTime::ExpressionNames.end();
}

/// "eyeBlink_L" is "EyeBlinkLeft" to avatars.
std::string NameOf(std::string identifier) {
    identifier[0] = char(std::toupper(identifier[0]));
    // The limit of 2 keeps a shorter name from wrapping below zero. "eyeBlink_L" has 10 letters,
    // so its stem is 8 and the result "EyeBlinkLeft".
    size_t stem = identifier.size() - std::min<size_t>(identifier.size(), 2);
    if (identifier.ends_with("_L")) return identifier.substr(0, stem) + "Left";
    if (identifier.ends_with("_R")) return identifier.substr(0, stem) + "Right";
    return identifier;
}

}  // namespace

engine::Event<const ARKitFaceAnchor&>& ARKitFaceAnchor::Added() { return *added; }
engine::Event<const ARKitFaceAnchor&>& ARKitFaceAnchor::Updated() { return *updated; }
engine::Event<>& ARKitFaceAnchor::Removed() { return *removed; }

// --- What is seen ----------------------------------------------------------------------------------

void ARKitFaceTracker::OnStart() {
    added->Add(*this, [this](const ARKitFaceAnchor& anchor) { See(anchor); });
    updated->Add(*this, [this](const ARKitFaceAnchor& anchor) { See(anchor); });
    removed->Add(*this, [this] {
        hasFace_ = false;
        currentBlendShapes_.clear();
        lookAtTargetRotation_ = {1, 0, 0, 0};
    });

    auto* figure = Target ? Target->Object().GetAbove<engine::Humanoid>() : nullptr;
    if (!figure) return;
    using enum engine::HumanBone;
    root_ = figure->Object();
    head_ = figure->Bone(Head);
    // Taken once, in the pose the avatar has at the start. SpineBend later multiplies it by the
    // root's rotation to learn where the head would look by itself.
    if (head_) headRotationRelativeToRoot_ = engine::Inverse(root_->Rotation()) * head_->Rotation();
    bendBones_ = {figure->Bone(Chest), figure->Bone(UpperChest), figure->Bone(Neck)};
}

void ARKitFaceTracker::See(const ARKitFaceAnchor& anchor) {
    currentBlendShapes_ = anchor.blendShapes;
    // The anchor's axes are right-handed.
    Quaternion turn = glm::quat_cast(anchor.transform);
    // A quaternion and its negative are the same rotation, so this equals (w, -x, -y, z): the turn
    // mirrored along the z axis.
    lookAtTargetRotation_ = Quaternion(-turn.w, turn.x, turn.y, -turn.z);
    hasFace_ = true;
}

void ARKitFaceTracker::Run() {
    if (isRunning_) return;
    isRunning_ = true;
    hasFace_ = false;
    currentBlendShapes_.clear();
}

// --- What the avatar does --------------------------------------------------------------------------

void ARKitFaceTracker::UpdateBlendShapes() {
    // Without shapes the head stays still as well, even if a face is there.
    if (currentBlendShapes_.empty() || !Target || !Target->Enabled()) return;
    if (UseHeadTransform && head_ && hasFace_) UpdateHeadTransform(lookAtTargetRotation_, false);
    const engine::Mesh& mesh = *Target->mesh;
    std::map<std::string, size_t> places;
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) {
        // Both sides are compared in lower case; of shapes that differ only in case, the first one
        // is kept.
        places.emplace(engine::Text::Lower(mesh.ShapeAt(i).name), i);
    }
    for (const auto& [identifier, weight] : currentBlendShapes_) {
        if (!IsKnown(identifier)) {
            engine::Log::Info(identifier + " is not founded..");
            continue;
        }
        auto place = places.find(engine::Text::Lower(blendShapePrefix + NameOf(identifier)));
        // Meshes count to 100, so 0.35 becomes 35. A shape that the anchor doesn't name keeps its
        // last weight.
        if (place != places.end()) Target->SetShapeWeight(place->second, weight * 100);
    }
}

void ARKitFaceTracker::UpdateHeadTransform(const Quaternion& rotation, bool useRootTransform) {
    if (!root_ || !head_) return;
    engine::Vector3 angles = engine::ToAngles(rotation);
    Quaternion target = engine::FromAngles({-angles.y, -angles.x, 90 - angles.z});
    if (useRootTransform && root_->Parent()) target = root_->Parent()->LocalRotation() * target;
    // The back comes first: bending it can carry the head along, and the head's own rotation is
    // then set outright.
    SpineBend(0.3F, 0.5F, target);
    Quaternion root = root_->Rotation();
    head_->SetRotation(ClampRotation(target * engine::Inverse(root), 0.5F, 2) * root);
}

void ARKitFaceTracker::SpineBend(float bendWeight, float bodyClampWeight,
                                 const Quaternion& target) {
    Quaternion way = target * engine::Inverse(root_->Rotation() * headRotationRelativeToRoot_);
    way = ClampRotation(way, bodyClampWeight, 2);
    for (const auto& bone : bendBones_) {
        if (!bone) continue;
        // The divisor is 3 even if a bone is missing: with 0.3 each bone takes a tenth of the way,
        // and the share of a missing one is not spread over the others.
        Quaternion part = engine::Blend(Quaternion(), way, bendWeight / float(bendBones_.size()));
        bone->SetRotation(part * bone->Rotation());
    }
}

Quaternion ARKitFaceTracker::ClampRotation(const Quaternion& rotation, float clampWeight,
                                           int clampSmoothing) {
    if (clampWeight >= 1) return {1, 0, 0, 0};
    if (clampWeight <= 0) return rotation;
    // 1 for no turn, 0 for half a circle. With a weight of 0.5, turns up to 90 degrees pass whole.
    // At 135 degrees likeness is 0.25, free 0.67 and share, after two rounds of smoothing, 0.90,
    // so about 0.60 of the turn is left. At 180 nothing is.
    float likeness = 1 - engine::AngleBetween(Quaternion(), rotation) / 180;
    // Also keeps the division below from dividing by zero.
    if (likeness >= 1) return rotation;
    float free = engine::Clamp01(1 - (clampWeight - likeness) / (1 - likeness));
    float share = engine::Clamp01(likeness / clampWeight);
    for (int i = 0; i < clampSmoothing; ++i) {
        share = std::sin(share * std::numbers::pi_v<float> / 2);
    }
    return engine::Blend(Quaternion(), rotation, share * free);
}
