/*
 * Carries out the steps of a loading scene: waiting for the application, loading the
 * configuration, checking maintenance and version, then fetching content and master data. A step
 * that fails or is refused points exitScene_ at the scene to leave for, and later steps that find
 * exitToHome() true return early. LoadConfig has to come before the checks and the content steps,
 * which read liveConfig_. Texts and names come from road_, while the server and the download
 * screen come from virtual methods. The back key leaves by the same field, through OnFrame.
 */
#include "module/app/entry/EntryController.h"

#include <algorithm>

#include "engine/base/DiskRoom.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/LookSave.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/master-data/Loader.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/dispatch/Entries.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world-network/lobby/AppSetting.h"
#include "module/app/world-network/lobby/WorldConnector.h"

ENGINE_RECORD(EntryController, downloadMessageKey, messageBegin, messageEnd, messageInterval,
              downloadMessage, lstMasterData)

using engine::Format;
using engine::NextFrame;
using engine::Routine;
using MasterData::WorldLocalization;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::KnownServers;

// --- Links -----------------------------------------------------------------------------------------

bool EntryController::OnURLInvite(const engine::Url& url, bool /*isSameScene*/) {
    queries_ = HttpUtility::GetQueryStrings(url);
    // A link without values counts as no invitation, so queries_ holds at least one value whenever
    // it is set.
    if (queries_->empty()) queries_.reset();
    return true;
}

bool EntryController::IsInvited(const std::optional<engine::Url>& url, std::string_view host) {
    if (!url || url->Host() != host) return false;
    // Only the path is lowered, and it must match as a whole: "/Invite" passes, "/invite/5"
    // doesn't.
    std::string path = engine::Text::Lower(url->Path());
    return path == "/invite" || path == "/enter";
}

std::string EntryController::Query(std::string_view name) const {
    // Needs queries_ to be set, so ReadInvitation may only be called after a link brought values.
    // A missing name gives an empty string, which ReadInvitation takes as incomplete.
    auto found = queries_->find(name);
    return found == queries_->end() ? "" : found->second;
}

engine::RoutineOf<std::optional<EntryController::Invitation>> EntryController::ReadInvitation()
    const {
    Invitation invitation{Query("r"), Query("s"), Query("d")};
    if (invitation.region.empty() || invitation.server.empty() || invitation.division.empty())
        co_return std::nullopt;
    // Anybody can send a link, and the user's tokens go to the server that it names.
    if (!co_await VezeZurozu::Net::MayGoTo(invitation.server, road_.serverType))
        co_return std::nullopt;
    co_return invitation;
}

// --- What the user is told -------------------------------------------------------------------------

engine::RoutineOf<bool> EntryController::Ask(std::string title, std::string text, bool canRefuse) {
    return MessageBox::Ask(std::move(title), std::move(text), WorldLocalization::OK(),
                           canRefuse ? WorldLocalization::Cancel() : std::string());
}

// --- Before the configuration ----------------------------------------------------------------------

void EntryController::ApplySettings() const {
    if (SceneChange::EnterArea(road_.entrance, road_.unloadScene)) {
        VezeZurozu::Net::AppSetting::SaveCurrent();
    } else {
        // Led elsewhere on the way: they are saved already. What was being loaded would come twice,
        // and what couldn't be loaded may be there by now.
        AssetAddressing::Terminate();
    }
    engine::Screen::SetSamples(2);
    engine::Device::Now().runInBackground = true;
    engine::Screen::SetFrameRate(30);
}

Routine EntryController::WaitForApplication() {
    // Asked again and again because the instance may not exist yet, or may exist before it is
    // initialized.
    co_await engine::Until([] {
        QuveloApplication* application = QuveloApplication::Instance();
        return application && application->IsInitialized();
    });
    // Taken before the avatar is touched and never reset here, so it is held for as long as this
    // controller lives.
    avatar_.emplace();
    const auto description = LookSave::Worn();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (avatar && description) avatar->ApplyMetadata(*description);
}

