/*
 * Tests the start of the application and what works once it is up, in a simulated world with a
 * scripted shell. The fixture answers the request for a device id, and StartUp runs the world
 * until the application is initialized, then throws away the shell calls recorded so far. A test
 * therefore compares only the calls that its own steps cause. Whatever has to count during the
 * start, such as a shell answer, a preference or the phone's language, must be set before StartUp.
 */
#include <gtest/gtest.h>

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/net/HttpListener.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"
#include "module/app/shell/HomeController.h"
#include "module/app/shell/HomeMainController.h"
#include "module/app/shell/Module.h"
#include "module/app/shell/QuveloMainContextRenderer.h"
#include "module/host-bridge/NativeEngineFramework.h"
#include "module/host-bridge/NativeRenderer.h"

namespace {

using Lines = std::vector<std::string>;

/// Takes the links of the scene "home" besides its own controller.
class Taker : public QuveloSceneBehaviour {
public:
    std::string_view UrlSchemeHost() const override { return "HOME"; }
    // Notes path, query and whether the scene was open before, so that a test can compare the
    // whole link as one string.
    bool OnEnter(const engine::Url& url, bool isSameScene) {
        told.push_back(url.Path() + "?" + url.Query() + (isSameScene ? " same" : " new"));
        return takes;
    }
    bool OnNothing() {
        told.push_back("asked");
        return false;
    }
    void OnBackKeyDown() override { told.push_back("back"); }

    Lines told;
    // What OnEnter answers; true claims the link.
    bool takes = true;
};
// Paths match whatever their case, so "/Enter" fits both the second and the third entry. OnNothing
// declines with false and the search goes on to OnEnter, which is why a test sees "asked" first
// and the link after it.
const QuveloURLSchemeHost links(typeid(Taker), "HOME",
                                {{"", &Taker::OnNothing},
                                 {"/ENTER", &Taker::OnNothing},
                                 {"/enter", &Taker::OnEnter}});

/// The module in a shell that answers with a device id.
class ModuleTest : public testing::Test {
protected:
    ModuleTest() {
        // The id is handed to the listener, the first value of the call, before getDUID itself
        // returns.
        world.shell.Answer("getDUID",
                           [](std::span<const engine::ShellValue> values) -> engine::ShellValue {
                               values[0].To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                                   "onGetDUID", {"device-1"});
                               return {};
                           });
        world.shell.Answer("canPlay", true);
    }
    // Reading the calls also empties the record, so each use sees only what came since the last
    // one. Queries of "isShowing" are dropped in any case, and a word that occurs in no call, such
    // as "nothing", leaves all the others in.
    Lines CallsWithout(std::string_view noise) {
        Lines calls = world.shell.Calls();
        std::erase_if(calls, [noise](const std::string& call) {
            return call.contains(noise) || call.contains("isShowing");
        });
        return calls;
    }
    // A failed assertion here returns from this helper only; the test itself goes on and fails
    // again further down.
    void StartUp() {
        ASSERT_TRUE(world.RunUntil([] {
            return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
        }));
        // Drops the calls of the start, so that later comparisons begin with an empty record.
        world.shell.Calls();
    }
    // The name alone is not enough, as the scene can be active while a loading cover still lies
    // over it. The name has to be given as the scene spells it, "home" even where "HOME" was asked
    // for.
    bool Reach(const char* scene) {
        return world.RunUntil(
            [scene] { return engine::Scenes::Active().Name() == scene && !Loading::HasLoading(); });
    }

    // Built before the constructor's body runs, which already needs its shell. The start itself
    // only happens once the world runs, so a test can still change answers before that.
    engine::TestWorld world{ModuleOptions()};
};

TEST_F(ModuleTest, DrawsAsOftenAsThePhoneShould) {
    StartUp();
    EXPECT_EQ(engine::Screen::FrameRate(),
              world.shell.CallModule("framework.NativeEngineFrameworkHandler.recommendFrameRate")
                  .To<int>());
}

TEST_F(ModuleTest, KeepsTheFrameRateThatTheShellHasChosen) {
    // The shell calls back into the module while onPreInitialize is still being answered. The
    // start must not replace the 45 chosen here with its own recommendation.
    world.shell.Answer("onPreInitialize", [&](auto) {
        return world.shell.CallModule("framework.NativeEngineFrameworkHandler.targetFrameRate", 45);
    });
    StartUp();
    EXPECT_EQ(engine::Screen::FrameRate(), 45);
}

