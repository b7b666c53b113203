/*
 * Tests films from end to end: playing, waiting, recording, gestures, light and stored templates.
 * The fixture builds a film of 632 by 1124 under an owner, and most tests give it a blue video of
 * one second as background. Videos are read and written beside the test's clock, so waiting means
 * stepping the world and letting its work settle until an answer is there. What is seen is judged
 * by reading pixels back, what is heard by decoding the recorded file.
 */
#include <gtest/gtest.h>

#include "engine/audio/Decoder.h"
#include "engine/base/Files.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Light.h"
#include "engine/net/HttpListener.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "engine/video/Recorder.h"
#include "engine/video/VideoFile.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/regional-vlog/film/FilmGestures.h"
#include "module/app/regional-vlog/film/FilmRecords.h"
#include "module/app/regional-vlog/film/FilmSlider.h"
#include "module/app/regional-vlog/film/FilmStage.h"
#include "module/app/regional-vlog/film/SceneLight.h"
#include "module/app/regional-vlog/testing/Choice.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

using Layer = FilmStage::Layer;

QuveloBoothContent RedBooth() {
    QuveloBoothContent booth;
    booth.content.emplace();
    // Red ambient light tells this booth apart from an empty one, which brings no light colour of
    // its own.
    booth.content->json = R"({"ambientLight":"FF0000"})";
    return booth;
}

/// Comes later than its time.
class LateItem : public FilmItem {
public:
    bool isThere = false;
    bool IsReady() const override { return isThere; }
};

class FilmTest : public RegionalTest {
protected:
    FilmTest() { film.SetUpright(true); }
    /// One second of blue.
    std::string MakeVideo() {
        // Thirty frames, 1/30 s apart, make the second. At 64 by 114 it has nearly the shape of
        // the upright film, so it can fill it.
        std::string file = (world.Folder() / "blue.mp4").string();
        auto recorder =
            *engine::Recorder::Open({.file = file, .width = 64, .height = 114, .sound = false});
        engine::RenderTarget blue(64, 114);
        {
            // The inner scope ends the drawing before the target is handed to the recorder.
            engine::Draw::Into into(blue);
            engine::Draw::Clear(engine::Color{0, 0, 1, 1});
        }
        for (int i = 0; i < 30; ++i) recorder->Add(blue, i / 30.0);
        EXPECT_TRUE(Settled(recorder->Finish()));
        return file;
    }
    template <typename T>
    engine::Result<T> Settled(engine::Answer<T> answer) {
        // Steps and settles in turn, as an answer may need both frames and finished work. The
        // limit keeps an answer that doesn't come from holding up the test for good.
        world.RunUntil(
            [&] {
                world.Settle();
                return answer.Ready();
            },
            60);
        return answer.Get();
    }
    void AddBackground() {
        std::string url = MakeVideo();
        // No time is given, so the video takes its own length once it is ready. Until then the
        // film's length is 0 and there is nothing to play or seek, which is why the wait follows.
        film.Add<FilmVideo>(Layer::Background, [&](FilmVideo& video) { video.url = url; });
        world.RunUntil([&] {
            world.Settle();
            return film.Length() > 0;
        });
    }
    /// Whether there is anything but the background.
    static bool HasAvatar(const engine::Image& picture) {
        // Counts pixels with a red value above 100; the blue background has next to none.
        size_t others = 0;
        for (size_t i = 0; i + 4 <= picture.pixels.size(); i += 4)
            others += picture.pixels[i] > 100 ? 1 : 0;
        // Four bytes make a pixel, so a 400th of the bytes is one percent of the pixels: 7103 of
        // them at 632 by 1124. Stray pixels stay below that.
        return others > picture.pixels.size() / 400;
    }

    // Has to stand before the film, which is created with it: members are initialised in the order
    // they are declared.
    engine::SceneObject& owner = world.Create("Owner");
    FilmStage& film = FilmStage::Create(owner);
};

