#include "servers/service/Service.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/net/Http.h"
#include "engine/testing/TestWorld.h"

TEST(Service, SpeaksTheLanguageThatItIsAskedFor) {
    engine::TestWorld world;
    world.http.UseNetwork();
    Service service;
    for (const auto& [language, word] : {std::pair{"English", "Tops"},
                                         {"Korean", "상의"},
                                         {"ChineseSimplified", "上衣"},
                                         {"Japanese", "Tops"}}) {
        auto answer = engine::Http::Send(
            {.url = service.Address() + "/properties/CONTENTS_KEYWORD?language=" + language});
        ASSERT_TRUE(world.RunUntil([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            return answer.Ready();
        }));
        const engine::Json words = engine::Json::Parse(answer.Get()->body).ValueOr({});
        EXPECT_EQ(words["json"]["top"].Text(), word) << language;
    }
}
