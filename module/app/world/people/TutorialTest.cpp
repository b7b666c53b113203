/*
 * Runs a tutorial of two pages against the clock, with touches just before and just after the
 * moment when each may be turned, and checks that a notice shown meanwhile waits until it is over.
 * A second test compares the look of the line that names the one watched.
 */
#include "module/app/world/people/WorldObservationDescriptionPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/screen/WorldTutorialController.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

TEST_F(ScreenTest, ATutorialIsSeenPageByPageAndOnce) {
    auto& overlay = world.Create("Tutorial");
    overlay.SetActive(false);
    auto key = engine::Make<VezeZurozu::Net::StringVariable>();
    key->SetValue("tutorial.test");
    auto& tutorial = overlay.Add<WorldTutorialController>([&](WorldTutorialController& added) {
        added.TUTORIAL_KEY = key;
        for (const char* page : {"One", "Two"}) {
            added.pages.emplace_back(engine::SceneObject::Create(page, overlay));
        }
        added.readyToStartText = engine::SceneObject::Create("Touch", overlay).Add<engine::Label>();
    });
    std::vector<int> told;
    tutorial.onChangePage.Add(tutorial, [&](int page) { told.push_back(page); });
    auto touchAfter = [&](double seconds) {
        world.Run(seconds);
        tutorial.OnPress({});
    };
    EXPECT_TRUE(tutorial.HasTutorial());
    tutorial.Open();
    WorldNotice::Show("Ann is here.");
    auto isToldOfAnn = [] {
        auto* notice = WorldBasePopup::FindActive<WorldNotice>();
        return notice && notice->tweenAnimation->Object().Active();
    };
    // Too early: the first page stays, and page 0 is all that was told.
    touchAfter(1.9);
    EXPECT_FALSE(isToldOfAnn());
    EXPECT_EQ(told, std::vector<int>{0});
    // Now 2.1 seconds have passed and the touch turns the page. The next one comes 2.9 seconds
    // later and is again too early.
    touchAfter(0.2);
    touchAfter(2.9);
    EXPECT_EQ(told, (std::vector<int>{0, 1}));
    touchAfter(0.2);
    touchAfter(0.1);
    // The end is told as -1, and just once, though there were two touches since the last check.
    EXPECT_EQ(told, (std::vector<int>{0, 1, -1}));
    EXPECT_TRUE(overlay.Active());
    // The overlay outlives the last touch for a moment, and the notice about Ann appears only
    // after it has gone.
    world.Run(1.1);
    EXPECT_FALSE(overlay.Active());
    world.Step();
    EXPECT_TRUE(isToldOfAnn());
    EXPECT_FALSE(tutorial.HasTutorial());
}

TEST_F(ScreenTest, WhoWatchesReadsWhom) {
    auto* popup =
        WorldBasePopup::Create<WorldObservationDescriptionPopup>(WorldBasePopup::LAYER::CONTENTS);
    // Longer than the line has room for, and in two scripts, so the picture shows how such a name
    // is fitted in.
    popup->SetDescription("Watching Benedicta 은지 with a far too long name");
    popup->Open();
    world.Run(0.5);
    ExpectLook("module/app/world/people", "Observation");
}

}  // namespace
}  // namespace QuveloWorld
