/*
 * Checks what Json accepts, mends or refuses, whether doubles survive a round trip, how reading
 * copes with absent or unfit values, and where members stand after a removal. Again turns both
 * outcomes of Parse into one string, so good and faulty texts share a table. The other tests call
 * Json directly.
 */
#include "engine/base/Json.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/Random.h"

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
        {"[1,", "incomplete JSON at line 1, column 4"},
        {"\"a", "incomplete JSON"},
        {"", "incomplete JSON"},
        {R"("\ud83d\ud83d\ude00")", "\"\uFFFD😀\""},
        {R"("\ude00\")", "incomplete JSON"},
        {R"("a\x")", "syntax error"},
        {"\"\xE4\xB8\"", "\"\uFFFD\""},
        {"\"\xED\xA0\x80\"", "\"\uFFFD\uFFFD\uFFFD\""},
        {"\"a\nb\"", "syntax error"},
        {"[01]", "syntax error"},
        {"nan", "syntax error"},
        {"1e999", "null"},
        {R"("12345678\b12345678901\"123456789\\")", R"("12345678\b12345678901\"123456789\\")"},
        {"[0.1,1e-7,123456789012345680,1e22,-0.0]", "[0.1,1e-07,123456789012345680,1e+22,0]"},
        {"1 2", "extra data at line 1, column 3"},
    };
    // Only as much of the result is compared as the expected text is long, so "syntax error"
    // matches whatever position follows it.
    for (const Case& each : cases)
        EXPECT_EQ(Again(each.text).substr(0, each.again.size()), each.again);
}

TEST(Json, NumbersReadBackAsTheyWere) {
    EXPECT_EQ(Json::Parse("474.59380568556355")->AsDouble(), 474.59380568556355);
    SeededRandom random(3);
    for (int i = 0; i < 10'000; ++i) {
        double number =
            double(random.Range(0.0F, 1.0F)) * std::pow(10.0, random.Range(-30, 30)) / 3;
        EXPECT_EQ(Json::Parse(Json(number).Write())->AsDouble(), number);
    }
}

TEST(Json, WhatIsNotThereIsMissing) {
    Json json = *Json::Parse(R"({"a":[1,null,"3","false",""]})");
    // Index 9 is past the five elements and gives missing, and a key asked of missing gives
    // missing again.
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
    // A removal that filled the gap with the last member would write d before c. The new b goes to
    // the end.
    json.Remove("b");
    json.Set("b", 3.0);
    EXPECT_EQ(json.Write(), R"({"a":1,"c":[null],"d":"x","b":3})");
    // Widened to a double first, 0.1F would be written as 0.10000000149011612.
    EXPECT_EQ(Json(0.1F).Write(), "0.1");
}

}  // namespace
}  // namespace engine
