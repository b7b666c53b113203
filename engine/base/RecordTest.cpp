/*
 * Checks how records turn into JSON and back, in both styles. The Shop structs mix plain, enum,
 * list, map, optional, nested and inherited fields, and the macros give each struct its table,
 * which ToJson, FromJson and ReadInto look up by type. Each test makes its own records, so the
 * tests can run in any order.
 */
#include "engine/base/Record.h"

#include <gtest/gtest.h>

namespace Shop {

enum class Kind { Hat, Shoes };

struct Item {
    // Not zero, so that a field left alone can be told from one that was zeroed.
    int id = 5;
    std::string name = "none";
    float price = 0.1F;
    Kind kind = Kind::Hat;
    std::vector<std::string> tags;
    std::optional<int> limit;
    engine::Vector3 at;
};
struct Shelf {
    std::map<std::string, Item> items;
    std::map<std::string, int> counts;
    std::optional<Kind> kind;
    uint8_t small = 1;
    uint64_t large = 1;
    engine::Json anything;
    engine::Color color;
};
struct Gift : Item {
    int64_t sender = 0;
    std::vector<Item> more;
};

}  // namespace Shop

ENGINE_ENUM(Shop::Kind, Hat, Shoes)
ENGINE_RECORD(Shop::Item, id, name, price, kind, tags, limit, at)
ENGINE_RECORD(Shop::Shelf, items, counts, kind, small, large, anything, color)
ENGINE_DERIVED(Shop::Gift, Shop::Item, sender, more)

namespace engine {
namespace {

TEST(Record, IsWrittenWithEveryFieldBaseFirst) {
    Shop::Gift gift;
    gift.tags = {"new"};
    gift.more.emplace_back().kind = Shop::Kind::Shoes;
    // An empty optional gives a missing value in Plain style, so `limit` has no key, while the
    // empty list still stands as [].
    EXPECT_EQ(
        ToJson(gift).Write(),
        R"({"id":5,"name":"none","price":0.1,"kind":0,"tags":["new"],"at":{"x":0,"y":0,"z":0},)"
        R"("sender":0,"more":[{"id":5,"name":"none","price":0.1,"kind":1,"tags":[],)"
        R"("at":{"x":0,"y":0,"z":0}}]})");
    EXPECT_EQ(ToJson(static_cast<Shop::Item&>(gift), JsonStyle::Names)["kind"], Json("Hat"));
}

TEST(Record, TakesWhatIsPresentAndFits) {
    Json json =
        *Json::Parse(R"({"sender":9007199254740993,"id":"7","name":null,"kind":"Shoes","limit":3,
                                 "unknown":{},"at":{"y":2},"more":[{"id":1},{"price":2}]})");
    auto gift = FromJson<Shop::Gift>(json);
    // 2^53 + 1 has no exact double; a detour through floating point would give 9007199254740992.
    EXPECT_EQ(gift.sender, 9007199254740993);
    EXPECT_EQ(gift.id, 5);
    EXPECT_EQ(gift.name, "none");
    EXPECT_EQ(gift.kind, Shop::Kind::Shoes);
    EXPECT_EQ(gift.limit, 3);
    EXPECT_EQ(gift.at, Vector3(0, 2, 0));
    ASSERT_EQ(gift.more.size(), 2U);
    EXPECT_EQ(gift.more[1].id, 5);
    EXPECT_EQ(gift.more[1].price, 2);
}

TEST(Record, SpeaksTheDialectWithNames) {
    Shop::Shelf shelf;
    shelf.items["top"].kind = Shop::Kind::Shoes;
    Json json = ToJson(shelf, JsonStyle::Names);
    EXPECT_EQ(json["items"]["top"]["kind"], Json("Shoes"));
    EXPECT_EQ(json["kind"].Kind(), JsonKind::Null);
    EXPECT_EQ(json["anything"].Write(), "null");

    shelf.kind = Shop::Kind::Hat;
    ReadInto(shelf, *Json::Parse(R"({"kind":null})"));
    EXPECT_TRUE(shelf.kind);
    // Null empties an optional in Names style only. The map is cleared before its members are
    // read, so `top` goes and `low` stays alone.
    ReadInto(shelf, *Json::Parse(R"({"kind":null,"items":{"low":{"kind":"Shoes"}}})"),
             JsonStyle::Names);
    EXPECT_FALSE(shelf.kind);
    EXPECT_EQ(shelf.items.size(), 1U);
    EXPECT_EQ(shelf.items["low"].kind, Shop::Kind::Shoes);
}

TEST(Record, LeavesAloneWhatHostileTextsCannotSet) {
    const std::string before = ToJson(Shop::Shelf()).Write();
    // 256 would wrap to 0 and -1 to 255 in `small`; its default of 1 differs from both, so a
    // silent wrap would show.
    for (auto text :
         {R"({"small":256})", R"({"small":-1})", R"({"large":-1})", R"({"large":1e40})",
          R"({"counts":7})", R"({"kind":"Boat"})", R"({"items":[1]})", R"({"kind":1e10})",
          R"({"color":"red"})", R"({"color":{"r":"1"}})", "[]", "null", "7"}) {
        Shop::Shelf shelf;
        ReadInto(shelf, *Json::Parse(text));
        EXPECT_EQ(ToJson(shelf).Write(), before) << text;
    }
}

}  // namespace
}  // namespace engine