TEST_F(ModuleTest, TellsTheShellEveryMomentOfItsStart) {
    // This stored value is what the first expected call, requestedOrientation(0), reports.
    engine::Preferences::SetInt("NativeEngineFramework.Orientation", 0);
    // StartUp would throw away the very calls that this test compares, so the same wait is written
    // out here.
    world.RunUntil([] {
        return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
    });
    const std::string framework = "framework.NativeEngineFramework.";
    const std::string step = "service.NativeProxyService.onQuveloApplicationInitializeProcess(";
    Lines expected = {framework + "requestedOrientation(0)",
                      framework + "onInitializeBeforeSplashScreen()",
                      framework + "onInitializeBeforeSceneLoad()",
                      framework + "onPreInitialize()",
                      "service.NativeProxyService.getDUID(\"<com.ostrelvo.engine.service."
                      "NativeProxyServiceCallbackListener>\")",
                      framework + "onInitializeAfterSceneLoad()"};
    // Each step is reported twice, with -1.0 when it begins and with its duration when it ends.
    // Positions count from 1, so "Screen" gives "Screen",-1.0,2.0,5.0 and "Screen",0.0,2.0,5.0.
    // The totals given below are one more than the number of names, 5 for four and 11 for ten.
    auto addList = [&](Lines names, const std::string& total) {
        for (size_t i = 0; i < names.size(); ++i) {
            for (const char* duration : {"-1.0", "0.0"}) {
                expected.push_back(step + "\"" + names[i] + "\"," + duration + "," +
                                   std::to_string(i + 1) + ".0," + total + ")");
            }
        }
    };
    addList({"NativeFramework", "Screen", "UI", "Character"}, "5.0");
    // The handle is not known before the texture exists, so this line can only be put together
    // after the start.
    auto texture = std::to_string(MainAvatar::MainCamera()->target->Handle());
    expected.push_back("renderer.NativeRenderer.onCreateRenderTexture(\"CharacterCamera\"," +
                       texture + ")");
    expected.push_back(framework + "onRequireInitialize()");
    addList({"Check System", "URL Schemes", "Localizations", "WorldLobby", "Keywords", "Analytics",
             "Platforms", "Services", "OfficialAccount", "Booth Contents"},
            "11.0");
    expected.push_back(framework + "onInitialize()");
    // The lists run side by side, and some steps take their time.
    Lines calls = CallsWithout("setEngineHandler");
    // Has to be checked before sorting, which loses the order: onInitialize must come after
    // everything else.
    EXPECT_EQ(calls.back(), expected.back());
    for (std::string& call : calls) {
        // Finds the place behind the closing quote of the step's name. In "Screen",12.0,2.0,5.0
        // that is the 1 of 12.0, and the text up to the next comma becomes 0.0. A minus at that
        // place marks a beginning, which stays as it is. For other calls the place means nothing,
        // and the test of the prefix comes first to keep it from being used.
        size_t at = call.find("\",") + 2;
        bool hasEnded = call.starts_with(step) && call[at] != '-';
        if (hasEnded) call.replace(at, call.find(',', at) - at, "0.0");
    }
    // With both sides sorted, the comparison ignores how the two lists interleave but still
    // notices a missing or doubled call.
    std::ranges::sort(calls);
    std::ranges::sort(expected);
    EXPECT_EQ(calls, expected);
    EXPECT_EQ(QuveloService::DUID(), "device-1");
}

TEST_F(ModuleTest, WaitsSomeSecondsForANetwork) {
    engine::Device::Now().network = engine::Network::None;
    world.Run(3);
    // After three seconds without a network no step has been reported. The filter heeds case, so
    // it removes the calls of "framework." but would leave a report of the step "NativeFramework".
    EXPECT_EQ(CallsWithout("framework").back().find("InitializeProcess"), std::string::npos);
    // The network stays away, and yet the start has to finish before the tenth second.
    StartUp();
    EXPECT_LT(engine::Time::Real(), 10);
}

