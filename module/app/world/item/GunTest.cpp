#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/AttachObjectGun.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

TEST(AttachObjectGun, TheFirstShotWaitsForTheGunsRhythm) {
    engine::TestWorld world;
    auto& gun = world.Create("Gun").Add<AttachObjectGun>([](AttachObjectGun& gun) {
        gun.fireStart = 0.5F;
        gun.fireInterval = 1;
    });
    // Of a gun that was taken so long ago.
    for (auto [elapsed, wait] : {std::pair(-1.0F, 0.5F), {0.2F, 0.3F}, {0.7F, 0.3F}, {2.3F, 0.3F}})
        EXPECT_NEAR(gun.UntilShot(elapsed), wait, 1e-4) << elapsed;
}

}  // namespace
}  // namespace QuveloWorld
