#include "engine/audio/Sound.h"
#include "module/app/media-editor/music/DecoMusicItem.h"
#include "module/app/media-editor/music/MyMusic.h"
#include "module/app/media-editor/testing/EditTest.h"

namespace {

engine::Image Picture() { return {8, 8}; }

/// A file that only has to be there.
std::filesystem::path Cut(engine::TestWorld& world) {
    auto file = world.Folder() / "cut.aac";
    (void)engine::Files::Write(file, std::string_view("sound"));
    return file;
}

TEST(MyMusic, TheNewestTracksComeFirstAndWhatIsntCompleteDoesnt) {
    engine::TestWorld world;
    ASSERT_TRUE(MyMusic::Keep("A", Cut(world), 65.4, Picture()));
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    ASSERT_TRUE(MyMusic::Keep("B", Cut(world), 12, Picture()));
    (void)engine::Files::Write(MyMusic::Cache() / "C.aac", std::string_view("sound"));
    (void)engine::Files::Write(MyMusic::Cache() / "C.txt", std::string_view("{}"));
    auto all = MyMusic::All();
    ASSERT_EQ(all.size(), 2U);
    EXPECT_EQ(all[0]->id, "B");
    EXPECT_EQ(all[1]->id, "A");
    EXPECT_EQ(all[1]->creator, "01:05");

    EXPECT_FALSE(all[1]->Rename("B"));
    EXPECT_TRUE(all[1]->Rename("../D"));
    EXPECT_EQ(MyMusic::All()[1]->id, "D");
    EXPECT_EQ(MyMusic::Find("A"), nullptr);
    all[1]->RemoveFiles();
    EXPECT_EQ(MyMusic::All().size(), 1U);
}

TEST(MyMusic, NamesAreFreeAndCanBeFiles) {
    engine::TestWorld world;
    for (const char* name : {"Song", "Song(3)", "Song(x)"}) {
        ASSERT_TRUE(MyMusic::Keep(name, Cut(world), 1, Picture()));
    }
    const std::pair<const char*, const char*> free[] = {
        {"New", "New"}, {"Song", "Song(0)"}, {"Song(3)", "Song(4)"}, {"Song(x)", "Song(x)(0)"}};
    for (auto [name, expected] : free) EXPECT_EQ(MyMusic::FreeName(name), expected);

    const std::pair<std::string, std::string> clean[] = {
        {" a/b\\c\n", "abc"}, {"../../etc", "etc"}, {"BGM_1", "1"},
        {"//", ""},           {"노래", "노래"},     {std::string(300, 'x'), std::string(200, 'x')}};
    for (const auto& [text, expected] : clean) EXPECT_EQ(MyMusic::CleanName(text), expected);
}

/// A tone of ten seconds.
engine::Shared<engine::SoundClip> Tone() {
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
    EXPECT_NEAR(item.TrimEnd, 0.667F, 0.01F);
    item.TrimEnd = 1;
    auto* clock = KivraAdapter::Get<IVideoController>();
    auto* source = KivraAdapter::Get<IMusicController>()->MusicSource();
    EXPECT_FALSE(source->Playing());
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

    // Another one takes its place.
    DecoMusicItem::Apply(QuveloContent::Default("BGM_OTHER", {}), "Other", Tone());
    world.Run(0.1);
    ASSERT_EQ(DecoItemManager::DecoItems().size(), 1U);
    EXPECT_EQ(DecoItemManager::DecoItems()[0]->ContentId, "BGM_OTHER");
    EXPECT_EQ(KivraAdapter::Get<IMusicController>()->MusicSource()->Object().name, "BGM_OTHER");
}

}  // namespace