/// What the first start was told is kept for the others.
TEST(Module, StartsWithinSecondsWhateverTheServiceDoes) {
    engine::TestWorld world(ModuleOptions());
    bool isSilent = false;
    // While isSilent is set, the server accepts a request and leaves it without an answer, unlike
    // an address that cannot be reached.
    engine::HttpListener server(
        [&isSilent](const engine::HttpListener::Request& request, const auto& respond) {
            bool isWords = request.target.contains("CONTENTS_KEYWORD");
            if (!isSilent)
                respond({.status = 200, .body = isWords ? R"({"json":{"hi":"Hello"}})" : "{}"});
        });
    // Tells whether the application is initialized within nine seconds with the given address of
    // the service.
    auto start = [&world](const std::string& address) {
        world.http.UseNetwork();
        QuveloRuntimeSettings::Active().frontGatewayProxyAPIHost = address;
        return world.RunUntil(
            [] {
                auto* application = QuveloApplication::Instance();
                return application && application->IsInitialized();
            },
            9);
    };
    // The word can only come from the server above, so it shows whether its answer arrived or was
    // kept.
    auto knowsWords = [] { return QuveloKeywords::Get("hi") == "Hello"; };
    // The shell names the service when the start is under way already.
    EXPECT_TRUE(start(""));
    EXPECT_FALSE(knowsWords());
    QuveloRuntimeSettings::Active().SetFrontGateway(server.Address());
    EXPECT_TRUE(world.RunUntil(knowsWords, 600));

    // From here on the server gives no more words, so those found after a restart must have been
    // kept from the first run.
    isSilent = true;
    const std::string dead = "http://127.0.0.1:1";
    // Three services that do not help: one that never answers, one that cannot be reached and none
    // at all. Only the second is expected to log an error.
    for (const std::string& address : {server.Address(), dead, std::string()}) {
        world.Restart();
        if (address == dead) world.Expect("CONTENT VERSION ERROR");
        EXPECT_TRUE(start(address)) << address;
        EXPECT_TRUE(knowsWords()) << address;
    }
}

TEST_F(ModuleTest, TheShellHearsOfTheMomentThatItAskedFor) {
    StartUp();
    std::string story;
    engine::World::InsertStep("end", "mark", [&story] { story += "drawn "; });
    using Framework = NativeEngineFramework;
    // Registered first but due at the end of the frame, it still comes after the update and the
    // drawing. The second step adds only "drawn ", as each of these callbacks runs once.
    Framework::NextFrame([&story] { story += "end "; }, Framework::FrameCountType::EndOfFrame);
    Framework::NextFrame([&story] { story += "frame "; }, Framework::FrameCountType::Update);
    world.Step();
    world.Step();
    EXPECT_EQ(story, "frame drawn end drawn ");
}

TEST_F(ModuleTest, TheAvatarIsTheSignedInUsers) {
    // Applied before the start, so the avatar is this user's from the beginning, down to the hair
    // color of the character's properties.
    QuveloAccountUser::Apply(
        R"({"user":{"userId":"u1","characterId":"c1",
                    "character":{"Properties":[{"name":"Hair","value":"@HAR_01","color":"102030"}]}}})");
    StartUp();
    const Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    EXPECT_EQ(avatar.userId, "u1");
    EXPECT_EQ(avatar.Metadata.GetProperty(QuveloPropertyFlag::Hair).color, "102030");
}

