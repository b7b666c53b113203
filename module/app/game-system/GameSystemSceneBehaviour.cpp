/*
 * Runs the scene in which a user's scripted world is played, alone or in a shared room. A link
 * sets worldId_ and roomName_ and starts Open, which gets a room from FindRoom, hands it to the
 * loader with the world, and then listens to the scripts and watches the members. Questions to the
 * user run as routines, so StopRoutines drops those of a former world before a new Open or the way
 * home. The shell asks through callbacks that are set in OnStart and taken back in OnDestroy.
 */
#include "module/app/game-system/GameSystemSceneBehaviour.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.Multiplay/RoomBook.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyGameSystem.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(QUVELO::GameSystem::GameSystemSceneBehaviour,
                 "QUVELO.GameSystem.GameSystemSceneBehaviour", waiting)
ENGINE_CALLS(QUVELO::GameSystem::GameSystemSceneBehaviour, OnBackKeyDown)

namespace QUVELO::GameSystem {

using engine::Json;
using Quvelo::Foreign;
using QUVELO::Script::QuveloScriptContextComponent;
using QUVELO::Script::QuveloScriptInstance;

namespace {

const QuveloURLSchemeHost links(typeid(GameSystemSceneBehaviour), "GAMESYSTEM");

/// What the room may know of the user.
Json Describe(const QuveloUserInfo& user) {
    // The same four keys that MakeMembersJson writes for a player, so the shell reads one shape
    // with or without a room. FindRoom also sends this along when it joins.
    return Json::Object()
        .Set("userId", user.userId)
        .Set("name", user.name)
        .Set("profilePic", user.profilePic)
        .Set("officialAccountType", user.officialAccountType);
}

/// "" without one: worlds are played alone then.
std::string GatewayAddress() {
    const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    if (settings.qMultiplayHost.empty()) return "";
    return (settings.qMultiplayInSecure ? "ws://" : "wss://") + settings.qMultiplayHost + ":" +
           std::to_string(settings.qMultiplayPort);
}

/// The login goes only over an encrypted line.
Multiplay::Headers LoginFor(const std::string& gateway) {
    // Goes by the prefix that GatewayAddress has written: with qMultiplayInSecure set, the join
    // carries no header at all.
    if (!gateway.starts_with("wss:")) return {};
    return {{"Authorization", QuveloRuntimeSettings::AuthToken()}};
}

/// The room where the user was last, and the session that leads back to the same seat as long as it is kept.
struct FormerSeat {
    // Gateway, world and room in one string, as FindRoom builds it, so a session is offered again
    // just where all three are the same.
    std::string place;
    std::string session;
};
engine::OfUser<FormerSeat> formerSeat;

/// Whether they would rather try again than play alone.
engine::RoutineOf<bool> AskForAnotherTry(std::string why) {
    // The text of the error alone tells a full room from other failures. Whatever else comes, also
    // "", gets the general message.
    const bool isFull = why == Multiplay::Gateway::roomIsFull;
    const char* text = isFull ? "QW_Popup_NotEnoughSpace" : "GAMESYSTEM_ROOM_ERROR";
    co_return co_await MessageBox::Ask("", Localization::Get(text),
                                       Localization::Get("GAMESYSTEM_ROOM_AGAIN"),
                                       Localization::Get("GAMESYSTEM_ROOM_ALONE"));
}

}  // namespace

// When a link has come first, Open is already on its way and must not run twice. Without one,
// worldId_ is empty, the loader refuses it, and Open ends in the message for an unknown world.
void GameSystemSceneBehaviour::OnStart() {
    // No world covers the way out.
    if (auto* over = Object().GetBelow<engine::Canvas>()) over->layer = engine::Canvas::Layer::Room;
    RegisterProxyEvents();
    QuveloSceneBehaviour::OnStart();
    // Whoever came without a link is told that there is no such world.
    if (!isAsked_) Start(Open());
}

/// Also from one world into the next.
bool GameSystemSceneBehaviour::OnOpenWithUrl(const engine::Url& url, bool /*isSameScene*/) {
    if (!engine::Text::Equal(url.Host(), UrlSchemeHost(), engine::LetterCase::Any)) return false;
    worldId_ = url.Path();
    if (worldId_.starts_with('/')) worldId_.erase(0, 1);
    const auto queries = HttpUtility::GetQueryStrings(url);
    const auto room = queries.find("room");
    // A link without "room" leaves the name empty, which FindRoom takes as the wish to play alone.
    // A given name comes from outside and is cut before it goes into the room's address.
    roomName_ = room == queries.end() ? "" : Foreign::Cut(room->second, Foreign::Name);
    isAsked_ = true;
    BeginAnew();
    return true;
}

void GameSystemSceneBehaviour::RegisterProxyEvents() {
    // These callbacks hold `this` in an object that outlives the scene, so OnDestroy has to put an
    // empty one in its place.
    auto& shell = NativeProxyGameSystem::Current();
    shell.onExit = [this] {
        // Goes out before Leave, because Leave closes the world and so sends SceneClose.
        NativeProxyGameSystem::WillDestroy();
        Leave();
    };
    shell.onHomeOpened = [this] { OnHome(true); };
    shell.onHomeClosed = [this] { OnHome(false); };
    shell.getRoomMember = [this] { return MakeMembersJson(); };
    shell.getRoomMaxMemberCount = [] { return int(Multiplay::RoomBook::mostPlayers); };
    shell.getCurrentMapCode = [this] { return worldId_; };
}

void GameSystemSceneBehaviour::OnDestroy() {
    // Does nothing after Leave, but a scene that ends in another way still has its world open
    // here.
    loader_.Close();
    NativeProxyGameSystem::Current() = {};
    NativeProxyGameSystem::Destroyed();
}

// Reads the "players" array out of the room's state on each call and keeps nothing. With no room,
// no such array or no entry in it, the list holds the user alone, so it is never empty.
std::string GameSystemSceneBehaviour::MakeMembersJson() const {
    Json members = Json::List();
    const auto* players = room_ ? dynamic_cast<Multiplay::ArraySchema*>(
                                      Multiplay::ChildIn(room_->state.Root().Get("players")))
                                : nullptr;
    for (int32_t place = 0; players && place < players->Count(); place++) {
        const auto* player = Multiplay::ChildIn(players->GetByIndex(place));
        if (!player) continue;
        // The fields are whatever the room sent: one that is missing or no string is written as
        // "".
        const auto text = [player](const char* field) {
            const auto* told = std::get_if<std::string>(&player->Get(field));
            return told ? *told : "";
        };
        const auto* number = std::get_if<double>(&player->Get("number"));
        const bool isUser = number && int(*number) == room_->player;
        const std::string picture = text("profilePic");
        members.Add(Json::Object()
                        .Set("userId", text("userId"))
                        .Set("name", text("name"))
                        .Set("profilePic", isUser ? picture : Foreign::Picture(picture))
                        .Set("officialAccountType", text("officialAccountType")));
    }
    // Until the room is there.
    if (members.Size() == 0) members.Add(Describe(QuveloUserInfo::Instance()));
    return members.Write();
}

// Tries until a room is joined or the user gives up, with a new connection in each round. Without
// a room name or a gateway the loop doesn't begin, and the room is one of the user alone.
engine::RoutineOf<engine::Shared<Multiplay::Room>> GameSystemSceneBehaviour::FindRoom() {
    const Json who = Describe(QuveloUserInfo::Instance());
    const std::string gateway = GatewayAddress();
    players_ = nullptr;
    while (!roomName_.empty() && !gateway.empty()) {
        players_ = std::make_unique<Multiplay::QuveloMultiplay>(
            std::make_unique<Multiplay::Gateway>(gateway), worldId_, LoginFor(gateway));
        const std::string room = worldId_ + "/" + roomName_;
        const std::string place = gateway + "/" + room;
        Json asking = who;
        // After a lost line in "lift/garden", another try there asks for the old seat; a link to
        // "lift/attic" asks for a new one.
        if (formerSeat->place == place) asking.Set("sessionId", formerSeat->session);
        const auto joined = co_await players_->Join(room, asking);
        // An answer without a room counts as a failure too; its reason is then "".
        if (joined && *joined) {
            *formerSeat = {place, (*joined)->SessionId};
            players_->lineLost.Add(*this, [this] {
                lineLost_ =
                    Toast::Show(Toast::Type::Info, Localization::Get("GAMESYSTEM_LINE_LOST"));
            });
            players_->roomReconnected.Add(*this, [this] {
                // The session may be another one after the line is back, and a later join must ask
                // with the latest.
                formerSeat->session = players_->room->SessionId;
                if (lineLost_) engine::Destroy(lineLost_->Object());
                Toast::Show(Toast::Type::Success, Localization::Get("GAMESYSTEM_LINE_BACK"));
            });
            players_->roomError.Add(*this,
                                    [this](const std::string& why) { Start(OnRoomLost(why)); });
            co_return *joined;
        }
        // Let go before the question, so that no failed connection stays open while the user
        // thinks.
        players_ = nullptr;
        const std::string why = joined ? "" : joined.Error().text;
        engine::Log::Warning("the room can't be had: " + why);
        if (!co_await AskForAnotherTry(why)) break;
    }
    co_return Multiplay::Room::Alone(who);
}

// Takes `why` by value, since the routine outlives the event that passes it. A no clears
// roomName_, so the same world begins again alone; a yes keeps it, and FindRoom joins once more.
engine::Routine GameSystemSceneBehaviour::OnRoomLost(std::string why) {
    if (!co_await AskForAnotherTry(why)) roomName_.clear();
    BeginAnew();
}

/// What still works goes on meanwhile, and afterwards if they like.
engine::Routine GameSystemSceneBehaviour::OnSwitchedOff() {
    const bool isAgain = co_await MessageBox::Ask("", Localization::Get("GAMESYSTEM_ERROR_ENDED"),
                                                  Localization::Get("GAMESYSTEM_ROOM_AGAIN"),
                                                  Localization::Cancel());
    if (isAgain) BeginAnew();
}

// Stopping comes before starting: two runs of Open at once would both write room_ and use the one
// loader. The routine that calls this may be among those stopped, so nothing should follow the
// call there.
void GameSystemSceneBehaviour::BeginAnew() {
    // No question about the former world stays.
    StopRoutines();
    Start(Open());
}

engine::Routine GameSystemSceneBehaviour::Open() {
    if (!engine::ScriptEnvironment::MayBegin()) {
        co_await TellAndLeave("GAMESYSTEM_ERROR_RESTART");
        co_return;
    }
    // Who waits longer sees that it goes on.
    constexpr double patience = 0.7;
    toWait_.End();
    // A world that is there within 0.7 seconds never shows this cover. The timer of an Open that
    // was broken off is ended first, or it would count for the new one.
    toWait_ = engine::After(*this, patience, [this] { waiting->SetActive(true); });
    room_ = co_await FindRoom();
    if (!co_await loader_.Load(worldId_, room_)) {
        co_await TellAndLeave("GAMESYSTEM_ERROR_UNKNOWN");
        co_return;
    }
    // Ended before the cover is hidden, or a late timer would lay it over the running world.
    toWait_.End();
    waiting->SetActive(false);
    // Not null here: Load gave true, so it has added the component.
    auto& scripts = *QuveloScriptContextComponent::Instance();
    scripts.ended.Add(*this, [this] { Start(TellAndLeave("GAMESYSTEM_ERROR_ENDED")); });
    // The event may be raised again while the world goes on, but the question comes once. The mark
    // lives in the handler, so a world that begins anew starts with a fresh one.
    scripts.switchedOff.Add(*this, [this, isTold = false]() mutable {
        if (!std::exchange(isTold, true)) Start(OnSwitchedOff());
    });
    constexpr double often = 0.5;
    members_.End();
    // Compares the whole text twice a second and tells the shell just of differences. The first
    // list is not sent; the shell gets it by asking.
    members_ = engine::Every(*this, often, [this, told = MakeMembersJson()](float) mutable {
        if (std::string now = MakeMembersJson(); now != told)
            NativeProxyGameSystem::MemberChanged(told = std::move(now));
    });
}

engine::Routine GameSystemSceneBehaviour::TellAndLeave(std::string text) {
    // Counted before the wait and compared after it: without this, closing the box would lead home
    // over the user's newer wish.
    const int wishes = SceneChange::Wishes();
    co_await MessageBox::Ask("", Localization::Get(text), Localization::OK());
    // The box also closes when the user is led elsewhere, or into another such world.
    if (SceneChange::Next().empty() && wishes == SceneChange::Wishes()) Leave();
}

/// Its scripts hear of it: `homeOpened()`, and `homeClosed(seconds)` with all the time that it was open.
void GameSystemSceneBehaviour::OnHome(bool isOpen) {
    const double now = engine::Time::Now();
    if (isOpen) {
        homeSince_ = now;
    } else if (homeSince_) {
        // Open from 10 to 14 and again from 20 to 21 makes 4, then 5 seconds. A close without an
        // open before it adds nothing.
        homeSeconds_ += now - *std::exchange(homeSince_, {});
    }
    // Without a world nobody is told, but the time above is counted all the same.
    auto* context = QuveloScriptContextComponent::Instance();
    if (!context) return;
    for (auto* one : context->Object().GetAllBelow<QuveloScriptInstance>()) {
        context->Tell(*one, isOpen ? "homeOpened" : "homeClosed", homeSeconds_);
    }
}

void GameSystemSceneBehaviour::OnBackKeyDown() {
    // An open question takes the key as its answer.
    if (!Popup::ActivePopup()) Leave();
}

void GameSystemSceneBehaviour::Leave() {
    // Nobody asks any more what to do about a room.
    StopRoutines();
    // Gone before the world is closed, so that none of its events can start a new question on the
    // way out.
    players_ = nullptr;
    loader_.Close();
    Links::OpenWithUrl(std::string(QuveloURLSchemes::Home), true);
}

}  // namespace QUVELO::GameSystem
