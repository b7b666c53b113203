/*
 * Places booths through the real placement controller, in a session with a simulated rear camera
 * that looks down on a floor. The fixture loads that session, answers the request for the one
 * character, and turns routines into plain calls: `Finish` runs the world until a routine has its
 * result, `Add` does so for a booth, and `AddAndAnswer` presses a button of the popup on the way.
 * The tests cover place and replacement, the limit of avatars, the editor's mode, sizes, loading
 * while the floor is out of sight, effects on avatars, and a booth's settings.
 */
#include "engine/base/Record.h"
#include "engine/device/Sight.h"
#include "engine/graphics/Light.h"
#include "engine/physics/Collider.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "module/KIVRA/session/SessionTest.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/camera/ar/ARBoothContent.h"
#include "module/app/camera/ar/BoothJson.h"
#include "module/app/camera/ar/ContentTransformBase.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/ar/QuveloARPlacementManager.h"
#include "module/app/popup/Popup.h"

namespace {

using Content = IPlacementController::Content;

class PlacedBooths : public KIVRA::SessionTest {
protected:
    PlacedBooths() {
        // At a height of -1, with the view tilted 30 degrees down, so the floor is in sight.
        engine::Sight::Floor() = engine::Sight::Ground{.height = -1, .angles = {30, 0, 0}};
        TemplateFactory::templateCanvas() = screen;
        screen.Add<engine::Canvas>();
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloRuntimeSettings::Active().APIHost = "https://api";
        // The id "b" is the one that `Booth` wishes for below.
        world.http.Answer("https://api/FindCharacters",
                          R"({"isSuccess":true,"characters":[{"characterId":"b","Properties":[
                              {"name":"Hair","value":"@HAR_02","color":"5A3A2E"},{"name":"Skin","color":"F0C3A8"},{"name":"ClothesTop","value":"@TOP_00"},
                              {"name":"ClothesBottom","value":"@BTM_00"}]}]})");
        EXPECT_TRUE(
            *Finish(KivraAdapter::Load({.useCamera = true, .useRear = true, .useSlam = true})));
        for (int i = 0; i < 2; ++i) world.Step(0.3);
    }
    template <typename T>
    static engine::Routine Keep(engine::RoutineOf<T> routine, std::optional<T>* into) {
        *into = co_await std::move(routine);
    }
    /// None while it waits for the user.
    template <typename T>
    std::optional<T> Finish(engine::RoutineOf<T> routine) {
        std::optional<T> result;
        auto running = engine::Dispatcher::Start(Keep(std::move(routine), &result));
        world.RunUntil(
            [&] {
                world.Settle();
                return result.has_value();
            },
            20);
        // A routine that isn't done must not go on, as it would write into `result` after that is
        // gone.
        running.Stop();
        return result;
    }
    static ARContent Booth(const std::string& id, int avatars = 1) {
        ARContent wish;
        wish.BoothContent = engine::FromJson<QuveloBoothContent>(*engine::Json::Parse(
            R"({"type":"video","content":{"id":")" + id + R"(","path":"booths/)" + id + "\"}}"));
        // This number is what counts against the limit of avatars, though just one character is
        // chosen.
        wish.BoothContent.maxUserCount = avatars;
        wish.SelectedCharacters = {{.userId = "u", .characterId = "b"}};
        return wish;
    }
    // Only for wishes that open no popup: nobody would answer it, `Finish` would come back empty,
    // and there would be nothing to take the value from.
    Content Add(ARContent wish) {
        return *Finish(
            KivraAdapter::Get<IPlacementController>()->AddObjectOnPlane(std::move(wish)));
    }
    /// One more, for which others must go: the user presses that button.
    Content AddAndAnswer(const char* button, int avatars = 1) {
        std::optional<Content> result;
        auto* placement = KivraAdapter::Get<IPlacementController>();
        auto asking = engine::Dispatcher::Start(
            Keep(placement->AddObjectOnPlane(Booth("VIDEOBOOTH_DANCE", avatars), true), &result));
        EXPECT_TRUE(world.RunUntil([] { return Popup::ActivePopup() != nullptr; }));
        Popup::ActivePopup()->Object().Call(button);
        EXPECT_TRUE(world.RunUntil(
            [&] {
                world.Settle();
                return result.has_value();
            },
            20));
        // After "OnCancel" there is a result as well, a null content.
        return *result;
    }

    KivraAdapter::Hold hold;
    engine::SceneObject& screen = world.Create("Screen");
};