TEST_F(ModuleTest, TheAvatarsOwnCameraDrawsOnlyWhileSomebodyLooks) {
    StartUp();
    engine::Camera& camera = *MainAvatar::MainCamera();
    // Runs the world briefly and tells whether the camera works. With a target one pixel wide only
    // its being enabled counts, so EXPECT_FALSE also catches a camera that runs for nothing.
    auto isDrawn = [&] {
        world.Run(0.1);
        world.Picture();
        // The index below leads to the alpha byte of the middle pixel. At 4 by 4 it is 5 * 4 / 2 =
        // 10, which is row 2, column 2, and the byte is 10 * 4 + 3 = 43.
        engine::Image image = camera.target->Read();
        // Nobody keeps memory for what nobody sees.
        if (image.width == 1) return camera.Enabled();
        // Right in its middle.
        bool isSeen =
            image.pixels[(size_t(image.height + 1) * size_t(image.width) / 2) * 4 + 3] > 0;
        return camera.Enabled() && isSeen;
    };
    // Its textures may come a little later.
    auto comes = [&] {
        // Gives it up to 50 tries of 0.1 seconds each, five seconds in all.
        for (int i = 0; i < 50; ++i) {
            if (isDrawn()) return true;
        }
        return false;
    };
    // The shell may show it at once, until it lets go.
    const std::string hold = "service.NativeProxyServiceHandler.mainContextDependency";
    EXPECT_TRUE(comes());
    auto texture = int64_t(camera.target->Handle());
    // The texture was announced as "CharacterCamera"; looking it up must not depend on case.
    EXPECT_EQ(Plugins::NativeRenderer::NativeRenderer::GetRenderTexture("charactercamera"),
              texture);
    // With 1 the shell stops looking while the avatar's context remains. With 0 it looks again,
    // and with 2 it lets go of the context as well.
    world.shell.CallModule(hold, 1);
    EXPECT_FALSE(isDrawn());

    // A renderer in the scene counts as somebody looking. It shares the camera's target instead of
    // having a texture of its own, and the camera comes back for it.
    auto& picture = world.Create("Picture").Add<QuveloMainContextRenderer>();
    EXPECT_EQ(picture.texture.Get(), camera.target.Get());
    EXPECT_TRUE(comes());
    {
        // For as long as the scope lives the room's fill is 0, and its end sets it to 1 again. The
        // picture is disabled inside, so nobody is looking once the scope is gone.
        MainAvatar::MainContextScope scope(picture, false);
        EXPECT_EQ(MainAvatar::MainRoomRenderer()->fill, 0);
        picture.SetEnabled(false);
    }
    EXPECT_EQ(MainAvatar::MainRoomRenderer()->fill, 1);
    EXPECT_FALSE(isDrawn());

    // Only the home shows the room that is drawn beside it.
    DestroyNow(engine::Scenes::First<HomeMainController>()->Object());
    // The shell looks, too, and may let go of everything but what others need.
    world.shell.CallModule(hold, 0);
    EXPECT_TRUE(comes());
    {
        // This hold needs the avatar but not its picture. When the shell lets go of everything,
        // the camera's object goes inactive and the context's object must stay active.
        MainAvatar::MainContextHold dressing;
        world.shell.CallModule(hold, 2);
        EXPECT_FALSE(camera.Object().Active());
        EXPECT_TRUE(MainAvatar::MainContext()->Object().Active());
    }
    picture.SetEnabled(true);
    EXPECT_TRUE(comes());
}

TEST_F(ModuleTest, TheAvatarsOwnCameraSmoothsItsEdges) {
    QuveloAccountUser::Apply(
        R"({"user":{"userId":"u1","characterId":"c1",
                    "character":{"Properties":[{"name":"Hair","value":"@HAR_00","color":"101010"}]}}})");
    StartUp();
    world.Create("Picture").Add<QuveloMainContextRenderer>();
    // Before the avatar has been shown there is no edge to measure, and that may take up to a
    // minute.
    ASSERT_TRUE(world.RunUntil([] { return MainAvatar::MainContext()->WasShown(); }, 60));
    world.Run(0.1);
    world.Picture();
    const engine::Image image = MainAvatar::MainCamera()->target->Read();
    // From the left: the room is light and hair is black, with a tone in between where its edge is slanted.
    int tones = 0;
    // Goes through each row from the left to the first pixel whose red is 70 or less. The pixel
    // before it counts as a tone if it is more than 20 darker than its left neighbor. Reds of 200,
    // 200, 130, 30 count, as 130 < 180, while 200, 200, 200, 30 are a hard edge and do not.
    for (int y = 0; y < image.height; ++y) {
        const uint8_t* row = &image.pixels[size_t(y * image.width) * 4];
        // The comparison looks back two pixels, so the search cannot begin further left.
        int x = 2;
        while (x < image.width && row[x * 4] > 70) ++x;
        // A row without anything dark runs to its end and adds nothing.
        if (x < image.width) tones += row[(x - 1) * 4] < row[(x - 2) * 4] - 20;
    }
    EXPECT_GT(tones, 50);
}

TEST_F(ModuleTest, TheShellHearsOfATapOnTheAvatar) {
    StartUp();
    world.Step();
    world.Touch(engine::Vector2(engine::Screen::Width(), engine::Screen::Height()) / 2.F);
    EXPECT_EQ(CallsWithout("nothing"), Lines{"character.NativeProxyCharacter.onCharacterClick()"});
}

