/*
 * Runs the sticker maker, the list and the face capture in a simulated world: the tests register
 * answers for the service and the phone, open a popup, and drive it with touches and simulated
 * time. Results are read from the scene, from the request bodies that were sent, and from
 * reference pictures. Work in the popups goes on over several frames, so tests wait for a
 * condition or let time run before they look. A Ref to a popup turns empty once it is gone, which
 * shows whether it closed.
 */
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/emoji/EmojiCreateController.h"
#include "module/app/studio/emoji/EmojiFacialCaptureController.h"
#include "module/app/studio/emoji/EmojiListController.h"
#include "module/app/studio/testing/AvatarTest.h"
#include "module/app/world/testing/Catalogue.h"

namespace {

class EmojiTest : public AvatarTest {
protected:
    EmojiTest() {
        QuveloRuntimeSettings::Active().APIHost = "https://api";
        QuveloRuntimeSettings::SetAuthToken("token");
    }
    /// Of the stand-in's catalogue: what stickers are made of, or those that are ready.
    void ShowCatalogue(bool isReady) {
        auto file = engine::Files::Read("host/catalogue.json");
        auto all = engine::Json::Parse(std::string(file->begin(), file->end()));
        engine::Json chosen = engine::Json::List();
        for (const engine::Json& content : (*all)["contents"]) {
            if (content["id"].Text().starts_with("READY_") != isReady) continue;
            // Only the first keyword is looked for.
            engine::Json found = content;
            found.Set("keywords", engine::Json::List().Add("emoji"));
            // Started one second ago, so this is the one content that counts as new and shows a
            // badge.
            if (content["id"].Text() == "EMOJI_FACIAL_WINK")
                found.Set("startDate", engine::Time::UtcMs() - 1000);
            chosen.Add(std::move(found));
        }
        engine::Json catalogue;
        catalogue.Set("contents", std::move(chosen));
        QuveloWorld::ShowCatalogue(world, catalogue.Write());
    }
    // Chooses the category first, as the index counts within the contents that it shows.
    static void Choose(const char* category, int index) {
        auto& maker = *engine::Scenes::First<EmojiCreateController>();
        for (auto* each : maker.categories->GetAllBelow<QuveloContentCategory>()) {
            if (each->rawCategory == category) each->Object().Get<engine::Toggle>()->SetOn(true);
        }
        maker.collectionView->SetSelectedIndex(index);
    }
    /// To the picture of a new maker.
    EmojiCreateController& AddSticker() {
        ShowCatalogue(false);
        auto& maker = Open<EmojiCreateController>();
        Loaded();
        Choose("sticker", 0);
        Until([&] { return maker.stickerTransform->SelectedTransform() != nullptr; });
        world.Run(0.5);
        return maker;
    }
};

TEST_F(EmojiTest, AStickerIsMadeSavedAndChanged) {
    ShowCatalogue(false);
    auto& maker = Open<EmojiCreateController>();
    Loaded();
    ASSERT_TRUE(engine::Scenes::First<EmojiCreateController>());
    std::string news;
    for (auto* cell : maker.collectionView->Object().GetAllBelow<QuveloContentCellView>()) {
        // Each name is followed by a space, hence the one at the end of the expected text.
        if (cell->badge->Object().Active()) news += cell->Object().name + " ";
    }
    EXPECT_EQ(news, "EMOJI_FACIAL_WINK ");
    Choose("facial", 2);
    Choose("pose", 1);
    Choose("background", 1);
    Choose("sticker", 0);
    Until([&] { return !maker.foregroundPanel->Object().Children().empty(); });
    world.Run(0.5);
    maker.stickerTransform->SelectedTransform()->SetPosition({200, 180});
    maker.stickerTransform->Select(maker.stickerTransform->SelectedTransform());
    maker.DistanceSlider->SetValue(-0.4F);
    ExpectLook("module/app/studio/emoji", "Maker");

    // The handler reads answer by reference, so one handler refuses the first save and accepts the
    // second.
    std::string answer = R"({"isSuccess":false,"errorCode":"9"})";
    std::string sent;
    world.http.Answer("https://api/StickerSaveRequest", [&](const engine::HttpRequest& request) {
        sent = request.body;
        return engine::HttpResponse{.status = 200, .body = answer};
    });
    world.http.Answer("https://api/StickerListRequest", R"({"isSuccess":true,"stickers":[]})");
    world.http.Answer("https://api/ActionRequest_v3", "{}");
    auto save = [&] {
        maker.Save();
        world.Run(0.5);
        dynamic_cast<MessageBox*>(Popup::ActivePopup())->OnOk();
        world.Run(0.5);
        Loaded();
        world.Run(0.5);
    };
    engine::Ref<EmojiCreateController> living(maker);
    save();
    EXPECT_TRUE(living);
    answer = R"({"isSuccess":true})";
    save();
    EXPECT_FALSE(living);

    // The form's text comes before the picture, which is found by its PNG signature; the bytes
    // taken go on to the end of the body.
    size_t begin = sent.find("\x89PNG");
    std::vector<uint8_t> png(sent.begin() + ptrdiff_t(begin), sent.end());
    auto decoded = Quvelo::QuveloSticker::DecodeWithQVLSChunk(png);
    ASSERT_TRUE(decoded);
    auto sticker = engine::FromJson<Quvelo::QuveloSticker>(*engine::Json::Parse(decoded->json));
    EXPECT_EQ(sticker.background, "#stickers/sky.png");
    ASSERT_EQ(sticker.decorations.size(), 1U);
    // What was set before the save comes back from the description inside the picture: 200 from
    // SetPosition, -0.4 from the slider.
    EXPECT_EQ(sticker.decorations[0].x, 200);
    EXPECT_FLOAT_EQ(sticker.position.z, -0.4F);
    EXPECT_FALSE(sticker.blendShapes.empty() || sticker.muscles.empty());
    engine::ExpectPicture(decoded->picture, "module/app/studio/emoji/pictures/Artwork.png");
    // The slider had moved the avatar to -0.4; closing the maker puts it back.
    EXPECT_EQ(Avatar().Object().LocalPosition().z, 0);
}

// A save whose answer is lost may still have reached the service. The next attempt must find that
// sticker and replace it under its id, not add a second one, and must send nothing while it can't
// look.
TEST_F(EmojiTest, AStickerWhoseAnswerGotLostIsReplaced) {
    auto& maker = AddSticker();
    QuveloService::hosts().CDN = "https://cdn";
    std::string form;
    bool isLost = true;
    world.http.Answer("https://api/StickerSaveRequest", [&](const engine::HttpRequest& request) {
        form = request.body;
        if (isLost)
            return engine::HttpResponse{.failure = engine::HttpResponse::Failure::Connection};
        return engine::HttpResponse{.status = 200, .body = R"({"isSuccess":true})"};
    });
    const engine::HttpResponse cut{.failure = engine::HttpResponse::Failure::Connection};
    // Another one that looks the same was there before.
    const std::string before = R"({"isSuccess":true,"stickers":[{"id":"old","image":"own"})";
    world.http.Answer("https://api/ActionRequest_v3", "{}");
    engine::Ref<EmojiCreateController> living(maker);
    /// Whether something was sent.
    auto save = [&] {
        form.clear();
        if (!living) return false;
        maker.Save();
        world.Run(0.5);
        dynamic_cast<MessageBox*>(Popup::ActivePopup())->OnOk();
        world.Run(0.5);
        Loaded();
        world.Run(0.5);
        return !form.empty();
    };
    /// What can't be looked up isn't sent: it may be there.
    auto expectNothingSent = [&](const char* why) {
        // The toast of the attempt before has to be gone, or the check below would find that one.
        ASSERT_TRUE(world.RunUntil([] { return !Toast::IsAnyToastShowing(); }));
        EXPECT_FALSE(save()) << why;
        ASSERT_TRUE(living) << why;
        ASSERT_TRUE(engine::Scenes::First<Toast>()) << why;
        EXPECT_TRUE(
            engine::Scenes::First<Toast>()->messageText->text.starts_with("There is no connection"))
            << why;
    };
    world.http.Answer("https://api/StickerListRequest", [&](const auto&) { return cut; });
    expectNothingSent("nobody knows the former ones");
    // The text of the list is left open: here it is ended with the old sticker alone, later
    // another one is added first.
    world.http.Answer("https://api/StickerListRequest", before + "]}");
    ASSERT_TRUE(save());
    ASSERT_TRUE(living);
    EXPECT_FALSE(form.contains("stickerId"));
    // Kept as it was sent, to be served later as the picture of the sticker "own".
    const std::string picture = form.substr(form.find("\x89PNG"));
    // Whatever has changed meanwhile.
    maker.DistanceSlider->SetValue(-0.4F);
    isLost = false;
    world.http.Answer("https://api/StickerListRequest", [&](const auto&) { return cut; });
    expectNothingSent("the list is lost");
    world.http.Answer("https://api/StickerListRequest",
                      before + R"(,{"id":"own","image":"own"}]})");
    // The list alone doesn't tell whether "own" is what was sent; its picture is needed too, so
    // losing that also stops the save.
    world.http.Answer("https://cdn/own", [&](const auto&) { return cut; });
    expectNothingSent("its picture is lost");
    world.http.Answer("https://cdn/own", picture);
    // The sticker "old" has the same picture but was known before the first save, so only "own"
    // can be the lost one.
    EXPECT_TRUE(save());
    EXPECT_FALSE(living);
    EXPECT_TRUE(form.contains("stickerId") && form.contains("\r\nown\r\n"));
}

TEST_F(EmojiTest, TheAvatarKeepsTheFaceThatItHasSeen) {
    ShowCatalogue(false);
    auto& maker = Open<EmojiCreateController>();
    Loaded();
    EXPECT_FALSE(maker.faceTrackingButton->Active()) << "no phone here knows faces";
    world.shell.Answer("checkPermission", "ALLOWED");
    // The last argument is the callback; it is called at once, before the request itself returns.
    world.shell.Answer("requestPermission", [](std::span<const engine::ShellValue> values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPermission",
                                                                             {"ALLOWED"});
        return engine::ShellValue();
    });
    auto smile = size_t(Avatar().Renderer()->mesh->FindShape("quvelo.mouthSmileLeft"));
    auto capture = [&](float weight) {
        maker.ShowFacialCapture();
        world.Run(0.5);
        auto& page = *dynamic_cast<EmojiFacialCaptureController*>(Popup::ActivePopup());
        ARKitFaceAnchor::Updated().Raise({.blendShapes = {{"mouthSmile_L", weight}}});
        world.Run(0.2);
        // A tracked weight of 0 to 1 becomes 0 to 100 on the mesh: 0.75 gives 75.
        EXPECT_EQ(Avatar().Renderer()->ShapeWeight(smile), weight * 100);
        return &page;
    };
    // Closing keeps 75 as the expression. The second capture shows 25 but is cancelled, so 75
    // returns.
    capture(0.75F)->Close();
    world.Run(0.5);
    EXPECT_EQ(Avatar().FacialExpression(), (Quvelo::QuveloContext::Expression{{smile, 75}}));
    capture(0.25F)->Cancel();
    world.Run(0.5);
    EXPECT_EQ(Avatar().Renderer()->ShapeWeight(smile), 75);
}

