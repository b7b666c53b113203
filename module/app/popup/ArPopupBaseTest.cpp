/*
 * Checks in a simulated world which popup is on top, how the backdrop fades, and what becomes of
 * answers that are late or never come. ArPopupTest opens small editors on a canvas and notes in
 * told whose back key was heard. MediaTest adds a pretend phone that answers permission and
 * gallery calls, and its Choose runs one whole request and returns what the caller heard. The
 * seconds run in the tests are to be read against the 3 seconds of patience and the 0.5 seconds of
 * fading.
 */
#include "module/app/popup/ArPopupBase.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/ActionSheet.h"

class TestEditor : public ArPopupBase<bool> {};
ENGINE_COMPONENT(TestEditor, "TestEditor")

namespace {

class ArPopupTest : public testing::Test {
protected:
    ArPopupTest() {
        canvas.Add<engine::Canvas>();
        TemplateFactory::templateCanvas() = canvas;
    }
    TestEditor& Open(const char* name) {
        auto& object = engine::SceneObject::Create(name, canvas);
        object.Add<QuveloDissolveAndScaleAnimation>().destroyWhenHide = true;
        auto& editor = object.Add<TestEditor>();
        editor.background = object.Add<engine::Picture>();
        editor.fadeDuration = 0.5F;
        // The name is captured as a pointer and must outlive the editor, as the literals passed
        // here do.
        editor.OnPressedBack.Add(engine::Always(), [this, name] { told += name; });
        editor.Open();
        world.Run(0.4);
        return editor;
    }

    engine::TestWorld world;
    // Created from world, which therefore has to be declared first.
    engine::SceneObject& canvas = world.Create("Canvas");
    std::string told;
};

TEST_F(ArPopupTest, OnlyTheTopOneTakesTheBackKeyAndOnlyWhenNothingLoads) {
    TestEditor& below = Open("a");
    TestEditor& above = Open("b");
    EXPECT_FALSE(below.IsTop());
    EXPECT_TRUE(above.IsTouchable());
    {
        auto loading = Loading::Create("wait");
        EXPECT_TRUE(above.IsTop());
        // Loading leaves the popup on top but not touchable, so OnBackKeyDown returns before it
        // closes or tells anything.
        world.Back();
        world.Run(0.4);
        EXPECT_EQ(told, "");
        loading.Dispose();
    }
    world.Back();
    world.Run(0.4);
    EXPECT_EQ(told, "b");
    EXPECT_TRUE(below.IsTop());
}

TEST_F(ArPopupTest, ItsBackdropDimsOnceItIsOpen) {
    TestEditor& editor = Open("a");
    // The fade begins at OnOpened and hasn't ended yet; 0.6 more seconds outlast its 0.5.
    EXPECT_GT(editor.background->color.a, 0.3F);
    world.Run(0.6);
    EXPECT_FLOAT_EQ(editor.background->color.a, 0.3F);
    int ended = 0;
    ArPopup::DoFade(*editor.background, 0.8F, 0.1F, [&ended] { ++ended; });
    world.Run(0.2);
    EXPECT_EQ(ended, 1);
    // Without a duration, colour and callback are settled before DoFade returns, so the world
    // needn't run.
    ArPopup::DoFade(*editor.background, 0, 0, [&ended] { ++ended; });
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(editor.background->color.a, 0);
}

TEST_F(ArPopupTest, WhoeverIsBackWithoutAnAnswerCanGoOn) {
    TestEditor& editor = Open("a");
    ArPopup::OpenNativePopup();
    world.Away(60);
    EXPECT_FALSE(editor.IsTop()) << "it may still come";
    // The wait starts on the return, so the long absence doesn't use it up; these 4 seconds exceed
    // its 3.
    world.Run(4);
    EXPECT_TRUE(editor.IsTop());

    // What the phone shows needn't pause the application; but then nobody reaches it.
    ArPopup::OpenNativePopup();
    // In the first round the key comes about 2 seconds after the asking, within the patience, and
    // is ignored. In the second, at about 4.4 seconds, the key makes the phone's screen forgotten
    // and is then taken by the editor, which tells "a".
    for (const char* expected : {"", "a"}) {
        world.Run(2);
        EXPECT_FALSE(editor.IsTop());
        world.Back();
        world.Run(0.4);
        EXPECT_EQ(told, expected);
    }
}

/// A phone whose gallery gives "a.mp4" for a video and nothing else.
class MediaTest : public ArPopupTest {
protected:
    using Values = std::span<const engine::ShellValue>;
    static void Answer(const engine::ShellValue& listener, const std::string& method,
                       std::vector<engine::ShellValue> values) {
        listener.To<std::shared_ptr<engine::ShellHandler>>()->FromShell(method, std::move(values));
    }

