/*
 * Plays short effects on an avatar's bones or at its place, as events for the object's name ask
 * for them. `Attach` checks an event, finds its group and fills the slot of the bone, and
 * `EndLater` frees that bone by a timer. `FindBone` looks into the same groups to find a target
 * that is still free. When the avatar is unbound, timers and groups go together.
 */
#include "module/app/world/movement/ActionEffectListener.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/room-common/Misc.h"

ENGINE_COMPONENT(QuveloWorld::ActionEffectListener, "QuveloWorld.ActionEffectListener")

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::Debug;

namespace {

/// Others choose the names.
constexpr size_t mostGroups = 16;
/// Seconds in which an effect must be there.
constexpr float patience = 5;

/// Effects are named so; nothing else of the pool may be put onto somebody.
bool IsEffect(std::string_view key) {
    // Only the part after the last slash counts: "a/FX_b" passes and "FX_a/b" doesn't. Without a
    // slash `rfind` gives `npos`, and adding 1 wraps to 0, so the whole key is looked at.
    return !key.contains("..") && key.substr(key.rfind('/') + 1).starts_with("FX_");
}

bool IsFine(const ActionEffect& effect) {
    Vector3 offset = effect.offset;
    // One sum tests all three parts, since an infinite one or a NaN spoils it, and opposite
    // infinities add up to NaN.
    return effect.bone >= 0 && effect.bone <= ActionEffectListener::noBone &&
           std::isfinite(offset.x + offset.y + offset.z) && IsEffect(effect.effect);
}

}  // namespace

void ActionEffectListener::Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    if (!evt) return;
    evt->EffectsOn(Object().name).Add(*this, [this](const ActionEffect& effect) {
        Attach(effect);
    });
}

void ActionEffectListener::OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& /*container*/) {
    for (auto& [name, group] : groups_) {
        for (auto& [bone, effect] : group.playing) effect.end.End();
    }
    groups_.clear();
}

ActionEffectListener::Group* ActionEffectListener::GetOrCreateGroup(const std::string& name,
                                                                    int most) {
    // Only a new name is refused. Groups stay when their effects have ended, so a name counts
    // until the avatar is unbound.
    if (!groups_.contains(name) && groups_.size() >= mostGroups) return nullptr;
    Group& group = groups_[name];
    // The limit only grows: after 5, an effect that says 3 leaves it at 5.
    group.most = std::max(group.most, most);
    return &group;
}

void ActionEffectListener::Attach(const ActionEffect& effect) {
    Group* group = IsFine(effect) ? GetOrCreateGroup(effect.group, effect.most) : nullptr;
    if (!group) return;
    // An effect on a taken bone replaces the one there, so it passes even when the group is full.
    bool isFree = !group->playing.contains(effect.bone);
    if (isFree && int(group->playing.size()) >= group->most) return;

    auto* container = Object().Get<VezeZurozu::Net::AvatarContainer>();
    bool hangs = effect.bone != noBone;
    SceneObject* bone =
        hangs && container ? container->GetBoneTransform(engine::HumanBone(effect.bone)) : nullptr;
    // Must come before `EndLater`, which makes the entry; otherwise a missing bone would take up
    // room in the group.
    if (hangs && !bone) return;
    // Frees the bone if the model doesn't come. Set before `Show`, so that the callback can
    // replace it with the effect's own duration, whenever it runs.
    EndLater(effect.group, effect.bone, patience);
    group->playing[effect.bone].slot.Show(
        effect.effect, bone ? *bone : Object(),
        [this, hangs, name = effect.group, at = effect.bone,
         offset = effect.offset](SceneObject& model) {
            model.SetLocalPosition(offset);
            model.SetLocalAngles({});
            // Placed by the player first and let go afterwards, so that it doesn't follow him.
            if (!hangs) model.SetParent(nullptr);
            model.SetLocalScale(Vector3(1));
            EndLater(name, at, VezeZurozu::Net::Misc::GetParticleDuration(&model));
        });
}

void ActionEffectListener::EndLater(const std::string& group, int bone, float seconds) {
    engine::Connection& end = groups_[group].playing[bone].end;
    // The timer of the effect before must not cut this one short.
    end.End();
    end = engine::After(*this, seconds, [this, group, bone] {
        // Searched by name again, because the groups may have been cleared in the meantime.
        auto found = groups_.find(group);
        if (found != groups_.end()) found->second.playing.erase(bone);
    });
}

int ActionEffectListener::FindBone(const std::string& group, int most,
                                   std::vector<BoneAndOffset>& targets,
                                   const std::function<std::vector<BoneAndOffset>()>& shuffle) {
    Group* found = GetOrCreateGroup(group, most);
    if (!found || int(found->playing.size()) >= found->most) {
        Debug::LogWarning("ActionEffectListener[" + Object().name + "]:FindBone(" + group +
                          ") - max effects (" + std::to_string(most) + ") are playing !!");
        return -1;
    }
    auto lastFree = [&] {
        for (int i = int(targets.size()) - 1; i >= 0; --i) {
            if (!found->playing.contains(targets[size_t(i)].bone)) return i;
        }
        return -1;
    };
    int free = lastFree();
    if (free >= 0) return free;
    targets = shuffle();
    free = lastFree();
    if (free < 0) {
        Debug::LogWarning("ActionEffectListener[" + Object().name + "]:FindBone(" + group +
                          ") - target bones are already playing !!");
    }
    return free;
}

}  // namespace QuveloWorld
