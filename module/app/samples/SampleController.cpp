/*
 * Fills a developer page with buttons that try out native screens, catalogue searches, popups and
 * the world lobby. Most buttons come from a static table of captions and plain functions; those
 * that need the page itself, such as the log-in or the custom map, are added as lambdas that
 * capture it. Work that must wait runs as a coroutine or ends in a callback, and mostly reports by
 * toast or log. Both ways to create a room go through CheckLobby first and then CreateRoom, which
 * fills in what the rooms have in common.
 */
#include "module/app/samples/SampleController.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/bridge/NativeProxyCharacterExtension.h"
#include "module/app/bridge/NativeProxyCharacterGenerator.h"
#include "module/app/bridge/NativeProxyPurchasing.h"
#include "module/app/bridge/NativeProxyScenes.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/booth/BoothController.h"
#include "module/app/camera/screen/SimpleCamera.h"
#include "module/app/home/games/BonusTimeController.h"
#include "module/app/home/store/InAppPurchaseController.h"
#include "module/app/links/QuveloAdvertisementManager.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/samples/CameraSampleController.h"
#include "module/app/samples/LoginSampleController.h"
#include "module/app/studio/preview/QuveloCamera.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(SampleController, "SampleController", mapId)

using engine::Format;
using engine::Log;

