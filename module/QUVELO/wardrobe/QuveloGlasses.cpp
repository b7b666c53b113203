/*
 * Pins a pair of glasses to three corners of the body mesh, the nose bridge and both ears, and
 * scales the center bone with the distance between the ears. InitializeBones measures the width of
 * the frame and sets the pins; ApplyBakedModifier compares that width with the baked body.
 */
#include "module/QUVELO/wardrobe/QuveloGlasses.h"

#include "engine/base/Text.h"

namespace Quvelo {

using engine::SceneObject;
using engine::Vector3;

namespace {
// Corners of the body.
constexpr size_t noseBridge = 1616;
constexpr size_t leftEar = 2511;
constexpr size_t rightEar = 923;
}  // namespace

void QuveloGlasses::InitializeBones() {
    // Made on the body's skeleton, they hang on it afterwards, in another size.
    engine::Ref<SceneObject> left;
    engine::Ref<SceneObject> right;
    Owner()->Walk([&](SceneObject& object) {
        std::string name = engine::Text::Lower(object.name);
        if (name.ends_with("center")) center_ = object;
        if (name.ends_with("leftear")) left = object;
        if (name.ends_with("rightear")) right = object;
    });
    if (left && right && left->Parent() && right->Parent()) {
        width_ = glm::distance(left->Parent()->Position(), right->Parent()->Position());
    }
    QuveloWearable::InitializeBones();
    if (center_) pins_.push_back({noseBridge, center_});
    if (left) pins_.push_back({leftEar, left});
    if (right) pins_.push_back({rightEar, right});
}

void QuveloGlasses::ApplyBakedModifier(QuveloModifierContext& modifiers) {
    // Back to 1 first, so that the size from the last call doesn't enter this one.
    if (center_) center_->SetLocalScale(Vector3(1));
    QuveloWearable::ApplyBakedModifier(modifiers);
    const std::vector<Vector3>& corners = modifiers.BodyVertices();
    // The left ear has the highest index of the three, so this check covers the others too.
    if (!center_ || corners.size() <= leftEar) return;
    float head = glm::distance(corners[rightEar], corners[leftEar]);
    float size = Owner()->Parent()->Scale().x;
    // Half of what the head is wider.
    bool isKnown = width_ > 0 && size > 0;
    // With a width of 0.15, a head of 0.18 and size 1 the ratio is 1.2, and the scale becomes 1.1.
    // Without a usable width or size it stays 1.
    center_->SetLocalScale(Vector3(isKnown ? (head / size / width_ - 1) * 0.5F + 1 : 1));
}

}  // namespace Quvelo