Routine EntryController::AskForMicrophone() {
    const engine::Key& key = VezeZurozu::Net::World::StringKey::MIC_PERMISSION;
    // The default of -1 means that no answer is stored; any stored answer from 0 up ends the step
    // without a question.
    if (engine::Preferences::Int(key, -1) >= 0) co_return;
    auto answer = co_await NativePermission::RequestPermission(NativePermission::Type::MICROPHONE);
    // Without an answer nothing is stored, so the next entry asks again.
    if (answer) engine::Preferences::SetInt(key, int32_t(*answer));
}

// --- The configuration and what it says ------------------------------------------------------------

Routine EntryController::LoadConfig(std::string name) {
    canTurnBack_ = true;
    using VezeZurozu::Net::LiveConfig;
    if (exitToHome()) co_return;
    // A configuration that is already there is only reused after a link into a chosen world or
    // party; otherwise it is requested afresh.
    bool isStored = urlEnter_ && LiveConfig::current(name).IsValid();
    if (!isStored && !co_await LiveConfig::Request(name)) {
        co_await Ask(
            Text("QW_Popup_ServerError_Title", {VezeZurozu::Net::NetworkErrorsBase::CONFIGAPI}),
            Text(road_.unreachable));
        // Leaves before Load, so liveConfig_ isn't filled; the checks and content steps see
        // exitToHome() first and don't read it.
        co_return SetExitToHome(true);
    }
    liveConfig_.Load(name);
    VezeZurozu::Net::ServerSetting* server = Server();
    if (!server || !server->Parse(GameServer())) co_return;
    KnownServers::Learn(server->Host);
    Debug::Log(Format("[{0}] server host: {1}, port: {2}, region: {3}", road_.scene, server->Host,
                      server->Port, server->Region()));
}

void EntryController::OnFrame() {
    // The key is taken last, only when this scene will act on it; with a popup open it is left
    // alone.
    if (!canTurnBack_ || Popup::ActivePopup() || !engine::Input::TakeBackKey()) return;
    // Cleared at once, so that another press during the change of scene does nothing.
    canTurnBack_ = false;
    // Has to come before Onward, which is given exitScene_. Steps that are still to run see it
    // too.
    SetExitToHome(true);
    SceneChange::Onward(exitScene_);
}

Routine EntryController::CheckMaintenance() {
    if (exitToHome() || !liveConfig_.IsUnderMaintenance()) co_return;
    const std::string& message = liveConfig_.maintenanceMessage;
    co_await Ask(Text("ALERT_MAINTENANCE"), message.empty() ? Text(road_.closed) : message);
    SetExitToHome(true);
    // Called after the message is closed and the exit is set, so an override finds exitToHome()
    // true.
    OnRefused();
}

Routine EntryController::CheckVersion() {
    if (exitToHome() || !QuveloService::IsNewerThanApp(liveConfig_.minVersion)) co_return;
    // Both answers lead out of the scene; agreeing opens the store as well.
    bool updates = co_await Ask(Text("QW_ALERT_WAIT"), Text(road_.outdated), true);
    if (updates) liveConfig_.OpenStore();
    SetExitToHome(true);
    OnRefused();
}

// --- Content ---------------------------------------------------------------------------------------

Routine EntryController::PrepareContent() {
    if (exitToHome()) co_return;
    VezeZurozu::Net::World::Connector::SetupAssetAddressing(liveConfig_);
    // Success ends the step here; what follows is the failure.
    if (co_await AssetAddressing::Initialize()) co_return;
    co_await Ask(Text("QW_ALERT_WAIT"), Text(road_.noContent));
    SetExitToHome(true);
}

