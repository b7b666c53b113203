/*
 * Lets a map's scripts make a figure move, talk or show a profile when tapped. Each Do gets its
 * figure from FindNPC and gives up if there is none. Animation and chat bubble then go on in a
 * routine that waits until the figure has loaded, so their OK in the log means begun, not done.
 * The profile action works at once: it replaces the figure's click handlers, and a later tap comes
 * back to OpenProfilePopup.
 */
#include "module/app/world/script/npc/NPCActions.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"

using namespace QuveloWorld;

ENGINE_RECORD(NPCAction, npcObjectName)
ENGINE_COMPONENT(ActionNPCAnimation, "QuveloWorld.ActionNPCAnimation", animationKey, repeat)
ENGINE_COMPONENT(ActionNPCChatBubble, "QuveloWorld.ActionNPCChatBubble", messages, duration, repeat)
ENGINE_COMPONENT(ActionNPCProfile, "QuveloWorld.ActionNPCProfile", useProfile, description,
                 disabledButtonMessage, clickLockTime)

namespace QuveloWorld {

using Common = ActionSystemCommon;
using MasterData::WorldLocalization;

WorldAnimatedNPCObjectArea* NPCAction::FindNPC(const ActionRun& run, std::string_view kind) const {
    std::string target = npcObjectName.Get();
    // The action's own name goes first; the run's parameter only fills in for an empty one.
    if (target.empty() && run.parameter) target = run.parameter->name;
    if (target.empty()) {
        Common::LogWarning("{0}({1}): target and parameter are both NULL!", kind, name);
        return nullptr;
    }
    auto* npc = WorldAnimatedNPCObjectArea::Get(target);
    if (!npc) Common::LogWarning("{0}({1}): NPC({2}) is not found.", kind, name, target);
    return npc;
}

void ActionNPCAnimation::Do(const ActionRun& run) {
    auto* npc = FindNPC(run, "NPCAnimation");
    if (!npc) return;
    Start(run, Play(*npc));
    Common::Log("NPCAnimation({0}): OK ({1}, {2})", name, npc->Object().name,
                animationKey.Get().empty() ? "idle" : animationKey.Get());
}

engine::Routine ActionNPCAnimation::Play(engine::Ref<WorldAnimatedNPCObjectArea> npc) {
    co_await npc->WaitForLoading();
    // The figure may be destroyed during the wait, so the Ref has to be tested again before use.
    if (!npc) co_return;
    std::string animation = animationKey.Get();
    // Repeat is set before the change, and only for a named animation; with an empty key the
    // figure's own setting stays as it is.
    if (!animation.empty()) npc->SetAnimationRepeat(repeat.Get());
    npc->ChangeAnimation(animation);
}

void ActionNPCChatBubble::Do(const ActionRun& run) {
    auto* npc = FindNPC(run, "NPCChatBubble");
    if (!npc) return;
    Start(run, Say(*npc));
    Common::Log("NPCChatBubble({0}): OK ({1}, {2})", name, npc->Object().name, repeat.Get());
}

engine::Routine ActionNPCChatBubble::Say(engine::Ref<WorldAnimatedNPCObjectArea> npc) {
    co_await npc->WaitForLoading();
    if (npc) npc->PlayChatBubbles(messages, duration, repeat.Get());
}

void ActionNPCProfile::Do(const ActionRun& run) {
    auto* npc = FindNPC(run, "NPCProfile");
    if (!npc) return;
    // Clearing comes before all checks. So useProfile = false needs no more than this, running the
    // action twice doesn't open two profiles per tap, and a figure without a user, or with the
    // user himself, ends up with no handler.
    npc->onClick.Clear();
    const auto& setting = npc->npcObjectSetting;
    std::string user = setting ? setting->profileUserId() : "";
    if (useProfile.Get()) {
        if (user.empty()) return Common::LogWarning("NPCProfile({0}): UserId is empty.", name);
        if (VezeZurozu::Net::Account::IsMe(user)) {
            return Common::LogWarning("NPCProfile({0}): UserId is ME.", name);
        }
        npc->onClick.Add(*this, [this](const std::string& key, const std::string& profile) {
            OpenProfilePopup(key, profile);
        });
    }
    Common::Log("NPCProfile({0}): OK ({1}, Use: {2}, {3})", name, npc->Object().name,
                useProfile.Get(), user);
}

void ActionNPCProfile::OpenProfilePopup(const std::string& npcKey,
                                        const std::string& profileUserId) {
    // A figure's lock is created at its first tap. With clickLockTime = 2, a second tap within two
    // seconds ends here, while other figures keep their own locks.
    if (!locks_[npcKey].Get(clickLockTime)) return;
    auto* profiles = VezeZurozu::Net::RoomController::Find<IProfiles>();
    if (!profiles) return Common::LogWarning("NPCProfile({0}): No ProfilePopup found.", name);
    profiles->OpenNPC(profileUserId, npcKey, WorldLocalization::Get(description.Get()),
                      disabledButtonMessage.Get());
    Common::Log("NPCProfile({0}): Open ProfilePopup.", name);
}

void ActionNPCProfile::Reset() {
    ActionBase::Reset();
    locks_.clear();
}

}  // namespace QuveloWorld
