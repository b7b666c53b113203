/*
 * Drives the controllers of an AR session through a test world and checks what can be seen of
 * them: colours, sizes, film length, playing time. Each test loads a session from a still photo or
 * the rear camera, takes its controllers by interface from KivraAdapter and lets time pass in
 * steps. A routine is either run to its end by Finish, or started with Keep so that the test can
 * act while it goes on and stop it midway.
 */
#include "engine/assets/Resources.h"
#include "engine/device/Motion.h"
#include "engine/video/VideoFile.h"
#include "module/KIVRA/session/SessionTest.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/save/UnkeptFilms.h"

namespace {

using engine::Color;

class SessionControllers : public KIVRA::SessionTest {
protected:
    // Puts the routine's answer into an optional that stays empty until then, which tells a test
    // whether the work has ended. The optional must outlive the running routine, which writes to
    // it through the pointer.
    template <typename T>
    static engine::Routine Keep(engine::RoutineOf<T> routine, std::optional<T>* into) {
        *into = co_await std::move(routine);
    }
    // Turns a routine into a plain call: Keep stores the answer while the world runs, and the wait
    // ends as soon as it is there.
    template <typename T>
    T Finish(engine::RoutineOf<T> routine) {
        std::optional<T> result;
        engine::Dispatcher::Start(Keep(std::move(routine), &result));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return result.has_value();
        }));
        return *result;
    }
    bool Load(KIVRA::Wish wish) { return Finish(KivraAdapter::Load(std::move(wish))); }
    static KIVRA::Wish Photo() { return {.media = engine::Make<engine::Texture>(Scene())}; }
    static KIVRA::Wish Rear() { return {.useCamera = true, .useRear = true, .useSlam = true}; }

    KivraAdapter::Hold hold;
};

TEST_F(SessionControllers, EachSessionKeepsItsBackgroundUntilItIsReset) {
    using Pass = KIVRA::BackgroundRenderer::Pass;
    ASSERT_TRUE(Load(Photo()));
    auto* behind = KivraAdapter::Get<IBgController>();
    auto* render = KivraAdapter::Get<IRenderController>();
    EXPECT_FALSE(render->HasRenderDirty);
    behind->SetBackground(Backdrop::Of({0, 0, 1, 1}));
    EXPECT_TRUE(render->HasRenderDirty);
    EXPECT_EQ(Colors(), "bbb");

    ASSERT_TRUE(Load(Rear()));
    EXPECT_NE(KivraAdapter::Get<IBgController>(), behind);
    EXPECT_EQ(Colors(), "rbg");
    // Loading a photo again finds the first session as it was left, blue included.
    ASSERT_TRUE(Load(Photo()));
    EXPECT_EQ(Colors(), "bbb");

    // Clear black and clear white get different checkers; at full alpha there is none.
    struct {
        Color color;
        Pass pass;
    } const cases[] = {{{0, 0, 0, 0}, Pass::Checker},
                       {{1, 1, 1, 0}, Pass::FaintChecker},
                       {{1, 1, 1, 1}, Pass::Opaque}};
    for (const auto& each : cases) {
        behind->SetBackground(Backdrop::Of(each.color));
        EXPECT_EQ(render->ArCameraBg().IsCheckerDisplay, each.pass);
    }
    // A picture's id may end as it likes.
    behind->SetBackground({.id = "BG_100", .picture = engine::Make<engine::Texture>(1500, 1200)});
    EXPECT_EQ(render->ArCameraBg().IsCheckerDisplay, Pass::Opaque);
    // A width of 1500 is brought down to 1280, but the height of 1500 below leaves a width of 60
    // alone.
    EXPECT_EQ(behind->Background().picture->Width(), 1280);
    behind->SetBackground({.id = "LONG", .picture = engine::Make<engine::Texture>(60, 1500)});
    EXPECT_EQ(behind->Background().picture->Width(), 60);

    KIVRA::Wish anew = Photo();
    anew.resetPrevContents = true;
    ASSERT_TRUE(Load(anew));
    EXPECT_EQ(behind->Background(), Backdrop());
    EXPECT_EQ(Colors(), "rbg");
}

