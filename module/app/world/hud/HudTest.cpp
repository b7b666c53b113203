#include "engine/scene/Scenes.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/ChatLog.h"
#include "module/app/room-common/RoomUserList.h"
#include "module/app/room-common/testing/Hanging.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/race/WorldStopwatchPopup.h"
#include "module/app/world/area/gift/HeldObjects.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/hud/HudRows.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/PortraitMode.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldMiniPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSimpleFeedButtonPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

TEST(HudRows, TellWhereAnElementStands) {
    using enum HudCorner;
    struct Case {
        const char* element;
        bool isUpright;
        WorldFlagSet now;
        HudCorner corner;
    };
    // The flags of a player on foot. Most cases add one flag to it, so that a failure points to
    // the rule for that flag.
    const WorldFlagSet usual = isCameraOff | isObservationNone | isJumpEnabled;
    // The drone case shows how alternatives work: the first row of "Observation" needs
    // isObservationPlayer and fails, the nameless row below it holds, and the corner still comes
    // from the first.
    const Case cases[] = {
        {"Joystick", false, usual, BottomLeft},
        {"Joystick", true, usual, BottomLeft},
        {"Joystick", false, usual | isFishingMode, None},
        {"Jump", false, usual, BottomRight},
        {"Jump", true, usual, BottomRight},
        {"Observation", false, usual, None},
        {"Observation", false, isCameraOff | isObservationDrone, BottomCenter},
        {"Jump", false, usual | isVehicle, None},
        // The second row of it: some vehicles jump.
        {"Jump", false, usual | isVehicle | isVehicleJump, BottomRight},
        // The corner's own rule.
        {"Menu", false, usual, TopRight},
        {"Menu", false, usual | isSkiJumpMode, None},
        {"ChatLog", false, usual | isSkiJumpMode, CenterLeft},
        {"ChatLog", false, usual | isShooting, None},
        // Upright there is no room for it beside the title.
        {"Treasure", true, usual, BottomCenter},
        // Nobody would hear it.
        {"ChatInput", false, usual, BottomLeft},
        {"ChatInput", false, usual | isSingleMode, None},
        {"Unknown", false, usual, None},
    };
    for (const Case& row : cases) {
        EXPECT_EQ(FindHudCorner(row.element, row.isUpright, row.now), row.corner)
            << row.element << (row.isUpright ? " upright" : " wide");
    }
}

/// A room with a long name, into which not everybody may come.
class NamedRoom : public WorldFeature, public IWorldRoom, public RoomUserList {
public:
    // The title is long and mixes two scripts, so that the place for it is put to the test.
    NamedRoom() {
        room_.set_title("Sunset picnic at the beach 해변 소풍 with everybody");
        room_.set_type(qwcommonpb::Secret);
    }
    int Count(PlayType) const override { return 12; }
    int Most(PlayType) const override { return 30; }
    engine::SceneObject* Figure(const std::string&) const override { return nullptr; }
    const qwcommonpb::RoomInfo* roomInfo() const override { return &room_; }
    void ExitRoom(std::function<void()> /*next*/) override {}

private:
    qwcommonpb::RoomInfo room_;
};

/// Listens to all buttons.
class Busybody : public WorldFeature {
public:
    void Init() override {
        // A button that nobody listens to is left out of the HUD, so tests of the layout need a
        // listener for all of them. The names of corners and the empty names in the table are
        // passed along too.
        for (const HudRow& row : HudRows()) Listen(row.element);
        // This one has no row in the table and has to be named by itself.
        Listen("ObserveNext");
    }

private:
    void Listen(std::string_view button) {
        // An empty handler is enough: it is being listened to that counts, not what is done.
        WorldButtonBind::Pressed(button).Add(*this, [] {});
    }
};