TEST_F(EmojiTest, FingersPlaceDecorationsOrTheAvatar) {
    auto& maker = AddSticker();
    auto& touch = *maker.stickerTransform;
    engine::UiRect& heart = *touch.SelectedTransform();
    auto middle = [&] { return engine::Vector2(heart.Object().Position()); };
    auto isNear = [](engine::Vector2 one, engine::Vector2 other) {
        return glm::distance(one, other) < 2;
    };
    world.Drag(middle(), middle() + engine::Vector2(90, -60));
    EXPECT_TRUE(isNear(heart.Position(), {90, -60}));
    // Its corner scales and turns it.
    engine::Vector2 size = heart.Size();
    engine::Vector2 corner(touch.TransformAnchor->Position());
    // Pulled straight away from the middle to 1.5 times the distance, it grows by 1.5 and isn't
    // turned.
    world.Drag(corner, middle() + (corner - middle()) * 1.5F);
    EXPECT_TRUE(isNear(heart.Size(), size * 1.5F));
    EXPECT_EQ(heart.Object().LocalAngles().z, 0);
    touch.Flip();
    EXPECT_EQ(heart.Object().LocalScale().x, -1);
    // Nobody loses it beyond the edge.
    const engine::Vector2 before = middle();
    // A way of 700 goes far past the edge; the decoration's middle must stop on the edge itself,
    // give or take 1.
    world.Drag(before, before + engine::Vector2(700, 0));
    const engine::Rect view = engine::UiRect::Find(touch.Object())->Box();
    EXPECT_NEAR(middle().x, view.x + view.width, 1);
    // Beside it the avatar is moved.
    engine::Vector3 avatar = Avatar().Object().Position();
    // A point to the left of the middle and below it, away from the heart, so the touch goes to
    // the avatar.
    engine::Vector2 beside =
        engine::Vector2(maker.previewImage->Object().Position()) - engine::Vector2(250, 250);
    world.Drag(beside, beside + engine::Vector2(0, 80));
    EXPECT_GT(Avatar().Object().Position().y, avatar.y + 0.05F);
    EXPECT_FALSE(touch.SelectedTransform());
    // However far it is pushed, some of it stays in the picture.
    auto seen = [&] {
        world.Picture();
        engine::Image image = touch.Camera->target->Read();
        size_t count = 0;
        // Every fourth byte, from index 3, is a pixel's alpha; more than 128 counts as covered by
        // the avatar.
        for (size_t i = 3; i < image.pixels.size(); i += 4) count += image.pixels[i] > 128;
        return double(count) / (double(image.width) * image.height);
    };
    // Three long pushes each way must leave more than an eighth of the area seen before.
    // FitCharacterPosition puts the avatar back, so each way starts alike.
    for (engine::Vector2 way : {engine::Vector2(500, 0), {-500, 0}, {0, 500}, {0, -500}}) {
        const double whole = seen();
        for (int i = 0; i < 3; ++i) world.Drag(beside, beside + way, 0.1);
        EXPECT_GT(seen(), whole / 8) << way.x << " " << way.y;
        maker.FitCharacterPosition();
        world.Run(0.5);
    }

    struct Snap {
        float step, angle, turned;
    };
    // With steps of 90, 86 is 4 away and snaps, while 84.9 is 5.1 away and stays. With steps of 8,
    // both angles lie halfway and go to the even step: 4 / 8 = 0.5 gives 0, and 12 / 8 = 1.5 gives
    // 2 * 8 = 16. A step of 0 turns snapping off.
    for (Snap snap : {Snap{90, 86, 90},
                      {90, 84.9F, 84.9F},
                      {90, -3, 0},
                      {90, 176, 180},
                      {8, 4, 0},
                      {8, 12, 16},
                      {0, 3, 3}}) {
        touch.SnapAngle = snap.step;
        EXPECT_EQ(touch.SnapAngleValue(snap.angle), snap.turned) << snap.step << " " << snap.angle;
    }
}

