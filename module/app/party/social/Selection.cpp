/*
 * Shows a user's profile card when their character is tapped or OpenUser is called, and clears the
 * panels away when a round gets ready. Init hooks up two sources: the state controller, whose
 * READY state leads to CloseAll, and the scene's touch area, whose hits lead to OpenUser with the
 * object's name as the user id. OpenUser finds the player in the registry and gives the card a
 * place label taken from the current game state.
 */
#include "module/app/party/social/Selection.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/world/people/WorldBlockUserManagePopup.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/people/WorldUserReportPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloParty::Selection, "QuveloParty.Selection")

namespace QuveloParty {

using QuveloWorld::WorldBasePopup;
using QuveloWorld::WorldUserProfilePopup;

namespace {

/// As the statistics know it.
const char* GetPartyPlace(const GameStateController* states) {
    using State = GameStateController::State;
    // Without a controller the state counts as MAX, which matches neither group below and ends as
    // "party_wait".
    State state = states ? states->GetCurrentState() : State::MAX;
    if (state == State::RESULT || state == State::REPLAY) return "party_result";
    bool isPlaying = state == State::READY || state == State::START || state == State::GAME_RESULT;
    return isPlaying ? "party_game" : "party_wait";
}

}  // namespace

void Selection::Init() {
    if (auto* states = Find<GameStateController>()) {
        states->onChangeState.Add(*this, [](auto, GameStateController::State next) {
            if (next == GameStateController::State::READY) CloseAll();
        });
    }
    auto* touches = engine::Scenes::First<VezeZurozu::Net::TouchArea>();
    if (!touches) return;
    touches->OnHit.Add(*this, [this](engine::Collider* character) {
        bool isOn = PartySwitches::Now().characterTouchEnabled.value();
        // A tap beside the characters closes an open card; so does any tap while the game has
        // switched touching off.
        if (!character || !isOn) return WorldBasePopup::CloseActive<WorldUserProfilePopup>();
        // A hit on an object without a loading container changes nothing: an open card stays open.
        if (character->Object().Get<QuveloLoadingContainer>()) OpenUser(character->Object().name);
    });
}

/// They would lie over the game.
void Selection::CloseAll() {
    QuveloWorld::WorldPopupUIController::ClosePanels();
    WorldBasePopup::CloseActive<QuveloWorld::WorldBlockUserManagePopup>();
    WorldBasePopup::CloseActive<QuveloWorld::WorldUserReportPopup>();
}

void Selection::OpenUser(const std::string& user) {
    // An id that is not in the registry, such as that of someone who has just left, opens nothing.
    const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
    if (player)
        WorldUserProfilePopup::Show(player->userId, {}, GetPartyPlace(Find<GameStateController>()));
}

}  // namespace QuveloParty