// The pause after a press is shared by the two buttons: the second press of "Inventory" is
// dropped, and so is the press of "Gestures" right after it. After 0.6 seconds a press counts
// again, which makes two.
TEST_F(ScreenTest, WhoTapsAPanelsButtonTwiceHasMeantItOnce) {
    auto& inventory = world.Create("Inventory").Add<WorldButtonBind>();
    auto& gestures = world.Create("Gestures").Add<WorldButtonBind>();
    int toggled = 0;
    for (const char* button : {"Inventory", "Gestures"}) {
        WorldButtonBind::Pressed(button).Add(*screen, [&] { ++toggled; });
    }
    inventory.Press();
    inventory.Press();
    gestures.Press();
    EXPECT_EQ(toggled, 1);
    world.Run(0.6);
    inventory.Press();
    EXPECT_EQ(toggled, 2);
}

TEST_F(ScreenTest, ButtonsWithoutAFeatureAreNotThere) {
    auto& scene = world.Create("World");
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    // Of the two buttons checked below, "Menu" alone gets a listener. Both have rows for TopRight
    // that hold under any flags, so the difference comes from the listener.
    WorldButtonBind::Pressed("Menu").Add(*screen, [] {});
    world.Step();
    const engine::SceneObject& corner = *screen->Child("Hud/TopRight");
    EXPECT_NE(corner.Child("Menu"), nullptr);
    EXPECT_EQ(corner.Child("Settings"), nullptr);
}

TEST_F(ScreenTest, NothingOfACornerPeepsOutBelowAPanel) {
    auto& scene = world.Create("World");
    scene.Add<Busybody>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    Turn(false);
    // Corners are faded rather than removed, so being seen is read from alpha. The object itself
    // exists in either case.
    auto seen = [this](const std::string& corner) {
        return screen->Child("Hud/" + corner)->GetOrAdd<engine::Fade>().alpha > 0;
    };
    ASSERT_TRUE(seen("TopRight"));
    auto* panel = WorldBasePopup::Create<WorldSettingPopup>();
    panel->Open();
    world.Run(1);
    // Held wide, the panel hides both corners on the right and leaves the lower left one. After
    // the turn below, the upper right corner comes back and the lower left one goes.
    EXPECT_FALSE(seen("TopRight"));
    EXPECT_FALSE(seen("BottomRight"));
    EXPECT_TRUE(seen("BottomLeft"));
    Turn(true);
    world.Run(0.1);
    // The panel stays open over the turn, so the corners must follow the new shape without its
    // being opened again.
    EXPECT_TRUE(seen("TopRight"));
    EXPECT_FALSE(seen("BottomLeft"));
    panel->Close();
    world.Run(1);
    EXPECT_TRUE(seen("BottomLeft"));
}

TEST_F(ScreenTest, NamesInTheNextPlaceHaveTheWholeScreen) {
    Turn(false);
    // The old screen is destroyed while it is wide, and the turn comes after that. Anything that
    // kept the old height would take the icon for one outside the screen.
    DestroyNow(*screen);
    Turn(true);
    auto& eyes = world.Create("Eye");
    eyes.tag = "MainCamera";
    auto& eye = eyes.Add<engine::Camera>();
    auto& thing = world.Create("Thing");
    constexpr float higherThanTheWorldWas = 1000;
    // 375 and 1000 are a point on the screen, and 4 is its distance from the camera. The thing is
    // put where the icon has to appear at that height.
    thing.SetPosition(eye.FromScreen({375, higherThanTheWorldWas, 4}));
    const auto* icon = VezeZurozu::Net::Hovering::Add("world/over/State", thing,
                                                      VezeZurozu::Net::HoverKind::State);
    ASSERT_TRUE(icon);
    world.Run(0.1);
    EXPECT_TRUE(icon->Object().Get<engine::Canvas>()->Enabled());
}

TEST_F(ScreenTest, TheHudLooksAsItShould) {
    auto& scene = world.Create("World");
    scene.Add<NamedRoom>();
    scene.Add<Busybody>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    // The step lets the features start, so that listeners and the room's title are there before
    // the picture is taken.
    world.Step();
    ExpectLook("module/app/world/hud", "Hud");
}

