/*
 * Checks the user's stored tracks, the track that follows the clock, and the popup from a tap or a
 * picked video to the finished item. The MyMusic tests work on files alone, in the folder of a
 * TestWorld. The others build on EditTest, and MusicPopupTest adds the service's tables, taps,
 * looks and a film that hums. Time passes only where a test lets the world run, so most steps are
 * followed by Wait, world.Run or Until before anything is expected.
 */
#include "engine/audio/Sound.h"
#include "engine/device/Clipboard.h"
#include "module/app/media-editor/music/DecoMusicExtractor.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/media-editor/music/DecoMusicPresenter.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/popup/InputBox.h"
#include "module/app/popup/ProgressBox.h"

namespace {

engine::Image Picture() { return {8, 8}; }

/// A file that only has to be there.
std::filesystem::path Cut(engine::TestWorld& world) {
    // Written again at the same path on each call, so every Keep finds a file there whatever the
    // one before did with it.
    auto file = world.Folder() / "cut.aac";
    (void)engine::Files::Write(file, std::string_view("sound"));
    return file;
}

TEST(MyMusic, TheNewestTracksComeFirstAndWhatIsntCompleteDoesnt) {
    engine::TestWorld world;
    ASSERT_TRUE(MyMusic::Keep("A", Cut(world), 65.4, Picture()));
    // Lets real time pass between the two, as the order under test depends on which was kept last.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    ASSERT_TRUE(MyMusic::Keep("B", Cut(world), 12, Picture()));
    (void)engine::Files::Write(MyMusic::Cache() / "C.aac", std::string_view("sound"));
    (void)engine::Files::Write(MyMusic::Cache() / "C.txt", std::string_view("{}"));
    // C has a sound and an empty record but no picture, so it isn't listed and two remain.
    auto all = MyMusic::All();
    ASSERT_EQ(all.size(), 2U);
    EXPECT_EQ(all[0]->id, "B");
    EXPECT_EQ(all[1]->id, "A");
    // The length stands in the creator field, which GetCellView shows as the subtitle of an own
    // track. Of 65.4 seconds the fraction is dropped.
    EXPECT_EQ(all[1]->creator, "01:05");

    // Taken by the other track, so it is refused and nothing changes. The next name loses its dots
    // and slash and becomes D.
    EXPECT_FALSE(all[1]->Rename("B"));
    EXPECT_TRUE(all[1]->Rename("../D"));
    // Still second: a new name doesn't make a track the newest.
    EXPECT_EQ(MyMusic::All()[1]->id, "D");
    EXPECT_EQ(MyMusic::Find("A"), nullptr);
    // Called on the object from before the renaming, which has to know its files under their new
    // name.
    all[1]->RemoveFiles();
    EXPECT_EQ(MyMusic::All().size(), 1U);
}

TEST(MyMusic, NamesAreFreeAndCanBeFiles) {
    engine::TestWorld world;
    for (const char* name : {"Song", "Song(3)", "Song(x)", "Song(2147483647)"}) {
        ASSERT_TRUE(MyMusic::Keep(name, Cut(world), 1, Picture()));
    }
    // A taken name gets a number in brackets, beginning with 0, and a number already there is
    // counted up. Brackets with something else in them belong to the name. The last case goes past
    // the largest 32-bit int and must not wrap around.
    const std::pair<const char*, const char*> free[] = {{"New", "New"},
                                                        {"Song", "Song(0)"},
                                                        {"Song(3)", "Song(4)"},
                                                        {"Song(x)", "Song(x)(0)"},
                                                        {"Song(2147483647)", "Song(2147483648)"}};
    for (auto [name, expected] : free) EXPECT_EQ(MyMusic::FreeName(name), expected);

    // What would lead into another folder is removed, along with the line break, the outer space
    // and the prefix BGM_. The result may be empty, which the popup's Rename takes as no change.
    // Letters outside ASCII stay, and 300 characters are cut to 200.
    const std::pair<std::string, std::string> clean[] = {
        {" a/b\\c\n", "abc"}, {"../../etc", "etc"}, {"BGM_1", "1"},
        {"//", ""},           {"노래", "노래"},     {std::string(300, 'x'), std::string(200, 'x')}};
    for (const auto& [text, expected] : clean) EXPECT_EQ(MyMusic::CleanName(text), expected);
}

/// A tone of ten seconds.
engine::Shared<engine::SoundClip> Tone() {
    // 80000 samples of one channel at 8000 a second.
    std::vector<float> samples(80000);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = 0.5F * std::sin(float(i) * 0.3F);
    return engine::Make<engine::SoundClip>(std::move(samples), 1, 8000);
}

TEST_F(EditTest, ATrackKeepsWithTheClockAndGoesRound) {
    EditStage& stage = OpenVideo(15);
    stage.IsRunning = true;
    auto track = QuveloContent::Default("BGM_TONE", {});
    DecoMusicItem::Apply(track, "Tone", Tone());
    world.Run(0.1);
    ASSERT_EQ(DecoItemManager::DecoItems().size(), 1U);
    DecoItem& item = *DecoItemManager::DecoItems()[0];
    // Trims are shares of the film: 10 seconds of 15 end at 0.667.
    EXPECT_NEAR(item.TrimEnd, 0.667F, 0.01F);
    // Stretched over the whole film, so the tone has to begin again after its tenth second.
    item.TrimEnd = 1;
    auto* clock = KivraAdapter::Get<IVideoController>();
    auto* source = KivraAdapter::Get<IMusicController>()->MusicSource();
    EXPECT_FALSE(source->Playing());
    // One moment in the first round and one in the second: after half a second from 12, the source
    // should be near 2.5. The tolerance of 0.2 is a little wider than the 0.15 that SeekTo leaves
    // uncorrected.
    for (double second : {4.0, 12.0}) {
        clock->ShowAt(second);
        Wait();
        clock->Play();
        world.Run(0.5);
        EXPECT_TRUE(source->Playing());
        EXPECT_NEAR(source->Position(), std::fmod(clock->Time(), 10), 0.2);
    }
    clock->Pause();
    world.Run(0.1);
    EXPECT_FALSE(source->Playing());
    auto sounds = stage.Sounds();
    ASSERT_EQ(sounds.size(), 1U);
    EXPECT_TRUE(sounds[0].loops);

    // Half of 15 seconds, so the track begins at 7.5 while the clock runs on from 1.
    item.TrimBegin = 0.5F;
    clock->ShowAt(1);
    Wait();
    clock->Play();
    world.Run(0.5);
    EXPECT_FALSE(source->Playing()) << "its part hasn't begun";
    clock->Pause();
    item.TrimBegin = 0;
    // The track now ends at 7.5, and the film is cut to begin at 10, so nothing of it is left to
    // be heard.
    item.TrimEnd = 0.5F;
    clock->trim.begin = 10;
    EXPECT_TRUE(stage.Sounds().empty()) << "it is over before the film begins";
    clock->trim = {};

    // Another one takes its place.
    DecoMusicItem::Apply(QuveloContent::Default("BGM_OTHER", {}), "Other", Tone());
    world.Run(0.1);
    ASSERT_EQ(DecoItemManager::DecoItems().size(), 1U);
    EXPECT_EQ(DecoItemManager::DecoItems()[0]->ContentId, "BGM_OTHER");
    EXPECT_EQ(KivraAdapter::Get<IMusicController>()->MusicSource()->Object().name, "BGM_OTHER");
}

class MusicPopupTest : public EditTest {
protected:
    // Answers the popup's requests for its tables from the service's own file, so the titles and
    // counts expected below come from there.
    MusicPopupTest() {
        auto service =
            engine::Json::Parse(engine::Files::ReadText("servers/service/home.json").ValueOr(""));
        for (const char* name : {"BGM_PROPERTIES", "BGM_TAB_PROPERTIES"}) {
            world.http.Answer(std::string("/properties/") + name,
                              (*service)[name]["answer"].Write());
        }
        QuveloScreen::SetOrientation(engine::Orientation::Portrait);
    }
    DecoMusicPresenter& OpenPopup() {
        auto& popup = Open<DecoMusicPresenter>();
        Wait();
        return popup;
    }
    void Tap(DecoMusicPresenter& popup, int row) {
        // Counts the rows that are shown, not all that are listed; at() throws when there is no
        // such row.
        popup.OnSelectContent(popup.collectionView->ActiveCells().at(size_t(row)));
        Wait();
    }
    /// At a moment of its sound that doesn't depend on how long workers took.
    void ExpectLook(DecoMusicPresenter& popup, const std::string& name) {
        popup.audioSource->Pause();
        popup.audioSource->SetPosition(5);
        world.Run(1);
        ExpectLook(name);
    }
    void ExpectLook(const std::string& name) {
        // Named with its class, as the two overloads here hide the one of EditTest.
        EditTest::ExpectLook("module/app/media-editor/music", name);
    }
    /// A film of so many seconds that hums.
    std::filesystem::path Hum(double seconds) {
        auto recorder = engine::Recorder::Open(
            {.file = world.Folder() / "hum.mp4", .width = width, .height = height, .frameRate = 2});
        engine::RenderTarget picture(width, height);
        {
            engine::Draw::Into into(picture);
            engine::Draw::Clear(engine::Color{0.4F, 0.6F, 0.9F, 1});
        }
        // Half a second at 48000 samples, which fits the two pictures a second: 14 seconds make 28
        // rounds. The loudness climbs in seven steps from silence and then starts over.
        std::vector<float> half(24000);
        for (int i = 0; i < int(seconds * 2); ++i) {
            for (size_t k = 0; k < half.size(); ++k) {
                half[k] = 0.6F * float(i % 7) / 7 * std::sin(float(k) * 0.05F);
            }
            (*recorder)->Add(picture, i / 2.0);
            (*recorder)->AddSound(half, 1, 48000);
        }
        auto finished = (*recorder)->Finish();
        // The recorder finishes later, and the file can't be used before that.
        EXPECT_TRUE(world.RunUntil([&] { return finished.Ready(); }));
        // The shell gives lengths in milliseconds, so 14 seconds are answered as 14000.
        world.shell.Answer("getVideoProperty", [seconds](auto) -> engine::ShellValue {
            return engine::Json::Object().Set("duration", int(seconds * 1000)).Write();
        });
        return world.Folder() / "hum.mp4";
    }
};

TEST_F(MusicPopupTest, ATrackIsHeardAndThenTaken) {
    EditStage& stage = OpenVideo(4);
    auto* video = KivraAdapter::Get<IVideoController>();
    auto& popup = OpenPopup();
    // Silent as long as the popup is open.
    EXPECT_EQ(video->volume, 0);
    ASSERT_EQ(popup.Contents.size(), 5U);
    Tap(popup, 0);
    ExpectLook(popup, "Music");
    Tap(popup, 1);
    EXPECT_TRUE(popup.audioSource->Playing());
    EXPECT_NEAR(popup.audioSource->clip->Length(), 24, 0.1);

    auto* cell = dynamic_cast<MusicCellView*>(popup.collectionView->ActiveCells()[1]);
    std::string copied;
    engine::Clipboard::Copied().Add(*cell, [&](const std::string& text) { copied = text; });
    cell->CopyToClipBoard();
    EXPECT_EQ(copied, cell->OriginLinkUrl());
    EXPECT_EQ(cell->originLinkUrl->text.size(), 38U + 3);

    cell->OnApply();
    world.Run(1);
    // Back to 1 and not to 0.5, since this film has no sound of its own and the track counts as
    // alone.
    EXPECT_EQ(video->volume, 1);
    ASSERT_EQ(stage.Now().items.size(), 1U);
    EXPECT_EQ(stage.Now().items[0].ContentId, "BGM_NIGHT");
    EXPECT_TRUE(stage.Now().items[0].Thumbnail.starts_with("Night train"));
}

TEST_F(MusicPopupTest, ABoothsMusicBeginsWithItHoweverLateItComes) {
    EditStage& stage = OpenVideo(4);
    // The clock stands at 3 of 4 seconds when the track arrives, yet its item has to begin at 0.
    KivraAdapter::Get<IVideoController>()->ShowAt(3);
    Wait();
    auto track = std::make_shared<QuveloContent>(QuveloContent::Default("BGM_PARTY", {}));
    track->path = "#music/BGM_PARTY.wav";
    ASSERT_TRUE(Finish(DecoMusicItem::CreateAndApply(track)));
    ASSERT_EQ(stage.Now().items.size(), 1U);
    EXPECT_EQ(stage.Now().items[0].TrimBegin, 0);
    EXPECT_EQ(stage.Now().items[0].Thumbnail, "Confetti");
    // The path is still good, so the sound loads; it is the missing entry in the table that makes
    // it fail.
    track->id = "BGM_UNKNOWN";
    EXPECT_FALSE(Finish(DecoMusicItem::CreateAndApply(track)));
}

TEST_F(MusicPopupTest, TheSoundOfAVideoBecomesMusic) {
    OpenPhoto();
    // Long enough to be accepted, as a video of 9.5 seconds is too short.
    auto file = Hum(14);
    // Stands in for the system's chooser: the last value passed is the handler, which gets the
    // file at once.
    world.shell.Answer("pickMedia", [&](Values values) {
        values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
            "onPicked", {true, false, file.string()});
        return engine::ShellValue(true);
    });
    auto& popup = OpenPopup();
    popup.OpenBgmExtractor();
    engine::Ref<DecoMusicExtractor> extractor;
    // The extractor opens later and shows its preview only when the video is ready.
    Until([&] {
        extractor = dynamic_cast<DecoMusicExtractor*>(Popup::ActivePopup());
        return extractor && extractor->preview->Object().Active();
    });
    // Held at the beginning, so that the picture is the same on every run.
    extractor->thumbnailPresenter->videoStatusBar->Pause();
    extractor->thumbnailPresenter->Rewind();
    ExpectLook("Extract");