TEST_F(EmojiTest, EachTapAddsOneDecorationAndATapOnOneBringsItToTheFront) {
    auto& maker = AddSticker();
    engine::SceneObject& panel = maker.foregroundPanel->Object();
    // AddSticker has put one there, so the taps make two and three. The wait ends as soon as there
    // are enough; the half second after it would show one too many.
    for (size_t count : {2U, 3U}) {
        maker.collectionView->ActiveCells()[0]->OnClick({});
        Until([&] { return panel.ChildCount() >= count; });
        world.Run(0.5);
        EXPECT_EQ(panel.ChildCount(), count);
    }
    engine::SceneObject& lowest = panel.Child(0);
    // Moved away from where it was added, so the touch meets this one and not one in front of it.
    engine::UiRect::Of(lowest).SetPosition({0, 280});
    world.Touch(engine::Vector2(lowest.Position()));
    world.Run(0.1);
    // The last child is the one in front: the touched one goes from index 0 to 2.
    EXPECT_EQ(&panel.Child(2), &lowest);
}

// Compares places on the screen, not within the panel: whatever the layout's scale, a drag of (90,
// -60) must move the decoration by as much.
TEST_F(EmojiTest, OnTabletsADecorationStaysBelowTheFinger) {
    engine::Screen::SetSize(750, 1000);
    Turn(true);
    engine::SceneObject& heart = AddSticker().stickerTransform->SelectedTransform()->Object();
    engine::Vector2 from(heart.Position());
    engine::Vector2 to = from + engine::Vector2(90, -60);
    world.Drag(from, to);
    EXPECT_LT(glm::distance(engine::Vector2(heart.Position()), to), 2);
}

