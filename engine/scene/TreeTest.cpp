/*
 * Builds a small screen with a label and a switched-off button and checks what WriteTree and
 * WriteScenes tell about it.
 */
#include "engine/scene/Tree.h"

#include <gtest/gtest.h>

#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

TEST(Tree, TellsWhereThingsAreAndWhatIsSpecialAboutThem) {
    TestWorld world;
    SceneObject& screen = world.Create("Screen");
    screen.Add<Canvas>();
    SceneObject& go = SceneObject::Create("Go", screen);
    go.Add<Label>([](Label& label) { label.text = "Go!"; });
    // The button and then its whole object are switched off, so that both `enabled` and `active`
    // have to be written.
    go.Add<Button>().SetEnabled(false);
    go.SetActive(false);
    Json tree = WriteTree(screen);
    const Json& found = tree["children"][0];
    EXPECT_EQ(found["path"].Text(), "/Screen/Go");
    EXPECT_FALSE(found["active"].AsBool(true));
    std::string label;
    for (const Json& component : found["components"]) {
        if (component["type"].Text() == "Label") label = component.Write();
        if (component["type"].Text() == "Button") EXPECT_FALSE(component["enabled"].AsBool(true));
    }
    // The whole text is compared, so one more field that is as in a new label would fail here.
    EXPECT_EQ(label, R"({"type":"Label","text":"Go!"})");
    EXPECT_TRUE(WriteScenes()[Scenes::Active().Name()].Write().contains("/Screen/Go"));
}

}  // namespace
}  // namespace engine
