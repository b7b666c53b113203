/*
 * Turns the weights of an avatar's shapes into weights for corrective shapes and into poses of
 * face bones. `Build` has to come first: it ties the cache to a figure and remembers how its bones
 * rest. `Execute` then reads the weights into one table, from which both the corrections and the
 * bones are worked out; without a figure it does nothing. Bone poses are computed from the weights
 * and the rest pose rather than added to the last result, so running it again doesn't pile
 * anything up.
 */
#include "module/QUVELO/body/QuveloBlendShapeExpressionCache.h"

#include <limits>
#include <optional>
#include <utility>

#include "engine/base/Enum.h"
#include "engine/scene/SceneObject.h"

namespace Quvelo {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;
using Shape = QuveloBlendShapes;

namespace {

// Marks a part of a scale or an angle that is to stay as it is. Infinity can't be mistaken for a
// value computed from finite weights.
constexpr float keep = std::numeric_limits<float>::infinity();

struct Correction {
    Shape shape;
    Shape first;
    Shape second;
};

/// A correction is called after the two shapes that it belongs to.
const std::vector<Correction>& Corrections() {
    // Built on first use and never freed, so it stays usable until the program ends. A pair is
    // found from the name alone: a shape called TongueOut followed by MouthBig would belong to
    // these two. A remainder that names no shape is passed over.
    static const auto* table = [] {
        auto* made = new std::vector<Correction>();
        for (Shape first : {Shape::TongueOut, Shape::EyeBlinkLeft, Shape::EyeBlinkRight}) {
            std::string start = engine::EnumName(first);
            for (Shape shape : engine::EnumValues<Shape>()) {
                std::string name = engine::EnumName(shape);
                if (!name.starts_with(start) || name == start) continue;
                auto second = engine::ReadEnum<Shape>(name.substr(start.size()));
                if (second) made->push_back({shape, first, *second});
            }
        }
        return made;
    }();
    return *table;
}

/// Nearer than anybody can see, so that nothing is written for what was only rounded.
bool Same(const Quaternion& a, const Quaternion& b) {
    // Compares the squared length of the difference, which saves a root. A quaternion and its
    // negative count as different though they turn alike; that merely costs a write.
    constexpr float little = 1e-6F;
    Quaternion apart = a - b;
    return glm::dot(apart, apart) < little * little;
}

}  // namespace

void QuveloBlendShapeExpressionCache::Build(engine::SkinnedModel& figure, const FindBone& bone,
                                            const Indexes& indexes,
                                            std::vector<float> bakedWeights) {
    figure_ = figure;
    indexes_ = indexes;
    bakedWeights_ = std::move(bakedWeights);
    constexpr const char* names[SlotCount] = {
        "nose",     "headUpper", "jBone", "hairAll",   "foreHead",  "mouth",      "iScale_L",
        "iScale_R", "eye_L",     "eye_R", "eLineIn_L", "eLineIn_R", "eLineOut_L", "eLineOut_R"};
    // Slots whose bone isn't found are emptied, and the methods that move bones skip them. A newly
    // found bone is taken to be at rest now, so it must not be turned yet.
    for (size_t i = 0; i < SlotCount; ++i) {
        SceneObject* found = bone(names[i]);
        // A second figure has the same bones, which may be turned now.
        if (found && bones_[i].object.Get() == found) continue;
        bones_[i] = {};
        if (found) bones_[i] = {engine::Ref(*found), found->LocalRotation()};
    }
}

void QuveloBlendShapeExpressionCache::Execute() {
    if (!figure_) return;
    ReadWeights();
    WriteCorrections();
    MoveBones();
}

void QuveloBlendShapeExpressionCache::ReadWeights() {
    const std::vector<float>& live = figure_->shapeWeights;
    for (size_t i = 0; i < QuveloBlendShapeCount; ++i) {
        int32_t index = indexes_[Shape(i)];
        const auto& from = index < Baked ? live : bakedWeights_;
        // An index of 10003 means entry 3 of the saved weights, and one of 3 the live weight 3. A
        // missing shape or an index beyond the list gives 0. Figures hold weights up to 100 for a
        // whole shape, hence the division.
        size_t at = size_t(index < Baked ? index : index - Baked);
        weights_[Shape(i)] = index >= 0 && at < from.size() ? from[at] / 100 : 0;
    }
}

void QuveloBlendShapeExpressionCache::WriteCorrections() {
    for (const Correction& each : Corrections()) {
        int32_t index = indexes_[each.shape];
        // A baked correction has no shape of its own left in the figure that could be set.
        if (index < 0 || index >= Baked) continue;
        // The correction grows with both shapes and vanishes when either is 0: weights of 0.5 and
        // 0.4 give 20.
        float weight = weights_[each.first] * weights_[each.second] * 100;
        if (figure_->ShapeWeight(size_t(index)) != weight) {
            figure_->SetShapeWeight(size_t(index), weight);
        }
    }
}

void QuveloBlendShapeExpressionCache::Scale(Slot slot, Vector3 scale) {
    SceneObject* bone = bones_[slot].object.Get();
    if (!bone) return;
    Vector3 now = bone->LocalScale();
    // Kept parts are filled in from the present scale before the comparison; otherwise infinity
    // would always look like a change.
    for (int i = 0; i < 3; ++i) {
        if (scale[i] == keep) scale[i] = now[i];
    }
    if (now != scale) bone->SetLocalScale(scale);
}

void QuveloBlendShapeExpressionCache::Turn(Slot slot, Vector3 degrees) {
    SceneObject* bone = bones_[slot].object.Get();
    if (!bone) return;
    const Quaternion& rest = bones_[slot].rest;
    // Takes the rest off the present rotation to get the turn about z that the bone has now, so
    // that a roll set by other code survives.
    if (degrees.z == keep) {
        degrees.z = engine::ToAngles(bone->LocalRotation() * engine::Inverse(rest)).z;
    }
    // The turn is applied after the rest rotation, so the angles are about the parent's axes, not
    // the bone's own.
    Quaternion rotation = engine::FromAngles(degrees) * rest;
    if (!Same(rotation, bone->LocalRotation())) bone->SetLocalRotation(rotation);
}

void QuveloBlendShapeExpressionCache::MoveBones() {
    const auto& w = weights_;
    using enum QuveloBlendShapes;
    // With no weights the scale is 1, whatever it was before. NoseBig alone gives 1.6, NoseSmall
    // alone 0.6, and both together 1.2.
    Scale(Nose, Vector3(1 + 0.6F * w[NoseBig] - 0.4F * w[NoseSmall]));
    Scale(HeadUpper, {1 + 0.15F * (w[HeadWide] - w[HeadNarrow]),
                      1 + 0.15F * (w[FaceLong] + w[HeadUp] - w[FaceShort] - w[HeadDown]), keep});
    Scale(JBone, {1 + 0.2F * (w[JawWide] - w[JawNarrow]), keep, keep});
    Scale(HairAll, {1 + 0.15F * w[FaceWide] - 0.12F * w[FaceNarrow], keep, keep});
    Scale(ForeHead, {keep, keep, 1 + 0.175F * w[ForeheadFoward] - 0.2F * w[ForeheadBackward]});
    // The common size comes first and the width is added to x: MouthBig and MouthWide at full give
    // 1.85 across, but 1.35 in height and depth.
    float mouth = 1 + 0.35F * w[MouthBig] - 0.2F * w[MouthSmall];
    Scale(Mouth, {mouth + 0.5F * w[MouthWide] - 0.2F * w[MouthNarrow], mouth, mouth});

    // In hundredths of a metre from the head.
    Vector3 eye(-3.74933F + 1.4F * w[EyeInside] - 0.5F * w[EyeOutside],
                7.8622F + w[EyeUp] - w[EyeDown],
                8.66821F + 0.4F * w[EyeForward] - 0.7F * w[EyeBackWard]);
    float size = 1 + 0.1F * w[EyeBig] - 0.4F * w[EyeSmall];
    for (Slot slot : {ScaleL, ScaleR}) {
        Vector3 place = eye * 0.01F;
        // The place is worked out for the left side, at negative x, and mirrored for the right.
        if (slot == ScaleR) place.x = -place.x;
        SceneObject* bone = bones_[slot].object.Get();
        if (bone && bone->LocalPosition() != place) bone->SetLocalPosition(place);
        Scale(slot, Vector3(size));
    }
    // Looking fully down turns the eye by 25 degrees about x and looking up by -25; inwards it is
    // 25 about y, outwards -35. The roll is left to others.
    Turn(EyeL, {25 * (w[EyeLookDownLeft] - w[EyeLookUpLeft]),
                25 * w[EyeLookInLeft] - 35 * w[EyeLookOutLeft], keep});
    Turn(EyeR, {25 * (w[EyeLookDownRight] - w[EyeLookUpRight]),
                25 * w[EyeLookInRight] - 35 * w[EyeLookOutRight], keep});
    float inner = w[EyeInnerDown] - w[EyeInnerUp];
    // EyeInnerUp at one half makes `inner` -0.5, which turns the bone by -6 degrees about x and 4
    // about z. Unlike for the eyes, z is set outright here.
    Vector3 in(12 * inner, 12 * w[EyeInnerWide] - 10 * w[EyeInnerNarrow], -8 * inner);
    float outer = w[EyeOuterDown] - w[EyeOuterUp];
    Vector3 out(15 * outer, 15 * (w[EyeOuterNarrow] - w[EyeOuterWide]), 15 * outer);
    for (Slot slot : {LineInL, LineInR}) Turn(slot, in);
    for (Slot slot : {LineOutL, LineOutR}) Turn(slot, out);
}

}  // namespace Quvelo