TEST_F(ModuleTest, StartedOnItsSideTheScreenIsDesignedForTheSame) {
    // The size is given upright although the phone lies on its side, so the start has to turn it.
    engine::Screen::SetSize(1080, 2340);
    engine::Screen::SetOrientation(engine::Orientation::LandscapeLeft);
    StartUp();
    world.Run(0.1);
    EXPECT_EQ(engine::Screen::Height(), 750);
    const auto& application = *QuveloApplication::Instance();
    // Turned, the screen is 2340 by 1080. Scaled to a height of 750 its width is 2340 * 750 / 1080
    // = 1625.
    for (const auto& canvas : {application.sharedCanvas, application.toastCanvas})
        EXPECT_EQ(canvas->Get<engine::Canvas>()->Size(), engine::Vector2(1625, 750));
}

TEST_F(ModuleTest, ASecondApplicationIsRefused) {
    // The first application must exist before a second one can be refused. The refused one
    // disables itself and does not become the instance.
    world.Step();
    world.Expect("QuveloApplication is Already created");
    auto& second = world.Create("Second").Add<QuveloApplication>();
    EXPECT_NE(QuveloApplication::Instance(), &second);
    EXPECT_FALSE(second.Enabled());
}

TEST(Module, AFailingStepEndsItsListAndTheOtherOneGoesOn) {
    engine::WorldOptions options = ModuleOptions();
    // Installs a failing "Screen" step, which belongs to the first of the two lists, before the
    // first scene comes.
    options.startHooks.push_back(
        {engine::StartMoment::BeforeFirstScene, [] {
             QuveloApplication::Install(
                 {"Screen", [] { throw std::runtime_error("no screen"); }, {}});
         }});
    engine::TestWorld world(options);
    world.Expect("no screen");
    world.Run(1);
    Lines calls = world.shell.Calls();
    // A failed list keeps the application from ever counting as initialized, while the other list
    // still reports the end of its last step.
    EXPECT_FALSE(QuveloApplication::Instance()->IsInitialized());
    EXPECT_NE(calls.back().find("\"Booth Contents\",0.0"), std::string::npos);
}

TEST_F(ModuleTest, StartsInAShellThatLacksWhatItReportsTo) {
    for (const char* method : {"onPreInitialize", "getDUID", "onQuveloApplicationInitializeProcess",
                               "onRequireInitialize", "onInitialize"}) {
        std::string text = std::string("there is no ") + method;
        // Replaces the fixture's answer for getDUID, too. The text is captured by value because it
        // ends with each round of the loop and the answer is needed later.
        world.shell.Answer(method,
                           [text](auto) -> engine::ShellValue { throw engine::ShellError(text); });
        world.Expect(text);
    }
    StartUp();
    int completed = 0;
    // Initialization is over by now and the event is not repeated for latecomers. Subscribers have
    // to ask IsInitialized first, as SplashController::OnCreate does.
    QuveloApplication::Instance()->OnInitializeCompleted.Add(engine::Always(),
                                                             [&completed] { ++completed; });
    world.Run(0.1);
    EXPECT_EQ(completed, 0);
}

TEST_F(ModuleTest, ALinkReachesItsSceneAndItsHandler) {
    StartUp();
    // Scheme and host are written in capitals to show that case does not matter. The "#" inside
    // the query is kept and reaches the handler as "%23".
    Links::OpenWithUrl("QUVELO://PLATFORM/Enter?a=#1", false);
    ASSERT_TRUE(Reach("home"));
    // The link waits here until something in the scene takes it. The Taker is created only now and
    // hears of it in the next step, after which nothing is waiting any more.
    ASSERT_TRUE(QuveloURLSchemeDefinitions::activeURLScheme());
    auto& taker = world.Create("Taker").Add<Taker>();
    world.Step();
    EXPECT_EQ(taker.told, (Lines{"asked", "/Enter?a=%231 new"}));
    EXPECT_FALSE(QuveloURLSchemeDefinitions::activeURLScheme());

    // A method without a path hears only of links without one.
    taker.told.clear();
    EXPECT_FALSE(taker.OnOpenWithUrl(*engine::Url::Parse("quvelo://home"), true));
    EXPECT_EQ(taker.told, Lines{"asked"});

    // The home scene's own controller takes none of it, so the shell gets it back.
    taker.told.clear();
    Links::OpenWithUrl("quvelo://home/enter", false);
    // The flag went in as false and comes back to the shell as true.
    EXPECT_EQ(CallsWithout("canPlay"),
              Lines{"service.NativeProxyService.onOpenWithUrl(\"quvelo://home/enter\",true)"});

    engine::Input::PressBack();
    world.Step();
    world.Step();
    EXPECT_EQ(taker.told.back(), "back");
}