TEST_F(EmojiTest, AStickerIsChangedAsItWasSavedLast) {
    QuveloWorld::ShowCatalogue(world, R"({"contents":[]})");
    QuveloService::hosts().CDN = "https://cdn";
    world.http.Answer("https://api/StickerListRequest", R"({"isSuccess":true,"stickers":[]})");
    std::string saved;
    // The address stays the same while the picture behind it changes with saved, as after a change
    // on another phone.
    world.http.Answer("https://cdn/own", [&saved](const engine::HttpRequest&) {
        const Quvelo::QuveloSticker sticker{
            .name = saved,
            .rotation = {1, 0, 0, 0},
            .bodyPosition = {0, 1, 0},
            .bodyRotation = {1, 0, 0, 0},
            .decorations = {{.image = "#stickers/heart.png", .w = 50, .h = 50, .flipped = true}}};
        auto png = Quvelo::QuveloSticker::EncodeWithQVLSChunk(engine::Image(8, 4),
                                                              engine::ToJson(sticker).Write());
        return engine::HttpResponse{.status = 200, .body = std::string(png.begin(), png.end())};
    });
    Avatar().Metadata.SetDeformations({{.name = "hips", .positionY = 0.1F}});
    auto& list = Open<EmojiListController>();
    Loaded();
    auto own =
        std::make_shared<const QuveloStickerModel>(QuveloStickerModel{.id = "own", .image = "own"});
    // It was shown here before another phone changed it.
    auto shown = Quvelo::QuveloSticker::Load("own", own->ImageURL(), true);
    Until([&shown] { return shown.Ready(); });
    // Two rounds: the second shows that the copy loaded by the first isn't used again.
    for (const char* name : {"first", "second"}) {
        saved = name;
        list.ShowMoreMenu(own);
        world.Run(0.5);
        auto& menu = dynamic_cast<ActionSheet&>(*Popup::ActivePopup());
        menu.items[1].callback(menu);
        Until([] { return dynamic_cast<EmojiCreateController*>(Popup::ActivePopup()); });
        auto& maker = dynamic_cast<EmojiCreateController&>(*Popup::ActivePopup());
        EXPECT_EQ(maker.InitSticker->name, name);
        Loaded();
        ASSERT_EQ(maker.foregroundPanel->Object().ChildCount(), 1U);
        engine::SceneObject& heart = maker.foregroundPanel->Object().Child(0);
        EXPECT_EQ(heart.LocalScale().x, -1);
        // Opening must not count as a change, even with a mirrored decoration; a Flip must.
        EXPECT_FALSE(maker.HasUnsavedWork());
        maker.stickerTransform->Select(&engine::UiRect::Of(heart));
        maker.stickerTransform->Flip();
        EXPECT_TRUE(maker.HasUnsavedWork());
        maker.Close();
        world.Run(0.5);
    }
}