TEST_F(PlacedBooths, ABoothStandsOnTheFloorAndKeepsItsPlace) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    Content dancer = Add(Booth("VIDEOBOOTH_DANCE"));
    ASSERT_TRUE(dancer);
    EXPECT_NEAR(dancer->BaseGo->Position().y, -1, 1e-3);
    ASSERT_TRUE(dancer->Booth());
    engine::Screen::SetSize(270, 480);
    dancer->BaseGo->SetLocalScale(engine::Vector3(0.35F));
    world.Run(0.3);
    engine::ExpectPicture(world.Picture(), "module/app/camera/ar/pictures/Floor.png");

    // A reference that turns null with its object, so that the removal can be seen at the end.
    engine::Ref<engine::SceneObject> base = dancer->BaseGo;
    base->SetPosition({0.2F, -1, 2});
    Content friends =
        *Finish(placement->ReplaceObjectOnPlane(dancer, Booth("VIDEOBOOTH_TOGETHER", 2)));
    ASSERT_TRUE(friends);
    // The new booth takes over the base of the former one, and with it the place that was set by
    // hand.
    EXPECT_EQ(friends->BaseGo, base);
    EXPECT_NEAR(base->Position().x, 0.2F, 1e-4);
    EXPECT_EQ(base->GetAllBelow<Quvelo::QuveloBooth>(true).size(), 1U);
    EXPECT_EQ(placement->ArObjectsOnPlane(), std::vector{friends});
    // One that can't be had changes nothing.
    world.Expect("[AR]");
    // The outer result is there, since the routine ends; the content in it is null, and the former
    // booth stays.
    EXPECT_FALSE(*Finish(placement->ReplaceObjectOnPlane(friends, Booth("missing"))));
    EXPECT_TRUE(friends->Booth());
    EXPECT_TRUE(Toast::IsAnyToastShowing());

    placement->RemoveObjectOnPlane(*base);
    world.Step();
    EXPECT_FALSE(base);
    EXPECT_TRUE(placement->ArObjectsOnPlane().empty());
}

TEST_F(PlacedBooths, TheOldestGoWhenThereIsNoRoom) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    int most = QuveloARPlacementManager::AvailableCharacterSize();
    Content first = Add(Booth("VIDEOBOOTH_DANCE", most / 2));
    // Together they fill the limit exactly, also when it is odd: 5 gives 2 and 3. One more avatar
    // then needs the first booth's place.
    Content second = Add(Booth("VIDEOBOOTH_DANCE", most - most / 2));
    ASSERT_TRUE(first && second);
    EXPECT_FALSE(AddAndAnswer("OnCancel"));
    EXPECT_EQ(placement->ArObjectsOnPlane().size(), 2U);
    Content third = AddAndAnswer("OnOk");
    EXPECT_EQ(placement->ArObjectsOnPlane(), (std::vector{second, third}));
    // One that is too large for the phone stands alone.
    Content crowd = AddAndAnswer("OnOk", most + 1);
    ASSERT_TRUE(crowd);
    EXPECT_EQ(placement->ArObjectsOnPlane(), std::vector{crowd});
    placement->Reset();
    // With nothing else standing there is no question, else `Add` would never get its content.
    EXPECT_TRUE(Add(Booth("VIDEOBOOTH_DANCE", most + 1)));
}

TEST_F(PlacedBooths, TheBoothThatIsEditedNeverMakesRoom) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    ARContent wish = Booth("VIDEOBOOTH_DANCE");
    wish.Mode = ARContent::ContentMode::Booth;
    Content edited = Add(std::move(wish));
    // The edited booth takes one, the next one the rest; at a limit of 5 that is 1 and 4. A third
    // must push out the second, although the edited one is older.
    int rest = QuveloARPlacementManager::AvailableCharacterSize() - 1;
    ASSERT_TRUE(edited && Add(Booth("VIDEOBOOTH_DANCE", rest)));
    Content added = AddAndAnswer("OnOk");
    EXPECT_EQ(placement->ArObjectsOnPlane(), (std::vector{edited, added}));
    // Beside it there is never room for so many.
    EXPECT_FALSE(Add(Booth("VIDEOBOOTH_DANCE", rest + 1)));
    EXPECT_EQ(placement->ArObjectsOnPlane().size(), 2U);
}

TEST_F(PlacedBooths, AnEditorsBoothHasACameraOfItsOwn) {
    ARContent wish = Booth("VIDEOBOOTH_DANCE");
    wish.Mode = ARContent::ContentMode::Booth;
    Content content = Add(std::move(wish));
    ASSERT_TRUE(content);
    auto& booth = *content->BaseGo->Get<ARBoothContent>();
    ASSERT_TRUE(booth.Picture());
    EXPECT_GT(booth.Picture()->Height(), booth.Picture()->Width());
    content->BaseGo->SetActive(false);
    EXPECT_FALSE(booth.GetMainCamera()->Object().InScene());

    // Fingers move the one that stands there now.
    wish = Booth("VIDEOBOOTH_TOGETHER", 2);
    wish.Mode = ARContent::ContentMode::Booth;
    auto* placement = KivraAdapter::Get<IPlacementController>();
    content = *Finish(placement->ReplaceObjectOnPlane(content, std::move(wish)));
    ASSERT_TRUE(content);
    auto& transform = *content->BaseGo->Get<ContentTransformBase>();
    ASSERT_TRUE(transform.ViewCamera);
    // The camera of the former booth goes with it, so the transform must have been given the new
    // one.
    EXPECT_EQ(transform.ViewCamera, content->Booth()->MainCamera());
}

