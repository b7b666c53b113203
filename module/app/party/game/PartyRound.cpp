/*
 * Runs one announced game from loading its template to removing it. The constructor starts Load;
 * Prepare closes the cover, places the template, waits for avatars, enters the players and waits
 * for the user's things. What the server says until then is queued and replayed in order, and
 * later news goes straight to the game. A hook or a callback of the host may end the round, which
 * is why Load and Prepare hold references of their own. A result skips the queue: if the game
 * hasn't started here, the host hears at once that it was shown.
 */
#include "module/app/party/game/PartyRound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/app/party/game/IGameScreen.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-protocol/qw.pb.h"

namespace QuveloParty {

namespace {

/// Seconds that an avatar, or what the game needs, may hold the round up.
constexpr double patience = 10;

/// The cover closes; the seconds until it has.
double Cover(bool show) {
    auto* screen = engine::Scenes::First<IGameScreen>();
    // Without a screen there is nothing to wait for.
    return screen ? screen->Fade(show) : 0;
}

bool HasAvatar(const PlayerInfo* player) { return player && player->quvelo(); }
/// What comes after it must not be left out for a fault in it.
void Surely(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        engine::Log::Error(std::string("the end of a party game: ") + error.what());
    }
}

/// Games put things into hands.
bool HasHands(const PlayerInfo* player) {
    if (!HasAvatar(player)) return false;
    // An avatar without a context counts as having hands at once; one with a context has to have
    // its animator first.
    bool isPlain = !player->container->context();
    return isPlain || player->container->Animator();
}

}  // namespace

std::string PartyRound::TemplateKey(int gameType) {
    constexpr std::array games{"PartyGameTest", "UFO",       "StopWatch", "CrushMineral",
                               "ThrowRing",     "SpotLight", "Obstacle",  "VisiterAlien"};
    // Type 2 gives "PartyGame/StopWatch"; 0, negative and too large types fall back to the first
    // name.
    bool isKnown = gameType > 0 && size_t(gameType) < games.size();
    return std::string("PartyGame/") + games.at(isKnown ? size_t(gameType) : 0);
}

bool PartyRound::IsLast() const { return announced_->currentround() == announced_->totalround(); }

PartyRound::PartyRound(const qwpb::DEPartyGameInfo& announced, Host host)
    : announced_(std::make_shared<qwpb::DEPartyGameInfo>(announced)), host_(std::move(host)) {
    for (PlayerInfo* player : PartyGamePlayerRegistry::All()) {
        player->isReady = false;
        // Remembers who was there at the announcement. Players() leaves out those who join later.
        announcedTo_.push_back(player->userId);
    }
    // Comes last, so that the list above is complete before loading can look at it.
    engine::Dispatcher::Start(Load(), scope_);
}

PartyRound::~PartyRound() {
    Remove();
    Surely([] { Cover(false); });
}

// Also runs in the destructor, so a fault in one step is logged and the next still follows. The
// order matters: the game's hook still sees its players, End then takes their avatars out, and the
// object is destroyed last. The game is checked again because onRemoved may have ended it already.
void PartyRound::Remove() noexcept {
    if (!game_) return;
    Surely([this] { game_->OnDestroyPartyGame(); });
    Surely([this] { game_->End(); });
    if (host_.onRemoved) Surely(host_.onRemoved);
    if (game_) Surely([this] { DestroyNow(game_->Object()); });
}

// --- Loading ---------------------------------------------------------------------------------------

std::vector<PlayerInfo*> PartyRound::Players() const {
    std::vector<PlayerInfo*> players = PartyGamePlayerRegistry::All();
    std::erase_if(players, [this](const PlayerInfo* player) {
        return player->slotNo == PlayerInfo::NoPlace ||
               std::ranges::count(announcedTo_, player->userId) == 0;
    });
    return players;
}

engine::Routine PartyRound::Load() {
    // What a game hears may end the round, and this with it.
    engine::Ref round(scope_);
    engine::Result<> loaded = engine::Nothing();
    try {
        loaded = co_await Prepare();
    } catch (const std::exception& error) {
        loaded = engine::Error{error.what()};
    }
    // The local reference is asked first: if the round is gone, `this` is too, and no member may
    // be touched.
    if (!round || loaded) co_return;
    engine::Log::Error("[GameController] " + loaded.Error().text);
    Remove();
    // The last step, as the host may drop the round in this call.
    if (host_.onFailed) host_.onFailed();
}

