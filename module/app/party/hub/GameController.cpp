#include "module/app/party/hub/GameController.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloParty::GameController, "QuveloParty.GameController")

std::span<const std::string_view> QuveloParty::GameController::FeatureOrder() const {
    static constexpr std::string_view order[] = {
        "Errors",
        // Where the party stands changes before anybody else hears why.
        "GameStateController", "GameRoomUsersController", "Rounds", "Lobby", "Players",
        // Over heads and beside them.
        "GameNameChatController", "GameChatLogController", "GameChatInputController",
        // Between people.
        "Blocks", "Followings", "Reports", "Selection",
        // Tells at the end what is set for parties, before `Settings` turns back to worlds.
        "Voice",
        // All others, then the room itself, which is entered when everybody listens.
        "*", "RoomEntry"};
    return order;
}