TEST_F(FilmTest, ASlotIsSeenInItsTime) {
    AddBackground();
    // The clip is there from 500 to 1000 ms, so of the two moments below 0.2 s lies outside and
    // 0.8 s within.
    auto& clip =
        film.Add<VlogDataInfo>(Layer::Clips, [](VlogDataInfo& info) { info.time = {500, 1000}; });
    ASSERT_TRUE(Settled(clip.Choose(Choice("VIDEOBOOTH_DANCE"))));
    bool isSeen[2];
    for (double second : {0.2, 0.8}) {
        ASSERT_TRUE(Settled(film.ShowAt(second)));
        world.Step();
        // Drawn by hand in the order the film itself keeps: first the clip's own picture, then the
        // camera that shows it.
        clip.OnDraw();
        film.eye->DrawNow();
        // The comparison is the index: 0.2 s fills the first place, 0.8 s the second.
        isSeen[second > 0.5] = HasAvatar(film.Picture()->Read());
    }
    // Around the avatars lies the background.
    engine::Image picture = film.Picture()->Read();
    // Red value of the first pixel in the middle row, at the left edge: it must still be the
    // background's blue.
    EXPECT_LT(picture.pixels[size_t(picture.width) * size_t(picture.height / 2) * 4], 60);
    EXPECT_FALSE(isSeen[0]);
    EXPECT_TRUE(isSeen[1]);
}

TEST_F(FilmTest, AFilmBecomesAWholeFile) {
    AddBackground();
    film.Add<FilmPicture>(Layer::Photos, [](FilmPicture& red) {
        red.color = {1, 0, 0, 1};
        // Ends long before the film does. The length checked below must come from the background
        // alone.
        red.time = {0, 400};
    });
    auto file = world.Folder() / "film.mp4";
    auto made = Settled(AnswerOf(film.Record({.file = file})));
    ASSERT_TRUE(made) << made.Error().text;
    auto video = engine::VideoFile::Open(file.string());
    ASSERT_TRUE(video) << video.Error().text;
    // One second, give or take a frame and a half.
    EXPECT_NEAR((*video)->Length(), 1, 0.05);
}

/// Dark and silent, but for one picture and what is heard with it.
TEST_F(FilmTest, MusicStaysWithItsPicture) {
    constexpr int rate = 48'000;
    // Frame 20 of 40 is the bright one, at 20/30 or about 0.667 s.
    constexpr int flash = 20;
    constexpr double step = 1 / 30.0;
    auto source = world.Folder() / "beat.mp4";
    {
        auto recorder =
            *engine::Recorder::Open({.file = source, .width = 64, .height = 114, .sound = true});
        engine::RenderTarget picture(64, 114);
        for (int i = 0; i < 40; ++i) {
            float light = i == flash ? 1 : 0;
            {
                engine::Draw::Into into(picture);
                engine::Draw::Clear(engine::Color{light, light, light, 1});
            }
            recorder->Add(picture, i * step);
            // A thirtieth of a second is 1600 samples, times two channels. Both channels get the
            // same value, as k / 2 is the sample's number.
            std::vector<float> block(size_t(rate * step) * 2);
            for (size_t k = 0; k < block.size(); ++k)
                block[k] = light * std::sin(float(k / 2) * 0.1F);
            recorder->AddSound(block, 2, rate);
        }
        ASSERT_TRUE(Settled(recorder->Finish()));
    }
    // From a network, its sound comes by a connection of its own.
    std::string whole = *engine::Files::ReadText(source);
    // Answers each request from the byte asked for to the end of the file: "bytes=1000-" gives
    // everything from 1000 on, and no range gives all of it.
    engine::HttpListener store([&](const auto& request, const auto& respond) {
        std::string range = request.headers.Get("Range");
        size_t from = range.starts_with("bytes=") ? std::stoul(range.substr(6)) : 0;
        engine::HttpResponse part;
        part.status = 206;
        part.headers.Set("Content-Range", "bytes " + std::to_string(from) + "-" +
                                              std::to_string(whole.size() - 1) + "/" +
                                              std::to_string(whole.size()));
        part.body = whole.substr(from);
        respond(part);
    });
    film.Add<FilmVideo>(Layer::Background,
                        [&](FilmVideo& video) { video.url = store.Address() + "/beat.mp4"; });
    ASSERT_TRUE(world.RunUntil([&] { return film.Length() > 0; }));
    auto file = world.Folder() / "film.mp4";
    auto recording = AnswerOf(film.Record({.file = file}));
    // The store answers between frames: nobody may wait for idle workers.
    auto get = [&](auto answer) {
        world.RunUntil([&] { return answer.Ready(); }, 60);
        return answer.Get();
    };
    auto made = get(recording);
    ASSERT_TRUE(made) << made.Error().text;

    auto video = *engine::VideoFile::Open(file.string());
    double seen = -1;
    // Looks for the first frame that is bright in its middle. The flash is white, so it doesn't
    // matter which colour the byte belongs to.
    while (auto frame = video->Next(true)) {
        size_t middle = frame->image.pixels.size() / 2;
        if (seen < 0 && frame->image.pixels[middle] > 128) seen = frame->time;
    }
    auto decoder = *engine::Decoder::Open(file.string());
    const int each = decoder->Channels();
    // Room for 60 seconds of all channels, far more than the film has.
    auto samples = decoder->ReadFloats(size_t(decoder->Rate() * each) * 60);
    // The tone passes 0.3 at its fifth sample, so finding it this way adds next to no delay.
    auto loud = std::ranges::find_if(samples, [](float sample) { return std::abs(sample) > 0.3F; });
    // Samples of all channels lie in turn; dividing by their number gives the moment, not the
    // place in the list.
    double heard = double((loud - samples.begin()) / each) / decoder->Rate();
    EXPECT_NEAR(seen, flash * step, 0.001);
    // Sound and picture may lie half a frame apart at most, about 17 ms.
    EXPECT_NEAR(heard, seen, step / 2);
}

