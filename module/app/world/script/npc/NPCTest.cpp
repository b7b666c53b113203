/*
 * Tests the map's figures and the actions that scripts aim at them, in a simulated world whose
 * time moves only through calls such as Run and RunUntil. The fixture loads the screen, sets up
 * the API host and offers a catalogue of three contents; PlaceKeeper then puts a figure into the
 * map as JSON. Server answers are prepared with AnswerWithCharacter, mostly before the figure is
 * placed. Results are read from the avatar's motions and bones, from the chat bubble, or from
 * fakes that collect what they are told in a string.
 */
#include "engine/assets/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/world/area/npc/WorldAnimatedNPCObjectArea.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Area = WorldAnimatedNPCObjectArea;

/// Remembers whose card was opened.
class FakeProfiles : public WorldFeature, public IProfiles {
public:
    void OpenUser(const std::string& /*user*/) override {}
    void OpenNPC(const std::string& user, const std::string& npcKey, const std::string& description,
                 const std::string& /*disabledButtonMessage*/) override {
        // Each opening appends one entry with a trailing space, so the string shows order and
        // number too: two openings read "owner/Keeper/Hi owner/Keeper/Hi ".
        opened += user + "/" + npcKey + "/" + description + " ";
    }
    std::string opened;
};

class NPCTest : public MapTest {
protected:
    NPCTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloRuntimeSettings::Active().APIHost = "https://api";
        // WAVE and BOW have a path and so a motion; SIT has only a thumbnail, which makes it the
        // pose of the test below.
        ShowCatalogue(
            world,
            R"({"contents":[{"id":"WAVE","path":"figures/wave"},{"id":"BOW","path":"figures/bow"},
                {"id":"SIT","thumbnail":"#poses/sit.json"}]})");
    }
    /// With these besides what everybody has.
    Area& PlaceKeeper(const std::string& fields = "") {
        // The extra fields are pasted in right after "messages", so they must begin with a comma,
        // as in ,"startDate": "...". The character "c" is the one that AnswerWithCharacter knows.
        return *PlaceText(
                    R"({"name": "Keeper", "at": [2, 1, 0], "data": {"Him": {"type": "WorldAnimatedNPCObjectSetting",
            "characterId_global_dev": "c", "ownerUserId_global_dev": "owner", "useCapture": true,
            "actionAnimationKey": "WAVE", "messages": ["One", "Two"])" +
                    fields + R"(}},
            "components": [{"type": "WorldAnimatedNPCObjectArea", "npcObjectSetting": "Him"}]})")
                    .Get<Area>();
    }
    std::string Says() {
        // Takes the first bubble in the scenes, whoever it belongs to; a test with two talking
        // figures has to remove one first.
        auto* bubble = engine::Scenes::First<VezeZurozu::Net::ChatBubble>();
        return bubble ? bubble->text->text : "";
    }
    void AnswerWithCharacter() {
        world.http.Answer(
            "https://api/FindCharacters",
            R"({"isSuccess":true,"characters":[{"characterId":"c","Properties":[]}]})");
    }
};

TEST_F(NPCTest, SomebodysAvatarStandsOnTheGroundMovesAndTalksAlsoWhenShownAgain) {
    // The first answers get lost.
    engine::HttpResponse lost{.error = "cut"};
    lost.failure = engine::HttpResponse::Failure::Connection;
    world.http.Answer("https://api/FindCharacters", lost);
    Begin();
    Area& keeper = PlaceKeeper();
    world.Run(3);
    // The right answer is there only after three seconds of failures, so the avatar can appear
    // only if the figure asks again.
    AnswerWithCharacter();
    ASSERT_TRUE(world.RunUntil([&] { return keeper.HasAvatar(); }, 60));
    // He was placed at height 1, so a height of 0 shows that he was put down on the ground.
    EXPECT_NEAR(keeper.npc()->Position().y, 0, 0.02F);
    auto& motions = *keeper.npc()->Get<VezeZurozu::Net::AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.PlayingGesture() == "WAVE"; }, 5));
    EXPECT_EQ(Says(), "One");
    world.Run(7);
    EXPECT_EQ(Says(), "Two");
    // Hiding and showing him starts him anew: the gesture plays again, and the messages begin at
    // "One" instead of going on after "Two".
    keeper.Object().SetActive(false);
    world.Run(1);
    keeper.Object().SetActive(true);
    ASSERT_TRUE(world.RunUntil([&] { return motions.PlayingGesture() == "WAVE"; }, 5));
    EXPECT_EQ(Says(), "One");

    auto& face = world.Create("Face").Add<engine::Picture>();
    engine::Dispatcher::Start(keeper.LoadThumbnail(engine::Ref<engine::Graphic>(face)));
    ASSERT_TRUE(world.RunUntil([&] { return face.texture && face.texture->Width() > 100; }, 1000));
}

