/*
 * Checks the helpers for texts, items, pictures, lists and rotations, each in a test world of its
 * own where they need one. The expected values cover the edges: negative times, zero bytes,
 * several terms, broken preferences and a rotation with its sign turned.
 */
#include "module/app/room-common/Extensions.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace VezeZurozu::Net {
namespace {

TEST(Extensions, WriteTimesAndNumbers) {
    engine::TestWorld world;
    auto& label = world.Create().Add<engine::Label>();
    // 3723 is 3600 + 2 * 60 + 3. Less than nothing is shown as zero, and 100 hours keep their
    // three digits.
    const std::pair<int64_t, const char*> times[] = {
        {-5, "00:00:00"}, {3723, "01:02:03"}, {360000, "100:00:00"}};
    for (auto [seconds, text] : times) {
        Extensions::SetTime(label, seconds);
        EXPECT_EQ(label.text, text);
    }

    EXPECT_EQ(Extensions::ToBase62("abc"), "QmIN");
    // Zero bytes in front don't change the number, so both texts give the same. The length is
    // given because a plain literal would end at the first zero. One zero byte still makes a
    // digit, no byte makes none.
    EXPECT_EQ(Extensions::ToBase62(std::string_view("\0abc", 4)), "QmIN");
    EXPECT_EQ(Extensions::ToBase62(std::string_view("\0", 1)), "0");
    EXPECT_EQ(Extensions::ToBase62(""), "");
}

TEST(Extensions, CountWhatTheUserOwns) {
    engine::TestWorld world;
    QuveloContent hat;
    hat.id = "hat";
    Extensions::SetCount(hat, 5);
    // The second amount replaces the first, it isn't added.
    Extensions::SetCount(hat, 3);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("hat"), 3);

    QuveloContent car;
    car.id = "car";
    car.isFixedTerm = true;
    // The shorter term counts, though it comes second. The exact comparison below needs a clock
    // that stands still between both readings.
    car.fixedTermItems = {{.price = 9, .fixedTerm = 30}, {.price = 5, .fixedTerm = 2}};
    Extensions::SetCount(car, 1);
    EXPECT_EQ(QuveloAccountUser::GetMyItem("car")->expiringDate,
              engine::Time::UtcMs() + 2 * 86'400'000);
}

TEST(Extensions, ShowNobodysPictureFromAnotherHost) {
    engine::TestWorld world;
    QuveloService::hosts().CDN = "https://ours.test";
    // The user's own picture may come from any host, as ShowPictureOf compares the text with this
    // one first; it has to be set before.
    QuveloUserInfo::Instance().profilePic = "https://elsewhere.test/me.png";
    // Empty bodies will do: the test looks at whether the object is active, not at the texture.
    world.http.Answer("https://ours.test/ann.png", "");
    world.http.Answer("https://elsewhere.test/me.png", "");
    auto& picture = world.Create().Add<engine::Picture>();
    for (auto [address, isShown] : {std::pair{"https://ours.test/ann.png", true},
                                    {"https://evil.test/ann.png", false},
                                    {"https://elsewhere.test/me.png", true},
                                    {"", false}}) {
        Extensions::ShowPictureOf(picture, address);
        EXPECT_EQ(picture.Object().Active(), isShown) << address;
    }
}

TEST(Utils, KeepListsOfFavourites) {
    engine::TestWorld world;
    EXPECT_TRUE(Utils::GetFavoriteData("cars").empty());
    // A quotation mark and an empty entry have to survive the way through JSON.
    std::vector<std::string> cars = {"red", "a\"b", ""};
    Utils::SetFavoriteData("cars", cars);
    EXPECT_EQ(Utils::GetFavoriteData("cars"), cars);
    NativePreference::SetString("cars", "broken");
    EXPECT_TRUE(Utils::GetFavoriteData("cars").empty());
}

TEST(Utils, TheMeanOfRotationsTakesTheShortWay) {
    engine::Vector4 sum(0);
    engine::Quaternion first = engine::FromAngles({0, 10, 0});
    Utils::AverageQuaternion(sum, first, first, 1);
    // The minus leaves the rotation as it is. Without turning it back, the sum would point to a
    // rotation 180 degrees away from the 20 expected.
    auto mean = Utils::AverageQuaternion(sum, -engine::FromAngles({0, 30, 0}), first, 2);
    EXPECT_NEAR(engine::ToAngles(mean).y, 20, 0.01);
}

}  // namespace
}  // namespace VezeZurozu::Net