TEST_F(FilmTest, ItPlaysToItsEndAndStandsAtItsBeginning) {
    AddBackground();
    int ends = 0;
    film.looped.Add(owner, [&] { ++ends; });
    film.Play();
    // Videos are read beside the clock.
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            world.Step();
            world.Settle();
        }
    };
    // The world steps 60 times a second, so 30 steps are half the film.
    run(30);
    EXPECT_NEAR(film.Time(), 0.5, 0.1);
    // 80 steps in all pass the end after about 60; the film must then stand at 0 and not run on.
    run(50);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(film.IsPlaying());
    EXPECT_EQ(film.Time(), 0);
    film.loops = true;
    film.Play();
    // 72 steps are 1.2 s: once past the end and a little into the second round.
    run(72);
    EXPECT_EQ(ends, 2);
    EXPECT_NEAR(film.Time(), 0.15, 0.1);
    engine::Ref<FilmStage> gone(film);
    engine::Destroy(owner);
    // Two steps, because the film is destroyed only when its owner's end has been carried out.
    world.Step();
    world.Step();
    EXPECT_FALSE(gone);
}

TEST_F(FilmTest, ItWaitsForWhatComesLater) {
    AddBackground();
    // Its time begins at 300 ms, but it isn't ready then, so the film has to stop there.
    auto& late = film.Add<LateItem>(Layer::Clips, [](LateItem& item) { item.time = {300, 900}; });
    film.Play();
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            world.Step();
            world.Settle();
        }
    };
    // Enough for 0.67 s if nothing held the film up.
    run(40);
    EXPECT_TRUE(film.IsPlaying() && film.IsWaiting());
    EXPECT_NEAR(film.Time(), 0.3, 0.06);
    late.isThere = true;
    // Six steps are 0.1 s, so the film goes on from where it stood and doesn't make up for the
    // wait.
    run(6);
    EXPECT_FALSE(film.IsWaiting());
    EXPECT_NEAR(film.Time(), 0.4, 0.1);
}