TEST_F(SessionControllers, PicturesHaveFilterAndWatermark) {
    QuveloUserInfo::Instance().hashCode = "A1B2C3";
    ASSERT_TRUE(Load(Photo()));
    auto* filter = KivraAdapter::Get<IFilterController>();
    engine::Image plain = Finish(filter->CaptureFullScreen());
    EXPECT_EQ(plain.width, 90);
    KivraAdapter::Get<IRenderController>()->SetHashcodeWatermark(true);
    world.Step();
    bool isMarked = Finish(filter->CaptureFullScreen()).pixels != plain.pixels;
    EXPECT_TRUE(isMarked);
    KivraAdapter::Get<IRenderController>()->SetHashcodeWatermark(false);
    world.Step();
    isMarked = Finish(filter->CaptureFullScreen()).pixels != plain.pixels;
    EXPECT_FALSE(isMarked);

    // Whatever colour is looked up, it is green.
    engine::Image green(512, 512);
    // Of each pixel's four bytes, those at 1 and 3 are green and alpha, so steps of two make it
    // opaque green.
    for (size_t i = 1; i < green.pixels.size(); i += 2) green.pixels[i] = 255;
    filter->SetFilter({"GREEN", engine::Make<engine::Texture>(std::move(green))});
    engine::Image square = Finish(filter->CaptureSquare());
    EXPECT_EQ(square.width, square.height);
    EXPECT_EQ(ColorAt(square, 0.2F, 0.5F), 'g');
    // The next session has its own, so far none.
    ASSERT_TRUE(Load(Rear()));
    EXPECT_FALSE(KIVRA::ACConfig::Now().UsePostLut);
    ASSERT_TRUE(Load(Photo()));
    // The filter belongs to the photo session and comes back with it, though the rear session had
    // none.
    EXPECT_TRUE(KIVRA::ACConfig::Now().UsePostLut);
    filter->SetFilter({});
    EXPECT_EQ(ColorAt(Finish(filter->CaptureSquare()), 0.2F, 0.5F), 'r');
}

TEST_F(SessionControllers, PhotosAndFilmsStandAsThePhoneWasHeld) {
    ASSERT_TRUE(Load(Rear()));
    engine::Motion::Hold(engine::Orientation::LandscapeRight);
    auto* camera = KivraAdapter::Get<IRecordController>();
    auto photo = Finish(camera->Capture());
    EXPECT_GT(photo->Width(), photo->Height());
    // Its upper edge has come to the right.
    EXPECT_EQ(ColorAt(photo->Content(), 0.9F, 0.5F), 'g');

    auto film = Finish(camera->Record(0.3, false));
    ASSERT_TRUE(film) << film.Error().text;
    auto video = engine::VideoFile::Open(film->string());
    ASSERT_TRUE(video);
    EXPECT_EQ((*video)->Turn(), 90);
    EXPECT_NEAR((*video)->Length(), 0.3, 0.1);
    // Nobody waits for the film any more, so its weak pointer has expired and Progress gives 0.
    EXPECT_EQ(camera->Progress(), 0);

    // What a lying screen shows stands upright, and is as sharp.
    const int shorterSide = photo->Height();
    // Taken before the screen turns: the width of the camera's picture then has to become its
    // height.
    const int seen = KIVRA::ACData::Now().frame.picture->Width();
    engine::Screen::SetOrientation(engine::Orientation::LandscapeRight);
    world.Step();
    photo = Finish(camera->Capture());
    EXPECT_EQ(KIVRA::ACData::Now().frame.picture->Height(), seen);
    EXPECT_GT(photo->Width(), photo->Height());
    EXPECT_EQ(photo->Height(), shorterSide);
    EXPECT_EQ(ColorAt(photo->Content(), 0.1F, 0.5F), 'r');
    engine::Screen::SetOrientation(engine::Orientation::Portrait);
    world.Step();

    // Slow phones draw few pictures, and film as long.
    std::optional<engine::Result<std::filesystem::path>> slow;
    auto waits = engine::Dispatcher::Start(Keep(camera->Record(5, false), &slow));
    // Four steps of 0.6 seconds make 2.4, within the 1.5 to 2.5 allowed, and a progress of about
    // 2.4 / 5 = 0.48.
    for (int i = 0; i < 4; ++i) world.Step(0.6);
    EXPECT_NEAR(camera->Seconds(), 2, 0.5);
    EXPECT_NEAR(camera->Progress(), camera->Seconds() / 5, 0.1) << "what the user sees";
    waits.Stop();

    // One whose screen has closed keeps nobody from filming.
    std::optional<engine::Result<std::filesystem::path>> none;
    auto dropped = engine::Dispatcher::Start(Keep(camera->Record(5, false), &none));
    world.Run(0.1);
    // A second film is refused while the first is still awaited, and works once that one has been
    // stopped.
    EXPECT_FALSE(Finish(camera->Record(0.1, false)));
    dropped.Stop();
    EXPECT_TRUE(Finish(camera->Record(0.1, false)));
}

