/*
 * Checks how catalogue records behave once they are read: colours, categories, keyword lists,
 * outfit slots and picture addresses. The tests build their data from short JSON texts or directly
 * in code.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"
#include "module/QUVELO.API/catalogue/QuveloShopContents.h"
#include "module/QUVELO.API/catalogue/QuveloStickers.h"

namespace {

template <typename T>
T Read(const char* json) {
    // Takes the parsed value without a check, so the text has to be valid JSON.
    return engine::FromJson<T>(*engine::Json::Parse(json));
}

// FF8000 is 255, 128, 0. The colour is asked for once before textColor changes and must be the
// same afterwards. Text that is no colour gives white, and the field after it is still read.
TEST(Cards, KeepTheColorThatTheyHadAtFirst) {
    auto card = Read<QuveloCardModel>(
        R"({"textColor":"FF8000","references":[{"textColor":"orange-ish","endDate":5}]})");
    EXPECT_EQ(engine::Color32(card.TextColor()), engine::Color32(255, 128, 0));
    card.textColor = "000000";
    EXPECT_EQ(engine::Color32(card.TextColor()), engine::Color32(255, 128, 0));
    EXPECT_EQ(card.references[0].TextColor(), (engine::Color{1, 1, 1, 1}));
    EXPECT_EQ(card.references[0].endDate, 5);
}

// Of four categories two remain: caps is empty and bags is a number, while the single item of hats
// has no fields but counts. Joining the names checks their order too.
TEST(BestContents, LeaveOutEmptyCategories) {
    auto best = QuveloBestContentsResponse::Parse(*engine::Json::Parse(
        R"({"bestItems":{"shoes":[{"itemId":"a","rank":2}],"caps":[],"bags":3,"hats":[{}]}})"));
    ASSERT_EQ(best.size(), 2U);
    EXPECT_EQ(best[0].first + best[1].first, "shoeshats");
    EXPECT_EQ(best[0].second[0].itemId, "a");
    EXPECT_TRUE(QuveloBestContentsResponse::Parse({}).empty());
}

// The hat has "New" and "Red", the bag "red". Asking for "RED" gives both in the order they were
// passed in, "new" only the hat.
TEST(ShopInShop, ListsAThingUnderEachOfItsKeywords) {
    auto hat = std::make_shared<const QuveloContent>(QuveloContent::Default("hat", {"New", "Red"}));
    auto bag = std::make_shared<const QuveloContent>(QuveloContent::Default("bag", {"red"}));
    QuveloShopInShop shop;
    shop.InitializeContents({hat, bag});
    EXPECT_EQ(shop.Contents("RED"), (QuveloShopInShop::ContentList{hat, bag}));
    EXPECT_EQ(shop.Contents("new"), QuveloShopInShop::ContentList{hat});
}

// Two outfits fill two slots, and the second takes one although it is empty.
TEST(Outfits, NeedAFreeSlot) {
    auto outfits = Read<QuveloCharacterCoordi>(
        R"({"maxCoordiSlot":2,"coordiList":[{"coordi":{"items":["a"]}},{}]})");
    EXPECT_FALSE(outfits.HasEmptySlot());
    EXPECT_EQ(outfits.BuyableSlotCount(), 98);
    EXPECT_EQ(outfits.coordiList[0].coordi.items[0], "a");
}

// The host has no slash at its end and the path none at its start, so the expected address shows
// that one is put between them. Once the sticker is local, the same path comes back unchanged.
TEST(Stickers, LieOnTheCdnUnlessTheyAreLocal) {
    engine::TestWorld world;
    QuveloService::hosts().CDN = "https://cdn.test";
    QuveloStickerModel sticker{.image = "s/1.png"};
    EXPECT_EQ(sticker.ImageURL(), "https://cdn.test/s/1.png");
    sticker.isLocal = true;
    EXPECT_EQ(sticker.ImageURL(), "s/1.png");
}

}  // namespace