    // Saving asks for a name; closing the input box with one does what the user's confirmation
    // would.
    auto save = [&](const std::string& name) {
        extractor->Save();
        world.Run(0.5);
        dynamic_cast<InputBox&>(*Popup::ActivePopup()).Close(name);
    };
    save("Too soon");
    ProgressBox* cutting = nullptr;
    // Goes in small steps to catch the progress box while the cutting still runs, and gives up
    // after 5000.
    for (int i = 0; i < 5000 && !cutting; ++i) {
        world.Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        cutting = dynamic_cast<ProgressBox*>(Popup::ActivePopup());
    }
    ASSERT_NE(cutting, nullptr);
    cutting->Cancel();
    Wait();
    // A cancelled cut must leave no track behind, and the extractor stays open.
    EXPECT_TRUE(MyMusic::All().empty());
    ASSERT_TRUE(extractor) << "for another try";

    world.Run(0.5);
    save("Hum/ming");
    Until([] { return !MyMusic::All().empty(); });
    // The reference empties once the extractor has gone, and the popup then plays the new track
    // without a tap.
    Until([&] { return !extractor && popup.audioSource->Playing(); });
    // In the second tab, and it is heard.
    auto own = MyMusic::All().front();
    // The slash was taken out of the name.
    EXPECT_EQ(own->id, "Humming");
    EXPECT_NEAR(own->Duration, 14, 0.1);
    EXPECT_NEAR(popup.audioSource->clip->Length(), 14, 0.2);
    world.Run(2);
    ExpectLook(popup, "MyMusic");
}

