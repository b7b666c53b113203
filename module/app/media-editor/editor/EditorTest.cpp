#include "engine/video/VideoFile.h"
#include "module/QUVELO/photo/QuveloBooth.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/editor/EditPresenter.h"
#include "module/app/media-editor/editor/EditSaver.h"
#include "module/app/media-editor/editor/ProfileEditPresenter.h"
#include "module/app/media-editor/testing/EditTest.h"

namespace {

TEST_F(EditTest, AStickerIsSavedWhenItIsShown) {
    EditStage& stage = OpenVideo(2);
    DecoModel sticker = Sticker({0, 0});
    sticker.TrimBegin = 0.5F;
    ASSERT_TRUE(Finish(stage.Show({.trim = {0.5, 1.5}, .items = {sticker}})));
    KivraAdapter::Get<IVideoController>()->ShowAt(0.7);
    auto saved = Finish(EditSaver::Save(stage));
    ASSERT_TRUE(saved) << saved.Error().text;
    EXPECT_NEAR(KivraAdapter::Get<IVideoController>()->Time(), 0.7, 1e-6);

    auto film = engine::VideoFile::Open(saved->file.string());
    ASSERT_TRUE(film);
    std::vector<bool> isRed;
    while (auto frame = (*film)->Next(true)) {
        engine::Color32 middle = At(frame->image, 36, 48);
        isRed.push_back(middle.r > 200 && middle.g < 60);
    }
    ASSERT_EQ(isRed.size(), 30U);
    EXPECT_FALSE(isRed[10]);
    EXPECT_TRUE(isRed[20]);
}

class EditorTest : public EditTest {
protected:
    EditorTest() { hold.reset(); }
    /// A photo from the gallery, in its editor.
    EditPresenter& OpenEditor() {
        engine::Image photo(300, 400);
        for (int y = 0; y < photo.height; ++y) {
            for (int x = 0; x < photo.width; ++x) {
                uint8_t* pixel = &photo.pixels[size_t(y * photo.width + x) * 4];
                pixel[0] = uint8_t(90 + x / 3);
                pixel[1] = uint8_t(120 + y / 4);
                pixel[2] = 210;
                pixel[3] = 255;
            }
        }
        auto file = world.Folder() / "photo.png";
        (void)engine::Files::Write(file, engine::EncodePng(photo));
        EditPresenter* editor = nullptr;
        EditPresenter::OpenGallery(
            file.string(), "", [&](Popup* made) { editor = dynamic_cast<EditPresenter*>(made); });
        return Show(*editor);
    }
    /// Until its picture can be seen.
    EditPresenter& Show(EditPresenter& editor) {
        editor.Open();
        Until([&] { return editor.previewImage->Object().Active(); });
        world.Run(1.5);
        Loaded();
        return editor;
    }
    EditPresenter& OpenBooth(const std::string& id) {
        auto found = Finish(ContentsUtils::FindBoothContent(id));
        return Show(*EditPresenter::OpenBooth(
            *found, {{.userId = "me", .characterId = "mina", .name = "Mina"}}, "party"));
    }
};

TEST_F(EditorTest, APhotoIsDecoratedAndSaved) {
    world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess":true})");
    world.shell.Answer("android.os.Environment.getExternalStorageDirectory",
                       world.Folder().string());
    EditPresenter& editor = OpenEditor();
    auto asset = Finish([]() -> engine::RoutineOf<QuveloAssetRequest::RequestResult> {
        co_return *co_await QuveloAssetRequest::Create("editor/stickers/SMILE");
    }());
    engine::SceneObject& sticker = Stickers::Create({}, asset);
    DecoObjects::Place(sticker);
    sticker.Add<DecoItemObserver>().Notify(DecoModel::DecoType::ImageSticker, "", 0);
    engine::SceneObject& text =
        Stickers::CreateText({1, 1, 1, 1}, {1, 0.4F, 0.5F, 1}, "Sunday 일요일");
    DecoObjects::Place(text);
    text.Add<DecoItemObserver>().Notify(DecoModel::DecoType::TextSticker, "Sunday");
    world.Run(0.5);
    EXPECT_TRUE(editor.AskConfirmBack);
    ExpectLook("module/app/media-editor/editor", "Editor");

