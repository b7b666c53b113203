/*
 * Takes the user from the loading scene into a party, or out again if something stands in the way.
 * The work is one routine, Load, whose steps run strictly one after another; most come from
 * EntryController, which gets the party's scenes and texts through `road`. Once exitToHome()
 * holds, the guarded steps are skipped, and the end goes on to whatever exitScene_ names. An
 * accepted invitation isn't joined here but left in the party's Connector as a reserved room,
 * which the party scene picks up.
 */
#include "module/app/entry/GameLoadController.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"

ENGINE_COMPONENT(GameLoadController, "GameLoadController", enteringController,
                 downloadingController)

using engine::Routine;
using VezeZurozu::Net::Static;
using namespace VezeZurozu::Net::Party;

namespace {

const QuveloURLSchemeHost links(typeid(GameLoadController), "GAMELOAD",
                                {{"/INVITE", &EntryController::OnURLInvite},
                                 {"/ENTER", &GameLoadController::OnURLEnter}});

constexpr EntryController::Road road{.entrance = "gameload",
                                     .scene = "game",
                                     .unloadScene = "gameunload",
                                     .text = Localization::GetWith,
                                     .unreachable = "QG_Popup_ServerError",
                                     .closed = "QG_Popup_ServerMsg_CheckingServer",
                                     .outdated = "QG_Popup_ApkUpdate",
                                     .noContent = "QG_Popup_ServerError_DataLode",
                                     .large = "QG_Popup_CdnDownload",
                                     .broken = "QG_Popup_CdnDownload_Failed_Title",
                                     .label = "Party",
                                     .exceptLabel = "",
                                     .versionKey = &StringKey::CDN_VERSION,
                                     .serverType = "ST_Party"};

/// Where the user came from, if the link says it.
void ReportStart() {
    const auto& link = QuveloURLSchemeDefinitions::activeURLScheme();
    if (!link) return;
    auto values = HttpUtility::GetQueryStrings(*link);
    auto place = values.find("place");
    if (place == values.end()) return;
    engine::Json data = engine::Json::Object();
    data.Set("place", place->second);
    QuveloAnalytics::CustomEvent(QuveloAnalyticsKey::EVENT_KEY_PARTY_GAME_START, data);
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_PARTY_GAME_START);
}

}  // namespace

GameLoadController::GameLoadController() : EntryController(road) {}

// Null as long as there is no party connector.
VezeZurozu::Net::ServerSetting* GameLoadController::Server() {
    Connector* connector = Connector::instance();
    return connector ? connector->serverSetting.Get() : nullptr;
}

bool GameLoadController::IsUrlInvited(const std::optional<engine::Url>& url) {
    return IsInvited(url, "gameload");
}

// Marks the entry as come by a link but without an invitation: HandleInvitation sees urlEnter_ and
// doesn't look for a room in the empty queries.
bool GameLoadController::OnURLEnter() {
    queries_.emplace();
    urlEnter_ = true;
    return true;
}

// Starts the loading without waiting for it, so the quest is reported however the entry ends. The
// world is left before any of the loading begins.
void GameLoadController::OnStart() {
    EntryController::OnStart();
    ReportStart();
    WorldLobby::Instance().DisconnectWorld(false);
    NativeProxyParty::SceneLoaded();
    ApplySettings();
    Start(Load());
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(
        {Quvelo::Services::QuestCode::A_011});
}

Routine GameLoadController::Load() {
    co_await WaitForApplication();
    co_await AskForMicrophone();
    if (enteringController) enteringController->Open(0);
    // The way here takes a third of the time.
    auto tell = [this](float share) {
        if (enteringController) enteringController->progress = share;
    };
    // Comes first because the maintenance flag, the required version and the address of the
    // content are all in this answer.
    co_await LoadConfig(QuveloRuntimeSettings::Active().partyAPIHost);
    tell(0.06F);
    co_await CheckMaintenance();
    co_await CheckVersion();
    if (!exitToHome())
        co_await VezeZurozu::Net::World::LobbyFeatures::Now().loadWorldContents(false);
    tell(0.12F);
    co_await PrepareContent();
    co_await DownloadContent();
    // On the way out the screen isn't closed here.
    if (!exitToHome() && downloadingController) downloadingController->Close(true);
    // Called even if the user is on his way out, since it also clears the room of an earlier
    // invitation.
    co_await HandleInvitation();
    tell(0.22F);
    co_await LoadMasterData();
    tell(0.26F);
    co_await ResetDeformation();
    // Whom another device has replaced in the lobby stays out of it afterwards, too.
    if (!exitToHome() && !WorldLobby::TheConnector().IsReplaced()) WorldLobby::Instance().GiveWay();
    // Entry and refusal both end here; the steps above have only changed which scene is named.
    SceneChange::Onward(exitScene_);
}

// Swaps the entering screen for the one that shows the download. The result is null if the scene
// has no such screen.
LoadingScreen* GameLoadController::OpenDownloading() {
    if (enteringController) enteringController->Close(false);
    if (downloadingController) downloadingController->Open(0);
    return downloadingController.Get();
}

Routine GameLoadController::HandleInvitation() {
    // Who was led elsewhere on the way to a room doesn't want to go there any more.
    Connector::SetReservedRoomInfo(std::nullopt);
    Connector::SetInvitationData("", "");
    VezeZurozu::Net::NetworkErrorsBase::ForgetRoom(road.unloadScene);
    // The clearing above has to come before this return, or a room from an earlier link would
    // still be reserved. Whoever leaves, has no link or came by "/ENTER" needs nothing more.
    if (exitToHome() || !queries_ || urlEnter_) co_return;
    const std::string title = Text("로컬필요: 여기요!");
    // A fault in the invitation is only explained: nothing is reserved, and the user goes on into
    // a party without the room he was invited to.
    std::optional<Invitation> invitation = co_await ReadInvitation();
    if (!invitation) {
        co_await Ask(title, Text("로컬필요: 잘못된 URL 입니다!!"));
        co_return;
    }
    // "global" fits every server, in whatever case it is written. Any other region must be the
    // server's to the letter, so "KR" doesn't fit "kr".
    bool isGlobal = engine::Text::Equal(invitation->region, "global", engine::LetterCase::Any);
    if (!isGlobal && invitation->region != Server()->Region()) {
        co_await Ask(title, Text("로컬필요: 다른 권역으로는 접속 불가!!"));
        co_return;
    }
    // The port is set before the room is reserved. Without a manager there is nothing to change,
    // and the room is reserved all the same.
    if (auto* rpc = Static<RpcManager>::Instance()) rpc->ChangePort(Server()->Port);
    Connector::SetReservedRoomInfo(GameRoomInfo{.type = ENTER_ROOM_TYPE::ENTER_EXIST_ROOM,
                                                .address = invitation->server,
                                                .division = invitation->division});
}

Routine GameLoadController::ResetDeformation() {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar) co_return;
    // The avatar may still be loading a change, such as new hair, so that is finished before its
    // deformations are saved and applied.
    co_await avatar->WaitContentLoading();
    VezeZurozu::Net::QuveloDeformHelper helper(*avatar);
    // From one party into the next they are saved already.
    if (!avatar->Metadata.Deformations.empty()) helper.SaveMetadata();
    co_await helper.ApplyDeform();
}
