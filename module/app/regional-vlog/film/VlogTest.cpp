#include "engine/audio/SoundSource.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Template.h"
#include "engine/testing/EveryPhone.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/regional-vlog/film/DovCoordiCollectionView.h"
#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/film/FilmStage.h"
#include "module/app/regional-vlog/film/FilmSticker.h"
#include "module/app/regional-vlog/film/VLogVideoPlayer.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/film/VlogUIBoothEdit.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/Choice.h"
#include "module/app/regional-vlog/testing/RegionalScreenTest.h"
#include "module/app/world/testing/Catalogue.h"

namespace QuveloHesparo {

namespace {

using enum QuveloPropertyFlag;
constexpr const char* pictures = "module/app/regional-vlog/film/pictures/";

class VlogTest : public RegionalScreenTest {
protected:
    VlogTest() {
        film.Add<FilmPicture>(FilmStage::Layer::Background, [](FilmPicture& blue) {
            blue.color = {0.3F, 0.4F, 0.9F, 1};
            blue.time = {0, 6000};
        });
        auto catalogue = engine::Files::Read("host/catalogue.json");
        QuveloWorld::ShowCatalogue(world, std::string(catalogue->begin(), catalogue->end()));
    }
    bool Choose(VlogDataInfo& clip, VlogChoice choice) {
        auto answer = clip.Choose(std::move(choice));
        Until([&] { return answer.Ready(); });
        return bool(answer.Get());
    }
    static VlogChoice Photo(const std::string& json = "") {
        VlogChoice photo = Choice("PHOTOBOOTH_01");
        auto booth = std::make_shared<QuveloBoothContent>(*photo.booth);
        booth->type = "photo";
        booth->json = json;
        photo.booth = booth;
        return photo;
    }
    static std::vector<uint8_t> PictureOf(const VlogDataInfo& clip) {
        auto& shown = *clip.Object().Get<engine::Picture>()->texture;
        return static_cast<engine::RenderTarget&>(shown).Read().pixels;
    }