    // Its preview is as wide as the screen, below a bar.
    engine::Vector3 before = text.LocalPosition();
    QuveloScreen::SetOrientation(engine::Orientation::Portrait);
    Wait();
    world.Drag({375, 980}, {375, 780});
    EXPECT_NEAR(text.LocalPosition().y, before.y - 240, 60);
    EXPECT_EQ(editor.Gestures().Selected(), text.Get<ContentTransformBase>());

    editor.OnSave();
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return !editor.AskConfirmBack;
    }));
    EXPECT_EQ(editor.CurrentMode(), BasePopupPresenter::UiMode::OnGalleryEditor);
    EXPECT_EQ(DecoItemManager::DecoItems().size(), 2U);
    std::filesystem::path saved;
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        std::error_code missing;
        for (const auto& file :
             std::filesystem::directory_iterator(world.Folder() / "QUVELO", missing))
            saved = file.path();
        return !saved.empty();
    }));
    auto picture = engine::DecodeImage(*engine::Files::Read(saved));
    EXPECT_EQ(picture->width * 4, picture->height * 3);
    editor.Close();
    world.Run(1);
}

TEST_F(EditorTest, ABoothIsMovedByItsAvatar) {
    EditPresenter& editor = OpenBooth("VIDEOBOOTH_483");
    auto* video = KivraAdapter::Get<IVideoController>();
    EXPECT_GE(video->Duration(), 5);
    EXPECT_EQ(editor.Object().Get<EditStage>()->Frame().ratio, "Ratio3To4");
    KivraAdapter::Get<IBgController>()->SetBackground(Backdrop::Of({1, 0.8F, 0.85F, 1}));
    editor.Object().Get<EditStage>()->ShowAt(1);
    CameraTest::ExpectLook("module/app/media-editor/editor", "Booth");

    auto placed = KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane();
    const engine::Camera& eye = *placed[0]->Booth()->MainCamera();
    world.Drag({375, 800}, {375, 900});
    EXPECT_NEAR(eye.shift.y, -0.1F, 0.03F);
    EXPECT_TRUE(editor.AskConfirmBack);
    editor.Close();
    world.Run(1);
}

TEST_F(EditorTest, AProfilePictureIsSquareAndGoesToTheShell) {
    auto found = Finish(ContentsUtils::FindBoothContent("PHOTOBOOTH_01"));
    EditPresenter& editor = Show(*ProfileEditPresenter::OpenBooth(*found));
    CameraTest::ExpectLook("module/app/media-editor/editor", "Profile");
    std::string file;
    world.shell.Answer("onSave", [&file](Values values) {
        file = values[0].To<std::string>();
        return engine::ShellValue();
    });
    editor.OnSave();
    Until([&] { return !file.empty(); });
    auto picture = engine::DecodeImage(*engine::Files::Read(file));
    EXPECT_EQ(picture->width, picture->height);
    EXPECT_EQ(picture->width, 1024);
    EXPECT_EQ(At(*picture, 2, 2).a, 255);
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(EditorTest, WhatCannotBeReadOpensNoEditor) {
    auto file = world.Folder() / "damaged.png";
    (void)engine::Files::Write(file, std::string_view("no picture"));
    std::optional<Popup*> opened;
    EditPresenter::OpenGallery(file.string(), "", [&](Popup* made) { opened = made; });
    world.Run(0.5);
    ASSERT_FALSE(opened);
    Popup::ActivePopup()->Close();
    world.Run(0.5);
    EXPECT_EQ(opened, nullptr);
}

TEST(MediaFileEditor, VideosForTheFeedAreAsWideAsWhatWeSave) {
    engine::TestWorld world;
    struct {
        int width, height, rotation, toWidth, toHeight;
    } const cases[] = {{1080, 1920, 0, 720, 1280},
                       {1920, 1080, 0, 720, 405},
                       {1080, 1920, 90, 1280, 720},
                       {720, 1280, 0, 720, 1280}};
    for (auto each : cases) {
        MediaFileEditor::CheckVideoSize(each.width, each.height, each.rotation);
        EXPECT_EQ(each.width, each.toWidth);
        EXPECT_EQ(each.height, each.toHeight);
    }
}

}  // namespace
