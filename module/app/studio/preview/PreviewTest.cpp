/*
 * Tests the avatar previews and the helpers around them: turning and tapping, undo and redo,
 * animations, saving to the server and the popup for somebody else's avatar. All but the last use
 * the fixture's world and avatar; the last compares plain descriptions. Handlers in world.http
 * play the server and note what was sent. Routines go on only while the world runs, so the tests
 * that start one run the world until it's done or a condition holds.
 */
#include "engine/assets/Resources.h"
#include "engine/device/Input.h"
#include "engine/net/Url.h"
#include "engine/testing/Pictures.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/UserSession.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/studio/preview/CharacterPreviewController.h"
#include "module/app/studio/preview/QuveloContextStore.h"
#include "module/app/studio/preview/QuveloExtension.h"
#include "module/app/studio/testing/AvatarTest.h"

namespace {

using Quvelo::QuveloMetadata;

class PreviewTest : public AvatarTest {};

TEST_F(PreviewTest, OnlyADragThatBeginsOnTheAvatarTurnsIt) {
    auto& panel =
        engine::Instantiate(*engine::Resources::Load<engine::Template>("studio/parts/AvatarPanel"),
                            QuveloApplication::Instance()->sharedCanvas.Get());
    int clicks = 0;
    panel.Get<CharacterInputController>()->clicked.Add(panel, [&clicks] { ++clicks; });
    world.Run(0.2);
    auto angle = [this] { return std::lround(Avatar().Object().LocalAngles().y); };
    float width = float(engine::Screen::Width());
    engine::Vector2 middle{width / 2, float(engine::Screen::Height()) / 2};
    engine::Vector2 beside{20, middle.y};

    // A quarter of the width is a quarter of the 180 degrees, and to the right counts down.
    world.Drag(middle, {middle.x + width / 4, middle.y});
    EXPECT_EQ(angle(), -45);
    world.Drag(beside, middle);
    EXPECT_EQ(angle(), -45);
    world.Touch(beside);
    EXPECT_EQ(clicks, 0);
    world.Touch(middle);
    EXPECT_EQ(clicks, 1);

    // Of two fingers the second turns it on from where the first has left it.
    for (int finger : {0, 1}) {
        engine::Input::Press(finger, middle);
        world.Step();
        engine::Input::Move(finger, {middle.x + width / 4, middle.y});
        world.Step();
    }
    // The first finger is still pressed but no longer owns the turn. Were it heard, its way of 0
    // would put the angle back to -90, where the second finger began.
    engine::Input::Move(0, middle);
    world.Step();
    EXPECT_EQ(angle(), -135);
}

TEST_F(PreviewTest, GoingBackAndForthGivesExactlyTheSameDescriptions) {
    QuveloMetadata& description = Avatar().Metadata;
    QuveloContextStore store(Avatar());
    EXPECT_FALSE(store.Undo().Waiting());
    // The flag is cleared in a copy, so that descriptions which are alike in all else compare as
    // equal.
    auto now = [&] {
        QuveloMetadata seen = description.Clone();
        seen.DeformationIsDirty = false;
        return seen.ToJSON();
    };
    // The first entry is the start and each change adds the state after it, so five changes make
    // six entries.
    std::vector<std::string> steps{now()};
    auto change = [&](const std::function<void()>& edit) {
        store.PushUndo();
        edit();
        steps.push_back(now());
    };
    using enum QuveloPropertyFlag;
    change([&] { description.SetColor(ClothesTop, engine::Color{1, 0, 0, 1}); });
    change([&] { description.Set(ClothesDress, "@DRS_00"); });
    // The top is coloured both before and after the dress is set, so going back has to restore
    // that colour, too.
    change([&] { description.SetColor(ClothesTop, engine::Color{0, 0, 1, 1}); });
    change([&] { description.BlendShapes[3].value = 0.25F; });
    change([&] { description.SetDeformations({{.name = "head", .scaleX = 1.1F}}); });
    // The returned waits are dropped: Apply writes the description before it returns, so now() can
    // read it at once.
    auto walk = [&](int count, auto step) {
        std::vector<std::string> seen;
        for (int i = 0; i < count; ++i) {
            (store.*step)();
            seen.push_back(now());
        }
        return seen;
    };
    int count = int(steps.size()) - 1;
    // The walk starts at the last state and doesn't note it: five undos give steps 4 down to 0,
    // and five redos then give 1 up to 5.
    EXPECT_EQ(walk(count, &QuveloContextStore::Undo),
              std::vector(steps.rbegin() + 1, steps.rend()));
    EXPECT_FALSE(store.canUndo());
    EXPECT_EQ(walk(count, &QuveloContextStore::Redo), std::vector(steps.begin() + 1, steps.end()));

    // The undo stack holds steps 0 to 4. This shows 4 and puts 5 on top, so the Undo after it
    // shows 5 again.
    store.UndoWithPush();
    EXPECT_EQ(now(), steps[size_t(count) - 1]);
    store.Undo();
    EXPECT_EQ(now(), steps.back());
    store.PushUndo();
    EXPECT_FALSE(store.canRedo());
    store.Rollback();
    EXPECT_EQ(now(), steps.front());
    EXPECT_TRUE(store.canUndo());
}

TEST_F(PreviewTest, TheAvatarReactsToWhatItWears) {
    MainAvatar::MainContextHold awake;
    auto& animator = *Avatar().Animator();
    auto wave = engine::Resources::Load<engine::Clip>("figures/wave");
    std::string played;
    auto note = [&] {
        world.Run(0.5);
        played += animator.StateName() + " ";
    };
    // The clip alternates between two states, with a transition or without, even though it's the
    // same clip each time.
    for (bool withTransition : {true, false, true}) {
        QuveloExtension::PlayDynamicAnimationClip(Avatar(), wave, withTransition);
        note();
    }
    // The state's name stays as it was after this one, hence the second dynamic1 in a row.
    QuveloExtension::PlayReactionAnimation(Avatar(), QuveloPropertyFlag::Nose);
    note();
    QuveloExtension::PlayReactionAnimation(Avatar(), QuveloPropertyFlag::ClothesSocks);
    note();
    world.Run(3);
    note();
    EXPECT_EQ(played, "dynamic1 dynamic2 dynamic1 dynamic1 change_clothes_shoes idle ");
    QuveloExtension::PlayDynamicAnimationClip(Avatar(), wave, false, 0.5F);
    // StateTime is a share of the state's length, so the product gives back the 0.5 that was asked
    // for.
    EXPECT_NEAR(animator.StateTime() * animator.StateLength(), 0.5F, 0.01F);
}

TEST_F(PreviewTest, SavingSendsThePicturesThatTheUserWants) {
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    QuveloRuntimeSettings::SetAuthToken("token");
    std::string answer = R"({"isSuccess":true,"profilePic":"new.png"})";
    std::string sent;
    world.http.Answer("https://api/SaveCharacterRequest", [&](const engine::HttpRequest& request) {
        sent.clear();
        for (const char* field : {"image", "characterImage", "backgroundImage"}) {
            // The field's whole name is looked for with its quotes, so "image" isn't found within
            // "characterImage" or "backgroundImage". The words come in this list's order, not in
            // the body's.
            if (request.body.contains("name=\"" + std::string(field) + "\""))
                sent += field, sent += " ";
        }
        return engine::HttpResponse{.status = 200, .body = answer};
    });
    world.http.Answer("https://api/ActionRequest_v3", [&](const engine::HttpRequest& request) {
        sent += engine::Url::Unescape(request.body);
        return engine::HttpResponse{.status = 200, .body = R"({"isSuccess":true})"};
    });
    QuveloMetadata before = Avatar().Metadata.Clone();
    Avatar().Metadata.SetColor(QuveloPropertyFlag::Hair, "F0A187");
    auto save = [&] {
        bool isSaved = false;
        // The lambda captures nothing; its arguments are kept in the coroutine's own frame. But
        // result refers to isSaved, so the loop below must reach the routine's end before isSaved
        // goes out of scope.
        auto saving = [](engine::Ref<Quvelo::QuveloContext> avatar, QuveloMetadata old,
                         bool& result) -> engine::Routine {
            result = co_await QuveloExtension::SaveMetadata(avatar, true, old);
        };
        auto handle = engine::Dispatcher::Start(saving(Avatar(), before, isSaved));
        while (!handle.Done()) {
            world.Settle();
            world.Run(0.1);
        }
        world.Run(0.1);
        return isSaved;
    };
    EXPECT_TRUE(save());
    // Only the hair's colour differs from the old description, so one action is told, after the
    // pictures.
    EXPECT_EQ(sent, R"(image backgroundImage {"actionCodes":["hair"]})");
    EXPECT_EQ(QuveloUserInfo::Instance().profilePic, "new.png");
    EXPECT_EQ(QuveloUserInfo::Instance().character->ToJSON(), Avatar().Metadata.ToJSON())
        << "the next room would undo it";
    UserSession::SetProfileAutoUpdate(false);
    // An answer without isSuccess counts as a failure, and no action follows it: sent then holds
    // the one picture's name alone.
    answer = "{}";
    world.Expect("fail save metadata");
    EXPECT_FALSE(save());
    EXPECT_EQ(sent, "backgroundImage ");
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(PreviewTest, ALookThatNobodyAnsweredGivesWayToANewerFace) {
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    QuveloRuntimeSettings::SetAuthToken("token");
    int sent = 0;
    world.http.Answer("https://api/SaveCharacterRequest", [&sent](const engine::HttpRequest&) {
        ++sent;
        return engine::HttpResponse{.status = 503};
    });
    auto save = [](QuveloMetadata look) -> engine::Routine {
        co_await QuveloExtension::SaveMetadata(std::move(look));
    };
    auto saving = engine::Dispatcher::Start(save(Avatar().Metadata.Clone()));
    // A second request shows that the 503 is tried again. The world settles first; what stands
    // after the comma is the condition.
    ASSERT_TRUE(world.RunUntil([&] { return world.Settle(), sent > 1; }, 60));
    // The shell has kept it.
    QuveloUserInfo::Instance().character = StarterLook("new face");
    // With another character in place, the waiting save has to end by itself without one more
    // request.
    const int before = sent;
    EXPECT_TRUE(world.RunUntil([&] { return world.Settle(), saving.Done(); }, 60));
    EXPECT_EQ(sent, before);
}

TEST_F(PreviewTest, SomebodyElseStandsInARoomOfTheirOwn) {
    QuveloMetadata other = StarterLook("somebody");
    other.Set(QuveloPropertyFlag::Hair, "@HAR_03");
    world.shell.Calls();
    NativeProxyCharacterPreview::Open(other.ToJSON());
    // UpdateContext shows the image as its last step, but the loading screen must be gone as well
    // before pictures are compared.
    EXPECT_TRUE(world.RunUntil([this] {
        world.Settle();
        auto* preview = engine::Scenes::First<CharacterPreviewController>();
        return preview && preview->previewImage->Active() && !Loading::HasLoading();
    }));
    for (bool isUpright : {true, false}) {
        Turn(isUpright);
        auto& avatar = *engine::Scenes::Find("FRIENDS")->GetBelow<Quvelo::QuveloContext>();
        // The popup starts a random animation; a fixed clip in its place makes the pictures
        // repeatable.
        QuveloExtension::ChangeIdleAnimationClip(
            *avatar.Animator(), engine::Resources::Load<engine::Clip>("figures/idle"));
        world.Step();
        engine::ExpectPicture(world.Picture(), std::string("module/app/studio/preview/pictures/") +
                                                   (isUpright ? "Preview.png" : "PreviewWide.png"));
    }
    Turn(true);
    engine::ExpectFitsEveryPhone(world, "Preview", [this](bool up) { Turn(up); });
    world.Back();
    world.Run(0.5);
    // The avatar's room isn't below the popup, so this shows that OnDestroy has taken it away.
    EXPECT_FALSE(engine::Scenes::Find("FRIENDS"));
    std::string told;
    for (const std::string& call : world.shell.Calls()) {
        if (call.contains("NativeProxyCharacterPreview"))
            told += call.substr(call.rfind('.') + 1) + " ";
    }
    EXPECT_EQ(told, "onOpening() onOpened() onBackKeyDown() onClosing() onClosed() ");
}

TEST(QuveloExtension, TellsWhatHasChanged) {
    QuveloMetadata before;
    before.SetColor(QuveloPropertyFlag::Hair, "F0A186");
    QuveloMetadata after = before;
    // The same colour in small letters and with its full opacity written out is no change.
    after.SetColor(QuveloPropertyFlag::Hair, "f0a186ff");
    EXPECT_TRUE(QuveloExtension::GetChangedProperties(before, after).empty());
    after.SetColor(QuveloPropertyFlag::Hair, "F0A187");
    after.Set(QuveloPropertyFlag::Lips, "@LIP_01");
    // Hair was changed before Lips and yet comes after it: the order isn't that of the edits.
    EXPECT_EQ(QuveloExtension::GetChangedProperties(before, after),
              (std::vector<std::string>{"Lips", "Hair"}));

    // An entry that has a name but no values of its own counts as no change, and so does one
    // without a name.
    EXPECT_FALSE(QuveloExtension::IsDeformChanged({}, {{.name = "head"}, {.scaleX = 2}}));
    EXPECT_TRUE(QuveloExtension::IsDeformChanged({}, {{.name = "head", .scaleX = 1.01F}}));
    EXPECT_TRUE(QuveloExtension::IsDeformChanged({{.name = "head", .scaleX = 1.01F}}, {}));
}

}  // namespace