class UpperEdgeTest : public ScreenTest {
protected:
    UpperEdgeTest() {
        auto& scene = world.Create("World");
        scene.Add<NamedRoom>();
        scene.Add<Busybody>();
        auto& log = scene.Add<ChatLog>();
        scene.Add<WorldHud>();
        scene.Add<WorldController>();
        world.Step();
        // Twelve messages fill the log, so that its corner is tested with something in it.
        for (int i = 0; i < 12; ++i) log.AddMessage({.message = "Who comes to the beach later?"});
        // The hint is hidden here, so that it is there only in tests that bring it up themselves.
        if (auto* hint = engine::Scenes::First<TurnHint>()) hint->tooltip->SetActive(false);
    }

    using Boxes = std::vector<std::pair<std::string, engine::Rect>>;
    /// "A lies on B", or nothing.
    static std::string Overlap() {
        // Gathers the corners that aren't at the bottom, then what hangs at the upper edge, named
        // after its parent. The corners have to come first: the exception in the overload below
        // expects the toast at the later place of a pair.
        Boxes all;
        for (const auto& [corner, box] : FreeScreen::Hud()) {
            if (!corner.starts_with("Bottom")) all.emplace_back(corner, box);
        }
        for (const AtUpperEdge* each : engine::Scenes::All<AtUpperEdge>()) {
            if (each->kind == AtUpperEdge::Kind::Log) continue;
            all.emplace_back(each->Object().Parent()->name,
                             engine::UiRect::Find(each->Object())->Box());
        }
        return Overlap(all);
    }
    static std::string Overlap(const Boxes& all) {
        for (size_t i = 0; i < all.size(); ++i) {
            // With k below i, each pair is compared once and no box with itself. The later box is
            // named first in the message.
            for (size_t k = 0; k < i; ++k) {
                const engine::Rect& a = all[i].second;
                const engine::Rect& b = all[k].second;
                // Boxes may share up to one unit without counting as meeting. If a reaches from 0
                // to 100 and b starts at 99, then 99 < 99 is false and they pass; a start at 98 is
                // reported. Both directions must overlap.
                bool meet = a.x < b.x + b.width - 1 && b.x < a.x + a.width - 1 &&
                            a.y < b.y + b.height - 1 && b.y < a.y + a.height - 1;
                // What came of a tap is rather told over the log than not at all.
                bool isTold = all[i].first == "WorldToast" && all[k].first == "CenterLeft";
                if (meet && !isTold) return all[i].first + " lies on " + all[k].first;
            }
        }
        return "";
    }
};