    FilmStage& film = FilmStage::Create(world.Create("Owner"));
    VlogDataInfo& clip = film.Add<VlogDataInfo>(
        FilmStage::Layer::Clips, [](VlogDataInfo& info) { info.time = {1000, 4000}; });
};

TEST_F(VlogTest, AnEditIsTakenBackWithItsAvatars) {
    // What couldn't be had can be tried again, with others.
    EXPECT_FALSE(Choose(clip, Choice("NOWHERE")));
    EXPECT_EQ(clip.Choice().booth->id, "NOWHERE");
    ASSERT_TRUE(Choose(clip, Choice("VIDEOBOOTH_DANCE")));
    EXPECT_FALSE(clip.isOnEdit());
    auto* first = clip.Booth();
    clip.time.start = 500;
    EXPECT_TRUE(clip.isOnEdit());
    clip.ApplyEdit();

    ASSERT_TRUE(Choose(clip, Choice("VIDEOBOOTH_FORTUNE")));
    EXPECT_NE(clip.Booth(), first);
    // Each has a light of its own: the other one's goes with it.
    for (auto* booth : {first, clip.Booth()})
        EXPECT_FALSE(booth->Object().GetAllBelow<engine::Light>(true).empty());
    EXPECT_EQ(clip.time.start, 0);
    engine::UiRect::Of(clip.Object()).SetPosition({30, 40});
    EXPECT_FALSE(Choose(clip, Choice("NOWHERE")));
    EXPECT_EQ(clip.Choice().booth->id, "VIDEOBOOTH_FORTUNE");

    clip.ResetEdit();
    EXPECT_EQ(clip.Booth(), first);
    EXPECT_EQ(clip.time.start, 500);
    EXPECT_EQ(engine::UiRect::Of(clip.Object()).Position(), engine::Vector2());
    EXPECT_FALSE(clip.isOnEdit());
}

TEST_F(VlogTest, ABoothsMusicIsntHeardInAFilm) {
    auto content = engine::Resources::Load<engine::Template>("booths/VIDEOBOOTH_DANCE");
    content->Root().Add<engine::SoundSource>([](engine::SoundSource& sound) {
        sound.clip = engine::Resources::Load<engine::SoundClip>("sounds/tap");
        sound.playsAtOnce = sound.loops = true;
    });
    ASSERT_TRUE(Choose(clip, Choice("VIDEOBOOTH_DANCE")));
    film.Seek(2);
    Wait();
    EXPECT_FALSE(clip.Booth()->Object().Get<engine::SoundSource>()->Playing());
}

TEST_F(VlogTest, WhoIsStillOnTheWayIsntTakenBack) {
    auto coming = clip.Choose(Choice("VIDEOBOOTH_DANCE"));
    clip.ResetEdit();
    Until([&] { return coming.Ready(); });
    EXPECT_TRUE(clip.Booth());
}

TEST_F(VlogTest, APhotoKeepsItsPoseButFollowsTheLens) {
    clip.videoInfo.usePostLUT = true;
    ASSERT_TRUE(Choose(clip, Photo()));
    film.Seek(2);
    auto picture = [this] { return PictureOf(clip); };
    auto before = picture();
    film.Play();
    Wait();
    EXPECT_EQ(clip.Booth()->Time(), 0);
    EXPECT_EQ(picture(), before);
    clip.ScaleFromHere()(2);
    EXPECT_NE(picture(), before);
}

TEST_F(VlogTest, APhotoIsntLitByWhoIsInViewBeforeIt) {
    clip.videoInfo.usePostLUT = true;
    ASSERT_TRUE(Choose(clip, Photo()));
    auto green = [this] {
        clip.ScaleFromHere()(1);
        auto pixels = PictureOf(clip);
        double sum = 0;
        for (size_t i = 1; i < pixels.size(); i += 4) sum += pixels[i];
        return sum;
    };
    double alone = green();
    auto& first = film.Add<VlogDataInfo>(FilmStage::Layer::Clips,
                                         [](VlogDataInfo& info) { info.time = {0, 900}; });
    ASSERT_TRUE(Choose(first, Photo(R"({"ambientLight":"FF0000"})")));
    Wait();
    ASSERT_TRUE(first.IsSeen());
    EXPECT_NEAR(green() / alone, 1, 0.02);
}

TEST_F(VlogTest, AnOutfitLeavesNothingOfTheFormerClothes) {
    auto me = Quvelo::QuveloMetadata::CreateDefault();
    me.Set(ClothesTop, "@TOP_01");
    me.Set(ClothesGlasses, "@GLS_00");
    me.Set(Lips, "@LIP_01");
    QuveloContent dress;
    dress.id = "DRS_00";
    dress.property = ClothesDress;
    auto worn = VlogBoothRenderer::ModifyMetadata(
        me,
        {.items = {"DRS_00"}, .colors = {{"hAIR", "D9A866"}, {"Hair", "none"}, {"?", "FF0000"}}},
        {dress});
    EXPECT_EQ(worn.Get(ClothesDress), "@DRS_00");
    EXPECT_EQ(worn.Get(ClothesTop), "");
    EXPECT_EQ(worn.Get(ClothesGlasses), Quvelo::QuveloMetadata::Default().Get(ClothesGlasses));
    EXPECT_EQ(worn.Get(Lips), "@LIP_01");
    EXPECT_EQ(worn.GetProperty(Hair).color, "D9A866FF");
    auto recoloured = VlogBoothRenderer::ModifyMetadata(me, {.colors = {{"Hair", "D9A866"}}}, {});
    EXPECT_EQ(recoloured.Get(ClothesTop), "@TOP_01");
}

TEST_F(VlogTest, OutfitsAreChosenForOnesOwnPlaces) {
    std::string store = VLogServer::ResourcesPath();
    world.http.Answer("https://api/CharacterCoordiListRequest",
                      R"({"isSuccess":true,"coordiList":[{"coordiSlotId":"a","coordiPic":")" +
                          store + R"(stage.jpg"},{"coordiSlotId":"b","coordiPic":")" + store +
                          R"(sea.jpg"}]})");
    VlogChoice choice = Choice("VIDEOBOOTH_DANCE");
    auto booth = std::make_shared<QuveloBoothContent>(*choice.booth);
    booth->maxUserCount = 3;
    choice.booth = booth;
    choice.characters.resize(2);
    choice.characters[0].userId = "ME";
    choice.characters[1].userId = "mia";
    choice.outfits[2].coordiSlotId = "b";
    auto* page = TemplateFactory::Instantiate<DovCoordiCollectionView>();
    page->choice = choice;
    page->Open();
    VlogChoice chosen;
    page->OnPopupClosed()->Add(*page, [&] { chosen = page->Result; });
    Until([&] { return page->coordiView->View().SelectedIndex() == 0; });
    auto toggles = page->Object().GetAllBelow<engine::Toggle>();
    std::erase_if(toggles, [](auto* each) { return !each->group; });
    ASSERT_EQ(toggles.size(), 2);
    page->coordiView->View().SetSelectedIndex(1);
    Wait();
    engine::ExpectReadable("Outfits");
    engine::ExpectPicture(world.Picture(), std::string(pictures) + "Outfits.png");
    toggles[1]->SetOn(true);
    EXPECT_EQ(page->coordiView->View().SelectedIndex(), 2);
    page->coordiView->View().SetSelectedIndex(0);
    page->OnConfirm();
    Wait();
    ASSERT_EQ(chosen.outfits.size(), 1);
    EXPECT_EQ(chosen.outfits.at(0).coordiSlotId, "a");
}

TEST_F(VlogTest, OnlyWhoHasNoOutfitsIsLedToTheShop) {
    constexpr const char* request = "https://api/CharacterCoordiListRequest";
    world.http.Answer(request, R"({"isSuccess":false})");
    auto* page = TemplateFactory::Instantiate<DovCoordiCollectionView>();
    page->choice = Choice("VIDEOBOOTH_DANCE");
    page->Open();
    Wait();
    EXPECT_FALSE(page->noCoordiView->Active());
    EXPECT_TRUE(page->why->again->Active());
    world.http.Answer(request, R"({"isSuccess":true,"coordiList":[]})");
    page->why->OnClickAgain();
    Wait();
    EXPECT_FALSE(page->why->Object().Active());
    EXPECT_TRUE(page->noCoordiView->Active());
    engine::ExpectReadable("NoOutfits");
    engine::ExpectPicture(world.Picture(), std::string(pictures) + "NoOutfits.png");
    page->OnGoShop();
    EXPECT_TRUE(world.shell.Calls().back().contains("quvelo://home/shop/fashion?place=home"));
}

