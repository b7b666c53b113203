/*
 * Takes one game through a round, from the announcement to the result. Enter brings in the players
 * with Come, creates the PartyRound with Announce and waits until the user's own player is in the
 * loaded game. StartGame, Sync, Leave and Finish then act for the server, and a step of the world
 * follows so that the game can react. The players live in the common registry, which the
 * destructor clears for the next test.
 */
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/app/party/game/PartyRound.h"
#include "module/app/party/testing/FakeGameScreen.h"
#include "module/app/party/testing/PlainContainer.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace QuveloParty {

/// For tests of games, without room, lobby or party: puts the players into the real template and speaks for the server.
/// The user is "me".
class GameStage : public ContentTest {
protected:
    GameStage() {
        VezeZurozu::Net::Account::SetId("me");
        dispatcher->serverSetting = engine::Make<VezeZurozu::Net::ServerSetting>();
        dispatcher->serverSetting->Parse("game.test:1,kr");
        Begin();
    }
    ~GameStage() override {
        // The round goes first, while its players are still registered.
        round.reset();
        PartyGamePlayerRegistry::Clear();
    }

    /// Loaded, and everybody is in it, by slot.
    template <std::derived_from<PartyGameBase> Game>
    Game& Enter(qwpb::PartyGameType type, const std::vector<std::string>& users, int64_t seed = 0) {
        for (const std::string& user : users) Come(user);
        Announce(type, seed);
        // Waits for the user's own player, so users has to contain "me"; otherwise the wait ends
        // in the exception.
        if (!world.RunUntil([this] { return round->game() && round->game()->Local(); })) {
            throw std::logic_error("nobody is in the game");
        }
        // Throws std::bad_cast if the announced type leads to a game other than Game.
        return dynamic_cast<Game&>(*round->game());
    }
    PlayerInfo& Come(const std::string& user, std::optional<int> place = {}) {
        auto& object = world.Create(user);
        for (const char* child : {"Shadow", "Arrow"}) engine::SceneObject::Create(child, object);
        // The cast gives both branches one type, so the rest works alike with real and plain
        // looks.
        auto& container = hasLooks
                              ? object.Add<QuveloLoadingContainer>()
                              : static_cast<QuveloLoadingContainer&>(object.Add<PlainContainer>());
        object.Add<VezeZurozu::Net::AvatarMotions>();
        container.Create({}, VezeZurozu::Net::DETAIL::HIGH);
        // By default the slot is the number of players so far: 0 for the first, 1 for the second.
        // After somebody has left, pass place: with 0, 1 and 2 taken and 0 gone, the count is 2,
        // which is still in use.
        int slot = place.value_or(int(PartyGamePlayerRegistry::All().size()));
        return PartyGamePlayerRegistry::Add({.id = user, .slot = slot}, container);
    }
    void Announce(qwpb::PartyGameType type, int64_t seed = 0) {
        qwpb::DEPartyGameInfo info;
        info.set_gametype(type);
        info.set_randomseed(seed);
        // Always the first of three rounds; tests vary the type and the seed.
        info.set_currentround(1);
        info.set_totalround(3);
        // Ends the old round before the new one is built. The assignment alone would destroy it
        // only afterwards, and for a while two would exist.
        round.reset();
        round = std::make_unique<PartyRound>(
            info, PartyRound::Host{
                      .streamDispatcher = dispatcher,
                      .onException = [this](const auto& status,
                                            const auto&) { failures.push_back(status.detail); },
                      .onLoaded = onLoaded,
                      .onFailed = [this] { failures.emplace_back("no game"); },
                      .onRemoved = onRemoved});
    }

    // --- What the server says

    /// Once the game has all it needs, unless it is still to come.
    void StartGame() {
        if (round->game()) world.Settle();
        round->Start(dispatcher->serverTime().Now());
        world.Step();
    }
    void Sync(const std::string& user, const qwpb::PlayerPartyGameInfo& state) {
        round->SyncPlayer(user, state);
        world.Step();
    }
    void Leave(const std::string& user) {
        PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
        // The round hears of it while the player is still registered. The container is noted
        // before the entry goes, because player must not be used after Remove, and it is deleted
        // last. The user has to be registered, as the pointer is not checked.
        round->Leave(*player);
        engine::Ref container = player->container;
        PartyGamePlayerRegistry::Remove(user);
        container->Delete();
        world.Step();
    }
    /// The first one has won.
    void Finish(const std::vector<std::string>& ranks) {
        qwpb::DEPartyGameResult result;
        for (const std::string& user : ranks) {
            qwpb::PartyGameResult& item = *result.add_items();
            item.set_accountid(user);
            item.set_rank(result.items_size());
            item.set_gamerank(result.items_size());
            // The size already counts this item: the first gets rank 1 and 90 points, the second
            // rank 2 and 80.
            item.set_gamepoint(100 - 10 * result.items_size());
        }
        round->Result(result, [this] { isShown = true; });
        world.Step();
    }

    /// How the user's game ended, as the server got it.
    qwpb::PlayerPartyGameInfo Sent() const {
        return server.Last(QParty::EndPartyGame).gameresult();
    }

    VezeZurozu::Net::FakeGameServer server;
    engine::Shared<VezeZurozu::Net::Party::StreamDispatcher> dispatcher =
        engine::Make<VezeZurozu::Net::Party::StreamDispatcher>();
    FakeGameScreen& screen = world.Create("Screen").Add<FakeGameScreen>();
    std::unique_ptr<PartyRound> round;
    /// Set before anybody comes: real avatars, for who wants to see the game.
    bool hasLooks = false;
    /// The game has shown its result: the party goes on.
    bool isShown = false;
    // Set this and onRemoved before Enter or Announce, which hand them to the round.
    std::function<void(PartyGameBase&)> onLoaded;
    std::function<void()> onRemoved;
    // Holds the detail of each reported exception, and "no game" when the round could not get its
    // game.
    std::vector<std::string> failures;
};

}  // namespace QuveloParty
