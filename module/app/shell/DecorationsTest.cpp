/*
 * Makes single decorations in an empty world and checks whether their objects stay active and
 * which text they write, for several versions and ids.
 */
#include "module/app/shell/Decorations.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace {

TEST(Decorations, ShowByVersionAndUser) {
    engine::TestWorld world;
    QuveloService::SetVersion("1.10.0");
    // The first argument only names the type T; Add makes the component itself, and setup fills
    // its fields.
    auto shows = [&world]<typename T>(T, auto setup) {
        auto& object = world.Create();
        object.template Add<T>(setup);
        return object.Active();
    };
    // "1.9.5" makes sure that parts compare as numbers, since as text it would come after
    // "1.10.0".
    for (auto [version, isShown] :
         {std::pair{"", false}, {"1.10.0", true}, {"1.9.5", true}, {"1.10.1", false}}) {
        EXPECT_EQ(shows(VersionShow(), [&](VersionShow& made) { made.minVersion = version; }),
                  isShown)
            << version;
    }
    EXPECT_FALSE(shows(LoginUserOnly(), [](auto&) {}));
    EXPECT_TRUE(shows(GuestUserOnly(), [](auto&) {}));

    QuveloUserInfo::Instance().hashCode = "ABC123";
    for (auto [id, text] : {std::pair{" ", "ABC123"}, {"mina", "@mina"}}) {
        QuveloUserInfo::Instance().quveloId = id;
        auto& object = world.Create();
        auto& label = object.Add<engine::Label>();
        object.Add<QuveloWatermark>([&label](QuveloWatermark& made) { made.codeText = label; });
        EXPECT_EQ(label.text, text);
    }
}

}  // namespace