TEST_F(PlacedBooths, AvatarsStandWithoutTheirBoothsWall) {
    for (auto mode : {ARContent::ContentMode::Default, ARContent::ContentMode::Booth}) {
        ARContent wish = Booth("PHOTOBOOTH_01");
        wish.Mode = mode;
        Content content = Add(std::move(wish));
        ASSERT_TRUE(content);
        const auto* wall = content->Booth()->Object().Child("main_camera/set");
        ASSERT_TRUE(wall);
        // The wall is there in both modes, but it is switched on only for the editor's.
        EXPECT_EQ(wall->Active(), mode == ARContent::ContentMode::Booth);
    }
}

TEST_F(PlacedBooths, AHiddenWallMakesNobodySmaller) {
    Content alone = Add(Booth("VIDEOBOOTH_ANI_62"));
    Content walled = Add(Booth("PHOTOBOOTH_01"));
    ASSERT_TRUE(alone && walled);
    world.Step();
    // Were the hidden wall measured as well, the avatar would be shrunk to make room for it.
    EXPECT_GT(walled->BaseGo->LocalScale().x, 0.5F * alone->BaseGo->LocalScale().x);
    auto shade = [](const Content& content) {
        const auto* plane = content->BaseGo->Child("ShadowPlane");
        return plane ? plane->LocalScale().x : 0;
    };
    // No plane counts as 0, which would pass the next check, so it is ruled out first.
    EXPECT_GT(shade(walled), 0);
    EXPECT_LT(shade(walled), 2 * shade(alone));
}

TEST_F(PlacedBooths, AnotherBoothIsSeenWhenTheFloorIs) {
    // Positive angles look down to the floor, negative ones away from it.
    auto look = [this](float down) {
        engine::Sight::Floor()->angles = {down, 0, 0};
        for (int i = 0; i < 2; ++i) world.Step();
    };
    Content dancer = Add(Booth("VIDEOBOOTH_DANCE"));
    ASSERT_TRUE(dancer);
    look(-30);
    EXPECT_FALSE(dancer->BaseGo->Active());
    // Answers are kept back, so the replacement is still loading when the floor comes into sight.
    world.http.Hold();
    std::optional<Content> friends;
    auto replacing = engine::Dispatcher::Start(
        Keep(KivraAdapter::Get<IPlacementController>()->ReplaceObjectOnPlane(
                 dancer, Booth("VIDEOBOOTH_TOGETHER", 2)),
             &friends));
    // The user points to the floor again while it is loaded.
    look(30);
    world.http.Release(world.http.Requests().size() - 1);
    EXPECT_TRUE(world.RunUntil(
        [&] {
            world.Settle();
            return friends.has_value();
        },
        20));
    ASSERT_TRUE(friends && *friends);
    // It was begun while the former booth was hidden, and must not take that over.
    EXPECT_TRUE((*friends)->BaseGo->Active());
}

TEST_F(PlacedBooths, AnAvatarIsMadeOfWhatItTouches) {
    Content content = Add(Booth("VIDEOBOOTH_TOGETHER", 2));
    auto& booth = *content->Booth();
    // It is told by the place's number, not by its order.
    booth.Object().Child("quvelo_slot_1")->name = "quvelo_slot_7";
    // After the renaming, slot 7 is the second avatar and slot 0 the first.
    auto& first = *booth.Avatar(0)->Renderer();
    auto& avatar = *booth.Avatar(1)->Renderer();
    auto own = avatar.materials;
    auto& ice = world.Create("ice");
    ice.SetParent(&booth.Object());
    // Hidden, so that both effects are tied to their slots without dressing anybody yet.
    ice.SetActive(false);
    ice.Add<engine::Model>([](auto& model) {
        model.materials = {engine::Make<engine::Material>("Unlit")};
        model.materials[0]->name = "ice";
    });
    engine::Dispatcher::Start(FxTrigger::Load(
        {{.goName = "ice", .slotNumber = 7}, {.goName = "ice", .slotNumber = 0}}, booth));
    EXPECT_EQ(avatar.materials, own);
    ice.SetActive(true);
    // No step of the world lies between: `Load` found its thing at once, and enabling it dresses
    // both avatars within the call.
    EXPECT_EQ(avatar.materials[0]->name, "FxTriggerice");
    EXPECT_EQ(first.materials[0]->name, "FxTriggerice");
    ice.SetActive(false);
    EXPECT_EQ(avatar.materials, own);
}

TEST_F(PlacedBooths, ABoothBringsItsLightAndBackground) {
    EXPECT_FALSE(BoothJson::Parse(" "));
    EXPECT_FALSE(BoothJson::Parse("[]"));
    auto json = BoothJson::Parse(
        R"({"ambientLight":"FF0000","bg":"#00FF0080","filter":"","bgm":{"id":""},"new":1})");
    ASSERT_TRUE(json);
    // No step follows, so light and background have to be set before the routine first waits.
    engine::Dispatcher::Start(json->Load());
    EXPECT_EQ(engine::Light::Ambient(), engine::Color(1, 0, 0, 1));
    // The "#" goes and the digits become small, while the alpha of 80 stays.
    EXPECT_EQ(KivraAdapter::Get<IBgController>()->Background().id, "COLOR_00ff0080");
}

}  // namespace
