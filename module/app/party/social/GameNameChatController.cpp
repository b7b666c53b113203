/*
 * Keeps a name tag, a chat bubble and a state icon for each player over the avatar's head. A
 * record in views_ may exist before the avatar does: it notes whether the player is busy or
 * speaks, and OnAvatar draws that once there is something to hang it on. Views are made on first
 * need through Put, and go when the registry removes the player. Room, voice, block and following
 * events change single views, while the settings hide whole kinds at once.
 */
#include "module/app/party/social/GameNameChatController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Layout.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/People.h"
#include "module/app/world-network/events/SocialEvents.h"

ENGINE_COMPONENT(QuveloParty::GameNameChatController, "QuveloParty.GameNameChatController")

namespace QuveloParty {

using State = GameStateController::State;

namespace {

constexpr engine::Vector3 overHead{0, 0.15F, 0};

// Gives the view that is there, or makes one over the avatar. Without an avatar the result is null
// and the reference stays empty, so every caller checks it and a later call can try again.
template <typename T>
T* Put(engine::Ref<T>& view, const char* name, const PlayerInfo& player, HoverKind kind) {
    if (!view && player.container) {
        view = Hovering::Add<T>(name, player.container->Object(), kind, overHead);
    }
    return view.Get();
}

}  // namespace

void GameNameChatController::Init() {
    ApplySettings();
    GameSetting::Changed().Add(*this, [this] { ApplySettings(); });
    // The new value isn't needed, as ApplySettings reads all switches afresh.
    auto apply = [this](bool) { ApplySettings(); };
    PartySwitches::Now().showPlayerName.OnChanged.Add(*this, apply);
    PartySwitches::Now().showPlayerState.OnChanged.Add(*this, apply);
    ListenToPlayers();
    if (auto* states = Find<GameStateController>()) {
        states->onChangeState.Add(*this, [this](State, State next) {
            // The winner has a crown.
            bool isCrowned = next == State::RESULT || next == State::REPLAY;
            // The cover closes, and then the game's tip comes.
            bool isAboutGame = next == State::READY || next == State::START;
            for (const auto& [user, views] : views_) {
                if (isAboutGame && views.bubble) views.bubble->Hush();
                // The name goes up from 0.15 to 0.36 for the crown, and any other state brings it
                // back down.
                if (views.name) views.name->offset.y = isCrowned ? 0.36F : overHead.y;
            }
        });
    }
    if (!Dispatcher()) return;
    Channel<Party::ChatEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const std::string& message) { OnChat(user, message); });
    Channel<Party::ChangeStatusEvent>()->handler.Add(
        *this, [this](const std::string& user, qwpb::RoomPlayer_Busy busy) {
            const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
            if (!player) return;
            // Noted even if no icon can be made yet. The key is the id from the registry's entry,
            // not the one from the event, so that all handlers meet the same record.
            views_[player->userId].busy = busy;
            ShowState(*player);
        });
}

void GameNameChatController::ListenToPlayers() {
    PartyGamePlayerRegistry::OnBindQuvelo().Add(*this,
                                                [this](PlayerInfo& player) { OnAvatar(player); });
    PartyGamePlayerRegistry::OnAddPlayer().Add(
        *this, [this](PlayerInfo& player) { views_[player.userId].busy = player.member.status; });
    // The next picture is drawn before they end.
    PartyGamePlayerRegistry::OnRemovePlayer().Add(*this, [this](PlayerInfo& player) {
        // Taking the record out of the map first means that later events no longer find these
        // views; the extracted node keeps the references until the handler ends.
        auto removed = views_.extract(player.userId);
        if (!removed) return;
        const Views& over = removed.mapped();
        for (Hovering* each : std::initializer_list<Hovering*>{over.name.Get(), over.bubble.Get(),
                                                               over.state.Get()}) {
            if (!each) continue;
            each->Object().SetActive(false);
            Destroy(each->Object());
        }
    });
    // Serves both blocking and following, so it ignores the flag and lets the tag choose its
    // colour by the id. It searches with find, because the index operator would create a record
    // for a player without one.
    auto recolor = [this](const std::string& user, bool) {
        const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
        auto found = player ? views_.find(player->userId) : views_.end();
        if (found != views_.end() && found->second.name)
            found->second.name->ShowColor(found->first);
    };
    BlockUserRegistry::Changed().Add(*this, recolor);
    // Blocking also silences what the player is saying just now; unblocking doesn't bring the
    // bubble back.
    BlockUserRegistry::Changed().Add(*this, [this](const std::string& user, bool isBlocked) {
        const PlayerInfo* player = isBlocked ? PartyGamePlayerRegistry::Get(user) : nullptr;
        auto found = player ? views_.find(player->userId) : views_.end();
        if (found != views_.end() && found->second.bubble) found->second.bubble->Hush();
    });
    if (auto* followings = Find<IFollowings>()) followings->onFollowingChanged.Add(*this, recolor);
    if (auto* voice = Find<IPartyVoice>()) {
        voice->onSpeaking.Add(*this, [this](const std::string& user, bool speaks) {
            const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
            if (!player) return;
            views_[player->userId].speaks = speaks;
            ShowState(*player);
        });
    }
}

/// Both the user and the game must want to see them.
void GameNameChatController::ApplySettings() const {
    PartySwitches& game = PartySwitches::Now();
    // The last argument hides. Names need both the user's setting and the game's switch; the state
    // icon depends on the game alone, and the bubble on the user alone.
    Hovering::HideAll(HoverKind::Name, *this,
                      !GameSetting::NameEnabled() || !game.showPlayerName.value());
    Hovering::HideAll(HoverKind::State, *this, !game.showPlayerState.value());
    Hovering::HideAll(HoverKind::Bubble, *this, !GameSetting::ChatBubbleEnabled());
}

void GameNameChatController::OnAvatar(const PlayerInfo& player) {
    Views& views = views_[player.userId];
    if (NameTag* tag = Put(views.name, "world/over/Name", player, HoverKind::Name)) {
        tag->Show(player.member);
        // Everybody stands side by side.
        constexpr float widest = 136;
        tag->name->cut = true;
        // A name that needs 90 gets 90, and one that needs 200 gets 136 and is cut.
        float width = std::min(tag->name->PreferredSize().x, widest);
        tag->name->Object().GetOrAdd<engine::LayoutElement>().preferred.x = width;
    }
    // Draws what was noted before the avatar came.
    ShowState(player);
}

void GameNameChatController::OnChat(const std::string& user, const std::string& message) {
    const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
    // Comes before the check, so a line from somebody the registry doesn't know is still logged,
    // only without a bubble.
    if (auto* log = Find<IChatLog>()) log->AddChat(user, message);
    if (!player) return;
    Views& views = views_[player->userId];
    ChatBubble* bubble = Put(views.bubble, "world/over/Bubble", *player, HoverKind::Bubble);
    if (!bubble) return;
    bubble->Say(message);
}

void GameNameChatController::ShowState(const PlayerInfo& player) {
    Views& views = views_[player.userId];
    const char* picture = StateIcon::PictureOf(views.busy, views.speaks);
    // No icon is made just to show nothing. One that exists must go on, as it has to be told that
    // its picture is gone.
    if (!picture && !views.state) return;
    StateIcon* icon = Put(views.state, "world/over/State", player, HoverKind::State);
    if (!icon) return;
    icon->Show(picture);
}

}  // namespace QuveloParty
