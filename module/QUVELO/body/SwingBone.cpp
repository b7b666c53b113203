/*
 * Lets a bone and its direct children trail behind the figure's movement. OnStart reads the
 * strengths from the object's name and notes how the bones rest; OnLateFrame then swings this bone
 * first and its children after it. Swing pulls a bone toward its rest, lags its turn, and tilts it
 * toward where it came from. Each node carries its last turn and place from frame to frame, and
 * Reset clears them.
 */
#include "module/QUVELO/body/SwingBone.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO/context/QuveloContext.h"

ENGINE_COMPONENT(Quvelo::SwingBone, "Quvelo.SwingBone")

namespace Quvelo {

using engine::AboutEqual;
using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;

namespace {

struct State {
    float velocityScale = 1;
};
// Shared by all swinging bones, so one call to SetVelocityScale changes them all.
engine::Global<State> state;

constexpr Quaternion unturned{1, 0, 0, 0};

}  // namespace

void SwingBone::SetVelocityScale(float scale) { state->velocityScale = scale; }

void SwingBone::OnStart() {
    ReadDrags();
    // The bone itself has to be the first node, because OnLateFrame gives the first one a
    // different pivot.
    nodes_.push_back({engine::Ref(Object()), Object().LocalRotation()});
    for (const auto& child : Object().Children()) nodes_.push_back({child, child->LocalRotation()});
}

// From "tail_physics_5_30_50" the first 12 characters and one underscore go, which leaves 5, 30
// and 50; hangs_ keeps its 0. Missing numbers keep their defaults, and a part that can't be read
// counts as 0.
void SwingBone::ReadDrags() {
    std::string_view name = Object().name;
    size_t at = name.find(Mark);
    if (at == std::string_view::npos) return;
    name.remove_prefix(at + Mark.size());
    if (name.starts_with('_')) name.remove_prefix(1);
    if (name.empty()) return;
    std::vector<std::string> parts = engine::Text::Split(name, '_');
    float* drags[] = {&drag_, &angularDrag_, &restoreDrag_, &hangs_};
    for (size_t i = 0; i < std::min(parts.size(), std::size(drags)); ++i) {
        *drags[i] = engine::Text::Read<float>(parts[i]).value_or(0);
    }
}

void SwingBone::Reset() {
    for (Node& node : nodes_) {
        node.lastRotation = unturned;
        node.lastPosition = {0, 0, 0};
        if (node.bone) node.bone->SetLocalRotation(node.initialRotation);
    }
}

void SwingBone::OnLateFrame() {
    // Steps as short as these would hardly move anything.
    constexpr float shortest = 0.008F;
    bool isOff = context && Has(context->LODFlags(), QuveloLODFlags::DisableSwingBone);
    if (engine::Time::Delta() < shortest || isOff || drag_ == 0) return;
    Vector3 above = Object().Parent() ? Object().Parent()->Position() : Vector3(0);
    for (Node& node : nodes_) {
        if (node.bone) Swing(node, above);
        // The children hang from this bone, so its place after its own swing is their pivot.
        above = Object().Position();
    }
}

Quaternion SwingBone::RestOf(const Node& node) const {
    const SceneObject& bone = *node.bone;
    if (hangs_ <= 0 || !bone.Parent() || bone.Children().empty()) return node.initialRotation;
    Quaternion parent = bone.Parent()->Rotation();
    Quaternion still = parent * node.initialRotation;
    Vector3 arm = still * bone.Children()[0]->LocalPosition();
    if (AboutEqual(arm, Vector3(0))) return node.initialRotation;
    // 1 for an arm straight down, 0 for a level one. The clamp keeps rounding from pushing acos
    // out of its range.
    float steep = std::clamp(-arm.y / glm::length(arm), -1.0F, 1.0F);
    float angle = glm::degrees(std::acos(steep));
    if (angle < 0.5F) return node.initialRotation;
    // Goes down by at most hangs_ degrees: a level arm is at 90, so with 30 it goes a third of the
    // way.
    Quaternion down =
        engine::Blend(unturned, engine::FromTo(arm, {0, -1, 0}), std::min(hangs_ / angle, 1.0F));
    return engine::Inverse(parent) * down * still;
}

void SwingBone::Swing(Node& node, Vector3 above) const {
    float step = engine::Time::SmoothDelta();
    float drag = engine::Clamp01(drag_ * step);
    if (drag == 0) return;
    SceneObject& bone = *node.bone;
    Quaternion local = engine::Blend(bone.LocalRotation(), RestOf(node), restoreDrag_ * step);
    if (!AboutEqual(local, bone.LocalRotation())) bone.SetLocalRotation(local);

    Quaternion before = bone.Rotation();
    Quaternion rotation = before;
    // Unturned stands for no earlier frame, as after Reset, so there is nothing to lag behind yet.
    if (!AboutEqual(node.lastRotation, unturned)) {
        rotation = engine::Blend(node.lastRotation, rotation, angularDrag_ * step);
    }
    Vector3 position = bone.Position();
    if (!AboutEqual(node.lastRotation, rotation)) {
        Vector3 arm = position - above;
        // Points to where the bone was: an arm of (0, -1, 0) that moved 0.1 along x gives (-0.1,
        // -1, 0). A scale of 0 leaves the arm as it is.
        Vector3 behind = arm + state->velocityScale * (node.lastPosition - position);
        bool hasMoved = node.lastPosition != Vector3(0) && !AboutEqual(node.lastPosition, position);
        // Without an arm there is nothing to turn.
        if (hasMoved && !AboutEqual(arm, Vector3(0)) && !AboutEqual(behind, Vector3(0))) {
            // The full lag is kept for the next frame, while the bone shows it already eased back
            // by drag, such as 5 * 0.016 = 0.08.
            node.lastRotation = engine::FromTo(arm, behind) * rotation;
            rotation = engine::Blend(node.lastRotation, rotation, drag);
        } else {
            node.lastRotation = rotation;
        }
    }
    if (!AboutEqual(rotation, before)) bone.SetRotation(rotation);
    node.lastPosition = position;
}

}  // namespace Quvelo
