/*
 * Takes the user from a link into a world, or out again when something on the way forbids it. The
 * link's handler has to run before the start, which reads whether this is a preview; the start
 * then turns away whoever may not enter and begins the loading routine. That routine runs its
 * steps in a fixed order under a loading screen. A step that refuses marks the way as leading
 * home, and the later steps here look at that mark before they work. A preview gets a server on
 * the device where other ways may have an invitation to follow.
 */
#include "module/app/entry/WorldLoadController.h"

#include "engine/assets/Resources.h"
#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/LastPicture.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/entry/WorldGeoLocation.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/links/QuveloURLSchemeHandler.h"
#include "module/app/world-network/connection/LocalRoom.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-network/local-server/LocalWorldServer.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(WorldLoadController, "WorldLoadController", entering, downloading, uiCanvasScaler,
                 safeAreaFitter)

using engine::NextFrame;
using engine::Orientation;
using engine::Routine;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::ReferrerType;
using VezeZurozu::Net::Static;
using VezeZurozu::Net::WorldMapInfo;
using VezeZurozu::Net::World::Connector;
using VezeZurozu::Net::World::LobbyFeatures;
using VezeZurozu::Net::World::LocalWorldServer;
using VezeZurozu::Net::World::RpcManager;
using VezeZurozu::Net::World::StringKey;

namespace {

// Maps the paths of "worldload" links to their handlers. Invitations go to the base class; the
// other two handlers only end the connection and set what Load reads later.
const QuveloURLSchemeHost links(typeid(WorldLoadController), "WORLDLOAD",
                                {{"/INVITE", &EntryController::OnURLInvite},
                                 {"/ENTER", &WorldLoadController::OnURLEnter},
                                 {"/PREVIEW", &WorldLoadController::OnURLPreview}});

// What sets worlds apart in the steps that EntryController provides: the scenes, the text keys for
// each refusal and the names used in reports. Text keys are looked up through the function given
// here.
constexpr EntryController::Road road{.entrance = "worldload",
                                     .scene = "world",
                                     .unloadScene = "worldunload",
                                     .text = MasterData::WorldLocalization::GetWith,
                                     .unreachable = "QW_Popup_ServerError_Acess",
                                     .closed = "QW_Popup_ServerMsg_CheckingServer",
                                     .outdated = "QW_Popup_ApkUpdate",
                                     .noContent = "QW_Popup_ServerError_DataLode",
                                     .large = "QW_Popup_CdnDownload",
                                     .broken = "QW_Popup_CdnDownload_Failed_Title",
                                     .label = "World",
                                     .exceptLabel = "Map",
                                     .versionKey = &StringKey::CDN_VERSION,
                                     .serverType = "ST_World"};

bool IsAnyCase(std::string_view a, std::string_view b) {
    return engine::Text::Equal(a, b, engine::LetterCase::Any);
}

}  // namespace

WorldLoadController::WorldLoadController() : EntryController(road) {}

VezeZurozu::Net::ServerSetting* WorldLoadController::Server() {
    return WorldLobby::TheConnector().serverSetting.Get();
}

// --- Links -----------------------------------------------------------------------------------------

bool WorldLoadController::IsUrlInvited(const std::optional<engine::Url>& url) {
    return IsInvited(url, "worldload");
}

bool WorldLoadController::OnURLEnter() {
    WorldLobby::TheConnector().Disconnect();
    // The queries exist but are empty. With urlEnter_ set, HandleInvitation returns before it
    // would look for an invitation in them, and the room selected earlier stays selected.
    queries_.emplace();
    urlEnter_ = true;
    return true;
}

bool WorldLoadController::OnURLPreview() {
    WorldLobby::TheConnector().Disconnect();
    queries_.emplace();
    // Read by OnStart and at several points of Load, so it must not change once the way has begun.
    isPreview_ = true;
    return true;
}

// --- Who may enter ---------------------------------------------------------------------------------

void WorldLoadController::OnStart() {
    // Read before the base class starts, so that the link is at hand for the gate whatever that
    // start does with it.
    auto link = QuveloURLSchemeDefinitions::activeURLScheme();
    EntryController::OnStart();
    bool hasAvatar = QuveloUserInfo::IsActived() && QuveloUserInfo::Instance().HasCharacter();
    if (!hasAvatar) {
        // GateController opens this link again as soon as the user has an avatar, which brings him
        // back here.
        if (link) QuveloURLSchemeDefinitions::BehindGate() = link->Text();
        return TurnAway(std::string(QuveloURLSchemes::Gate));
    }
    if (NativeProxyBlockUser::IsRestriction()) return TurnAway(std::string(QuveloURLSchemes::Home));
    // The last link counts, also for who was on the way to a map of his own.
    WorldLobby::TheConnector().isSingleMode = isPreview_;
    // On the way to a real world, a local server from an earlier preview goes. For another preview
    // it stays, and PreparePreview goes on with it.
    if (!isPreview_) Static<LocalWorldServer>::Dispose();
    ApplySettings();
    NativeProxyWorld::SceneLoaded();
    Start(Load());
    QuveloAnalytics::CustomEvent("qw_loading");
}