    MediaTest() {
        const std::string plugins = "me.quvelo.plugins.";
        world.shell.Answer(
            plugins + "permission.NativePermission.requestPermission", [this](Values values) {
                Answer(values[2], "onPermission", {isAllowed ? "ALLOWED" : "DENIED_TEMPORARY"});
                return engine::ShellValue();
            });
        world.shell.Answer(
            plugins + "cameraroll.NativeCameraRoll.pickMedia", [this](Values values) {
                // Arguments are read by position: 2 is the size limit, 4 whether a video is
                // wanted, 5 who listens. The answer is given inside the call, before pickMedia
                // returns.
                largest = values[2].To<int32_t>();
                bool isVideo = values[4].To<bool>();
                Answer(values[5], "onPicked", {isVideo, isVideo, isVideo ? "a.mp4" : ""});
                return engine::ShellValue(true);
            });
    }
    /// What the caller hears in the end.
    std::string Choose(const std::function<void()>& act) {
        // Tells a callback that never ran from one that brought nothing. An unselected path would
        // show as "a.mp4none", so "none" also proves an empty path.
        told = "nothing yet";
        ArPopup::OpenFileChooser(512, [this](const std::string& path, bool isSelected) {
            told = path + (isSelected ? " is chosen" : "none");
        });
        EXPECT_TRUE(ArPopup::IsOnNativePopup());
        world.Run(0.5);
        act();
        world.Run(0.5);
        return told;
    }
    static ActionSheet& Sheet() { return *dynamic_cast<ActionSheet*>(Popup::ActivePopup()); }

    bool isAllowed = true;
    int32_t largest = 0;
};

TEST_F(MediaTest, ThePhoneGivesPhotosOrVideosSoTheUserChoosesFirst) {
    auto choose = [](size_t row) {
        // Row 1 asks for a video and row 0 for a photo, which this phone doesn't have.
        Sheet().itemsPanel->Object().Child(row).Get<ActionSheetItemView>()->Choose();
    };
    EXPECT_EQ(Choose([&] { choose(1); }), "a.mp4 is chosen");
    EXPECT_EQ(Choose([&] { choose(0); }), "none");
    EXPECT_EQ(largest, 512) << "as the caller wants it";
    EXPECT_EQ(Choose([] { Sheet().Cancel(); }), "none");
    isAllowed = false;
    EXPECT_EQ(Choose([] { Popup::ActivePopup()->Close(); }), "none") << "it has told why";
    EXPECT_FALSE(ArPopup::IsOnNativePopup());
}

TEST_F(MediaTest, WhatIsPickedTooLateCountsOnlyForWhoeverIsStillThere) {
    for (bool isThere : {true, false}) {
        engine::Ref editor(Open("a"));
        engine::ShellValue listener;
        world.shell.Answer("me.quvelo.plugins.cameraroll.NativeCameraRoll.pickMedia",
                           [&listener](Values values) {
                               // Kept in place of answering, so the test can answer after the
                               // patience is over.
                               listener = values[5];
                               return engine::ShellValue(true);
                           });
        told = "";
        ArPopup::OpenFileChooser(
            512,
            [this](const std::string& path, bool isSelected) { told = isSelected ? path : "none"; },
            "", false);
        world.Run(0.5);
        world.Away(60);
        world.Run(4);
        EXPECT_TRUE(editor->IsTop());
        // The number is forgotten by now, so the late file depends on the asker: with "b" on top,
        // "a" is no longer active and the caller gets none.
        if (!isThere) Open("b");
        Answer(listener, "onPicked", {true, true, "a.mp4"});
        world.Run(0.5);
        EXPECT_EQ(told, isThere ? "a.mp4" : "none");
        Popup::CloseAll();
        world.Run(0.5);
    }
}

TEST_F(MediaTest, APhoneWithoutAGalleryGivesNone) {
    // Replaces the fixture's gallery; the exception has to end as an ordinary empty answer that
    // also closes the pending number.
    world.shell.Answer(
        "me.quvelo.plugins.cameraroll.NativeCameraRoll.pickMedia",
        [](Values) -> engine::ShellValue { throw engine::ShellError("there is no gallery"); });
    auto choose = [] {
        Sheet().itemsPanel->Object().Child(0).Get<ActionSheetItemView>()->Choose();
    };
    EXPECT_EQ(Choose(choose), "none");
    EXPECT_FALSE(ArPopup::IsOnNativePopup());
}

}  // namespace