Routine EntryController::DownloadContent() {
    if (exitToHome()) co_return;
    // Compared before the line below stores the new version, or it would always be the same. The
    // size is then asked for with this result.
    bool isSameVersion = engine::Preferences::Text(*road_.versionKey) == liveConfig_.cdnVersion;
    if (!isSameVersion) engine::Preferences::SetText(*road_.versionKey, liveConfig_.cdnVersion);
    uint64_t bytes =
        AssetAddressing::GetTotalDownloadBytes(road_.label, road_.exceptLabel, isSameVersion);
    if (bytes == 0) co_return;
    bool isMobile = engine::Device::Now().network == engine::Network::Mobile;
    // Exactly 100 MB, or 104857600 bytes, is still fetched without a question; a preview never
    // asks.
    if (!isPreview_ && isMobile && bytes > mostUnasked) {
        // For example, 157286400 bytes are shown as "150.00".
        float megabytes = float(bytes) / (1024 * 1024);
        bool agrees = co_await Ask(Text("QW_Popup_Download_Title"),
                                   Text(road_.large, {Format("{0:F2}", megabytes)}), true);
        if (!agrees) {
            SetExitToHome(true);
            // False says that the user declined; RetryPopup passes true after a failed download.
            co_return OnDownloadRefused(false);
        }
    }
    engine::Ref<LoadingScreen> screen;
    if (!isPreview_) {
        screen = OpenDownloading();
        // Runs alongside and isn't awaited: it only ends with its label, and the download has yet
        // to start.
        Start(RollMessages());
    }
    // Holds a Ref and not a bare this, because a failure can be reported after the controller is
    // gone. Nobody can be asked then, so the download is cancelled.
    auto retry = [self = engine::Ref(*this)](const engine::Error& why, auto again, auto cancel) {
        if (!self) return cancel();
        const bool isFull = engine::DiskRoom::IsMissing(why);
        self->Start(self->RetryPopup(isFull, std::move(again), std::move(cancel)));
    };
    auto download =
        AssetAddressing::DownloadDependencies(road_.label, road_.exceptLabel, std::move(retry));
    // Polled once a frame instead of awaited, so that the progress on the screen can follow.
    while (!download.answer.Ready()) {
        if (screen) screen->progress = download.PercentComplete();
        co_await NextFrame{};
    }
    // The last value polled may lie below 1. When the user is leaving, the bar isn't filled.
    if (screen && !exitToHome()) screen->progress = 1;
}

Routine EntryController::RollMessages() {
    int former = -1;
    while (downloadMessage && downloadMessage->Object().InScene()) {
        // The upper end is left out: 1 and 4 give 1, 2 or 3.
        int next = engine::Random::Range(messageBegin, messageEnd);
        // Draws again without a pause, so that no message follows itself. With a single number, as
        // for 3 and 4, the repeat is allowed; otherwise this would loop forever without giving up
        // the frame.
        if (next == former && messageEnd - messageBegin > 1) continue;
        former = next;
        downloadMessage->text = Text(Format(downloadMessageKey, next));
        co_await engine::Seconds(messageInterval);
    }
}

Routine EntryController::RetryPopup(bool isFull, std::function<void()> retry,
                                    std::function<void()> cancel) {
    if (co_await Ask(Text("QW_Popup_CdnDownload_Failed"),
                     isFull ? Localization::Get("COMMON_FAIL_SAVE_FULL") : Text(road_.broken),
                     true))
        co_return retry();
    // Set before cancel, which may end the wait in DownloadContent; that step then looks at
    // exitToHome() before it fills the bar.
    SetExitToHome(true);
    cancel();
    OnDownloadRefused(true);
}

Routine EntryController::LoadMasterData() {
    // From here on the back key no longer leaves, even if the step returns on the next line.
    canTurnBack_ = false;
    if (exitToHome() || lstMasterData.empty()) co_return;
    // When the loader gives an error instead of a list, every name counts as failed.
    auto failed = (co_await MasterData::Loader::Load(lstMasterData)).ValueOr(lstMasterData);
    if (!failed.empty())
        Debug::LogError("마스터 데이터 로딩에 실패했습니다 " + engine::Text::Join(failed, ""));
    // A failure doesn't stop the entry: with "a", "b" and "c" asked for and "b" failed, "a" and
    // "c" are stashed.
    std::erase_if(lstMasterData, [&failed](const std::string& name) {
        return std::ranges::count(failed, name) > 0;
    });
    MasterData::Loader::Stash(lstMasterData);
}
