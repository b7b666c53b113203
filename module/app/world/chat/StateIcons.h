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
    /// The account.
    std::string user;
    bool leadsToPicture = false;
    bool leadsToCamera = false;

    /// To the picture that somebody shows to the room; or the user looks into the camera, or away from it.
    void OnClick();
};

/// Shows over heads what players are busy with, so that nobody wonders why they don't answer, and who speaks.
class StateIcons : public PlayerFeature {
public:
    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void Show(const std::string& user);
    void OnSpeaking(const std::string& user, bool speaks);

    std::map<std::string, qwpb::RoomPlayer_Busy> busy_;
    /// Seen of those who aren't busy.
    std::set<std::string> speaking_;
    std::map<std::string, engine::Ref<StateIcon>> icons_;
};

}  // namespace QuveloWorld
