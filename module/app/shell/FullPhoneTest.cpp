/*
 * Lets the disk seem full, changes a setting three times and checks that the user is warned only
 * once.
 */
#include <gtest/gtest.h>

#include "engine/base/DiskRoom.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/shell/Module.h"

namespace {

TEST(FullPhone, WhoseSettingsArentSavedReadsItOnce) {
    engine::TestWorld world(ModuleOptions());
    ASSERT_TRUE(world.RunUntil([] {
        return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
    }));
    world.Run(2);
    // All that can be loaded again has gone already.
    engine::DiskRoom::Make(uint64_t(1) << 62);
    engine::detail::SetDiskRoom(0);
    std::vector<std::string> told;
    for (int change = 0; change < 3; ++change) {
        // Stated anew for each change, because saving fails every time although the user is told
        // once.
        world.Expect("the preferences can't be saved");
        NativePreference::SetInt("volume", change);
        // After 3 seconds the warning, which lasts 4, is still up; 6 more outlast it, so a later
        // entry could only come from a new toast.
        world.Run(3);
        for (Toast* toast : engine::Scenes::All<Toast>()) told.push_back(toast->messageText->text);
        world.Run(6);
    }
    engine::detail::SetDiskRoom(-1);
    EXPECT_EQ(told,
              std::vector<std::string>{
                  "Your phone is full. Free up some space, or your settings won't be saved."});
}

}  // namespace