TEST_F(FilmTest, TimesFollowAFinger) {
    using enum FilmTime::Drag;
    // The film in these cases lasts 7000, which makes 400 the shortest item. From 2000 to 5000 its
    // beginning can move 2600 forward at most, to 4600, and 500 back, as far as its start reaches.
    const FilmTime item{2000, 5000, 500};
    struct {
        FilmTime::Drag drag;
        int32_t by;
        FilmTime expected;
    } const cases[] = {{Begin, 1000, {3000, 5000, 1500}}, {Begin, -1000, {1500, 5000, 0}},
                       {Begin, 9000, {4600, 5000, 3100}}, {End, 1000, {2000, 6000, 500}},
                       {End, 9000, {2000, 7000, 500}},    {End, -9000, {2000, 2400, 500}},
                       {Whole, -3000, {0, 3000, 500}},    {Whole, 3000, {5000, 7000, 500}}};
    for (const auto& test : cases)
        EXPECT_EQ(item.Dragged(test.drag, test.by, 7000), test.expected) << test.by;
    // The last millisecond still belongs to the item, the one after it doesn't.
    EXPECT_TRUE(item.Has(5));
    EXPECT_FALSE(item.Has(5.001));
    EXPECT_DOUBLE_EQ(item.Inside(2.5), 1);
}

TEST_F(FilmTest, FingersMoveTheSelectedItemWhereverTheyTouch) {
    auto& screen = world.Create("Screen");
    screen.Add<engine::Canvas>([](engine::Canvas& canvas) { canvas.design = {0, 0}; });
    auto& shown = engine::SceneObject::Create("Film", screen);
    shown.Add<engine::Picture>();
    // Shown at half its size, so a drag of (40, -20) on the screen is (80, -40) in the film.
    engine::UiRect::Of(shown).SetSize(film.Size() / 2.0F);
    auto& gestures = shown.Add<FilmGestures>();
    gestures.film = film;
    auto& text = film.Add<FilmText>(Layer::Texts);
    text.time = {0, 1000};
    engine::UiRect& rect = engine::UiRect::Of(text.Object());
    world.Step();
    engine::Vector2 middle(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2);
    auto drag = [&](engine::Vector2 from) { world.Drag(from, from + engine::Vector2(40, -20)); };

    int edited = 0;
    gestures.edited.Add(text, [&edited] { ++edited; });
    drag(middle);
    EXPECT_EQ(rect.Position(), engine::Vector2());  // nothing is selected
    gestures.selected = text;
    // A touch without a movement must not count as an edit.
    world.Touch(middle);
    EXPECT_EQ(edited, 0);
    // Starts away from the text on purpose: the selected item follows, not the one under the
    // finger.
    drag(middle + engine::Vector2(50, 100));
    EXPECT_EQ(edited, 1);
    EXPECT_NEAR(glm::distance(rect.Position(), engine::Vector2(80, -40)), 0, 0.1F);
    drag(middle + engine::Vector2(0, 300));  // beside the picture
    // Unchanged from the drag before, as this one began outside the picture.
    EXPECT_NEAR(rect.Position().x, 80, 0.1F);

    auto& clip = film.Add<VlogDataInfo>(Layer::Clips);
    clip.videoInfo.usePostLUT = true;
    ASSERT_TRUE(Settled(clip.Choose(Choice("VIDEOBOOTH_DANCE"))));
    clip.ScaleFromHere()(2);
    // A share of 0.5 at scale 2 moves the lens by 1, against the direction of the finger.
    clip.MoveFromHere()({}, {0.5F, 0});
    EXPECT_EQ(clip.Choice().lensOffset, engine::Vector2(-1, 0));
    // 2 times 30 would be 60, but the scale ends at 20. The offset below likewise stops at 10,
    // though -9 shares at that scale would be 180.
    clip.ScaleFromHere()(30);
    clip.MoveFromHere()({}, {0, -9});
    EXPECT_EQ(clip.Choice().lensScale, 20);
    EXPECT_EQ(clip.Choice().lensOffset, engine::Vector2(-1, 10));
    // Long enough to be wider than the film if it weren't broken into lines.
    text.Info().SetText("Tonight we dance until the sun comes up again over the sea");
    EXPECT_LT(rect.Width(), film.Size().x);
    text.Info().SetFontSize(42);
    // 42 times 10 would be 420 and ends at 320; a hundredth of that would be 3.2 and ends at 32.
    text.ScaleFromHere()(10);
    EXPECT_EQ(text.Info().FontSize, 320);
    text.ScaleFromHere()(0.01F);
    EXPECT_EQ(text.Info().FontSize, 32);
}

