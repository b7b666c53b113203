/*
 * Tests how long things stay on the line, and how the manager counts, replaces, deletes, saves and
 * restores them in an opened photo editor. The fixture's Add goes the way of a real sticker: it is
 * placed, then its observer notifies and the manager registers it. Where a question or a load is
 * involved, the test world has to run before the result can be checked.
 */
#include "module/app/media-editor/decoration/DecoItemManager.h"

#include <gtest/gtest.h>

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/testing/EditTest.h"
#include "module/app/popup/MessageBox.h"

namespace {

using DecoType = DecoModel::DecoType;

TEST(DecoItem, IsThereForItsOwnLengthAtMostAMinute) {
    struct {
        double item;
        // The expected values are TrimBegin, TrimEnd, OrgBegin and OrgEnd. A begin of 0.95 is held
        // back to 0.91; 20 s in a 10 s video fill the line and give a range end of 1 + 20 / 10 =
        // 3; an item of 0 s keeps the whole line whatever its begin.
        double video;
        float begin;
        std::array<float, 4> trimAndRange;
    } const cases[] = {{30, 120, 0, {0, 0.5F, 0, 1.5F}},
                       {30, 120, 0.95F, {0.91F, 1, 0.91F, 2}},
                       {20, 10, 0, {0, 1, 0, 3}},
                       {0, 10, 0.5F, {0, 1, 0, 1}}};
    for (const auto& each : cases) {
        DecoItem item;
        item.SetTime(each.begin, each.item, each.video);
        EXPECT_EQ((std::array{item.TrimBegin, item.TrimEnd, item.OrgBegin, item.OrgEnd}),
                  each.trimAndRange);
    }
}

class DecoItemManagerTest : public EditTest {
protected:
    DecoItemManager& Open() { return *OpenPhoto().Object().Get<DecoItemManager>(); }
    // Without seconds the sticker has no motion of its own.
    engine::SceneObject& Add(double seconds = 0) {
        engine::SceneObject& sticker = Stickers::Create({}, {});
        DecoObjects::Place(sticker);
        sticker.Add<DecoItemObserver>().Notify(DecoType::ImageSticker, "red.png", seconds);
        return sticker;
    }
    static size_t Count() { return DecoItemManager::DecoItems().size(); }
};

TEST_F(DecoItemManagerTest, ShortMotionsRepeatAndOnlySoManyStickersStay) {
    DecoItemManager& manager = Open();
    manager.SetCurrentDecoType(DecoType::ImageSticker);
    struct {
        bool isBooth;
        double seconds;
        int loops;
    } const cases[] = {{false, 2, 3}, {true, 2, 30}, {false, 10, 1}, {false, 0, 1}};
    for (const auto& each : cases) {
        manager.IsBooth = each.isBooth;
        // Below the limit the item is registered without waiting, so it can be found at once.
        const DecoItem* item = DecoItemManager::Find(Add(each.seconds));
        ASSERT_TRUE(item);
        EXPECT_EQ(item->LoopCount, each.loops);
        EXPECT_FLOAT_EQ(item->Duration, float(each.seconds * each.loops));
        EXPECT_EQ(manager.Selected(), item);
    }
    while (Count() < 20) Add();
    uint32_t oldest = DecoItemManager::DecoItems().front()->SceneObjectOnCanvas.Id();

    // The 21st sticker isn't registered until the question is answered. The reference shows
    // whether its object survives.
    engine::Ref<engine::SceneObject> declined(Add());
    world.Run(0.5);
    auto* question = dynamic_cast<MessageBox*>(Popup::ActivePopup());
    ASSERT_TRUE(question);
    question->OnCancel();
    world.Run(0.5);
    // Declining destroys the newcomer and leaves the twenty as they were.
    EXPECT_FALSE(declined);
    EXPECT_EQ(Count(), 20U);

    engine::Ref<engine::SceneObject> added(Add());
    world.Run(0.5);
    dynamic_cast<MessageBox&>(*Popup::ActivePopup()).OnOk();
    world.Run(0.5);
    EXPECT_TRUE(added);
    EXPECT_EQ(Count(), 20U);
    // Confirming removes the oldest, so another sticker is now at the front and the count is still
    // 20.
    EXPECT_NE(DecoItemManager::DecoItems().front()->SceneObjectOnCanvas.Id(), oldest);

    int changes = 0;
    manager.OnChangedDecoItems.Add(engine::Always(), [&] { ++changes; });
    manager.SelectByID(added.Id());
    // Without the question the object is gone on return. The 19 left are listed anew and the last
    // of them, index 18, is chosen.
    manager.Delete(false);
    EXPECT_FALSE(added);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(manager.CurrentItems().size(), 19U);
    EXPECT_EQ(manager.SelectedIndex(), 18);
}

TEST_F(DecoItemManagerTest, WhatWasChangedIsTheChosenOne) {
    DecoItemManager& manager = Open();
    manager.SetCurrentDecoType(DecoType::ImageSticker);
    engine::SceneObject& first = Add(2);
    Add(2);
    // A second notice for the same object replaces its item, so the count stays 2 and the choice
    // moves from the second sticker back to the first.
    first.Get<DecoItemObserver>()->Notify(DecoType::ImageSticker, "blue.png", 2);
    EXPECT_EQ(Count(), 2U);
    EXPECT_EQ(manager.Selected(), DecoItemManager::Find(first));
}

TEST_F(DecoItemManagerTest, WhatWasSavedComesBackAsItLay) {
    DecoItemManager& manager = Open();
    DecoModel sticker = Sticker({30, 40});
    sticker.scale = {0.5F, 0.5F, 0.5F};
    // The text is restored before the sticker but expected after it in the stored list, because
    // saving sorts by type.
    ASSERT_TRUE(Finish(DecoItemManager::Restore(Text("Hi"))));
    ASSERT_TRUE(Finish(DecoItemManager::Restore(sticker)));
    manager.Save();
    std::string stored = NativePreference::GetString("DECO_ITEMS");
    EXPECT_TRUE(stored.starts_with(
        R"([{"Type":"ImageSticker","ContentId":"RED","Thumbnail":"red.png","OrgBegin":0,"OrgEnd":1,)"
        R"("TrimBegin":0,"TrimEnd":1,"Duration":0,"LoopCount":1,"members":[],"position":[30,40,0],)"
        R"("rotation":[0,0,0,1],"scale":[0.5,0.5,0.5],"textFontColor":[0,0,0,0],)"
        R"("textBgColor":[0,0,0,0]},{"Type":"TextSticker",)"))
        << stored;

    DecoItemManager::RemoveAll();
    // A damaged record is left out, the others come.
    stored.insert(1, R"({"Type":"ImageSticker","ContentId":"RED","position":[1]},)");
    NativePreference::SetString("DECO_ITEMS", stored);
    manager.Load();
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return Count() == 2;
    }));
    DecoItem& back = *DecoItemManager::DecoItems().front();
    // Reads the numbers back from the new object, so the checks below show how it really lies and
    // not just what the record said.
    back.Apply();
    EXPECT_EQ(back.Type, DecoType::ImageSticker);
    EXPECT_EQ(back.position, sticker.position);
    // The size has gone through the object's growth and back, hence the tolerance.
    EXPECT_NEAR(back.scale[0], 0.5, 1e-4);
    EXPECT_EQ(DecoItemManager::DecoItems().back()->Thumbnail, "Hi");
}

}  // namespace
