#pragma once

#include <map>
#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/room-common/OverHeads.h"

namespace QuveloParty {

/// What stands over the players' heads: names, what they say, what they are busy with, and who speaks.
class GameNameChatController : public PartyFeature {
public:
    void Init() override;

private:
    struct Views {
        engine::Ref<NameTag> name;
        engine::Ref<ChatBubble> bubble;
        engine::Ref<StateIcon> state;
        qwpb::RoomPlayer_Busy busy{};
        bool speaks = false;
    };
    void ListenToPlayers();
    void ApplySettings() const;
    void OnAvatar(const PlayerInfo& player);
    void OnChat(const std::string& user, const std::string& message);
    void ShowState(const PlayerInfo& player);

    /// By account, as the registry has it.
    std::map<std::string, Views> views_;
};

}  // namespace QuveloParty