void WorldLoadController::TurnAway(std::string link) {
    // The marker goes before the link is opened, in the same order as in LeadHome.
    if (auto* marker = engine::Scenes::First<QuveloIgnoreURLSchemes>()) Destroy(marker->Object());
    // A delay of 0 takes the opening out of the running OnStart, and tying it to the user lets it
    // happen even when this controller is gone.
    engine::After(engine::TheUser(), 0,
                  [link = std::move(link)] { Links::OpenWithUrl(link, true); });
}

// Read by WorldUnloadController, which then leads to the main menu instead of the world menu.
void WorldLoadController::OnRefused() { EntryFeatures::Now().exitToMain = true; }

// --- The way ---------------------------------------------------------------------------------------

Routine WorldLoadController::Load() {
    // The former place is seen until the loading screen is; that one turns with the phone.
    std::optional<LastPicture::Hold> former(std::in_place);
    co_await WaitForApplication();
    // Clears what an earlier visit may have left, so that this one leads to the main menu only for
    // a reason of its own.
    EntryFeatures::Now().exitToMain = false;
    FitCanvases(engine::Screen::Width() < engine::Screen::Height());
    // Ends when the avatar's picture shows or can't be had. Only then is the former picture let
    // go, so there is no gap between the two.
    if (entering) co_await entering->Open("POSE_1", true, 0);
    former.reset();
    // Lets the loading screen be drawn before a question appears or the phone turns.
    for (int frame = 0; frame < 2; ++frame) co_await NextFrame{};
    if (!isPreview_) {
        co_await AskForMicrophone();
        co_await TurnScreen();
    }
    // The way here takes a third of the time.
    auto tell = [this](float share) {
        // Sets the share and doesn't add to it, so steps that were skipped or ended early are
        // caught up at the next call.
        if (entering) entering->progress = share;
    };
    co_await LoadConfig(QuveloRuntimeSettings::Active().worldAPIHost);
    tell(0.06F);
    // A preview goes without these checks, and so without the question about the country, which is
    // part of LoadSurroundings.
    if (!isPreview_) {
        co_await CheckMaintenance();
        co_await CheckVersion();
        co_await LoadSurroundings();
    }
    tell(0.12F);
    co_await PrepareContent();
    co_await DownloadContent();
    if (isPreview_) {
        co_await PreparePreview();
    } else {
        // Comes after the content, and changes the selected room only for an invitation. On the
        // other ways the selection stays as it was.
        co_await HandleInvitation();
    }
    tell(0.22F);
    co_await LoadMasterData();
    tell(0.26F);
    co_await MeasureDefaultHeight();
    // Whoever is sent home needs no HUD, and the lobby doesn't give way for him.
    if (!exitToHome()) {
        co_await PrepareRoom();
        WorldLobby::Instance().GiveWay();
    }
    Debug::Log("World Invite: LoadScene:" + exitScene_);
    SceneChange::Onward(exitScene_);
}

Routine WorldLoadController::PrepareRoom() {
    // All at once: each wait takes some frames.
    std::vector<engine::Answer<engine::Shared<engine::Template>>> elements;
    for (const char* folder : {"world/hud", "world/features"}) {
        // Every load is begun before the first is waited for, so the waits overlap instead of
        // adding up.
        for (const std::string& path : engine::Resources::List(folder, typeid(engine::Template)))
            elements.push_back(engine::Resources::LoadLater<engine::Template>(path));
    }
    for (auto& each : elements) {
        // A template that can't be loaded is left out without stopping the rest. hud_ holds on to
        // the others, since the list of answers ends with this routine.
        if (auto element = co_await each) hud_.push_back(*element);
    }
    co_await NextFrame{};
    // Who asks first waits until the sound device is open.
    engine::Mix::Volume();
}

