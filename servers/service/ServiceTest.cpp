#include "servers/service/Service.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/net/Http.h"
#include "engine/testing/TestWorld.h"

namespace {

class ServiceTest : public testing::Test {
protected:
    ServiceTest() { world.http.UseNetwork(); }
    engine::Json Ask(engine::HttpRequest request) {
        request.url = service.Address() + request.url;
        auto answer = engine::Http::Send(std::move(request));
        EXPECT_TRUE(world.RunUntil([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            return answer.Ready();
        }));
        return engine::Json::Parse(answer.Get()->body).ValueOr({});
    }
    engine::Json Post(const std::string& call, const char* user, std::string body = "{}") {
        return Ask({.url = "/" + call,
                    .method = "POST",
                    .headers = {{"X-Authorization-User", user}},
                    .body = std::move(body)});
    }
    engine::TestWorld world;
    Service service;
};

TEST_F(ServiceTest, SpeaksTheLanguageThatItIsAskedFor) {
    for (const auto& [language, word] : {std::pair{"English", "Tops"},
                                         {"Korean", "상의"},
                                         {"ChineseSimplified", "上衣"},
                                         {"Japanese", "Tops"}}) {
        const std::string url = std::string("/properties/CONTENTS_KEYWORD?language=") + language;
        EXPECT_EQ(Ask({.url = url})["json"]["top"].Text(), word) << language;
    }
}

TEST_F(ServiceTest, WhoDeletesAnOutfitHasItNoMoreWhereverItCameFrom) {
    const auto outfitsOf = [this](const char* user) {
        std::string ids;
        const engine::Json told = Post("CharacterCoordiListRequest", user);
        for (const engine::Json& outfit : told["coordiList"]) ids += outfit["coordiSlotId"].Text();
        return ids;
    };
    ASSERT_EQ(outfitsOf("ann"), "123");
    Post("DeleteCharacterCoordiRequest", "ann", R"({"coordiSlotId": "2"})");
    EXPECT_EQ(outfitsOf("ann"), "13");
    EXPECT_EQ(outfitsOf("bob"), "123");
}

TEST_F(ServiceTest, TheWheelGivesItsBonusOnce) {
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "ann")["bonus"].AsInt(), 150);
    EXPECT_EQ(Post("DailyBonusReceiveRequest", "ann")["coin"].AsInt(), 650);
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "ann")["bonus"].AsInt(), 0);
    EXPECT_FALSE(Post("DailyBonusReceiveRequest", "ann")["isSuccess"].AsBool());
    EXPECT_EQ(Post("DailyBonusRefreshRequest", "bob")["bonus"].AsInt(), 150);
}

}  // namespace