TEST_F(ModuleTest, HomeAsksGuestsToSignUpAndTellsBlockedUsersWhy) {
    StartUp();
    auto& home = *engine::Scenes::First<HomeController>();
    engine::Url link = *engine::Url::Parse("quvelo://home/x");
    world.shell.Answer("canPlay", true);
    EXPECT_TRUE(home.OnCanOpenWithUrl(link, true));
    // A user who cannot play and is blocked is refused, and the shell is asked to open its page
    // about it.
    world.shell.Answer("canPlay", false);
    world.shell.Answer("isBlocked", true);
    (void)CallsWithout("nothing");
    EXPECT_FALSE(home.OnCanOpenWithUrl(link, true));
    EXPECT_EQ(CallsWithout("nothing").back(), "blockuser.NativeProxyBlockUser.onOpen()");

    // For a guest the answer is true and the link is remembered. The second link replaces the
    // first, so after the shell reports onClosing it is "/x" that waits in the home scene, not
    // "/former".
    EXPECT_TRUE(home.OnLoginRequired(*engine::Url::Parse("quvelo://home/former"), true));
    EXPECT_TRUE(home.OnLoginRequired(link, true));
    QuveloUserInfo::Instance().isRegistered = true;
    EXPECT_FALSE(home.OnLoginRequired(link, true));
    world.shell.CallModule(
        "registrationrecommend.NativeProxyRegistrationRecommendHandler.onClosing");
    EXPECT_TRUE(Reach("home"));
    EXPECT_EQ(QuveloURLSchemeDefinitions::activeURLScheme()->Path(), "/x");
}

TEST_F(ModuleTest, LinksToTheWebGoToTheShellAndBadOnesNowhere) {
    StartUp();
    // A canvas of its own with a popup on it shows whether a link closes popups; the reference
    // would be empty if the popup were destroyed.
    QuveloApplication::Instance()->sharedCanvas = engine::SceneObject::Create("Canvas");
    auto& popup =
        engine::SceneObject::Create("Popup", *QuveloApplication::Instance()->sharedCanvas);
    engine::Ref kept(popup);
    // In turn: an unknown host, no host, no scheme, a foreign scheme and a host made of dots. None
    // may change the scene, close the popup or reach the shell.
    for (const char* link :
         {"quvelo://nowhere", "quvelo://", "home/x", "other://home", "quvelo://../home"}) {
        Links::OpenWithUrl(link, false);
    }
    world.Run(0.1);
    EXPECT_TRUE(kept);
    EXPECT_EQ(engine::Scenes::Active().Name(), "start");
    EXPECT_EQ(CallsWithout("nothing"), Lines{});
    // Links for the web and for stores go to the shell unchanged, each with the flag it was opened
    // with.
    Links::OpenWithUrl("https://a.b/c?d", true);
    Links::OpenWithUrl("itms-apps://a", false);
    Links::OpenWithUrl("market://details?id=a", false);
    EXPECT_EQ(CallsWithout("nothing"),
              (Lines{"service.NativeProxyService.onOpenWithUrl(\"https://a.b/c?d\",true)",
                     "service.NativeProxyService.onOpenWithUrl(\"itms-apps://a\",false)",
                     "service.NativeProxyService.onOpenWithUrl(\"market://details?id=a\",false)"}));
    // While the shell says that it is showing something, even a good link is not passed on. The
    // query itself is filtered out by CallsWithout.
    world.shell.Answer("isShowing", true);
    Links::OpenWithUrl("https://a.b/c?d", true);
    EXPECT_EQ(CallsWithout("nothing"), Lines{});
}