Routine WorldLoadController::TurnScreen() {
    // The world opens the way the phone was last held in one. Both upright positions count as
    // portrait, the two others as landscape.
    Orientation orientation = WorldLobby::LastOrientation();
    bool isPortrait =
        orientation == Orientation::Portrait || orientation == Orientation::PortraitUpsideDown;
    if (safeAreaFitter) {
        int32_t edges = SafeAreaFitter::Everything;
        // The edges are bits of one number. In landscape the bottom one is removed, so the layout
        // may run down to the lower edge; in portrait all of them are respected.
        safeAreaFitter->SetFitMode(isPortrait ? edges : edges & ~SafeAreaFitter::Bottom);
    }
    QuveloScreen::SetOrientation(orientation);
    co_await NextFrame{};
    FitCanvases(isPortrait);
    co_await engine::Seconds(0.2);
    // Set again after 0.2 seconds, as in TurnUpright; the size is worked out only after that.
    QuveloScreen::SetOrientation(orientation);
    co_await NextFrame{};

    engine::Vector2 screen = QuveloScreen::OriginalScreenSize();
    constexpr float side = QuveloScreen::BaseScreenWidth;
    // Dividing the longer side by the shorter gives the same ratio however the phone is held. A
    // screen of 1000 by 2000 has the ratio 2, so the long side becomes twice the base width and
    // the short side the base width itself.
    float longSide = std::max(screen.x, screen.y) / std::min(screen.x, screen.y) * side;
    QuveloScreen::SetSize(isPortrait ? engine::Vector2(side, longSide)
                                     : engine::Vector2(longSide, side));
    // The canvases were fitted before SetSize changed the size, so they are fitted once more.
    FitCanvases(isPortrait);
    co_await NextFrame{};
}

void WorldLoadController::FitCanvases(bool isPortrait) const {
    // The application has to exist here, which is why Load waits for it before the first call.
    // Either canvas may be missing and is then passed over.
    const auto& shared = QuveloApplication::Instance()->sharedCanvas;
    for (engine::Canvas* canvas :
         {uiCanvasScaler.Get(), shared ? shared->Get<engine::Canvas>() : nullptr}) {
        if (canvas) FitDesign(*canvas, isPortrait);
    }
}

Routine WorldLoadController::LoadSurroundings() {
    // Called five times when nothing ends the way: after each of three cards, after the notices
    // and after the world's contents. From 0.06 this leads to 0.11, just below the 0.12 that Load
    // sets next.
    auto advance = [this] {
        if (entering) entering->progress += 0.01F;
    };
    for (const char* card : {"IAP", "Inventory_test", "WORLD_KONDRI_BANNER"}) {
        co_await EntryFeatures::Now().loadCards(card);
        advance();
    }
    if (!QuveloNotices::IsInitialized()) co_await QuveloNotices::Initialize();
    advance();
    // An earlier check may already have sent the user home. Then neither the world's contents nor
    // the country is asked for.
    if (exitToHome()) co_return;
    co_await LobbyFeatures::Now().loadWorldContents(false);
    advance();
    co_await WorldGeoLocation::Instance().InitalizeFromService();
    // IsRefused is asked and not IsAvailable: after a check that failed both are false, and the
    // user may still enter.
    if (!WorldGeoLocation::Instance().IsRefused) co_return;
    co_await Ask(Text("QW_ALERT_WAIT"), Text("QW_Popup_Country"));
    SetExitToHome(true);
    // Called here for a refusal on account of the country, so that the way out leads to the main
    // menu.
    OnRefused();
}

LoadingScreen* WorldLoadController::OpenDownloading() {
    // Closed without fading, so that the two screens don't overlap. The second one is started but
    // not waited for, as the download needn't wait for the avatar's picture.
    if (entering) entering->Close(false);
    if (downloading) Start(downloading->Open("POSE_31", false, 0));
    return downloading.Get();
}

void WorldLoadController::OnDownloadRefused(bool hasFailed) {
    if (hasFailed) return QuveloAnalytics::CustomEvent("qw_download_deny");
    // The tutorial mark is taken and reset, so it counts for this exit alone: set, it leads to the
    // main menu, otherwise to the world menu.
    EntryFeatures::Now().exitToMain =
        std::exchange(WorldLobby::TheConnector().isEnterTutorial, false);
}

// --- Which room ------------------------------------------------------------------------------------

