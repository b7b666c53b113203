/*
 * Walks players in and out of small box zones and checks what the zones do: block buttons, name
 * places, switch mirrors, change movement, show and hide things. A test sets up its zones, calls
 * Begin, and then moves "me", the local user, and others such as "ann" by Come, Walk and Leave.
 * Where a zone matters only to the user, "ann" stands in it first to prove that she changes
 * nothing.
 */
#include "engine/base/Record.h"
#include "engine/ui/Mask.h"
#include "module/app/world/area/zone/BlockableButton.h"
#include "module/app/world/area/zone/LabeledArea.h"
#include "module/app/world/area/zone/MirrorRenderArea.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/area/zone/WorldConditionalActiveArea.h"
#include "module/app/world/area/zone/WorldHidableObjectArea.h"
#include "module/app/world/movement/MoveListener.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using UIType = UIBlockSetting::UIType;

// Boxes are centred on the point that is given: one at x = 0 reaches from -1 to 1, one at 1.5 from
// 0.5 to 2.5. The positions in the tests rest on that.
class ZoneTest : public MapTest {
protected:
    /// A box of two metres.
    template <typename T>
    T& AddZone(engine::Vector3 at, const std::function<void(T&)>& setup = nullptr) {
        auto& object = world.Create("Zone");
        object.SetPosition(at);
        object.Add<engine::Collider>([](engine::Collider& box) { box.size = {2, 2, 2}; });
        return object.Add<T>(setup);
    }
    UIBlockArea& AddBlock(engine::Vector3 at, UIType button, const std::string& message) {
        return AddZone<UIBlockArea>(at, [&](UIBlockArea& area) {
            area.setting = engine::Make<UIBlockSetting>();
            area.setting->settings = {{button, message}};
        });
    }
};

TEST_F(ZoneTest, OfTheAreasThatBlockButtonsTheLatestCountsThatIsStillThere) {
    auto& jump = AddBlock({0, 0, 0}, UIType::Jump, "no jumps");
    auto& gesture = AddBlock({1.5F, 0, 0}, UIType::Gesture, "no gestures");
    auto told = [] {
        return UIBlockArea::Message(UIType::Jump).value_or("") +
               UIBlockArea::Message(UIType::Gesture).value_or("");
    };
    Begin();
    Come("me", {9, 0, 0});
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(told(), "");
    Walk("me", {0, 0, 0});
    EXPECT_EQ(told(), "no jumps");
    // At 0.8 the user stands in both boxes but entered the second one later. Only that one counts,
    // so jumping works again although the first area still surrounds him.
    Walk("me", {0.8F, 0, 0});
    EXPECT_EQ(told(), "no gestures");
    // Switching an area off counts as leaving it: the earlier one takes over at once, without a
    // frame in between.
    gesture.Object().SetActive(false);
    EXPECT_EQ(told(), "no jumps");
    DestroyNow(jump.Object());
    EXPECT_EQ(told(), "");
    // The user hasn't moved, so the area has to notice him anew, which takes the run before the
    // check.
    gesture.Object().SetActive(true);
    world.Run(0.1);
    EXPECT_EQ(told(), "no gestures");
    Walk("me", {9, 0, 0});
    EXPECT_EQ(told(), "");
}

// The second user's entry brings the count to 2, and the action switches the bridge off in the
// course of that entry. The block area on the same object must not keep the user who was just
// coming in, or his jump button would stay dead with no zone around him.
TEST_F(ZoneTest, AZoneThatFallsAwayUnderWhoComesHoldsNobody) {
    auto& map = PlaceText(R"({
        "name": "Map",
        "data": {"IsFull": {"type": "ConditionUserCountOnArea", "usersOnAreaName": "Bridge",
                            "compareOperator": "GREATER_THAN_OR_EQUAL_TO", "userCount": 2},
                 "NoJumps": {"type": "UIBlockSetting", "settings": [{"type": "Jump", "blockMsg": "no jumps"}]}},
        "children": [
            {"name": "Bridge", "components": [{"type": "Collider", "size": [2, 2, 2]},
                                              {"type": "UIBlockArea", "setting": "NoJumps"}]},
            {"name": "Collapse", "components": [{
                "type": "DoAction", "parameter": "../Bridge", "conditions": [{"value": "IsFull"}],
                "ifTrue": [{"type": "ActionSetActive", "active": false}]}]}]})");
    Begin();
    // She alone makes 1, below the userCount of 2, so the bridge still holds.
    Come("ann", {0, 0, 0});
    Come("me", {9, 0, 0});
    Walk("me", {0.5F, 0, 0});
    EXPECT_FALSE(map.Child("Bridge")->Active());
    EXPECT_FALSE(UIBlockArea::Message(UIType::Jump).has_value());
}