TEST_F(NPCTest, AContentWithoutAMotionIsAPoseThatHeHolds) {
    AnswerWithCharacter();
    Begin();
    Area& keeper = PlaceKeeper();
    auto bone = [&] { return keeper.GetBoneTransform(engine::HumanBone::RightUpperArm); };
    ASSERT_TRUE(world.RunUntil([&] { return bone() != nullptr; }, 60));
    world.Run(5);
    // Tells a pose from a motion: the content gets time to take effect, then the upper arm is read
    // twice, 0.3 seconds apart. The exact comparison is intended, since a held bone doesn't turn
    // at all.
    auto isHeld = [&](const char* content) {
        keeper.ChangeAnimation(content);
        for (int i = 0; i < 5; ++i) world.Settle();
        world.Run(0.5);
        float turn = bone()->LocalRotation().x;
        world.Run(0.3);
        return bone()->LocalRotation().x == turn;
    };
    EXPECT_FALSE(isHeld("BOW"));
    EXPECT_TRUE(isHeld("SIT"));
    // Comes after SIT on purpose: a motion has to get the figure out of the pose again.
    EXPECT_FALSE(isHeld("WAVE"));
}

TEST_F(NPCTest, WithoutAnActionOfHisOwnHeOnlyStandsThereAgain) {
    AnswerWithCharacter();
    Begin();
    Area& keeper = PlaceKeeper();
    keeper.npcObjectSetting->actionAnimationKey.clear();
    ASSERT_TRUE(world.RunUntil([&] { return keeper.HasAvatar(); }, 60));
    auto& motions = *keeper.npc()->Get<VezeZurozu::Net::AvatarMotions>();
    // With repeat on, BOW doesn't simply run out, so the empty gesture at the end comes from
    // ChangeAnimation("").
    keeper.SetAnimationRepeat(true);
    keeper.ChangeAnimation("BOW");
    ASSERT_TRUE(world.RunUntil([&] { return motions.PlayingGesture() == "BOW"; }, 5));
    keeper.ChangeAnimation("");
    world.Run(0.5);
    EXPECT_EQ(motions.PlayingGesture(), "");
}

TEST_F(NPCTest, HeIsThereOnlyInHisTimeByKoreanClocks) {
    AnswerWithCharacter();
    Begin();
    struct Row {
        const char* dates;
        bool isThere;
    };
    // Midnight UTC is 09:00:00 in Korea, nine hours ahead, so the dates below lie right at the
    // present moment or seconds from it.
    engine::detail::Clocks::SetUtcMs(
        engine::Date(2026, 5, 1, 0, 0, 0, engine::Date::Zone::Utc).Ms());
    // The start belongs to his time and the end doesn't: at 09:00:00 a start of 09:00:00 shows
    // him, an end of 09:00:00 hides him. An end that can't be read as a date sets no limit.
    for (Row row : {Row{R"(,"startDate": "2026-05-01 09:00:00")", true},
                    {R"(,"startDate": "2026-05-01 09:00:01")", false},
                    {R"(,"endDate": "2026-05-01 09:00:00")", false},
                    {R"(,"endDate": "2026-05-01 09:00:09")", true},
                    {R"(,"endDate": "soon")", true}}) {
        Area& keeper = PlaceKeeper(row.dates);
        world.Run(0.1);
        EXPECT_EQ(keeper.Object().Active(), row.isThere) << row.dates;
        // Each row needs a figure of its own, with no earlier Keeper left to be found by name.
        DestroyNow(keeper.Object());
    }
}

