/*
 * Tests the day's wheel from its document to the user's coins. The fixture has a bonus of 150
 * waiting and serves a document with five slices; Pack adds the pictures, OpenWheel waits until
 * the wheel is shown, and Spin turns it and hands on the reward popup that follows. The tests
 * cover the sharing of amounts by itself, the whole way to one payment, and what happens without
 * pictures, without amounts, with a balance told late and with a bonus that is already gone.
 */
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/file-packages/QuveloFilePackages.h"
#include "module/app/home/games/LuckySpinPopup.h"
#include "module/app/home/games/LuckySpinRewardController.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

// Only c, from 100 to 200, holds the fixture's bonus of 150. Slice d has a correction of 0 and a
// package path that climbs out with "..", and e names the picture that can't be read.
constexpr const char* wheel =
    R"({"json": {"normal": {"title-description": "SPIN_START", "filepackage": "SPIN",
    "title-img": "SPIN/title.png", "data": {
    "a": {"min": 10, "max": 50, "valueCorrection": 10, "bgColor": "FF8A7A", "resourcePackage": "SPIN", "icon": "coin.png"},
    "b": {"min": 50, "max": 100, "valueCorrection": 10, "bgColor": "FFC94D", "resourcePackage": "SPIN", "icon": "coin.png"},
    "c": {"min": 100, "max": 200, "valueCorrection": 10, "bgColor": "6FD7A5", "resourcePackage": "SPIN", "icon": "coin.png"},
    "d": {"min": 500, "max": 501, "valueCorrection": 0, "bgColor": "7AB8FF", "resourcePackage": "../SPIN", "icon": "coin.png"},
    "e": {"min": 1000, "max": 2000, "valueCorrection": 100, "bgColor": "A58BFF", "resourcePackage": "SPIN", "icon": "bad.png"}}}}})";

class LuckySpinTest : public HomeTest {
protected:
    LuckySpinTest() {
        User().dailyBonus = 150;
        world.http.Answer("https://api/properties/DAILY_BONUS_V2", wheel);
    }
    /// The pictures of the wheel; one of them is broken.
    void Pack() {
        QuveloService::hosts().Asset = "https://asset";
        world.http.Answer("https://api/filepackages/SPIN", R"({"requires": [
            {"id": "1", "name": "title.png", "size": 1938, "revision": 1}, {"id": "2", "name": "coin.png", "size": 5193, "revision": 1},
            {"id": "3", "name": "bad.png", "size": 997, "revision": 1}]})");
        auto picture = [this](const char* id, const std::string& file) {
            auto bytes = engine::Files::ReadText(engine::Resources::File(file));
            world.http.Answer("https://asset/assets/" + std::string(id), *bytes);
        };
        picture("1", "icons/gift.png");
        picture("2", "Item/coin.png");
        // Has the 997 bytes that the list promises, so its content is all that is wrong with it.
        world.http.Answer("https://asset/assets/3", std::string(997, 'x'));
    }
    LuckySpinPopup& OpenWheel() {
        auto& popup = Open<LuckySpinPopup>();
        // The wheel stays hidden while it is prepared, so its own state tells when it can be
        // turned.
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return popup.wheel->Active();
        }));
        return popup;
    }
    LuckySpinRewardController& Spin(LuckySpinPopup& popup) {
        popup.OnStartButtonClicked();
        // A second tap must change nothing: one reward lies above the wheel, which makes two
        // popups.
        popup.OnStartButtonClicked();
        world.Run(5);
        EXPECT_EQ(Popup::PopupCount(), 2);
        return *Top<LuckySpinRewardController>();
    }
};

TEST_F(LuckySpinTest, OneSliceShowsTheBonusWhateverTheRangesAre) {
    auto json = engine::Json::Parse(wheel);
    LuckySpinWheel read = LuckySpinWheel::Read(*json);
    EXPECT_EQ(read.Share(150), 2U);
    EXPECT_EQ(read.slices[2].shown, 150);
    EXPECT_EQ(read.slices[1].shown % 10, 0);
    // A correction of 0 leaves no multiple to choose but 0.
    EXPECT_EQ(read.slices[3].shown, 0);
    // No range has it: the largest other amount gives way.
    EXPECT_EQ(read.Share(300), 4U);
    // The slice shows 300 although its own range begins at 1000.
    EXPECT_EQ(read.slices[4].shown, 300);
    // Now a, from 10 to 1000, holds 60 as well as b, from 50 to 100; b has to be chosen.
    read.slices[0].max = 1000;
    EXPECT_EQ(read.Share(60), 1U);
}

