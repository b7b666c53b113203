/*
 * Tests the counting of needed objects, the dating of what was seen, haptic pulses behind a
 * permission and the pull of an effect towards the camera. Each test makes its own TestWorld,
 * which plays the scene, the clock and the phone's shell. The tests move time on by hand with Step
 * and Run, so limits can be checked to the hundredth of a second.
 */
#include <gtest/gtest.h>

#include "engine/base/Date.h"
#include "engine/device/Haptics.h"
#include "engine/graphics/Camera.h"
#include "engine/shell/Shell.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/DependencyActivator.h"
#include "module/QUVELO.Common/camera/ParticleCameraOffset.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/QUVELO.Common/settings/DateTimeUtils.h"

namespace {

using namespace VezeZurozu::Net;

TEST(DependencyActivator, KeepsObjectsActiveWhileSomebodyNeedsThem) {
    engine::TestWorld world;
    auto& a = world.Create("a");
    auto& b = world.Create("b");
    a.SetActive(false);
    // The group's own need counts at once: a and b both stand at 1, which switches a on.
    auto group = DependencyActivator::CreateDependencyGroup({&a, &b});
    EXPECT_TRUE(a.Active());
    group.Add(a);
    group.Add(a);  // counts once
    group.Add(b);
    // With the group's three holds, its own and those of the keys a and b, this one from outside
    // brings b to 4 while a stands at 3.
    DependencyActivator::AddDependency(b);
    group.Remove();
    group.Remove(a);
    EXPECT_TRUE(a.Active());
    group.Remove(b);
    // The key b is already gone, so this changes nothing. The call before took the last hold: a
    // fell to 0 and went off, b kept the 1 from outside.
    group.Remove(b);
    EXPECT_FALSE(a.Active());
    EXPECT_TRUE(b.Active());
    DependencyActivator::RemoveDependency(a);  // nobody does
    DependencyActivator::Clear(b);
    EXPECT_FALSE(b.Active());

    auto other = DependencyActivator::CreateDependencyGroup({&a});
    group.Add();
    group.Clear();
    // After Clear the group holds nothing, so this must not touch the need that `other` has for a.
    group.Remove();
    EXPECT_TRUE(a.Active()) << "others need it";
    EXPECT_FALSE(b.Active());
    group.Add();
    other.Remove();
    EXPECT_TRUE(a.Active());
}

TEST(DependencyActivator, ALetGoTakesNothingFromThoseWhoLook) {
    engine::TestWorld world;
    auto& shown = world.Create("shown");
    auto group = DependencyActivator::CreateDependencyGroup({&shown});
    // The key is counted apart from holders without one, so the next Remove takes the group's own
    // hold and leaves this one, holds_ going from 2 to 1.
    group.Add(shown);
    // What held the group itself.
    group.Remove();
    EXPECT_TRUE(group.IsHeld());
    group.Add();
    group.Remove(shown);
    EXPECT_TRUE(group.IsHeld());
    group.Remove();
    EXPECT_FALSE(group.IsHeld() || shown.Active());
}

TEST(DateTimeUtils, KnowWhatWasSeen) {
    engine::TestWorld world;
    EXPECT_TRUE(DateTimeUtils::IsNew("hats", 1));
    EXPECT_TRUE(DateTimeUtils::IsPassedDays("hats", 365));
    DateTimeUtils::RecordDate("hats");
    int64_t now = DateTimeUtils::Now();
    // The recorded moment itself is not new; one millisecond later is.
    EXPECT_FALSE(DateTimeUtils::IsNew("hats", now));
    EXPECT_TRUE(DateTimeUtils::IsNew("hats", now + 1));
    world.Step(86'400);
    // Exactly 86,400 seconds after the record the day doesn't count as passed yet; the next
    // hundredth of a second tips it.
    EXPECT_FALSE(DateTimeUtils::IsPassedDays("hats", 1));
    world.Step(0.01);
    EXPECT_TRUE(DateTimeUtils::IsPassedDays("hats", 1));
    // What is new is dated in UTC.
    engine::Date::SetZone("Asia/Seoul");
    EXPECT_EQ(DateTimeUtils::Now(), engine::Time::UtcMs());
}

TEST(HapticUtils, PulseOnlyWithPermission) {
    engine::TestWorld world;
    std::string answer = "DENIED_TEMPORARY";
    // The answer is captured by reference, so changing the string below changes what the next
    // request gets.
    world.shell.Answer("me.quvelo.plugins.permission.NativePermission.requestPermission",
                       [&answer](std::span<const engine::ShellValue> values) {
                           values[2].To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                               "onPermission", {answer});
                           return engine::ShellValue();
                       });
    std::vector<engine::Haptic> felt;
    engine::Haptics::Played().Add(engine::Always(),
                                  [&felt](engine::Haptic haptic) { felt.push_back(haptic); });
    HapticUtils::Execute(true);
    world.Run(0.1);
    answer = "ALLOWED";
    HapticUtils::Execute(false);
    world.Run(0.1);
    // One pulse from two calls: the denied one left nothing behind to be played later.
    EXPECT_EQ(felt, std::vector{engine::Haptic::Selection});
    // Whoever wanted it goes on without.
    world.shell.Answer("me.quvelo.plugins.permission.NativePermission.requestPermission",
                       [](std::span<const engine::ShellValue>) -> engine::ShellValue {
                           throw engine::ShellError("the phone doesn't ask");
                       });
    EXPECT_NO_THROW(HapticUtils::Execute(false));
    world.Run(0.1);
    EXPECT_EQ(felt.size(), 1U);
}

TEST(ParticleCameraOffset, PullsTheEffectTowardsTheCamera) {
    engine::TestWorld world;
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>();
    eye.SetPosition({0, 0, -10});
    auto& body = world.Create("Body");
    body.SetPosition({0, 0, 5});
    auto& sparks = engine::SceneObject::Create("Sparks", body);
    auto& offset =
        sparks.Add<ParticleCameraOffset>([](ParticleCameraOffset& made) { made.offset = 2; });
    engine::Ref<ParticleCameraOffset> none = body.Add<ParticleCameraOffset>();
    world.Run(0.1);
    // The effect's base is the body's z of 5, the camera looks on from -10, and 2 units towards it
    // give 3.
    EXPECT_EQ(offset.Object().Position(), engine::Vector3(0, 0, 3));
    EXPECT_FALSE(none);
}

}  // namespace