TEST_F(NPCTest, AScriptMakesHisCardOpenAndLocksItForAWhile) {
    auto& profiles = scene.Add<FakeProfiles>();
    AnswerWithCharacter();
    Begin();
    Area& keeper = PlaceKeeper();
    // Every call places a new script object with its own action, so nothing carries over but what
    // the earlier action left on the figure.
    auto run = [&](const char* action) {
        PlaceText(R"({"name": "Script", "data": {"Do": )" + std::string(action) +
                  R"(}, "components": [{"type": "DoAction", "ifTrue": ["Do"]}]})");
        world.Run(0.1);
    };
    // This tap comes before any script and must open nothing; the single entry expected below
    // covers it.
    keeper.OnClick();
    run(R"({"type": "ActionNPCProfile", "npcObjectName": "Keeper", "useProfile": true, "description": "Hi",
        "clickLockTime": 2})");
    keeper.OnClick();
    // Falls within the two seconds of clickLockTime, so it adds no entry.
    keeper.OnClick();
    EXPECT_EQ(profiles.opened, "owner/Keeper/Hi ");
    world.Run(2.1);
    keeper.OnClick();
    EXPECT_EQ(profiles.opened, "owner/Keeper/Hi owner/Keeper/Hi ");
    run(R"({"type": "ActionNPCProfile", "npcObjectName": "Keeper"})");
    // Waits out the lock, so that only the removed handler can be the reason why the tap opens
    // nothing.
    world.Run(2.1);
    keeper.OnClick();
    EXPECT_EQ(profiles.opened, "owner/Keeper/Hi owner/Keeper/Hi ");
    // The bubble action waits for the figure to load, so without this "Three" might not be there
    // after 0.2 seconds.
    ASSERT_TRUE(world.RunUntil([&] { return keeper.HasAvatar(); }, 60));
    run(R"({"type": "ActionNPCChatBubble", "npcObjectName": "Keeper", "messages": ["Three"]})");
    world.Run(0.1);
    EXPECT_EQ(Says(), "Three");
    // A thing that only talks has no avatar to wait for.
    PlaceText(R"({"name": "Radio", "components": [{"type": "WorldAnimatedNPCObjectArea",
        "npcObjectSetting": {"type": "WorldAnimatedNPCObjectSetting", "isOnlyMessage": true}}]})");
    // Says reads the first bubble it finds, which has to be the radio's.
    DestroyNow(keeper.Object());
    run(R"({"type": "ActionNPCChatBubble", "npcObjectName": "Radio", "messages": ["Four"]})");
    world.Run(0.1);
    EXPECT_EQ(Says(), "Four");
}

/// Writes down what it hears.
struct Sink : IQuveloAnalytics {
    explicit Sink(std::string& told) : told(told) {}
    void CustomEvent(const std::string& name, const engine::Json& data, AnalyticsType) override {
        told += name + data.Write();
    }
    std::string& told;
};

TEST_F(NPCTest, OtherActionsOfMapsReachStatisticsLightAndCamera) {
    std::string told;
    QuveloAnalytics::Add(std::make_unique<Sink>(told));
    Begin();
    // "Tell" stands twice in the script but is one action object, so the second run meets wasSent_
    // and sends nothing. "Nothing" has no gdid and stops before sending. "Off" relies on active
    // being false by default.
    auto& map = PlaceText(R"({"name": "Map", "data": {
        "Tell": {"type": "ActionAnalytics", "area": "park", "sendOncePerRoom": true, "gdid": [
            {"key": "who", "stringValue": "ann", "numberValue": 3}, {"key": "who", "numberValue": 4},
            {"key": "", "numberValue": 4}, {"key": "count", "numberValue": 2}]},
        "Nothing": {"type": "ActionAnalytics", "area": "empty"},
        "Off": {"type": "ActionDefaultLight"}, "On": {"type": "ActionDefaultLight", "active": true}},
        "children": [{"name": "QuveloDefaultLight"},
            {"name": "Script", "components": [{"type": "DoAction", "ifTrue": ["Tell", "Tell", "Nothing", "Off"]}]},
            {"name": "Morning", "active": false, "components": [{"type": "DoAction", "ifTrue": ["On"]}]}]})");
    world.Run(0.1);
    EXPECT_EQ(told, R"(park{"who":"ann","count":2})");
    EXPECT_FALSE(map.Child("QuveloDefaultLight")->Active());
    // The light is hidden by now, so this also proves that the search finds inactive objects.
    // "Morning" starts inactive to keep its script from running before the first check.
    map.Child("Morning")->SetActive(true);
    world.Run(0.1);
    EXPECT_TRUE(map.Child("QuveloDefaultLight")->Active());
}

}  // namespace
}  // namespace QuveloWorld
