/*
 * Tests BlendShapeLandmarkController with drags over a screen of 400 by 400 pixels. The fixture
 * builds a small face mesh, a camera, a slider and the editor; the tests drag handles or turn the
 * face, then read the handles' places, the shape weights, the slider or the focused index. Half
 * the screen, 200 pixels, is the unit: a drag over it changes a weight by 1. The handles follow a
 * turn or new definitions in a step of the world, so the tests step it before they read them.
 */
#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/app/studio/face/BlendShapeLandmarkController.h"

namespace {

using Definition = BlendShapeControllerDefinition;

/// A camera before a triangle that stands for a face, and the editor over it.
class LandmarkTest : public testing::Test {
protected:
    LandmarkTest() {
        engine::Screen::SetSize(400, 400);
        world.Step();
        canvas.Add<engine::Canvas>().design = {0, 0};
        auto& eye = world.Create("Eye");
        eye.SetLocalPosition({0, 0, 1});
        // Turned half round, the camera sees the face's positive x on the left of the screen. Half
        // the picture's height is 1 for 200 pixels, so x = 0.5 is seen at 200 - 0.5 * 200 = 100.
        eye.SetLocalRotation(engine::Quaternion(engine::Vector3(0, glm::pi<float>(), 0)));
        auto& camera = eye.Add<engine::Camera>();
        camera.orthographic = true;
        camera.orthographicSize = 1;
        camera.forcedAspect = 1;

        engine::Geometry geometry;
        // The fourth vertex is in no triangle; it lies at the mirror image of the first, at pixel
        // 300.
        geometry.positions = {{0.5F, 0, 0}, {0, 1, 0}, {0, -1, 0}, {-0.5F, 0, 0}};
        geometry.parts = {{0, 1, 2}};
        model.mesh = engine::Make<engine::Mesh>(geometry);
        // The order gives the indices that the tests use: 0 is wide, 1 narrow, 2 high. The
        // definitions name them without the prefix.
        for (const char* name : {"face.wide", "face.narrow", "face.high"}) {
            model.mesh->AddShape({name, {0}, {{0, 0.1F, 0}}, {}, {}});
        }
        editor = object.Add<BlendShapeLandmarkController>([&](BlendShapeLandmarkController& made) {
            made.targetCamera = camera;
            made.Target = model;
            made.blendShapePrefix = "face.";
            made.horizontalSlider = slider;
            made.definition = engine::Make<Definition>();
            made.definition->definitions = {
                {.mirror = true, .up = "high", .left = "narrow", .right = "wide"},
                {.vertexIndex = 1, .visibleMask = Definition::VisibleMask::Front},
                {.visibleMask = Definition::VisibleMask::Side},
            };
        });
        engine::UiRect::Of(object).Fill();
        world.Run(0.1);
    }
    /// Their places from left to right, in pixels.
    std::vector<int> Handles() {
        std::vector<int> places;
        for (const auto& child : object.Children()) {
            if (child->Active())
                places.push_back(int(std::lround(engine::UiRect::Of(*child).Position().x)));
        }
        std::ranges::sort(places);
        return places;
    }
    void Turn(float degrees) {
        model.Object().SetLocalRotation(
            engine::Quaternion(engine::Vector3(0, glm::radians(degrees), 0)));
        world.Step();
    }
    std::vector<float> Weights() {
        return {model.ShapeWeight(0), model.ShapeWeight(1), model.ShapeWeight(2)};
    }