TEST_F(VlogTest, AStickerComesFromTheCatalogueOrNotAtAll) {
    auto add = [this](const char* id) -> FilmSticker& {
        return film.Add<FilmSticker>(FilmStage::Layer::Stickers, [id](FilmSticker& sticker) {
            sticker.stickerId = id;
            sticker.time = {0, 1000};
        });
    };
    FilmSticker& smile = add("STICKER_SMILE");
    FilmSticker& none = add("GONE");
    Until([&] { return smile.IsReady() && none.IsReady(); });
    ASSERT_TRUE(smile.Shown());
    EXPECT_EQ(engine::UiRect::Of(*smile.Shown()).Size(), engine::UiRect::Of(smile.Object()).Size());
    EXPECT_FALSE(none.Shown());

    // A new one isn't squeezed into the place that was made for it: this is 540 by 960.
    auto& high = film.Add<FilmSticker>(FilmStage::Layer::Stickers, [](FilmSticker& sticker) {
        constexpr engine::Vector2 middle{0.5F, 0.5F};
        engine::UiRect::Of(sticker.Object()).SetForm({middle, middle, middle, {}, {240, 240}});
        sticker.stickerId = "BG_SKY";
        sticker.takesShape = true;
    });
    Until([&] { return high.IsReady(); });
    EXPECT_NEAR(engine::UiRect::Of(high.Object()).Width(), 135, 0.1);
    EXPECT_NEAR(engine::UiRect::Of(high.Object()).Height(), 240, 0.1);
}

TEST_F(VlogTest, AMotionBeginsWhereItsStripLies) {
    ASSERT_TRUE(Choose(clip, Choice("VIDEOBOOTH_DANCE")));
    double length = double(clip.Booth()->Duration());
    clip.time.off = clip.time.on + int32_t(length * 500);
    auto open = [&] {
        auto* page = TemplateFactory::Instantiate<VlogUIBoothEdit>();
        page->info = clip;
        page->Open();
        Wait();
        return page;
    };
    auto* page = open();
    EXPECT_EQ(clip.time.start, 0);
    EXPECT_NEAR(page->boothSlider->content->Width(), 1300, 3);
    page->boothSlider->SetPosition({1, 0});
    Wait();
    EXPECT_NEAR(clip.time.start, length * 500, 5);
    world.SetDraws(true);
    page->OnPlay();
    world.Step();
    engine::ExpectReadable("Begin");
    engine::ExpectPicture(world.Picture(), std::string(pictures) + "Begin.png");
    world.SetDraws(false);
    page->Close();
    Wait();
    EXPECT_EQ(clip.time.start, 0);

    page = open();
    page->boothSlider->SetPosition({0.5F, 0});
    Wait();
    page->OnSave();
    Wait();
    EXPECT_NEAR(clip.time.start, length * 250, 5);
    page = open();
    EXPECT_NEAR(page->boothSlider->Position().x, 0.5, 0.01);

    // What is left of the motion is shorter than the slot: it goes round, as it does in the film.
    clip.time.start = int32_t(length * 900);
    page->OnPlay();
    page->OnPlay();
    world.Run(length * 0.15);
    EXPECT_GT(clip.Booth()->Time(), length * 0.9);
    // The strip's pictures before the begin are those of their own moments.
    clip.OnShow(length * 0.25, false);
    EXPECT_NEAR(clip.Booth()->Time(), length * 0.25, 0.01);
}

TEST_F(VlogTest, AVideoPlaysOnceInItsPanel) {
    auto content = engine::Resources::Load<engine::Template>("regional/parts/VLogVideoPlayer");
    auto& panel = *engine::Instantiate(*content, TemplateFactory::templateCanvas().Get())
                       .Get<VLogVideoPlayer>();
    panel.SetVideoURL("servers/regional/store/friends.mp4");
    EXPECT_TRUE(Loading::HasLoading());
    Until([&] { return panel.vp->Position() > 1; });
    EXPECT_FALSE(Loading::HasLoading());
    EXPECT_TRUE(panel.leftTime->text.starts_with("01.0")) << panel.leftTime->text;
    panel.OnPlayBtn();
    engine::ExpectReadable("Player");
    engine::ExpectPicture(world.Picture(), std::string(pictures) + "Player.png");
    panel.OnPlayBtn();
    Until([&] { return !panel.vp->Playing(); });
    Wait();
    EXPECT_EQ(panel.leftTime->text, "00.00");
    EXPECT_TRUE(panel.playSprite->Active());
    engine::DestroyNow(panel.Object());
}

}  // namespace

}  // namespace QuveloHesparo