TEST_F(SessionControllers, AFilmThatIsLetGoWhileItsFileClosesIsGone) {
    ASSERT_TRUE(Load(Rear()));
    auto* camera = KivraAdapter::Get<IRecordController>();
    std::optional<engine::Result<std::filesystem::path>> film;
    auto waits = engine::Dispatcher::Start(Keep(camera->Record(5, false), &film));
    // Three seconds of a film of five, so it is StopRecording that ends it and not its length.
    for (int i = 0; i < 5; ++i) world.Step(0.6);
    camera->StopRecording();
    world.Step();
    // The film must not have been handed over yet, otherwise DropFilm would come too late for what
    // is tested.
    ASSERT_FALSE(film);
    camera->DropFilm();
    waits.Stop();
    world.Settle();
    // Gives the closing time to end, so that a film left behind would show up in UnkeptFilms.
    world.Run(0.1);
    EXPECT_EQ(UnkeptFilms::Last(), std::nullopt);
}

TEST_F(SessionControllers, ThePreviewFitsTheScreenAfterAFilm) {
    ASSERT_TRUE(Load(Rear()));
    auto preview = engine::Make<engine::RenderTarget>(90, 160);
    KivraAdapter::Get<IRenderController>()->ArCamera().target = preview;
    // First the preview's own size has to come back; then the one given to it during the film,
    // which must win over the earlier 90.
    for (bool isTurned : {false, true}) {
        std::optional<engine::Result<std::filesystem::path>> none;
        auto* camera = KivraAdapter::Get<IRecordController>();
        auto film = engine::Dispatcher::Start(Keep(camera->Record(5, false), &none));
        world.Run(0.1);
        EXPECT_GT(preview->Width(), 160) << "it has the film's size";
        // As the screen does when it is turned.
        if (isTurned) preview->Resize(160, 90);
        film.Stop();
        EXPECT_EQ(preview->Width(), isTurned ? 160 : 90);
    }
}

TEST_F(SessionControllers, APhotoIsGivenTimeAndMusicFollowsIt) {
    ASSERT_TRUE(Load(Photo()));
    auto* video = KivraAdapter::Get<IVideoController>();
    video->Play();
    EXPECT_EQ(video->Duration(), 0);
    EXPECT_FALSE(video->IsPlaying());
    video->SetDuration(4);
    video->trim = {1, 2};
    int rounds = 0;
    video->looped.Add(engine::Always(), [&] { ++rounds; });
    auto& sound = world.Create("Music").Add<engine::SoundSource>([](auto& source) {
        source.clip = engine::Resources::Load<engine::SoundClip>("sounds/tap");
        source.loops = true;
    });
    KivraAdapter::Get<IMusicController>()->SetMusicSource(&sound);
    video->Play();
    // Playing repeats the second between 1 and 2, so 2.5 seconds are enough for a round.
    world.Run(2.5);
    EXPECT_GE(rounds, 1);
    EXPECT_GE(video->Time(), 1);
    EXPECT_LE(video->Time(), 2);
    EXPECT_TRUE(sound.Playing());
    // Showing a moment is not bound to the trim: 3.5 lies beyond its end at 2 but within the 4
    // seconds, and the music stops.
    video->ShowAt(3.5);
    world.Step();
    EXPECT_EQ(video->Time(), 3.5);
    EXPECT_FALSE(sound.Playing());
    EXPECT_FALSE(Load({.media = world.Folder() / "none.mp4"}));
}

}  // namespace