    // Members are initialized in the order of their declaration, so the world must come first: the
    // objects below are created in it.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
    engine::SceneObject& object = engine::SceneObject::Create("Editor", canvas);
    engine::Slider& slider = engine::SceneObject::Create("Slider", canvas).Add<engine::Slider>();
    engine::SkinnedModel& model = world.Create("Face").Add<engine::SkinnedModel>();
    engine::Ref<BlendShapeLandmarkController> editor;
};

TEST_F(LandmarkTest, HandlesSitOnWhatIsSeen) {
    EXPECT_EQ(Handles(), (std::vector<int>{100, 200, 300}));
    Turn(50);
    EXPECT_EQ(Handles().size(), 2U);
    Turn(-50);
    EXPECT_EQ(Handles().size(), 1U);
    editor->definition = nullptr;
    world.Step();
    EXPECT_EQ(Handles().size(), 0U);
}

TEST_F(LandmarkTest, ADragTradesOneShapeForItsOpposite) {
    int changes = 0;
    editor->LandmarkChanged.Add(engine::Always(), [&changes] { ++changes; });
    world.Drag({100, 200}, {140, 220}, 0.2);
    // A fifth of the half screen, to the right and up.
    EXPECT_NEAR(model.ShapeWeight(0), 0.2F, 1e-5);
    EXPECT_NEAR(model.ShapeWeight(2), 0.1F, 1e-5);
    // The slider spans both shapes with neither at 0.5, so wide at 0.2 gives 0.5 + 0.2 / 2 = 0.6.
    EXPECT_NEAR(slider.value, 0.6F, 1e-5);
    EXPECT_EQ(changes, 1);
    // On the other side of the face the directions are mirrored, and nothing grows beyond the whole.
    world.Drag({300, 200}, {399, 200}, 0.2);
    // 99 pixels are 0.495 towards narrow. The first 0.2 of it takes wide back to 0, and 0.295 is
    // left.
    EXPECT_NEAR(model.ShapeWeight(1), 0.295F, 1e-5);
    world.Drag({300, 200}, {0, 200}, 0.2);
    // 300 pixels are 1.5 towards wide: 0.295 takes narrow away, and the other 1.205 is held at 1.
    // The weight of high is compared with itself, so only the pair counts here.
    EXPECT_EQ(Weights(), (std::vector<float>{1, 0, model.ShapeWeight(2)}));
    slider.SetValue(0.75F);
    EXPECT_EQ(Weights(), (std::vector<float>{0.5F, 0, model.ShapeWeight(2)}));
    editor->Reset(false);
    EXPECT_EQ(Weights(), (std::vector<float>{0, 0, 0}));
}

TEST_F(LandmarkTest, TheHandleThatTheSlidersBelongToStaysMarkedAsTheFaceTurns) {
    // The second of two handles that do the same, then the only one of them that is seen.
    world.Drag({300, 200}, {310, 200});
    EXPECT_EQ(editor->focusedIndex, 1);
    Turn(50);
    EXPECT_EQ(editor->focusedIndex, 0);
    Turn(0);
    EXPECT_EQ(editor->focusedIndex, 1);
    editor->SetSliderActive(false);
    world.Step();
    EXPECT_EQ(editor->focusedIndex, -1);
}

TEST_F(LandmarkTest, AFingerTakesTheNearestOfHandlesThatLieClose) {
    editor->definition->definitions = {{.up = "high"},
                                       {.left = "narrow", .right = "wide", .offsetX = -0.15F}};
    world.Step();
    // The offset of -0.15 moves the second handle from x = 0.5 to 0.35, which is pixel 130. The
    // drags below start at 112 and 118, on either side of the middle at 115.
    EXPECT_EQ(Handles(), (std::vector<int>{100, 130}));
    world.Drag({112, 200}, {112, 230}, 0.1);
    EXPECT_GT(model.ShapeWeight(2), 0);
    world.Drag({118, 200}, {148, 200}, 0.1);
    EXPECT_GT(model.ShapeWeight(0), 0);
}

TEST_F(LandmarkTest, ASecondFingerDoesNotTakeTheFirstOnesHandle) {
    engine::Input::Press(0, {100, 200});
    world.Step();
    engine::Input::Press(1, {300, 200});
    world.Step();
    engine::Input::Move(0, {140, 200});
    world.Step();
    // The first finger's 40 pixels of 200 still go to its own handle, while the second finger
    // rests on the other.
    EXPECT_NEAR(model.ShapeWeight(0), 0.2F, 1e-5);
    EXPECT_EQ(model.ShapeWeight(1), 0);
}

}  // namespace