namespace {

// Takes the three captures one after the other and drops what they return. The shop's sample page
// is the one that shows the returned pictures.
void ShowCharacter() {
    NativeProxyCharacterExtension::CaptureProfile("", 300);
    NativeProxyCharacterExtension::CaptureCharacter();
    NativeProxyCharacterExtension::CaptureBackground();
}

void ShowFace() {
    NativeProxyCharacterGenerator::CreateCharacter("", false);
    // Without a camera the character is still created, just not viewed from close up.
    if (QuveloCamera* camera = MainAvatar::MainQuveloCamera())
        camera->SetPosition(QuveloCamera::PositionType::Face);
}

void SaveCaptureCoordi() {
    NativeProxyCharacterExtension::CaptureCharacterMetadata(
        Quvelo::QuveloMetadata::Default().ToJSON(), "QuveloAnimatorControllerBase",
        "figures/shop_coordi_pose",
        [](const std::string& path) { Log::Info("CaptureCharacterMetadata : " + path); });
}

void OpenAdvertisement() {
    QuveloAdvertisementManager::ShowAds("advertisement_bonus", [](ShowResult result) {
        Log::Info(Format("ShowAds Callback : {0}", int(result)));
    });
}

void ShowInAppPurchase() {
    NativeProxyCreditShop::Open(CreditShopInitialPosition::None, "sample",
                                [] { Log::Info("CreditShopClosed"); });
}

engine::Routine OpenBonusTime() {
    // Read before the request, so that Offer gets the credits as they were before the answer came
    // in.
    Credits before = Credits::Now();
    auto answer = co_await Quvelo::Services::QuveloServiceManager::BonusTimeRequest();
    // A failed request ends as a null offer, just like an answer without a value. The toast below
    // therefore covers both, and also an offer that BonusTimeController turns down.
    auto offer = answer.isSuccess() ? answer.Value() : nullptr;
    if (!offer || !BonusTimeController::Offer(*offer, before))
        Toast::Show(Toast::Type::Error, "NO BONUS TIME");
}

void ShowRegistrationRecommend() { RegistrationRecommendController::OpenDefault("", "", false); }

void TellCount(size_t count) {
    Toast::Show(Toast::Type::Success, Format("LOAD CONTENTS COUNT : {0}", count));
}

void FindContents() {
    // The callback captures nothing, so it doesn't matter whether the page is still open when the
    // answer arrives.
    QuveloContentsExtention::FindContentAsync(std::vector<std::string>{"ANI_74", "NECKLACE_9"})
        .Then(engine::Always(), [](const auto& found) {
            // A failed search counts as an empty list: the loop is skipped and the error toast
            // below appears.
            for (const QuveloContent& content : found.ValueOr({})) {
                // Two contents are asked for, but only this one is reported. ANI_74 is passed over
                // even when it was found.
                if (content.id != "NECKLACE_9") continue;
                Toast::Show(Toast::Type::Success, "NECKLACE_9 LOAD CONTENT : " + content.path);
                return;
            }
            Log::Info("NECKLACE_9 NOT FOUND!!");
            Toast::Show(Toast::Type::Error, "NECKLACE_9 NOT FOUND!!");
        });
}

void FindBooths() {
    // A failure shows up as a count of 0, since ValueOr replaces it with an empty list.
    QuveloBoothsExtension::FindContentAsync("VIDEOBOOTH_492")
        .Then(engine::Always(), [](const auto& found) { TellCount(found.ValueOr({}).size()); });
}

void SearchContents() {
    QuveloContentsExtention::SearchContentsAsync({.keywords = {"emoji", "default"},
                                                  .isMale = true,
                                                  .withPurchase = true,
                                                  .containCreator = true,
                                                  .isOrCompare = false})
        .Then(engine::Always(), [](const auto& found) { TellCount(found.ValueOr({}).size()); });
}

// Tells the user itself when the lobby isn't connected, so callers just return on false and show
// nothing more.
bool CheckLobby() {
    if (WorldLobby::TheConnector().status() == WorldLobby::Connector::Status::Connected)
        return true;
    Toast::Show(Toast::Type::Error, "connect world first.");
    return false;
}

// Takes the room by value and overwrites title, tags and spectator mode. The caller sets only what
// differs: the map and the number of users.
void CreateRoom(VezeZurozu::Net::World::StreamDispatcher::NewRoom room) {
    room.title = "Test";
    room.tags = "tag1";
    room.enableSpectator = true;
    WorldLobby::TheConnector().CreateRoom({.room = std::move(room)});
}

void WorldRoomQuickEnter() {
    if (!CheckLobby()) return;
    // Creating a room is the fallback: the callback does so only when no room was found to enter.
    WorldLobby::Instance().QuickEnter(
        0, "", "", WorldLobby::ReferrerType::QUICK, [](bool hasFound) {
            // Used for the map code and for the capacity lookup, so that the limit belongs to the
            // map that is opened.
            constexpr const char* map = "map/ClassRoomA";
            if (hasFound) return;
            CreateRoom(
                {.mapCode = map,
                 .maxUserCount = VezeZurozu::Net::World::LobbyFeatures::Now().roomCapacity(map)});
        });
}

/// The user alone, in the first booth of that kind.
engine::Routine OpenBooth(std::string id, void (*open)(const std::string& booth)) {
    // The coroutine takes id by value, so its own copy is still there for the toast after the
    // wait.
    auto found = co_await QuveloBoothsExtension::FindContentAsync(id);
    // Failed and empty searches are treated alike. The check must come before front(), which needs
    // at least one element.
    if (!found || found->empty()) {
        Toast::Show(Toast::Type::Error, id + " NOT FOUND!!");
        co_return;
    }
    open(engine::ToJson(found->front()).Write());
}

void ShowBooths() {
    // A lambda without captures turns into the plain function pointer that OpenBooth takes. The
    // user is thus looked up once the booth has been found, not when the button is pressed.
    engine::Dispatcher::Start(OpenBooth("VIDEOBOOTH_DANCE", [](const std::string& booth) {
        const QuveloUserInfo& user = QuveloUserInfo::Instance();
        engine::Json me = engine::Json::Object();
        me.Set("userId", user.userId).Set("characterId", user.characterId);
        // Gives {"characters":[{"userId":…,"characterId":…}]}, a list with the current user as its
        // one entry.
        NativeProxyBoothEditor::Open(
            booth, engine::Json::Object().Set("characters", engine::Json::List().Add(me)).Write(),
            "");
    }));
}

// A plain function pointer keeps the table constexpr, but it also means that no entry can capture
// the page. A button that needs the page belongs in AddButtons.
struct Sample {
    const char* caption;
    void (*run)();
};
// Buttons are added in this order. The captions are also looked up by text in the tests, so
// renaming one can leave a test without its button.
constexpr Sample samples[] = {
    {"Credit Shop", [] { PopupExtensions::OpenPopuphPage<InAppPurchaseController>(); }},
    {"Show Character", ShowCharacter},
    {"Capture Coordi", SaveCaptureCoordi},
    {"Profile Editor",
     [] { engine::Dispatcher::Start(OpenBooth("PHOTOBOOTH_01", NativeProxyProfileEditor::Open)); }},
    {"Booth Editor", ShowBooths},
    {"Face from Photo", ShowFace},
    {"Face Editor", [] { NativeProxyFaceEditor::Open("face"); }},
    {"Character Preview",
     [] { NativeProxyCharacterPreview::Open(Quvelo::QuveloMetadata::CreateDefault().ToJSON()); }},
    {"Emoji", NativeProxyEmoji::Open},
    {"Daily Quests", [] { NativeProxyPlay::Open(true); }},
    {"Lucky Chance", [] { NativeProxyPlay::Open(false); }},
    {"Advertisement", OpenAdvertisement},
    {"Registration", ShowRegistrationRecommend},
    {"In-app Purchase", ShowInAppPurchase},
    {"Camera Sample", [] { PopupExtensions::OpenPopuphPage<CameraSampleController>(); }},
    {"Bonus Time", [] { engine::Dispatcher::Start(OpenBonusTime()); }},
    {"Find Contents", FindContents},
    {"Find Booths", FindBooths},
    {"Search Contents", SearchContents},
    {"Camera", [] { NativeProxyARCamera::OpenCamera(-1, false, "sample", ""); }},
    {"Simple Camera", [] { PopupExtensions::OpenPopuphPage<SimpleCamera>(); }},
    {"Photo Booths", [] { PopupExtensions::OpenPopuphPage<BoothController>(); }},
    {"Party Game", NativeProxyParty::Open},
    {"Mini Game Zombie", [] { NativeProxyZombie::Open(4); }},
    {"World Quick Enter", WorldRoomQuickEnter},
};

}  // namespace

