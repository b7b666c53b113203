#include "engine/base/Json.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"

namespace Shop {

enum class Kind { Hat, Shoes };

struct Item {
    int id = 5;
    std::string name = "none";
    float price = 0.1F;
    Kind kind = Kind::Hat;
    std::vector<std::string> tags;
    std::optional<int> limit;
    engine::Vector3 at;
};
struct Gift : Item {
    int64_t sender = 0;
    std::vector<Item> more;
};

}  // namespace Shop

ENGINE_ENUM(Shop::Kind, Hat, Shoes)
ENGINE_RECORD(Shop::Item, id, name, price, kind, tags, limit, at)
ENGINE_DERIVED(Shop::Gift, Shop::Item, sender, more)

namespace engine {
namespace {

std::string Again(std::string_view text) {
    auto json = Json::Parse(text);
    return json ? json->Write() : json.Error().text;
}

TEST(Json, ReadsAndWritesWhatItShould) {
    struct Case {
        std::string text;
        std::string again;
    };
    const Case cases[] = {
        {R"({"b":1,"a":[1.0,2.50,-0.1e1]})", R"({"b":1,"a":[1,2.5,-1]})"},
        {"9223372036854775807", "9223372036854775807"},
        {"18446744073709551615", "18446744073709551615"},
        {R"({"a":1,"a":2})", R"({"a":2})"},
        {"\"a\xFF"
         "b\"",
         "\"a\xEF\xBF\xBD"
         "b\""},
        {R"("\ud83d x")", "\"\xEF\xBF\xBD x\""},
        {R"("\ud83d\ude00")", "\"😀\""},
        {R"("\\ud83d \"\u0001")", R"("\\ud83d \"\u0001")"},
        {std::string(201, '[') + std::string(201, ']'), "too deep at line 1, column 201"},
        {"{\n\"a\":}", "syntax error at line 2, column 5"},
        {"1 2", "extra data at line 1, column 3"},
    };
    for (const Case& each : cases)
        EXPECT_EQ(Again(each.text).substr(0, each.again.size()), each.again);
}

TEST(Json, WhatIsNotThereIsMissing) {
    Json json = *Json::Parse(R"({"a":[1,null,"3","false",""]})");
    EXPECT_TRUE(json["a"][9]["x"].Missing());
    EXPECT_FALSE(json["a"][1].Missing());
    EXPECT_TRUE(json["a"][1].Empty());
    EXPECT_EQ(json["a"][2].AsInt(), 3);
    EXPECT_FALSE(json["a"][2] == Json(3));
    EXPECT_FALSE(json["a"][3].AsBool());
    EXPECT_FALSE(json["a"][4].AsBool());
    EXPECT_TRUE(json["a"][2].AsBool());
}

TEST(Json, MembersKeepTheirOrderAfterARemoval) {
    Json json = Json::Object();
    json.Set("a", 1).Set("b", 0.1F).Set("c", Json::List().Add(nullptr)).Set("d", "x");
    json.Remove("b");
    json.Set("b", 3.0);
    EXPECT_EQ(json.Write(), R"({"a":1,"c":[null],"d":"x","b":3})");
    EXPECT_EQ(Json(0.1F).Write(), "0.1");
}

TEST(Record, IsWrittenWithEveryFieldBaseFirst) {
    Shop::Gift gift;
    gift.tags = {"new"};
    gift.more.emplace_back().kind = Shop::Kind::Shoes;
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

}  // namespace
}  // namespace engine