TEST_F(EmojiTest, WhoeverLeavesBeforeTheCatalogueAnswersHasTheAvatarBack) {
    std::shared_ptr<engine::ShellHandler> asked;
    // Only keeps the handler, so the catalogue's answer stays out until the test gives it.
    world.shell.Answer("onFindKeywordContentsJson",
                       [&asked](std::span<const engine::ShellValue> values) {
                           asked = values.back().To<std::shared_ptr<engine::ShellHandler>>();
                           return engine::ShellValue();
                       });
    auto& maker = *PopupExtensions::OpenPopuphPage<EmojiCreateController>();
    // Set before the popup has opened. It asks for the avatar at -1, which must not last after
    // leaving.
    maker.InitSticker.emplace().position.z = -1;
    Until([&asked] { return asked != nullptr; });
    world.Back();
    ASSERT_TRUE(maker.IsClosing());
    // The answer comes while the popup is closing, and must neither keep it open nor move the
    // avatar any more.
    asked->FromShell("onFindContentsJson", {R"({"contents":[]})"});
    world.Run(0.5);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_EQ(Avatar().Object().LocalPosition().z, 0);
}

TEST_F(EmojiTest, ASecondFingerBesideADecorationScalesIt) {
    auto& touch = *AddSticker().stickerTransform;
    engine::Ref<engine::UiRect> heart(touch.SelectedTransform());
    heart->SetSize({60, 60});
    engine::Vector3 avatar = Avatar().Object().Position();
    engine::Vector2 first(heart->Object().Position());
    engine::Input::Press(0, first);
    world.Step();
    // At 150 from the middle of a decoration 60 wide, the second finger lies outside it; it counts
    // all the same, as the first one holds the decoration.
    engine::Input::Press(1, first + engine::Vector2(150, 0));
    world.Step();
    // The fingers' distance grows from 150 to 300, which should double 60 to about 120; the check
    // for 100 leaves room.
    for (float way = 160; way <= 300; way += 10) {
        engine::Input::Move(1, first + engine::Vector2(way, 0));
        world.Step();
    }
    for (int finger : {0, 1}) engine::Input::Release(finger);
    world.Step();
    EXPECT_EQ(touch.SelectedTransform(), heart.Get());
    EXPECT_GT(heart->Width(), 100);
    EXPECT_EQ(Avatar().Object().Position(), avatar);
}