void SampleController::AddButtons() {
    // Kept in loginButton_ so that OnLogin can hide it after a successful log-in.
    loginButton_ = AddButton("Login", [this] { Start(OnLogin()); });
    for (const Sample& sample : samples) AddButton(sample.caption, sample.run);
    AddButton("Connect World Lobby", [this] { Start(ConnectWorldLobby()); });
    AddButton("World Custom Map", [this] { WorldCustomMap(); });
}

// Opens the log-in page and waits for its result. It is run by the button and awaited by
// ConnectWorldLobby, so both ways hide the button on success.
engine::Routine SampleController::OnLogin() {
    auto* page = PopupExtensions::OpenPopuphPage<LoginSampleController>();
    if (!page) co_return;
    bool isSignedIn = co_await ResultOf(page);
    if (isSignedIn) loginButton_->Object().SetActive(false);
}

engine::Routine SampleController::ConnectWorldLobby() {
    // Content versions come first, then a log-in if no user is active; each is awaited, so
    // connecting starts only after both.
    co_await QuveloContentVersions::WorldRequest();
    if (!QuveloUserInfo::IsActived()) co_await OnLogin();
    WorldLobby::Instance().ConnectWorld(WorldLobby::Flags());
}

void SampleController::WorldCustomMap() const {
    if (!CheckLobby()) return;
    if (mapId->Text().empty()) {
        Toast::Show(Toast::Type::Error, "mapCode를 입력해주세요.");
        return;
    }
    // A custom map is named by type and id instead of a map code, and gets a fixed limit of 12
    // users rather than one looked up by map.
    CreateRoom({.mapType = qwcommonpb::MapType_Enum_Custom,
                .customMapId = mapId->Text(),
                .maxUserCount = 12});
}
