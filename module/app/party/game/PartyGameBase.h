#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/party/game/CourseRandom.h"
#include "module/app/party/hub/PartyGamePlayerRegistry.h"
#include "module/app/world-network/connection/UnaryResult.h"
#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net::Party {
class StreamDispatcher;
}

namespace QuveloParty {

class IGameScreen;

/// One of the party's games, on the root of its template. It plays alone on each device: it draws the course from the
/// round's seed, tells the server how its user stands, and shows what the others told. A pause, early ranks and players
/// who leave may come at any time.
class PartyGameBase : public engine::Component {
public:
    static constexpr int MAX_USER_COUNT = 4;
    static constexpr double Unknown = std::numeric_limits<double>::quiet_NaN();

    /// Where players stand, by slot; set in the template.
    std::vector<engine::Ref<engine::SceneObject>> places;

    // --- Set by the round, before any hook

    engine::Shared<VezeZurozu::Net::Party::StreamDispatcher> streamDispatcher;
    /// From 1.
    int roundIndex = 0;
    int roundCount = 0;
    /// By the server's clock; not a number before.
    double gameStarted = Unknown;
    double roundStarted = Unknown;
    std::function<void()> onShowGameResult;
    VezeZurozu::Net::OnCallFailed onException;

    // --- Hooks, in this order. Those without "= 0" may be left out

    /// Nobody is in it: draw the course here.
    virtual void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) = 0;
    /// The user, then each of the others, with their avatars.
    virtual void OnEnterPartyGame(PlayerInfo& player) = 0;
    virtual void OnEnterPlayer(PlayerInfo& player) = 0;
    /// Everybody is ready.
    virtual void OnStartPartyGame() = 0;
    /// What others sent; the user's own come back too.
    virtual void OnSyncPlayer(PlayerInfo& /*player*/, const qwpb::PlayerPartyGameInfo& /*state*/) {}
    virtual void OnSyncRound(const qwpb::DEPartyGameInGameRoundInfo& /*round*/) {}
    virtual void OnResultPlayer(PlayerInfo& /*player*/,
                                const qwpb::PlayerPartyGameInfo& /*result*/) {}
    /// At any time after the start.
    virtual void OnResultPartyGame(const qwpb::DEPartyGameResult& result) = 0;
    /// At any time; the avatar goes right after.
    virtual void OnLeavePlayer(PlayerInfo& /*player*/) {}
    /// Players are still in it.
    virtual void OnDestroyPartyGame() {}

    // --- The round calls these

    void Awake(const qwpb::DEPartyGameInfo& gameInfo);
    void Enter(std::vector<PlayerInfo*> players);
    void Leave(PlayerInfo& player);
    void Finish(const qwpb::DEPartyGameResult& result);
    /// The avatars go back to the party.
    void End();

    /// By slot, without those who left.
    std::span<PlayerInfo* const> Players() const { return players_; }
    /// Null for an empty slot.
    PlayerInfo* PlayerIn(int slot) const;
    /// For accounts that the server names; null for one who isn't in the game.
    PlayerInfo* Find(std::string_view accountId) const;
    PlayerInfo* Local() const;
    /// All that the game needs of this player is there. Tells the server once all are.
    void CheckToStartPlayer(std::string_view userId);

    void OnPause(bool paused) override;

protected:
    /// Of the round's seed.
    CourseRandom random;

    /// With its shadow; the arrow shows the user.
    void PutInPlace(PlayerInfo& player);
    /// Since the start, the same for everybody; not a number before.
    double ElapsedTimeSec() const;
    /// The application was paused. Comes before the frame's steps.
    virtual void OnReturned(double /*secondsAway*/) {}

    /// How the user stands, for the others.
    void SyncResult(const qwpb::PlayerPartyGameInfo& state);
    void SyncRound(bool isFinalRound, const qwpb::PlayerPartyGameInfo& state);
    /// Once a game.
    void SendResult(const qwpb::PlayerPartyGameInfo& result);
    /// From `OnResultPartyGame` on.
    const qwpb::DEPartyGameResult& Result() const { return *result_; }

    // --- What games do alike

    /// Until the user is in the game.
    engine::Routine Entered() const;
    /// All that the game needs of the user is there, too.
    void CheckToStartUser();
    /// "HELLO" or "HELLO2", one player after the other.
    void PlayHello();
    static void Sound(std::string_view key);

    // --- What games show alike. `co_await` the handles; they go on when the phase ends meanwhile

    engine::RoutineHandle ShowGameTip(const std::string& localizeKey);
    engine::RoutineHandle PlayStartEffect();
    engine::RoutineHandle PlayFinishEffect();
    /// Nothing when it doesn't come within that time.
    engine::RoutineHandle PlayEffect(const std::string& key, engine::SceneObject& parent,
                                     double seconds);
    /// The party's cover.
    void Fade(bool show);
    void SetGameTime(int seconds);
    void HideGameTimer();
    void UpdatePlayerScore(int slot, const std::string& score);
    /// For games without a board of their own.
    void ShowGameResult();
    void HideGameResult();
    /// The same for so long; then the party goes on.
    engine::RoutineHandle PlayRanks(double seconds);
    /// The game's result has been seen: the party goes on.
    void ShowPartyGameResult();

private:
    /// What the others wait for: lost, it is sent once more.
    template <typename Send>
    void Insist(Send send);
    /// Something that sounds while an effect is seen.
    struct Beat {
        const char* sound;
        double seconds;
    };
    static engine::Routine Tip(std::string text);
    static engine::Routine ScreenEffect(std::string key, std::string state,
                                        std::vector<Beat> beats);
    engine::Routine Ranks(double seconds);
    static engine::Routine Effect(std::string key, engine::Ref<engine::SceneObject> parent,
                                  double seconds);
    bool IsReady() const;
    void TellReady();
    engine::Routine InsistOnReady();
    /// Out of the game, as the lobby wants it.
    static void GiveBack(const PlayerInfo& player);

    std::vector<PlayerInfo*> players_;
    std::shared_ptr<const qwpb::DEPartyGameResult> result_;
    bool hasToldReady_ = false;
    double pausedAt_ = 0;
};

}  // namespace QuveloParty
