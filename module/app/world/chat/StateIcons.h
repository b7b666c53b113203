#pragma once

#include <map>
#include <set>
#include <string>

#include "module/app/room-common/OverHeads.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Shows over heads what players are busy with, so that nobody wonders why they don't answer, and who speaks.
class StateIcons : public PlayerFeature {
public:
    /// What somebody does from now on.
    void OnStateChange(const std::string& user, qwpb::RoomPlayer_Busy busy);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    /// In whose camera the user looks; "" for nobody's.
    std::string LookedInto() const;
    /// On the icon that is there; null for none.
    const char* ShowPicture(const std::string& user) const;
    void Show(const std::string& user);
    void OnSpeaking(const std::string& user, bool speaks);
    /// To the picture that somebody shows to the room; or the user looks into the camera, or away from it.
    void OnPressed(const std::string& user) const;
    /// Nothing for strangers.
    qwpb::RoomPlayer_Busy BusyOf(const std::string& user) const;

    std::map<std::string, qwpb::RoomPlayer_Busy> busy_;
    /// Seen of those who aren't busy.
    std::set<std::string> speaking_;
    std::map<std::string, engine::Ref<StateIcon>> icons_;
};

}  // namespace QuveloWorld