TEST_F(EmojiTest, ASecondFingerLeavesAHeldCornerWhereItIs) {
    auto& touch = *AddSticker().stickerTransform;
    const engine::Vector2 size = touch.SelectedTransform()->Size();
    const engine::Vector2 corner(touch.TransformAnchor->Position());
    engine::Input::Press(0, corner);
    world.Step();
    engine::Input::Press(1, corner - engine::Vector2(200, 0));
    world.Step();
    // The second finger must not start a pinch: while the corner moves by 2, the size may change
    // by less than 5.
    engine::Input::Move(0, corner + engine::Vector2(2, 0));
    world.Step();
    EXPECT_LT(glm::distance(touch.SelectedTransform()->Size(), size), 5);
    for (int finger : {0, 1}) engine::Input::Release(finger);
    world.Step();
}

TEST_F(EmojiTest, TheListShowsStickersWithTheUsersAvatar) {
    world.http.Answer("https://api/StickerListRequest", R"({"isSuccess":true,"stickers":[]})");
    ShowCatalogue(true);
    Open<EmojiListController>();
    Loaded();
    // The user's list is empty, so all five come from the catalogue. Without waiting for the
    // textures, the picture could show empty cells.
    Until([] {
        auto images = engine::Scenes::All<Quvelo::QuveloStickerImage>();
        return images.size() == 5 &&
               std::ranges::all_of(images, [](auto* image) { return bool(image->texture); });
    });
    ExpectLook("module/app/studio/emoji", "List");
}

}  // namespace