TEST_F(ZoneTest, ABlockedButtonDoesNothingAndIsPale) {
    AddBlock({0, 0, 0}, UIType::Jump, "");
    auto& jump = world.Create("Jump");
    jump.Add<BlockableButton>([](BlockableButton& added) { added.button = UIType::Jump; });
    auto& button = jump.Add<WorldButtonBind>();
    int jumps = 0;
    WorldButtonBind::Pressed("Jump").Add(button, [&] { ++jumps; });
    Begin();
    Come("me", {0, 0, 0});
    world.Run(0.1);
    // A press while blocked reaches no listener, and the button turns pale. Outside, the same
    // press counts and alpha is back at exactly 1.
    button.Press();
    EXPECT_EQ(jumps, 0);
    EXPECT_LT(jump.Get<engine::Fade>()->alpha, 1);
    Walk("me", {9, 0, 0});
    button.Press();
    EXPECT_EQ(jumps, 1);
    EXPECT_EQ(jump.Get<engine::Fade>()->alpha, 1);
}

TEST_F(ZoneTest, QuestsHearWhereTheUserGoes) {
    for (const char* key : {"Beach", "Bar"}) {
        AddZone<LabeledArea>({0, 0, 0}, [&](LabeledArea& area) {
            area.setting = engine::Make<LabeledAreaSetting>();
            area.setting->key = key;
        });
    }
    // A place without a setting has no label, so it adds nothing to the joined text below.
    AddZone<LabeledArea>({0, 0, 0});
    auto around = [] {
        std::string labels;
        for (auto* place : engine::Scenes::All<ILabeledPlace>()) labels += place->LabelFor("me");
        return labels;
    };
    auto& quests = scene.Add<WorldQuestManager>();
    Lines checked;
    quests.checked.Add(
        quests, [&](const std::string& type, const std::string&) { checked.push_back(type); });
    Begin();
    Come("me", {9, 0, 0});
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    // The quests check only for the user; somebody else in the zones leads to nothing.
    EXPECT_EQ(checked, Lines());
    Walk("me", {0, 0, 0});
    EXPECT_FALSE(checked.empty());
    EXPECT_EQ(around(), "BeachBar");
    Walk("me", {9, 0, 0});
    EXPECT_EQ(around(), "");
}

TEST_F(ZoneTest, AFeatureSwitchesItsZonesOnAndHearsWhoComes) {
    auto& flag = world.Create("Flag");
    auto& first = AddZone<WorldConditionalActiveArea>({0, 0, 0}, [&](auto& area) {
        area.conditions = {"rescue", "1"};
        area.activeEffects = {flag};
    });
    auto& second = AddZone<WorldConditionalActiveArea>(
        {5, 0, 0}, [](auto& area) { area.conditions = {"rescue", "2"}; });
    using Registry = WorldConditionalActiveAreaRegistry;
    auto ofRescue = [](const WorldConditionalActiveArea& area) { return area.At(0) == "rescue"; };
    // Begin hasn't been called yet, but the zone has already hidden its effect on creation.
    EXPECT_FALSE(flag.Active());
    EXPECT_EQ(first.At(2), "");
    EXPECT_EQ(Registry::Get(ofRescue), &first);
    EXPECT_EQ(Registry::GetActive(ofRescue), nullptr);
    // Only the second zone has "2" at index 1, so the first stays off and GetActive passes over
    // it, though Get would still return it.
    Registry::SetActive(true, [](const auto& area) { return area.At(1) == "2"; });
    EXPECT_EQ(Registry::GetActive(ofRescue), &second);
    first.SetActive(true);
    EXPECT_TRUE(flag.Active());

    Lines entered;
    WorldConditionalActiveArea::Entered().Add(scene, [&](auto& area, PlayerInfo& player) {
        entered.push_back(player.userId + area.At(1));
    });
    Begin();
    Come("ann", {5, 0, 0});
    world.Run(0.1);
    // The user's id and the zone's number in one string. The first zone, whose box ends at 1,
    // tells nothing.
    EXPECT_EQ(entered, Lines{"ann2"});
}

