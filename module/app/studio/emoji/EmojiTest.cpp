#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/emoji/EmojiCreateController.h"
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
            chosen.Add(std::move(found));
        }
        engine::Json catalogue;
        catalogue.Set("contents", std::move(chosen));
        QuveloWorld::ShowCatalogue(world, catalogue.Write());
    }
    static void Choose(const char* category, int index) {
        auto& maker = *engine::Scenes::First<EmojiCreateController>();
        for (auto* each : maker.categories->GetAllBelow<QuveloContentCategory>()) {
            if (each->rawCategory == category) each->Object().Get<engine::Toggle>()->SetOn(true);
        }
        maker.collectionView->SetSelectedIndex(index);
    }
};

TEST_F(EmojiTest, AStickerIsMadeSavedAndChanged) {
    ShowCatalogue(false);
    auto& maker = Open<EmojiCreateController>();
    Loaded();
    ASSERT_TRUE(engine::Scenes::First<EmojiCreateController>());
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

    std::string answer = R"({"isSuccess":false,"errorCode":"9"})";
    std::string sent;
    world.http.Answer("https://api/StickerSaveRequest", [&](const engine::HttpRequest& request) {
        sent = request.body;
        return engine::HttpResponse{.status = 200, .body = answer};
    });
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

    size_t begin = sent.find("\x89PNG");
    std::vector<uint8_t> png(sent.begin() + ptrdiff_t(begin), sent.end());
    auto decoded = Quvelo::QuveloSticker::DecodeWithQVLSChunk(png);
    ASSERT_TRUE(decoded);
    auto sticker = engine::FromJson<Quvelo::QuveloSticker>(*engine::Json::Parse(decoded->json));
    EXPECT_EQ(sticker.background, "#stickers/sky.png");
    ASSERT_EQ(sticker.decorations.size(), 1U);
    EXPECT_EQ(sticker.decorations[0].x, 200);
    EXPECT_FLOAT_EQ(sticker.position.z, -0.4F);
    EXPECT_FALSE(sticker.blendShapes.empty() || sticker.muscles.empty());
    engine::ExpectPicture(decoded->picture, "module/app/studio/emoji/pictures/Artwork.png");
    EXPECT_EQ(Avatar().Object().LocalPosition().z, 0);
}

TEST_F(EmojiTest, TheListShowsStickersWithTheUsersAvatar) {
    world.http.Answer("https://api/StickerListRequest", R"({"isSuccess":true,"stickers":[]})");
    ShowCatalogue(true);
    Open<EmojiListController>();
    Loaded();
    Until([] {
        auto images = engine::Scenes::All<Quvelo::QuveloStickerImage>();
        return images.size() == 5 &&
               std::ranges::all_of(images, [](auto* image) { return bool(image->texture); });
    });
    ExpectLook("module/app/studio/emoji", "List");
}

}  // namespace
