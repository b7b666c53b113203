/*
 * Checks that arrays survive the way to JSON and back, and that input of the wrong shape gives a
 * failed result instead of a default value.
 */
#include "module/QUVELO.Common/text/JsonHelper.h"

#include <gtest/gtest.h>

struct JsonHelperPoint {
    int x = 0;
    std::string name;
};
ENGINE_RECORD(JsonHelperPoint, x, name)

namespace {

TEST(JsonHelper, ArraysAreTexts) {
    using VezeZurozu::Net::JsonHelper;
    EXPECT_EQ(JsonHelper::ToJsonArray(std::vector<JsonHelperPoint>{}), "[]");
    std::string json = JsonHelper::ToJsonArray(std::vector<JsonHelperPoint>{{1, "a"}, {2, "b"}});
    EXPECT_EQ(json, R"([{"x":1,"name":"a"},{"x":2,"name":"b"}])");
    EXPECT_EQ(JsonHelper::FromJsonArray<JsonHelperPoint>(json)->at(1).name, "b");
    EXPECT_FALSE(JsonHelper::FromJsonArray<JsonHelperPoint>("{}"));
}

TEST(JsonHelper, ATextIsARecordAListOrNone) {
    using VezeZurozu::Net::JsonHelper;
    // The input lacks a name, and the read still succeeds: a record may come with fields left out.
    EXPECT_EQ(JsonHelper::FromJson<JsonHelperPoint>(R"({"x":3})")->x, 3);
    EXPECT_EQ(JsonHelper::FromJson<std::vector<int>>("[1,2]")->size(), 2);
    EXPECT_TRUE(JsonHelper::FromJson<std::vector<int>>("[]"));
    // "[]" has just passed as a list of numbers, but it is no record.
    for (const char* unfit : {"null", " null ", "[]", "{", ""})
        EXPECT_FALSE(JsonHelper::FromJson<JsonHelperPoint>(unfit)) << unfit;
}

}  // namespace