TEST_F(ZoneTest, AMirrorWorksForTheUserAndWhomTheUserWatches) {
    auto& mirror = AddZone<MirrorRenderArea>({0, 0, 0});
    std::string told;
    mirror.OnEnter.Add(mirror, [&] { told += "on "; });
    mirror.OnExit.Add(mirror, [&] { told += "off "; });
    Begin();
    Come("me", {9, 0, 0});
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(told, "");
    Walk("me", {0, 0, 0});
    Walk("me", {9, 0, 0});
    // She stood inside all the time and leaves now, yet nothing is told, since the user doesn't
    // watch her so far.
    Walk("ann", {9, 0, 0});
    EXPECT_EQ(told, "on off ");
    // From here on her steps count like the user's own. She is outside at this moment, so watching
    // alone switches nothing.
    WorldPlayerRegistry::Local()->SetObservingTarget("ann");
    Walk("ann", {0, 0, 0});
    // Leaving the world from inside the area has to switch the mirror off, just as walking out
    // does.
    Leave("ann");
    EXPECT_EQ(told, "on off on off ");
}

// --- Where one moves otherwise ---------------------------------------------------------------------

class OtherGroundTest : public ZoneTest {
protected:
    OtherGroundTest() {
        UseContainer<engine::Body, engine::Collider, PlainContainer, AvatarOverrides,
                     MoveListener>();
    }
    template <typename Setting>
    static engine::Shared<Setting> Read(const std::string& json) {
        auto setting = engine::Make<Setting>();
        engine::ReadInto(*setting, *engine::Json::Parse(json));
        return setting;
    }
};

TEST_F(OtherGroundTest, TheLatestAreaTellsTheKindOfGroundAndTheHighestPriorityTheMotions) {
    auto make = [](int32_t area, int32_t priority) {
        auto setting = engine::Make<AnimationOverrideSetting>();
        setting->area = area;
        setting->priority = priority;
        return setting;
    };
    auto water = make(2, 1);
    auto everywhere = make(7, 5);
    auto& pool =
        AddZone<AnimationOverrideArea>({0, 0, 0}, [&](auto& area) { area.setting = water; });
    AddZone<AnimationOverrideArea>({2, 0, 0}, [&](auto& area) { area.setting = everywhere; });
    Begin();
    PlayerInfo& ann = Come("ann", {0, 0, 0});
    world.Run(0.1);
    auto& character = *ann.Get<CharacterMovementBase>();
    auto& overrides = *ann.Get<AvatarOverrides>();
    EXPECT_EQ(character.MoveArea(), MOVE_AREA::WATER);
    EXPECT_EQ(overrides.CurrentOverrideSetting(), water.Get());
    // The second box begins at 1, so at 0.8 only the character's own width reaches it, while the
    // pool still holds her. The later area gives the kind of ground, and priority 5 beats 1 for
    // the motions.
    Walk("ann", {0.8F, 0, 0});
    EXPECT_EQ(character.MoveArea(), MOVE_AREA::GROUND);
    EXPECT_EQ(overrides.CurrentOverrideSetting(), everywhere.Get());
    Walk("ann", {0, 0, 0});
    EXPECT_EQ(character.MoveArea(), MOVE_AREA::WATER);
    // No exit is told for those who stand in it.
    pool.Object().SetActive(false);
    world.Run(0.1);
    EXPECT_EQ(character.MoveArea(), MOVE_AREA::GROUND);
    EXPECT_EQ(overrides.CurrentOverrideSetting(), nullptr);
}