TEST_F(ModuleTest, AnswersOfTheServiceChangeWhatTheUserHas) {
    StartUp();
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    user.coin = 7;
    user.name = "Ann";
    engine::HttpResponse response;
    response.status = 200;
    // "many" is no number, so the coins stay at 7 instead of falling to 0. The headers beside it
    // still take effect.
    response.headers = {{"x-quvelo-coin", "many"},
                        {"x-quvelo-vokk", "12"},
                        {"x-quvelo-completed-quest", "eyJxdWVzdFZpZXdzIjpbe31dfQ=="}};
    world.http.Answer("https://api.test", response);
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    auto request = QuveloServiceRequestBase::Send({.url = "https://api.test/x"}, {});
    ASSERT_TRUE(world.RunUntil([&request] { return !request.Waiting(); }));
    EXPECT_EQ(user.coin, 7);
    EXPECT_EQ(user.vokk, 12);
    EXPECT_TRUE(user.hasQuestReward);
    // The home is there since the start.
    EXPECT_TRUE(Toast::IsAnyToastShowing());
}

TEST_F(ModuleTest, SpeaksTheLanguageOfThePhone) {
    // Set before the start, which is when the language is chosen.
    engine::Device::Now().language = "Korean";
    StartUp();
    EXPECT_EQ(Localization::OK(), "확인");
}

TEST_F(ModuleTest, SceneEventsLastForOneChange) {
    StartUp();
    Lines told;
    auto& application = *QuveloApplication::Instance();
    application.beforeSceneUnloaded.Add(
        application, [&](const std::string& name) { told.push_back("-" + name); });
    application.afterSceneLoaded.Add(application,
                                     [&](const std::string& name) { told.push_back("+" + name); });
    engine::Ref<engine::SceneObject> popup =
        engine::SceneObject::Create("Popup", *application.sharedCanvas);
    world.Expect("there is no scene \"\"");
    // There is no former scene, so the name is empty and an error is logged. The popup must
    // survive such a failed change.
    application.LoadBackSceneAsync();  // nowhere yet: all stays
    world.Step();
    EXPECT_TRUE(popup);
    application.LoadSceneAsync("HOME");
    ASSERT_TRUE(Reach("home"));
    world.Expect("QuveloApplication is Already created");  // the first scene brings one along
    application.LoadBackSceneAsync();
    ASSERT_TRUE(Reach("start"));
    // Only the first change is told, with the name as it was asked for. The way back to "start"
    // adds nothing, because the handlers were dropped after one change.
    EXPECT_EQ(told, (Lines{"-start", "+HOME"}));
}

TEST_F(ModuleTest, TheLastWishForASceneCounts) {
    StartUp();
    Lines loaded;
    engine::Scenes::ActiveChanged().Add(
        engine::Always(), [&](engine::Scene, engine::Scene now) { loaded.push_back(now.Name()); });
    auto& application = *QuveloApplication::Instance();
    // Three wishes before the world takes a step. The last two name the same scene in different
    // case and must load it once, not twice.
    application.LoadSceneAsync("gate");
    application.LoadSceneAsync("home");
    application.LoadSceneAsync("HOME");
    // Where somebody prepared a scene, the user may want to go elsewhere by then.
    SceneChange::Onward("gate");
    ASSERT_TRUE(Reach("home"));
    world.Run(0.5);
    EXPECT_EQ(loaded.back(), "home");
    // Whether "gate" was loaded in between is left open; what matters is that "home" comes last
    // and only once.
    EXPECT_EQ(std::ranges::count(loaded, "home"), 1);
    EXPECT_EQ(SceneChange::Next(), "");
}

TEST_F(ModuleTest, TheWorldsLogIsHeardInDebugMode) {
    world.Step();
    // No Expect announces this message, because with debugMode off it must not be logged.
    VezeZurozu::Net::Debug::LogError("unheard");
    QuveloRuntimeSettings::Active().debugMode = true;
    world.Expect("heard in debug mode");
    VezeZurozu::Net::Debug::LogError("heard in debug mode");
}

TEST_F(ModuleTest, AnUnauthorizedAnswerAsksTheShellToLogOut) {
    StartUp();
    // The raised answer must lead to exactly one request to log out and to no other call.
    QuveloService::NotAuthorized().Raise({401, "{\"errorCode\":\"30413\"}"});
    EXPECT_EQ(CallsWithout("nothing"), Lines{"service.NativeProxyService.onLogoutRequest()"});
}

}  // namespace
