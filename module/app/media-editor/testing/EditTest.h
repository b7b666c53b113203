/*
 * A fixture for tests that draw with the real media framework. Its constructor answers the shell's
 * content requests with a small fake catalogue. A test opens a photo or a generated film through
 * OpenMedium, which loads it, creates an "Editor" object and adds a stage and an item manager to
 * it. Asynchronous work is driven by Finish, which turns the world until a routine has ended.
 * Picture and At then read back what was drawn.
 */
#pragma once

#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/video/Recorder.h"
#include "module/app/camera/testing/CameraTest.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/decoration/EditStage.h"

/// A medium that is edited in the real framework, 72 x 96, and small things to put on it.
class EditTest : public CameraTest {
protected:
    /// Screens hold the framework themselves.
    std::optional<KivraAdapter::Hold> hold{std::in_place};

    static constexpr int width = 72;
    static constexpr int height = 96;

    EditTest() {
        engine::Image red(100, 100);
        // Bytes 0 and 3 of each pixel become 255, since 0 % 3 and 3 % 3 are both 0: red and alpha.
        for (size_t i = 0; i < red.pixels.size(); ++i) red.pixels[i] = i % 4 % 3 == 0 ? 255 : 0;
        QuveloAssetCache::Set("red", engine::Make<engine::Texture>(std::move(red)));
        world.shell.Answer("findContentJson", [](Values values) -> engine::ShellValue {
            // Other ids get an empty string instead of a description.
            if (values[0].To<std::string>() != "RED") return "";
            return R"({"id":"RED","path":"$red","thumbnail":"red.png"})";
        });
        Tell("onFindKeywordContentsJson", "onFindContentsJson", FindByKeyword);
    }

    /// Over a green photo.
    EditStage& OpenPhoto() {
        engine::Image green(width, height);
        // The odd bytes, 1 and 3 of each pixel, are green and alpha.
        for (size_t i = 0; i < green.pixels.size(); ++i) green.pixels[i] = i % 2 == 1 ? 255 : 0;
        return OpenMedium(engine::Make<engine::Texture>(std::move(green)));
    }
    /// Over a film that grows from black to white, ten pictures a second.
    EditStage& OpenVideo(double seconds) { return OpenMedium(MakeFilm(seconds)); }
    // The medium is loaded and the world stepped once before the stage exists. The stage gets its
    // medium and shorter side in the callback of Add, and the item manager joins the same object.
    EditStage& OpenMedium(KIVRA::Media medium) {
        EXPECT_TRUE(Finish(KivraAdapter::Load({.media = medium})));
        world.Step();
        auto& screen = world.Create("Editor");
        auto& stage = screen.Add<EditStage>([&](EditStage& made) {
            made.medium = medium;
            made.shorterSide = width;
        });
        screen.Add<DecoItemManager>();
        return stage;
    }
    // The file is named film.mp4 each time, so a second film in the same folder takes the same
    // path.
    std::filesystem::path MakeFilm(double seconds, int rate = 10) {
        auto file = world.Folder() / "film.mp4";
        auto recorder = engine::Recorder::Open({.file = file,
                                                .width = width,
                                                .height = height,
                                                .frameRate = float(rate),
                                                .sound = false});
        auto count = int(seconds * rate);
        for (int i = 0; i < count; ++i) {
            engine::RenderTarget picture(width, height);
            // Two seconds at 10 a second make 20 pictures: picture 0 is black, picture 19 has a
            // share of 19 / 19 and is white. The division needs at least two pictures.
            auto share = float(i) / float(count - 1);
            engine::Draw::Into into(picture);
            engine::Draw::Clear(engine::Color{share, share, share, 1});
            (*recorder)->Add(picture, double(i) / rate);
        }
        auto finished = (*recorder)->Finish();
        // The path is handed out after the recorder has finished, so the caller loads a complete
        // film.
        EXPECT_TRUE(world.RunUntil([&] { return finished.Ready(); }));
        return file;
    }

    /// A red square of so many units, at that place.
    static DecoModel Sticker(engine::Vector2 place) {
        return {.Type = DecoModel::DecoType::ImageSticker,
                .ContentId = "RED",
                .Thumbnail = "red.png",
                .position = {place.x, place.y, 0},
                .rotation = {0, 0, 0, 1},
                .scale = {1, 1, 1}};
    }
    /// White on blue.
    static DecoModel Text(const std::string& words) {
        return {.Type = DecoModel::DecoType::TextSticker,
                .Thumbnail = words,
                .rotation = {0, 0, 0, 1},
                .scale = {1, 1, 1},
                .textFontColor = {1, 1, 1, 1},
                .textBgColor = {0, 0, 1, 1}};
    }

    /// What the routine gives, once it has ended.
    template <typename T>
    T Finish(engine::RoutineOf<T> routine) {
        // Keep writes through a pointer to this local, so the routine has to end before Finish
        // returns.
        std::optional<T> result;
        engine::Dispatcher::Start(Keep(std::move(routine), &result));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return result.has_value();
        }));
        return *result;
    }
    static engine::Image Picture() { return EditStage::Draw().Read(); }
    static engine::Color32 At(const engine::Image& picture, int x, int y) {
        // Rows follow each other without gaps, four bytes a pixel: in a picture 72 wide, x 2 and y
        // 1 start at byte (72 + 2) * 4 = 296. Both must lie inside the picture.
        const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }

private:
    /// The host's catalogue, in which a star is locked.
    static std::string FindByKeyword(Values values) {
        std::string keyword = values[0].To<std::string>();
        auto all = engine::Json::Parse(engine::Files::ReadText("host/catalogue.json").ValueOr(""));
        engine::Json found = engine::Json::List();
        for (const engine::Json& content : (*all)["contents"]) {
            // Just the first keyword of a content is compared; the others do not find it.
            if (content["keywords"][0].Text() != keyword) continue;
            engine::Json shown = content;
            if (content["id"].Text() == "STICKER_STAR") shown.Set("isLock", true);
            found.Add(shown);
        }
        return engine::Json::Object().Set("contents", found).Write();
    }
    // Takes the routine over and stores its value where Finish is waiting for it.
    template <typename T>
    static engine::Routine Keep(engine::RoutineOf<T> routine, std::optional<T>* into) {
        *into = co_await std::move(routine);
    }
};
