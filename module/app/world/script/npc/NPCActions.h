#pragma once

#include <map>
#include <string>
#include <vector>

#include "module/QUVELO.Common/base/Lock.h"
#include "module/app/world/area/npc/WorldAnimatedNPCObjectArea.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// About somebody who stands in the map: by his object's name, else whom the script names as its parameter.
class NPCAction : public ActionBase {
public:
    StringValue npcObjectName;

protected:
    /// Null, with a warning for the map's makers.
    WorldAnimatedNPCObjectArea* FindNPC(const ActionRun& run, std::string_view kind) const;
};

class ActionNPCAnimation : public NPCAction {
public:
    /// A content of the catalogue; "": the action that belongs to the figure.
    StringValue animationKey;
    BoolValue repeat;
    void Do(const ActionRun& run) override;

private:
    engine::Routine Play(engine::Ref<WorldAnimatedNPCObjectArea> npc);
};

class ActionNPCChatBubble : public NPCAction {
public:
    /// Texts or their keys; none: what the figure says by itself.
    std::vector<std::string> messages;
    /// Seconds for each.
    float duration = 7;
    BoolValue repeat = true;
    void Do(const ActionRun& run) override;

private:
    engine::Routine Say(engine::Ref<WorldAnimatedNPCObjectArea> npc);
};

/// From now on who taps the figure sees a profile, or doesn't any more.
class ActionNPCProfile : public NPCAction {
public:
    BoolValue useProfile;
    StringValue description;
    /// Read in place of what the profile's buttons do.
    StringValue disabledButtonMessage;
    /// Seconds between two openings.
    float clickLockTime = 0;

    void Reset() override;
    void Do(const ActionRun& run) override;

private:
    void OpenProfilePopup(const std::string& npcKey, const std::string& profileUserId);

    /// By figure.
    std::map<std::string, VezeZurozu::Net::Lock> locks_;
};

}  // namespace QuveloWorld