TEST_F(LuckySpinTest, TheWheelStopsAtTheBonusAndTheServiceGivesItOnce) {
    Pack();
    Answer("DailyBonusReceiveRequest", R"({"coin": 1300})");
    world.shell.Answer("onShow", [](std::span<const engine::ShellValue>) -> engine::ShellValue {
        throw engine::ShellError("no adverts");
    });
    LuckySpinPopup& popup = OpenWheel();
    // One text for all slices keeps the compared look independent of the amounts that Share gave.
    for (auto& slice : popup.innerCircle->Children())
        slice->Get<LuckySpinItem>()->amountText->text = "150";
    ExpectLook("games", "LuckySpin");
    auto& reward = Spin(popup);
    // Five slices take 72 degrees each, so the one at place 2 is reached at 144.
    EXPECT_NEAR(popup.innerCircle->LocalAngles().z, 144, 0.1);
    EXPECT_EQ(reward.messageText->text, "150 coins!");
    world.Run(1.5);
    ExpectLook("games", "LuckySpinReward");
    EXPECT_EQ(reward.creditBox->coinText->text, "1,150");
    // The popup counts up to 1,150 for show; the user's own coins stay until the service answers.
    EXPECT_EQ(User().coin, 1000);
    // An advert that isn't shown doubles nothing.
    world.Expect("no adverts");
    world.Expect("failed to be shown");
    reward.Double();
    world.Run(0.1);
    EXPECT_TRUE(reward.adButton->Active());
    // Keeps the answer back, so that the popups are closed before it comes.
    world.http.Hold();
    reward.DailyBonusReceive();
    reward.DailyBonusReceive();
    // Who doesn't wait for the answer has it all the same.
    Popup::CloseAll();
    world.Run(1);
    EXPECT_EQ(Sent("DailyBonusReceiveRequest"), 1U);
    EXPECT_TRUE(world.http.Requests().back().body.contains(R"({"isAdvertising":false})"));
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(0.1);
    // The service's figure is taken over as it is, not 1,000 plus 150.
    EXPECT_EQ(User().coin, 1300);
    EXPECT_EQ(User().dailyBonus, 0);
}

TEST_F(LuckySpinTest, TheWheelTurnsWithoutItsPictures) {
    world.http.Answer("https://api/filepackages/SPIN", engine::HttpResponse{.status = 404});
    EXPECT_EQ(Spin(OpenWheel()).messageText->text, "150 coins!");
}

TEST_F(LuckySpinTest, TheBonusIsAddedToWhatTheAccountHasByNow) {
    Pack();
    Answer("AccountUser_v5", R"({"user": {"coin": 910, "vokk": 11}})");
    auto& reward = Spin(OpenWheel());
    world.Run(2.5);
    // 910 from the account and 150 from the wheel.
    EXPECT_EQ(reward.creditBox->coinText->text, "1,060");
    EXPECT_EQ(reward.creditBox->vokkText->text, "11");
    // Told late, or spent elsewhere.
    User().coin = 700;
    // The popup follows a balance that changes under it: 700 and 150 make 850.
    world.Run(2.5);
    EXPECT_EQ(reward.creditBox->coinText->text, "850");
}

TEST_F(LuckySpinTest, TheWheelClosesOnceAnEarlierCallHasBroughtTheBonus) {
    Pack();
    OpenWheel();
    // Stands for an earlier call that ends while the wheel is open.
    User().dailyBonus = 0;
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(LuckySpinTest, WithoutItsAmountsTheWheelClosesWithAMessage) {
    world.http.Answer("https://api/properties/DAILY_BONUS_V2", engine::HttpResponse{.status = 404});
    Open<LuckySpinPopup>();
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Popup::PopupCount() == 0;
    }));
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    // The bonus still waits, as nothing was asked for.
    EXPECT_EQ(User().dailyBonus, 150);
}

}  // namespace
