/*
 * Checks when a gun fires its first shot, once by calculation alone and once with a gun in a
 * player's hand. For the latter the hand loads the gun, the test finds it below the player's
 * object and watches its particle, which shows the shot. The hand is filled and emptied twice.
 */
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/item/AttachObjectGun.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/OwnContent.h"

namespace QuveloWorld {
namespace {

// A gun taken 0.2 seconds ago has 0.5 - 0.2 = 0.3 left; an elapsed time of -1 counts as none and
// leaves the whole 0.5.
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

using GunTest = WorldTest;

TEST_F(GunTest, ItsRhythmBeginsWheneverItIsTaken) {
    UseOwnContent(world);
    UseContainer<QuveloLoadingContainer, VezeZurozu::Net::AvatarMotions, AvatarHands>();
    Begin();
    PlayerInfo& me = Come("me");
    ASSERT_TRUE(
        world.RunUntil([&] { return me.Get<VezeZurozu::Net::AvatarMotions>()->HasAvatar(); }, 10));
    auto toy = engine::Make<WorldAttachObjectSetting>();
    toy->attach = "Held_Blaster";
    for (double pause : {0.0, 10.1}) {
        world.Run(pause);
        me.Get<AvatarHands>()->LoadAttachObject("toy", toy.Get());
        AttachObjectGun* gun = nullptr;
        ASSERT_TRUE(world.RunUntil([&] {
            world.Settle();
            return (gun = me.object->GetBelow<AttachObjectGun>()) != nullptr;
        }));
        // The shot must fall between 0.9 and about 1.1 seconds after the gun was found, in both
        // rounds.
        world.Run(0.9);
        EXPECT_FALSE(gun->fireParticle->Active()) << pause;
        EXPECT_TRUE(world.RunUntil([&] { return gun->fireParticle->Active(); }, 0.2)) << pause;
        // With the hand emptied, the next round can only find a gun that was taken anew.
        me.Get<AvatarHands>()->LoadAttachObject("", nullptr);
    }
}

}  // namespace
}  // namespace QuveloWorld
