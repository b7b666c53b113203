#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/ui/Picture.h"
#include "module/app/world/chat/NameTags.h"

namespace QuveloWorld {

/// What somebody is busy with.
class StateIcon : public AboveName {
public:
    engine::Ref<engine::Picture> icon;
};

/// Shows over heads what players are busy with, so that nobody wonders why they don't answer.
class StateIcons : public PlayerFeature {
public:
    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void Show(const PlayerInfo& player, qwpb::RoomPlayer_Busy busy);

    std::map<std::string, engine::Ref<StateIcon>> icons_;
};

}  // namespace QuveloWorld