TEST_F(FilmTest, AHeldFilmStandsAndThenPlaysOn) {
    AddBackground();
    auto& screen = world.Create("Screen");
    screen.Add<engine::Canvas>([](engine::Canvas& canvas) { canvas.design = {0, 0}; });
    auto& line = engine::SceneObject::Create("Slider", screen);
    line.Add<engine::Picture>();
    auto& slider = line.Add<FilmSlider>();
    engine::UiRect::Of(line).SetSize({400, 50});
    world.Step();
    engine::Vector2 middle(float(engine::Screen::Width()) / 2, float(engine::Screen::Height()) / 2);
    slider.film = film;
    bool hasPlayed = false;
    // Runs with each change of the slider, so it would catch the film playing in the middle of a
    // drag and not just at its end.
    slider.changed.Add(owner, [&](float) { hasPlayed |= film.IsPlaying(); });
    for (bool isPlaying : {true, false}) {
        isPlaying ? film.Play() : film.Pause();
        // The slider is 400 wide, so 100 left of its middle is a share of 0.25, or 0.25 s of a
        // film of one second.
        world.Drag(middle, middle - engine::Vector2(100, 0));
        EXPECT_FALSE(hasPlayed);
        EXPECT_EQ(film.IsPlaying(), isPlaying);
        EXPECT_NEAR(film.Time(), 0.25, 0.1);
        for (int finger : {0, 1}) {
            engine::Input::Press(finger, middle);
            world.Step();
        }
        // One finger still holds the slider, so the film must not play on yet.
        engine::Input::Release(0);
        world.Step();
        EXPECT_FALSE(film.IsPlaying());
        engine::Input::Release(1);
        world.Step();
        EXPECT_EQ(film.IsPlaying(), isPlaying);
    }
}

TEST_F(FilmTest, AFilmIsShownInAnother) {
    AddBackground();
    auto& grid = FilmStage::Create(owner);
    // Made without a time, so the copy must take the length of the film it shows.
    auto& copy = grid.Add<FilmCopy>(Layer::Background, [this](FilmCopy& made) {
        made.film = film;
        made.grid = 3;
    });
    world.Step();
    EXPECT_EQ(grid.Length(), film.Length());
    // Asked of the outer film; the inner one has to arrive at the same moment.
    ASSERT_TRUE(Settled(grid.ShowAt(0.5)));
    EXPECT_NEAR(film.Time(), 0.5, 0.01);
    world.Step();
    engine::Image picture = grid.Draw()->Read();
    // Byte 2 is the blue of the first pixel, and the second byte from the end is the blue of the
    // last. With both corners filled the copies reach across the whole picture.
    EXPECT_GT(picture.pixels[2], 200);
    EXPECT_GT(picture.pixels[picture.pixels.size() - 2], 200);
    EXPECT_TRUE(copy.Sounds().empty());
}

TEST_F(FilmTest, TheFirstBoothLightsTheOthers) {
    const engine::Color before = engine::Light::Ambient();
    SceneLight& light = SceneLight::Of(film);
    engine::SceneObject* stages[] = {&world.Create(), &world.Create()};
    auto shine = [&](size_t i) { return stages[i]->Get<engine::Light>()->Enabled(); };
    for (auto* stage : stages) stage->Add<engine::Light>();
    light.Add(*stages[0], RedBooth());
    light.Add(*stages[1], {});
    // Added a second time on purpose: the single Remove further down must be enough to take it
    // out.
    light.Add(*stages[1], {});
    EXPECT_TRUE(shine(0) && !shine(1));
    EXPECT_EQ(engine::Light::Ambient(), engine::Color(1, 0, 0, 1));
    light.Remove(*stages[0]);
    // With the first one gone the next in line lights the scene. Its booth is empty, so the
    // ambient light goes back to what it was.
    EXPECT_TRUE(shine(1));
    EXPECT_EQ(engine::Light::Ambient(), before);
    // Comes back as the last in line, and gets its turn when the other is removed.
    light.Add(*stages[0], RedBooth());
    light.Remove(*stages[1]);
    EXPECT_NE(engine::Light::Ambient(), before);
    // The light belongs to the whole scene, so a film that ends must give back what it changed.
    engine::DestroyNow(film.Object());
    EXPECT_EQ(engine::Light::Ambient(), before);
}

