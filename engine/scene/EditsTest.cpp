/*
 * Checks that living objects follow their template files while these are edited. The fixture
 * points the resources at the test world's folder and begins the edits before anything is loaded,
 * since only files read after that are watched. Each test writes templates, makes objects of them,
 * writes the files anew and compares the objects after Take.
 */
#include "engine/scene/Edits.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

class EditsTest : public testing::Test {
protected:
    EditsTest() {
        Resources::SetFolder(world.Folder());
        Edits::Begin();
    }
    /// Each time later than before, however quick the test is.
    void Write(const std::string& name, std::string_view text) {
        auto file = world.Folder() / (name + ".template");
        ASSERT_TRUE(Files::Write(file, text));
        // Edits see a change by a different write time alone, and two quick writings could share
        // one; so the clock is moved on by a whole second for each.
        std::filesystem::last_write_time(file, time_ += std::chrono::seconds(1));
    }
    std::vector<std::string> Take() {
        world.Run(1);
        return Edits::Take();
    }

    TestWorld world;

private:
    std::filesystem::file_time_type time_ = std::filesystem::file_time_type::clock::now();
};

constexpr std::string_view button =
    R"({"name": "Button", "rect": {"at": [0, 0], "size": [200, 80]}, "children": [
    {"name": "Text", "rect": {"at": [0, 0]}, "components": [{"type": "Label", "text": "OK", "size": 30}]}]})";
// Differs from the first text in four places: the button's position and width, the text's position
// (0 to 7) and its size (30 to 40). The label's text is the same in both.
constexpr std::string_view moved =
    R"({"name": "Button", "rect": {"at": [0, 50], "size": [300, 80]}, "children": [
    {"name": "Text", "rect": {"at": [7, 0]}, "components": [{"type": "Label", "text": "OK", "size": 40}]}]})";

TEST_F(EditsTest, WhoeverMovesAButtonSeesItMove) {
    Write("Button", button);
    Write("Box", R"({"name": "Box", "children": [
        {"from": "Button", "name": "Yes", "rect": {"at": [0, -300]}, "set": {"Text#Label.size": 20}}]})");
    SceneObject& alone = Instantiate(*Resources::Load<Template>("Button"));
    SceneObject& box = Instantiate(*Resources::Load<Template>("Box"));
    // Now differs from the "OK" in the file, to show later that a value which didn't change
    // between the two texts isn't written back.
    alone.Child(0).Get<Label>()->text = "Buy";
    // Nothing was written since loading, so no file has a new time.
    EXPECT_TRUE(Take().empty());

    Write("Button", moved);
    // Two objects come from the file, but there is one line for each changed file.
    EXPECT_EQ(Take().size(), 1U);
    EXPECT_EQ(UiRect::Of(alone).Position(), Vector2(0, 50));
    EXPECT_EQ(UiRect::Of(alone).Size(), Vector2(300, 80));
    EXPECT_EQ(UiRect::Of(alone.Child(0)).Position(), Vector2(7, 0));
    EXPECT_EQ(alone.Child(0).Get<Label>()->size, 40);
    EXPECT_EQ(alone.Child(0).Get<Label>()->text, "Buy") << "what code has set stays";
    // What the box says of its own button counts more.
    SceneObject& yes = box.Child(0);
    EXPECT_EQ(UiRect::Of(yes).Position(), Vector2(0, -300));
    // The box gives only "at" for its button, so the width of 300 comes through from the button's
    // own file.
    EXPECT_EQ(UiRect::Of(yes).Size(), Vector2(300, 80));
    // The "set" of the box says 20, which wins over both the old 30 and the new 40.
    EXPECT_EQ(yes.Child(0).Get<Label>()->size, 20);
}

TEST_F(EditsTest, AHalfWrittenFileWaitsForItsRestAndNewChildrenForTheNextOpening) {
    Write("Button", button);
    auto held = Resources::Load<Template>("Button");
    SceneObject& living = Instantiate(*held);
    // The first 100 characters end in the middle of the child, so this is no complete JSON and the
    // living button stays where it was.
    Write("Button", moved.substr(0, 100));
    EXPECT_FALSE(Take()[0].ends_with("is taken"));
    EXPECT_EQ(UiRect::Of(living).Position(), Vector2(0, 0));
    Write(
        "Button",
        R"({"name": "Button", "rect": {"at": [9, 0]}, "children": [{"name": "New"}, {"name": "Text"}]})");
    // The root's new position can be given to the living object, but the added child can't: only
    // what is instantiated afterwards has both children.
    EXPECT_TRUE(Take()[0].contains("opened anew"));
    EXPECT_EQ(UiRect::Of(living).Position(), Vector2(9, 0));
    EXPECT_EQ(Instantiate(*Resources::Load<Template>("Button")).ChildCount(), 2U);
    Write("Button", R"({"name": "Button", "children": [{"name": "New"}, {"name": "Text"}]})");
    EXPECT_TRUE(Take()[0].contains("without \"rect\""));
}

}  // namespace
}  // namespace engine