// Goes through eight states of play on three screen sizes, each upright and lying, which makes 48
// layouts. Unlike the corners in Overlap(), the boxes here are those of the single widgets, so two
// buttons within one corner are found as well.
TEST_F(UpperEdgeTest, NoButtonLiesOnAnother) {
    constexpr WorldFlagSet onFoot =
        isCameraOff | isObservationNone | isJumpEnabled | isInventoryEnabled | hasEventReward;
    constexpr WorldFlagSet vehicle = isVehicle | isVehicleJump | isVehicleHorn |
                                     isVehicleHeadlight | isVehicleBoost | isVehicleAction;
    const std::pair<const char*, WorldFlagSet> cases[] = {
        {"on foot", onFoot},
        {"beside a shooting range", onFoot | hasShootingArea},
        {"in a vehicle", onFoot | vehicle},
        {"at the water", onFoot | isFishingMode | isFishingReady},
        {"on a drone", isCameraOff | isObservationDrone},
        {"in the tower", onFoot | isJumpGame | isJumpGameRunning},
        {"on a course", onFoot | isJumpGame | isJumpGamePractice | hasJumpGamePracticeQuest},
        {"on an animal", onFoot | isAnimalRescue}};
    // Unfolded, and with something in the hand.
    NativePreference::SetInt("WorldQuickSlot_Landscape", 1);
    const engine::SceneObject& hud = *screen->Child("Hud");
    // The button for what is held is switched on by hand, since no feature in this world holds
    // anything. Its layout element must no longer be ignored, or the row would leave no space for
    // it.
    auto& held = *hud.GetBelow<DetachButton>(true);
    held.button->SetActive(true);
    held.Object().Get<engine::LayoutElement>()->ignored = false;
    for (auto [width, height] : {std::pair(750, 1334), {1125, 2436}, {1536, 2048}}) {
        engine::Screen::SetSize(width, height);
        for (bool isUpright : {true, false}) {
            Turn(isUpright);
            for (const auto& [place, flags] : cases) {
                // Sets or clears each flag, so that nothing is left over from the case before. The
                // loop ends at hasEventReward, so a flag placed after it in the enum would not be
                // reset. isPortraitMode is skipped because Turn has just decided how the screen is
                // held.
                for (auto flag = 0; flag <= hasEventReward; ++flag) {
                    if (flag != isPortraitMode)
                        WorldFlags::Set(WorldFlag(flag), flags.HasAll(WorldFlag(flag)));
                }
                // Gives the HUD time to follow the new flags before the boxes are read.
                world.Run(0.1);
                Boxes buttons;
                for (auto* each : hud.GetAllBelow<engine::Widget>()) {
                    buttons.emplace_back(each->Object().name,
                                         engine::UiRect::Of(each->Object()).Box());
                }
                std::string name = std::string(place) + " " + std::to_string(width) + "x" +
                                   std::to_string(height) + (isUpright ? "" : " lying");
                EXPECT_EQ(Overlap(buttons), "") << name;
                engine::KeepLook(world, name);
            }
        }
    }
}

// The box of "Jump" is read before and after the button for the held thing appears. Only x is
// compared: that button may take space beside it but must not push it sideways.
TEST_F(UpperEdgeTest, WhoHoldsSomethingStillJumpsInTheCorner) {
    Turn(false);
    const engine::SceneObject& hud = *screen->Child("Hud");
    auto place = [&hud] { return engine::UiRect::Find(*hud.Child("BottomRight/Jump"))->Box(); };
    engine::Rect before = place();
    auto& held = *hud.GetBelow<DetachButton>(true);
    held.button->SetActive(true);
    held.Object().Get<engine::LayoutElement>()->ignored = false;
    world.Run(0.1);
    EXPECT_EQ(place().x, before.x);
}

TEST_F(UpperEdgeTest, NothingHangsBehindButtons) {
    auto* popup = WorldBasePopup::Create<WorldSimpleFeedButtonPopup>(WorldBasePopup::LAYER::MENU);
    popup->Open();
    world.Run(1);
    // The popup's button is added by hand, because it isn't part of any corner of the HUD.
    std::vector<std::pair<std::string, engine::Rect>> buttons{
        {"the button that leads to posts", engine::UiRect::Find(*popup->button)->Box()}};
    for (const auto& [corner, box] : FreeScreen::Hud()) {
        if (corner.starts_with("Bottom")) buttons.emplace_back(corner, box);
    }
    // Besides the popup's button, at least three corners at the bottom must have been found.
    // Without this, an empty list would pass the check at the end.
    ASSERT_GT(buttons.size(), 3U);
    auto& eyes = world.Create("Eye");
    eyes.tag = "MainCamera";
    auto& eye = eyes.Add<engine::Camera>();
    for (const auto& [name, button] : buttons) {
        auto& thing = world.Create(name);
        // Puts a thing behind the origin of each box, 4 away from the camera, so that its icon
        // would hang right there if nothing kept it away.
        thing.SetPosition(eye.FromScreen({button.x, button.y, 4}));
        ASSERT_TRUE(VezeZurozu::Net::Hovering::Add("world/over/State", thing,
                                                   VezeZurozu::Net::HoverKind::Record));
    }
    world.Run(1);
    EXPECT_EQ(VezeZurozu::Net::HangingFaults(buttons), "");
}

