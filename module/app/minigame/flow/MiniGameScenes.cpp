/*
 * Runs the scenes around a small game. The loading scene saves the user's settings, turns the
 * screen if needed, brings the assets through MiniGameDownLoad and gives their list to
 * MsResourceMgr. The main scene then instantiates the game's controller template from there. The
 * unload scene releases the assets, restores screen and settings and leads home; the loading scene
 * goes there too when the assets can't be had or the user declines.
 */
#include "module/app/minigame/flow/MiniGameScenes.h"

#include "engine/base/DiskRoom.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/entry/UnloadControllers.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/lobby/AppSetting.h"

ENGINE_COMPONENT(MiniGame::MiniGameLoadController, "MiniGame.MiniGameLoadController",
                 enteringController, canvas)
ENGINE_COMPONENT(MiniGame::MiniGameMainController, "MiniGame.MiniGameMainController")
ENGINE_COMPONENT(MiniGame::MiniGameUnloadController, "MiniGame.MiniGameUnloadController")

namespace MiniGame {

using engine::Orientation;
using engine::Routine;
using VezeZurozu::Net::AppSetting;

namespace {

const QuveloURLSchemeHost links(typeid(MiniGameLoadController), "MINIGAMELOAD");

constexpr const char* entrance = "minigameload";
constexpr const char* game = "minigamemain";
constexpr const char* unload = "minigameunload";

/// The link's port is the game's number.
std::string GameOfLink() {
    const auto& link = QuveloURLSchemeDefinitions::activeURLScheme();
    // A port of 4 gives "game4". No link, or a port below 1, gives "game1".
    return "game" + std::to_string(std::max(link ? link->Port() : 0, 1));
}

/// Tells the user why something can't be had.
engine::RoutineOf<bool> Tell(std::string text) {
    return MessageBox::Ask(Localization::Get("QW_Popup_Download_Title"), std::move(text),
                           Localization::OK());
}

engine::RoutineOf<bool> AskForDownload(int64_t bytes) {
    constexpr float megabyte = 1024 * 1024;
    // 60,000 bytes are 0.057 MB and read "0.06", while 5,000 bytes read "0.00". An update without
    // bundles has 0 bytes and so passes without a question.
    std::string size = engine::Format("{0:F2}", float(bytes) / megabyte);
    // That is too little to ask for.
    if (size == "0.00") co_return true;
    co_return co_await MessageBox::Ask(Localization::Get("QW_Popup_Download_Title"),
                                       Localization::GetWith("QG_Popup_CdnDownload", {size}),
                                       Localization::OK(), Localization::Cancel());
}

}  // namespace

// --- The way in ------------------------------------------------------------------------------------

void MiniGameLoadController::OnStart() {
    NativeProxyZombie::SceneLoaded();
    std::string gameName = GameOfLink();
    QuveloSceneBehaviour::OnStart();
    ChangeSettings();
    Start(LoadMiniGame(std::move(gameName)));
}

void MiniGameLoadController::ChangeSettings() {
    // From one game into the next the user's are saved already.
    if (SceneChange::EnterArea(entrance, unload)) AppSetting::SaveCurrent();
    // These follow the save, or the game's 30 frames would be stored as the user's own setting and
    // put back on the way out.
    engine::Device::Now().runInBackground = false;
    engine::Screen::SetFrameRate(30);
}

Routine MiniGameLoadController::LoadMiniGame(std::string gameName) {
    // The turn is finished before the loading view opens, so the view appears in its final layout.
    co_await TurnScreen(gameName == "game1");
    // Asleep it never finishes dressing.
    MainAvatar::MainContextHold avatar;
    co_await enteringController->Open("POSE_1", true, 0);
    bool isReady = co_await DownloadAssets(std::move(gameName));
    // Failure goes through the unload scene rather than straight home, because the settings and
    // the orientation have been changed by now.
    SceneChange::Onward(isReady ? game : unload);
}

Routine MiniGameLoadController::TurnScreen(bool isWide) const {
    FitDesign(*canvas, !isWide);
    if (!isWide) co_return;
    QuveloScreen::SetOrientation(Orientation::LandscapeLeft);
    co_await engine::Seconds(0.2);
    QuveloScreen::SetOrientation(Orientation::LandscapeLeft);
    co_await engine::NextFrame{};
    const auto& shared = QuveloApplication::Instance()->sharedCanvas;
    if (auto* popups = shared ? shared->Get<engine::Canvas>() : nullptr) FitDesign(*popups, false);
    co_await engine::NextFrame{};
    constexpr float height = QuveloScreen::BaseScreenWidth;
    engine::Vector2 screen = QuveloScreen::OriginalScreenSize();
    // On its side the screen gets the base width as its height, and the width follows from the
    // real ratio. With a base of 750, a screen of 3248 by 1500 becomes 1624 by 750.
    QuveloScreen::SetSize({screen.x / screen.y * height, height});
}

engine::RoutineOf<bool> MiniGameLoadController::DownloadAssets(std::string gameName) {
    // From here on OnFrame shows this object's progress. The reference holds until download_ is
    // reset below, across the waits in between.
    MiniGameDownLoad& download = download_.emplace(gameName);
    std::string stored = engine::Preferences::Text(download.VersionKey());
    // False means that the version or the list couldn't be had or read, so nothing is known to
    // compare with. The stored version stays as it was.
    if (!co_await download.CheckIfNeedUpdate(stored)) {
        co_await Tell(Localization::Get("MINIGAME_ERROE_NET"));
        co_return false;
    }
    if (download.IfNeedUpdate()) {
        if (!co_await AskForDownload(download.GetTotalDownloadBytes())) co_return false;
        if (auto brought = co_await download.DownloadAllAsset(); !brought) {
            engine::Log::Error("the game's assets: " + brought.Error().text);
            const bool isFull = engine::DiskRoom::IsMissing(brought.Error());
            co_await Tell(Localization::Get(isFull ? "COMMON_FAIL_SAVE_FULL"
                                                   : "QG_Popup_CdnDownload_Failed_Title"));
            co_return false;
        }
        // Written only when the bundles are in place. After a refusal or a failed download the old
        // version remains, and the next visit finds the update again.
        engine::Preferences::SetText(download.VersionKey(), download.ServerVersion());
    }
    // Needed without an update, too, since the main scene loads its template through
    // MsResourceMgr. It must come before the reset, which destroys the string passed here.
    MsResourceMgr::InitData(download.ConfigDataStr(), gameName);
    // Ends the updates in OnFrame, which would otherwise overwrite the 1 set next; without bundles
    // Progress gives 0. The frame after that lets the full bar be drawn before the scene changes.
    download_.reset();
    enteringController->progress = 1;
    co_await engine::NextFrame{};
    co_return true;
}

void MiniGameLoadController::OnFrame() {
    if (download_) enteringController->progress = download_->Progress();
}

// --- The game --------------------------------------------------------------------------------------

void MiniGameMainController::OnStart() {
    auto controller = MsResourceMgr::Load<engine::Template>("prefab/CONTROLLER");
    if (controller) {
        auto* canvas = Instantiate(*controller).GetBelow<engine::Canvas>();
        // The load scene has turned the screen for "game1" only, so the orientation tells which
        // layout the game needs.
        if (canvas) FitDesign(*canvas, QuveloScreen::orientation() != Orientation::LandscapeLeft);
        return;
    }
    engine::Log::Error("the game has no prefab/CONTROLLER");
    // Without the template the scene would stay empty, so the user is led home.
    Links::OpenWithUrl(std::string(QuveloURLSchemes::Home), true);
}

// --- The way out -----------------------------------------------------------------------------------

namespace {

Routine PutBackAfterGame() {
    MsResourceMgr::Dispose();
    // Next time the user may wear something else.
    QuveloWorld::WorldLoadingController::ClearCaches();
    // The screen is upright again before the saved settings are applied, undoing what TurnScreen
    // and ChangeSettings did.
    co_await TurnUpright();
    AppSetting::ApplyCurrent();
}

}  // namespace

void MiniGameUnloadController::OnCreate() {
    auto home = [] { return std::string(QuveloURLSchemes::Home); };
    // The clean-up is handed over as a routine because turning the screen takes several frames.
    // OnCreate itself can't wait for it.
    Start(LeadHome(PutBackAfterGame(), home, NativeProxyZombie::ReturnFromZombie));
}

}  // namespace MiniGame