TEST_F(FilmTest, ADeletedBoothLeavesTheOthersTheirLight) {
    const engine::Color before = engine::Light::Ambient();
    SceneLight& light = SceneLight::Of(film);
    engine::SceneObject& first = world.Create();
    auto& lamp = world.Create().Add<engine::Light>();
    light.Add(first, RedBooth());
    light.Add(lamp.Object(), {});
    ASSERT_FALSE(lamp.Enabled());
    // Destroyed without a Remove: the light has to notice by itself, for which it gets one step.
    engine::DestroyNow(first);
    world.Step();
    EXPECT_TRUE(lamp.Enabled());
    EXPECT_EQ(engine::Light::Ambient(), before);
}

TEST_F(FilmTest, StoredTemplatesHaveWaysOfTheirOwn) {
    auto& slot = film.Add<VlogDataInfo>(Layer::Clips);
    VLogVideoInfo info;
    info.position = "540,960";
    info.width = 1080;
    info.timeOn = 2500;
    info.timeOff = 7250;
    info.timeStart = 1200;
    info.angle = 15;
    FilmRecords::Read(info, slot);
    const engine::UiRect& rect = engine::UiRect::Of(slot.Object());
    EXPECT_NEAR(rect.Position().x, 0, 0.5F);
    // The stored scale doesn't fit the picture exactly: 960 times 0.586 is 562.56 against a half
    // height of 562, hence 0.6 here and 0.5 for x.
    EXPECT_NEAR(rect.Position().y, 0, 0.6F);
    EXPECT_NEAR(rect.Width(), 632, 1);
    VLogVideoInfo written = FilmRecords::Write(slot);
    EXPECT_EQ(written.timeStart, 1200);
    EXPECT_EQ(written.timeOff, 7250);
    EXPECT_EQ(FilmRecords::ReadPosition("7"), engine::Vector2(7, 0));
    // Hexadecimal 80 is 128 of 255.
    EXPECT_EQ(FilmRecords::ReadColor("FF000080").a, 128 / 255.0F);
    EXPECT_EQ(FilmRecords::ReadColor("nothing"), engine::Color(1, 1, 1, 1));
}

TEST_F(FilmTest, AStoredAngleIsWithinOneTurn) {
    auto& slot = film.Add<VlogDataInfo>(Layer::Clips);
    // Below zero, a hair below a full turn, exactly one turn, and two turns with a fraction that
    // is cut off.
    for (auto [turned, stored] : {std::pair(-30.0F, 330), {-0.001F, 0}, {360, 0}, {765.5F, 45}}) {
        // Turn adds to the angle there is, so each case has to start from zero.
        slot.Object().SetLocalAngles({});
        slot.Turn(turned);
        EXPECT_EQ(FilmRecords::Write(slot).angle, stored) << turned;
    }
}

TEST_F(FilmTest, ATemplateStaysAsItIsHoweverOftenItIsSaved) {
    auto& slot = film.Add<VlogDataInfo>(Layer::Clips);
    VLogVideoInfo info;
    info.usePostLUT = true;
    auto all = [](const VLogVideoInfo& of) {
        return std::tuple(of.position, of.width, of.angle, of.postLUTScale, of.postLUTOffsetX);
    };
    // Reads and writes many whole numbers, each of which must come back as it was. The y position
    // falls from 300 to below zero, so both signs are covered.
    for (int i = 0; i < 1500; ++i) {
        info.position = std::to_string(i) + "," + std::to_string(300 - i);
        info.width = i + 1;
        info.angle = i % 360;
        // Begins at 10 because ReadChoice raises smaller scales to that, and they wouldn't come
        // back the same.
        info.postLUTScale = i + 10;
        info.postLUTOffsetX = i % 200 - 100;
        FilmRecords::Read(info, slot);
        slot.Choose(FilmRecords::ReadChoice(info, {}));
        ASSERT_EQ(all(FilmRecords::Write(slot)), all(info));
    }
}

}  // namespace

}  // namespace QuveloHesparo