TEST_F(OtherGroundTest, AWaveChangesHowOneMovesAndNothingIsLeftOfItOutside) {
    auto& wave = AddZone<CharacterMovementParamOverrideArea>({0, 0, 0}, [](auto& area) {
        // With useDefault true the 99 counts for nothing. The two curves are factors: the one for
        // the jump multiplies the 6 that is set here, whereas the drag has no value of its own, so
        // 3 multiplies the usual one.
        area.setting = Read<DynamicCharacterMovementParamOverrideSetting>(R"({
            "jumpForce": {"useDefault": false, "value": 6},
            "acceleration": {"useDefault": true, "value": 99},
            "runAniSpeed": {"useDefault": false, "value": 2},
            "dynamicJumpForce": {"keys": [{"time": 0, "value": 1}, {"time": 1, "value": 2}]},
            "dynamicDragInFall": {"keys": [{"time": 0, "value": 3}]}
        })");
    });
    Begin();
    PlayerInfo& ann = Come("ann", {9, 0, 0});
    auto& character = *ann.Get<CharacterMovementBase>();
    MovementParameters usual = character.Parameters();
    Walk("ann", {0, 0, 0});
    EXPECT_NEAR(character.Parameters().jumpForce, 6, 0.5F);
    EXPECT_EQ(character.Parameters().acceleration, usual.acceleration);
    EXPECT_EQ(character.Parameters().dragInFall, 3 * usual.dragInFall);
    EXPECT_EQ(character.Parameters().pace.run, 2);
    world.Run(0.4);
    // The factor rises from 1 to 2 within a second. Half a second in it is about 1.5, and 6 * 1.5
    // = 9; the tolerance allows for the time that Walk takes besides the 0.4 seconds.
    EXPECT_NEAR(character.Parameters().jumpForce, 9, 0.8F);
    // No frame runs before the check: the usual values have to be back at once.
    DestroyNow(wave.Object());
    EXPECT_EQ(character.Parameters().jumpForce, usual.jumpForce);
}

TEST_F(OtherGroundTest, WindBlowsWhereItsAreaIsTurned) {
    auto& gust = AddZone<CharacterMovementParamOverrideArea>({0, 0, 0}, [](auto& area) {
        area.setting = Read<CharacterMovementParamOverrideSetting>(
            R"({"environmentForce": {"useDefault": false, "value": {"y": 1, "z": 2}}})");
    });
    // A quarter turn about y carries the area's z axis onto the world's x axis, so (0, 1, 2)
    // becomes (2, 1, 0). The upward part stays as it is.
    gust.Object().SetAngles({0, 90, 0});
    Begin();
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    auto& character = *WorldPlayerRegistry::Get<CharacterMovementBase>("ann");
    engine::Vector3 wind = character.Parameters().environmentForce;
    EXPECT_NEAR(glm::distance(wind, engine::Vector3(2, 1, 0)), 0, 1e-4);
}

TEST_F(ZoneTest, ThingsShowOrHideWhileSomebodyIsThere) {
    auto& flag = world.Create("Flag");
    auto& cover = world.Create("Cover");
    // Two zones in the same place with opposite defaults, so that one check covers showing and
    // hiding together.
    auto& zone =
        AddZone<WorldHidableObjectArea>({0, 0, 0}, [&](auto& area) { area.targets = {flag}; });
    AddZone<WorldHidableObjectArea>({0, 0, 0}, [&](auto& area) {
        area.targets = {cover};
        area.defaultOnOff = true;
    });
    Begin();
    auto expect = [&](bool isThere) {
        EXPECT_EQ(flag.Active(), isThere);
        EXPECT_EQ(cover.Active(), !isThere);
    };
    expect(false);
    Come("ann", {0, 0, 0});
    Come("bob", {0.5F, 0, 0});
    world.Run(0.1);
    expect(true);
    // One of two leaves: the zone isn't empty yet, so nothing may change.
    Walk("bob", {9, 0, 0});
    expect(true);
    Leave("ann");
    expect(false);
    Walk("bob", {0, 0, 0});
    expect(true);
    // Bob stays where he is, but a zone that is switched off forgets its users, so the flag goes
    // back to its default.
    zone.Object().SetActive(false);
    EXPECT_FALSE(flag.Active());
}

}  // namespace
}  // namespace QuveloWorld