Routine WorldLoadController::HandleInvitation() {
    // Nothing to do on the way home, without a link's queries, or after an "/ENTER" link, which
    // keeps the room already selected.
    if (exitToHome() || !queries_ || urlEnter_) co_return;
    std::optional<Invitation> invitation = co_await ReadInvitation();
    // An invitation that can't be read ends the way after a message. Going on would lead to
    // whatever room was selected before.
    if (!invitation) {
        co_await Ask(Text("QW_ALERT_WAIT"), Text("QW_Popup_Loading_DisableEnter"));
        co_return SetExitToHome(true);
    }
    Debug::Log("World Invite: query: r=" + invitation->region + ", s=" + invitation->server +
               ", d=" + invitation->division);
    // Letter case doesn't matter. Any other value, or none, lets the user in as a player.
    bool watches = IsAnyCase(Query("p"), "Spectator");
    Connector::SetSelectedMapInfo(
        WorldMapInfo{.type = WorldMapInfo::ENTER_ROOM_TYPE::ENTER_EXIST_ROOM,
                     .address = invitation->server,
                     .division = invitation->division,
                     .playType = watches ? qwcommonpb::RoomPlayType_Enum_Spectator
                                         : qwcommonpb::RoomPlayType_Enum_Player});
    Connector::SetInvites({});
    // Decides how the visit is reported: "push" in any letter case counts as an invitation by push
    // message, everything else as a shared one.
    bool isPush = IsAnyCase(Query("h"), "push");
    Connector::SetReferrerInfo({.region = invitation->region,
                                .fromLobby = true,
                                .type = isPush ? ReferrerType::INVITE : ReferrerType::INVITE_SHARE,
                                .isPortrait = true,
                                .isPush = isPush,
                                .checkMapVersion = true});
    // A manager exists only if an earlier step has created one. It may still hold the port of
    // another server.
    if (auto* rpc = Static<RpcManager>::Instance()) rpc->ChangePort(Server()->Port);
    // Ends a connection made before, now that another room is selected.
    WorldLobby::TheConnector().Disconnect();
}

Routine WorldLoadController::PreparePreview() {
    // On the way home a server kept from an earlier preview is of no more use.
    if (exitToHome()) co_return Static<LocalWorldServer>::Dispose();
    // A server that still exists means that the steps below were done and LeavePreview hasn't
    // undone them. Doing them again would save the local address as if it were the real server's.
    if (Static<LocalWorldServer>::IsCreated()) co_return;
    // A lobby that ends later would end the connection that is made here.
    WorldLobby::Instance().GiveWay();
    auto local = std::make_shared<LocalWorldServer>();
    // Another application, or this one of another user, may have the usual port.
    if (!local->StartServer() && !local->StartServer(0)) {
        engine::Log::Error("there is no port for single-player maps");
        co_await Ask(Text("QW_ALERT_WAIT"), Text("QW_Popup_Loading_PortTaken"));
        co_return SetExitToHome(true);
    }
    // Made known only after it has a port. One that couldn't start is dropped with this routine,
    // and the next preview tries afresh.
    Static<LocalWorldServer>::Create(std::move(local));
    if (!Static<RpcManager>::IsCreated())
        Static<RpcManager>::Create(std::make_shared<RpcManager>());
    VezeZurozu::Net::ServerSetting& server = *Server();
    // Must come before Parse, which overwrites the setting. LeavePreview reads this text to return
    // to the real server.
    engine::Preferences::SetText(StringKey::SERVER_SETTING, server.Text());
    server.Parse(VezeZurozu::Net::LocalRoom::Now().address + ",local");
    RpcManager& rpc = *Static<RpcManager>::Instance();
    rpc.Initialize(server);
    // The manager may be one from an earlier room, so host and port are given to it explicitly
    // besides Initialize.
    rpc.ChangeHost(server.Host);
    rpc.ChangePort(server.Port);
    // The next room is on a real server again.
    rpc.DeleteSettings();
    // Asks for a new room and not an existing one, with space for just one user.
    Connector::SetSelectedMapInfo(
        WorldMapInfo{.type = WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM,
                     .maxUserCount = 1,
                     .roomTitle = "local",
                     .mapType = qwcommonpb::MapType_Enum_Custom,
                     .mapCode = "preview"});
}

// --- The avatar ------------------------------------------------------------------------------------

Routine WorldLoadController::MeasureDefaultHeight() const {
    EntryFeatures& features = EntryFeatures::Now();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // The height is measured once. While unknownHeight stands there it is still to be found, and a
    // way that leads home doesn't spend time on it.
    if (exitToHome() || !avatar || features.defaultHeight != EntryFeatures::unknownHeight)
        co_return;
    VezeZurozu::Net::QuveloDeformHelper helper(*avatar);
    // The height is read between applying the deformation and restoring it, so the order of these
    // three calls matters.
    co_await helper.ApplyDeform();
    // If no height can be had, unknownHeight stays and the next entry tries again. The avatar is
    // restored in either case.
    if (auto height = co_await helper.GetHeight()) features.defaultHeight = *height;
    co_await helper.RestoreDeform(false);
}
