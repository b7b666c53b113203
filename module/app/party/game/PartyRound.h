#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "module/app/party/game/PartyGameBase.h"

namespace engine {
class Template;
}

namespace QuveloParty {

/// One round's game, from the announcement to its removal, which is the round's end. What the server says while the
/// game is on its way waits for it.
class PartyRound {
public:
    struct Host {
        engine::Shared<VezeZurozu::Net::Party::StreamDispatcher> streamDispatcher;
        VezeZurozu::Net::OnCallFailed onException;
        /// Seconds for which the party's board stays.
        double delay = 0;
        /// They are over.
        std::function<void()> onBegin;
        /// The template stands, no hook has run.
        std::function<void(PartyGameBase&)> onLoaded;
        /// There is no game, or none for the user.
        std::function<void()> onFailed;
        /// All hooks have run; the game's object goes right after.
        std::function<void()> onRemoved;
    };
    PartyRound(const qwpb::DEPartyGameInfo& announced, Host host);
    ~PartyRound();
    PartyRound(const PartyRound&) = delete;
    PartyRound& operator=(const PartyRound&) = delete;

    /// By the server's number of the game.
    static std::string TemplateKey(int gameType);
    /// Null before the template stands.
    PartyGameBase* game() const { return game_.Get(); }
    /// The party ends with it.
    bool IsLast() const;

    // --- What the server says

    void Start(double sentTime);
    void SyncRound(const qwpb::DEPartyGameInGameRoundInfo& round, double sentTime);
    void SyncPlayer(const std::string& sender, const qwpb::PlayerPartyGameInfo& state);
    void ResultPlayer(const std::string& sender, const qwpb::PlayerPartyGameInfo& result);
    /// `onShown`: the game has shown its own result.
    void Result(const qwpb::DEPartyGameResult& result, std::function<void()> onShown);
    /// Before the registry forgets the player.
    void Leave(PlayerInfo& player);

private:
    using News = std::function<void(PartyGameBase&)>;

    engine::Routine Load();
    engine::RoutineOf<engine::Result<>> Prepare();
    /// Four at most, in places 0 to 3, each of which is there once. Without whoever came after the announcement: for
    /// their own device there is no game.
    std::vector<PlayerInfo*> Players() const;
    static engine::RoutineOf<engine::Shared<engine::Template>> FindTemplate(std::string key);
    void Place(const engine::Template& source);
    /// Tells the game as soon as its players are in it, and all that the user's needs is there.
    void Tell(News news);
    /// Whatever the game does, its object goes and the avatars come back.
    void Remove() noexcept;

    std::shared_ptr<const qwpb::DEPartyGameInfo> announced_;
    Host host_;
    /// Accounts of those who were there when it was announced.
    std::vector<std::string> announcedTo_;
    engine::Ref<PartyGameBase> game_;
    bool hasBegun_ = false;
    std::vector<News> waiting_;
    /// Of the loading.
    engine::Scope scope_;
};

}  // namespace QuveloParty
