#include "module/app/bridge/NativeProxyScreens.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/graphics/Image.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/app/bridge/NativeProxyCharacterGenerator.h"
#include "module/app/popup/MessageBox.h"

namespace {

using Lines = std::vector<std::string>;

// Claims unsaved work, so that a new wish has to ask the user before it closes this popup.
class Draft : public PopupBase<bool> {
public:
    bool HasUnsavedWork() const override { return true; }
};

/// The shell opens screens; a message box stands in for each.
class ScreensTest : public testing::Test {
protected:
    ScreensTest() {
        TemplateFactory::templateCanvas() = canvas;
        canvas.Add<engine::Canvas>();
    }
    static Popup* Screen(const std::string& title) { return MessageBox::ShowMessageBox(title, ""); }
    /// What the shell heard of that module.
    Lines Told(const std::string& module) {
        // Gives openings and closings a second to finish before the calls are read. The tests
        // count on Calls() returning just what came since the last reading; otherwise the opening
        // lines would turn up again among the closing ones.
        world.Run(1);
        Lines lines;
        for (const std::string& line : world.shell.Calls()) {
            if (line.starts_with(module)) lines.push_back(line.substr(module.size()));
        }
        return lines;
    }

    engine::TestWorld world;
    // Must stay below world: members are initialised in the order of their declaration, and this
    // one is created from it.
    engine::SceneObject& canvas = world.Create("Canvas");
    const std::string booth = "bootheditor.NativeProxyBoothEditor";
    const std::string emoji = "emoji.NativeProxyEmoji";
    const std::string camera = "arcamera.NativeProxyARCamera";
};

TEST_F(ScreensTest, OnlyTheLastWishOpensOnceAllPopupsHaveClosed) {
    std::string opened;
    *NativeProxyBoothEditor::Editor = [&](const NativeProxyBoothEditor::Wish& wish) {
        opened += wish.content.id + wish.characters.at(0).userId + wish.hashTag;
        EXPECT_EQ(Popup::PopupCount(), 0);
        return Screen("booth");
    };
    *NativeProxyEmoji::Maker = [&] { return Screen("emoji"); };
    // This popup is still open when the wishes arrive, so they have to wait.
    Screen("before")->TryOpen();
    world.Run(1);
    NativeProxyEmoji::Open();
    NativeProxyBoothEditor::Open(R"({"id":"b1"})", R"({"characters":[{"userId":"u1"}]})", "#tag");
    // A wish without characters doesn't count, so b1 remains the last valid one. It also replaces
    // the emoji wish, whose screen is not built at all.
    NativeProxyBoothEditor::Open(R"({"id":"b2"})", "", "#tag");
    // Nothing is built during the calls themselves; the editor's hook runs later, while Told lets
    // time pass.
    EXPECT_EQ(opened, "");
    EXPECT_EQ(Told(booth), (Lines{".onOpening()", ".onOpened()"}));
    EXPECT_EQ(opened, "b1u1#tag");
    EXPECT_EQ(Popup::PopupCount(), 1);
    EXPECT_FALSE(Popup::ActivePopup()->NativeProxyBackKeyDownDisable);

    Popup::CloseAll();
    EXPECT_EQ(Told(booth), (Lines{".onClosing()", ".onClosed()"}));
}

TEST_F(ScreensTest, TheShellHearsOfScreensThatDontOpen) {
    const Lines closed{".onClosing()", ".onClosed()"};
    *NativeProxyEmoji::Maker = {};
    // Even without a maker the shell gets the closing pair, with no opening before it, so it isn't
    // left waiting for a screen.
    NativeProxyEmoji::Open();
    EXPECT_EQ(Told(emoji), closed);
    *NativeProxyARCamera::Gallery = [](const std::string& path, const std::string&, auto answer) {
        // A null screen is how the gallery says that it can't show the file.
        answer(path == "photo.png" ? Screen("editor") : nullptr);
    };
    for (const char* path : {"", "text.txt"}) {
        NativeProxyARCamera::OpenGallery(path, "");
        EXPECT_EQ(Told(camera), closed) << path;
    }
    NativeProxyARCamera::OpenGallery("photo.png", "");
    EXPECT_EQ(Told(camera), (Lines{".onOpening()", ".onOpened()"}));
}

TEST_F(ScreensTest, AScreenThatTheUserKeepsIsNotToldClosed) {
    *NativeProxyEmoji::Maker = [this]() -> Popup* {
        auto& object = engine::SceneObject::Create("Draft", canvas);
        object.Add<QuveloDissolveAnimation>().destroyWhenHide = true;
        return &object.Add<Draft>();
    };
    NativeProxyEmoji::Open();
    EXPECT_EQ(Told(emoji), (Lines{".onOpening()", ".onOpened()"}));
    auto answer = [this](bool isSure) {
        NativeProxyEmoji::Open();
        // By now the draft has led to a question, which is the active popup. The cast to a
        // reference throws if something else is on top.
        world.Run(1);
        auto& question = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
        isSure ? question.OnOk() : question.OnCancel();
        world.Run(1);
        return Told(emoji);
    };
    // On cancel the draft stays and the new wish is dropped, so the shell hears nothing. On OK the
    // old screen is reported closed before the new one is reported opening.
    EXPECT_EQ(answer(false), Lines());
    EXPECT_EQ(answer(true), (Lines{".onClosing()", ".onClosed()", ".onOpening()", ".onOpened()"}));
}

TEST_F(ScreensTest, APhotoIsMadeSmallBeforeItBecomesAnAvatar) {
    const std::string generator = "charactergenerator.NativeProxyCharacterGenerator";
    auto path = world.Folder() / "photo.png";
    ASSERT_TRUE(engine::Files::Write(path, engine::EncodePng(engine::Image(1000, 2000))));
    auto create = [&](const std::string& file) {
        NativeProxyCharacterGenerator::CreateCharacter(file, true);
        return Told(generator);
    };
    const Lines failed{".onCreateCharacterCompleted(false,null)"};
    *NativeProxyCharacterGenerator::OnGenerate = {};
    EXPECT_EQ(create(path), failed) << "nobody can do it";
    *NativeProxyCharacterGenerator::OnGenerate = [](const engine::Image& photo, bool isMale,
                                                    const auto& completed) {
        EXPECT_TRUE(isMale);
        completed(true, std::to_string(photo.width) + "x" + std::to_string(photo.height));
    };
    // The longer side is brought down to 1000 and the ratio is kept: 1000x2000 becomes 500x1000.
    EXPECT_EQ(create(path), Lines{R"(.onCreateCharacterCompleted(true,"500x1000"))"});
    // The shell fails while it receives a successful answer. Treating that as a failed generation
    // would send a second answer for the same request.
    world.shell.Answer("onCreateCharacterCompleted", [](auto) -> engine::ShellValue {
        throw engine::ShellError("the editor has closed");
    });
    EXPECT_EQ(create(path).size(), 1U) << "no second answer";
    world.shell.Answer("onCreateCharacterCompleted", engine::ShellValue());
    // An empty path fails without a log line, whereas a missing file is logged by its name.
    EXPECT_EQ(create(""), failed);
    world.Expect("missing.png");
    EXPECT_EQ(create("missing.png"), failed);
}

}  // namespace