TEST_F(MusicPopupTest, AFilmIsQuieterAsLongAsItHasMusic) {
    EditStage& stage = OpenMedium(Hum(4));
    auto* video = KivraAdapter::Get<IVideoController>();
    // Create asks only once whether the film sounds, so the test waits until that is known;
    // otherwise the track would count as alone.
    Until([&] { return video->HasSound(); });
    video->volume = 0.8F;
    // The second track takes over the 0.8 that the first one saved. Had it read the volume itself,
    // 0.5 would come back at the end.
    for (const char* id : {"BGM_ONE", "BGM_TWO"}) {
        DecoMusicItem::Apply(QuveloContent::Default(id, {}), id, Tone());
        world.Run(0.1);
        EXPECT_EQ(stage.Now().videoVolume, 0.5F);
        EXPECT_EQ(stage.Now().musicVolume, 0.5F);
    }
    // Without a track the film gets its own volume back.
    engine::Destroy(KivraAdapter::Get<IMusicController>()->MusicSource()->Object());
    world.Run(0.1);
    EXPECT_EQ(stage.Now().videoVolume, 0.8F);
}

TEST_F(MusicPopupTest, SilentAndDamagedVideosAreNoMusic) {
    const std::string film = MakeFilm(1);
    auto faultOf = [&](std::function<engine::ShellValue()> property) {
        world.shell.Answer("getVideoProperty", [property](auto) { return property(); });
        auto* extractor = TemplateFactory::Instantiate<DecoMusicExtractor>();
        extractor->VideoPath = film;
        std::string fault;
        // The local is captured by reference, which works because faultOf doesn't return before it
        // is filled.
        extractor->OnPopupClosed()->Add(*extractor, [&] { fault = extractor->Result; });
        extractor->Open();
        Until([&] { return !fault.empty(); });
        return fault;
    };
    // The shell claims 12 seconds, which is within the limits, so the missing sound is what is
    // found wrong.
    EXPECT_EQ(faultOf([] { return engine::ShellValue(R"({"duration":12000})"); }),
              "CC_EDITOR_ERROR_NOSOUND");
    EXPECT_EQ(faultOf([]() -> engine::ShellValue { throw engine::ShellError("damaged"); }),
              "CC_EDITOR_ERROR_FORMAT");
}

TEST_F(MusicPopupTest, LengthsOfVideosHaveLimits) {
    // Exactly 300 seconds are still accepted and half a second more is not. A length of 0 counts
    // as a damaged video rather than a short one.
    const std::pair<double, const char*> cases[] = {{0, "CC_EDITOR_ERROR_FORMAT"},
                                                    {9.5, "CC_EDITOR_AUDIO_MIN"},
                                                    {300, ""},
                                                    {300.5, "CC_EDITOR_AUDIO_MAX"}};
    for (auto [seconds, fault] : cases) {
        EXPECT_EQ(DecoMusicExtractor::CheckLength(seconds), fault);
    }
}

}  // namespace