TEST_F(UpperEdgeTest, OfAFloodOfToastsTheLastThreeCome) {
    auto show = [](const std::string& text) { WorldToast::Show(TOAST_PRESET::ERROR, text); };
    std::vector<std::string> seen;
    // An empty text must not open a toast at all.
    show("");
    EXPECT_FALSE(WorldToast::IsActive());
    for (int i = 0; i < 100; ++i) show("news " + std::to_string(i));
    // Repeats the last text, which must not show up as news of its own.
    show("news 99");
    EXPECT_TRUE(world.RunUntil(
        [&seen] {
            // Runs until no toast is active and notes each text as it appears. A text that stays
            // for many frames is noted once, since it equals the last one seen.
            auto* toast = WorldBasePopup::FindActive<WorldToast>();
            if (!toast) return true;
            if (seen.empty() || seen.back() != toast->message->text)
                seen.push_back(toast->message->text);
            return false;
        },
        30));
    // Far fewer texts than the hundred may appear, and the newest must be the last of them.
    EXPECT_LE(seen.size(), 5U);
    EXPECT_EQ(seen.back(), "news 99");
}

// Brings up three of six comers at a time. That makes 20 combinations, on three shapes and two
// ways of holding the screen, so 120 layouts in all.
TEST_F(UpperEdgeTest, WhoeverComesThereFindsAPlace) {
    using LAYER = WorldBasePopup::LAYER;
    struct Comer {
        const char* name;
        std::function<void()> come;
    };
    const Comer comers[] = {
        {"ride", [] { WorldExitContentsPopup::Create("Riding: Scooter", "Leave", [] {})->Open(); }},
        {"race", [] { WorldBasePopup::Create<WorldStopwatchPopup>(LAYER::CONTENTS)->Open(); }},
        {"question",
         [] {
             WorldMiniPopup::Create({.text = "Mina would like to talk with you.",
                                     .confirm = "Talk",
                                     .cancel = "Not now"})
                 ->Open();
         }},
        {"toast",
         [] {
             // A long name makes the toast wide, which is the harder case for finding a place.
             WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ToRequest_Invite",
                              "Maximilian Alexander");
         }},
        {"news", [] { WorldNotice::Show("Leo is here.", 0.3F, 60); }},
        {"hint", [] { engine::Scenes::First<TurnHint>()->tooltip->SetActive(true); }},
    };
    const std::pair<int, int> shapes[] = {{750, 1334}, {750, 1624}, {1536, 2048}};
    // One round: shape the screen, let the comers in, wait until they have settled, look for an
    // overlap, then clear up. The size is set before anybody comes, so they are laid out for it
    // from the start.
    auto check = [&](std::initializer_list<size_t> who, int width, int height, bool isUpright) {
        engine::Screen::SetSize(width, height);
        Turn(isUpright);
        std::string name;
        for (size_t i : who) {
            comers[i].come();
            name += std::string(comers[i].name) + " ";
        }
        // The name tells which round failed, such as "ride race toast 750x1334 lying".
        name += std::to_string(width) + "x" + std::to_string(height) + (isUpright ? "" : " lying");
        world.Run(0.8);
        EXPECT_EQ(Overlap(), "") << name;
        engine::KeepLook(world, name);
        WorldPopupUIController::Instance()->CloseAll();
        // The hint is switched by its tooltip and not opened as a popup, so it is hidden
        // separately from CloseAll.
        for (TurnHint* hint : engine::Scenes::All<TurnHint>()) hint->tooltip->SetActive(false);
        // What was closed gets time to leave, or it could still be in the way of the next round.
        world.Run(0.6);
    };
    // The indices rise from i to l, so each combination comes once and no comer is paired with
    // itself.
    for (auto [width, height] : shapes) {
        for (bool isUpright : {true, false}) {
            // Any three at once.
            for (size_t i = 0; i < std::size(comers); ++i)
                for (size_t k = i + 1; k < std::size(comers); ++k)
                    for (size_t l = k + 1; l < std::size(comers); ++l)
                        check({i, k, l}, width, height, isUpright);
        }
    }
}

}  // namespace
}  // namespace QuveloWorld