engine::RoutineOf<engine::Result<>> PartyRound::Prepare() {
    if (host_.delay > 0) co_await engine::Seconds(host_.delay);
    if (host_.onBegin) host_.onBegin();
    PartyGamePlayerRegistry::TakePlaces();
    const PlayerInfo* local = PartyGamePlayerRegistry::Local();
    if (local && local->slotNo == PlayerInfo::NoPlace)
        co_return engine::Error{"no place for the user"};
    // The moment when the cover will be closed. Loading goes on meanwhile, and only the rest is
    // waited for: a cover of 0.5 seconds and a template after 0.2 leave 0.3.
    double covered = engine::Time::Now() + Cover(true);
    std::string key = TemplateKey(announced_->gametype());
    auto source = co_await FindTemplate(key);
    co_await engine::While([covered] { return engine::Time::Now() < covered; });
    if (source) Place(*source);
    if (!game_) co_return engine::Error{"Load Additive Scene failed. '" + key + "'"};
    // The user's own is never left out.
    co_await engine::While([this, until = engine::Time::Real() + patience] {
        // Two conditions with different limits: the user's avatar is waited for without end, the
        // others' hands for ten real seconds at most.
        return !HasAvatar(PartyGamePlayerRegistry::Local()) ||
               (!std::ranges::all_of(Players(), HasHands) && engine::Time::Real() < until);
    });
    std::vector<PlayerInfo*> players = Players();
    // Entering resets each avatar, so players who still have none are left out. One that has an
    // avatar but no hands yet does get in.
    std::erase_if(players, std::not_fn(HasAvatar));
    game_->Enter(std::move(players));
    // The server may begin without a device that is slow; the game still needs its things.
    co_await engine::While([this, until = engine::Time::Real() + patience] {
        const PlayerInfo* user = game_ ? game_->Local() : nullptr;
        // Ends when the game marks the user ready, when the time is over, or when the game or the
        // user is gone.
        return user && !user->isReady && engine::Time::Real() < until;
    });
    // Set before the replay, so news that arrives from now on isn't added to a queue that nobody
    // empties again.
    hasBegun_ = true;
    engine::Ref game = game_;
    for (const News& news : std::exchange(waiting_, {})) {
        // Any of these may end the round, so the loop asks its own reference and not the member.
        if (game) news(*game);
    }
    co_return engine::Nothing();
}

engine::RoutineOf<engine::Shared<engine::Template>> PartyRound::FindTemplate(std::string key) {
    auto found = co_await AssetAddressing::LoadAsset<engine::Template>(key).answer;
    // Updates and tries again only for a key that the lists don't know; a known one that failed to
    // load is given up.
    if (!found && !AssetAddressing::HasScene(key)) {
        // It may have been published since the lists came.
        (void)co_await AssetAddressing::Update();
        found = co_await AssetAddressing::LoadAsset<engine::Template>(key).answer;
    }
    co_return found ? *found : nullptr;
}

void PartyRound::Place(const engine::Template& source) {
    auto prepare = [this](engine::SceneObject& object) {
        game_ = object.Get<PartyGameBase>();
        if (!game_) return;
        game_->streamDispatcher = host_.streamDispatcher;
        game_->onException = host_.onException;
        game_->roundIndex = announced_->currentround();
        game_->roundCount = announced_->totalround();
    };
    engine::SceneObject& object = Instantiate(source, nullptr, engine::Keep::Local, prepare);
    // A template without a game on it is destroyed, and Prepare then reports the failure because
    // game_ is still null.
    if (!game_) return Destroy(object);
    if (host_.onLoaded) host_.onLoaded(*game_);
    // After onLoaded, so the host has the game in hand before its first hook runs.
    game_->Awake(*announced_);
}

// --- What the server says --------------------------------------------------------------------------

void PartyRound::Tell(News news) {
    // News may run long after its call, which is why the functions below capture their data by
    // value.
    if (!hasBegun_) return waiting_.push_back(std::move(news));
    if (game_) news(*game_);
}

void PartyRound::Start(double sentTime) {
    Tell([sentTime](PartyGameBase& game) {
        // The first round begins with the game. A number in gameStarted also ends the repeated
        // ready calls.
        game.gameStarted = game.roundStarted = sentTime;
        game.OnStartPartyGame();
    });
}

void PartyRound::SyncRound(const qwpb::DEPartyGameInGameRoundInfo& round, double sentTime) {
    Tell([round, sentTime](PartyGameBase& game) {
        game.roundStarted = sentTime;
        game.OnSyncRound(round);
    });
}

void PartyRound::SyncPlayer(const std::string& sender, const qwpb::PlayerPartyGameInfo& state) {
    Tell([sender, state](PartyGameBase& game) {
        // The sender is looked up at delivery, not at arrival, so queued news from someone who has
        // left is dropped.
        if (PlayerInfo* player = game.Find(sender)) game.OnSyncPlayer(*player, state);
    });
}

void PartyRound::ResultPlayer(const std::string& sender, const qwpb::PlayerPartyGameInfo& result) {
    Tell([sender, result](PartyGameBase& game) {
        if (PlayerInfo* player = game.Find(sender)) game.OnResultPlayer(*player, result);
    });
}

void PartyRound::Result(const qwpb::DEPartyGameResult& result, std::function<void()> onShown) {
    // Over before it began here: the others left, or this device was too slow.
    if (!hasBegun_ || !game_ || std::isnan(game_->gameStarted)) return onShown();
    game_->onShowGameResult = std::move(onShown);
    game_->Finish(result);
}

void PartyRound::Leave(PlayerInfo& player) {
    // Without this, someone who leaves during loading could still be entered, as there is no game
    // yet to take them out of.
    std::erase(announcedTo_, player.userId);
    if (game_) game_->Leave(player);
}

}  // namespace QuveloParty
