/*
 * Runs widgets in a small world and compares what they show with what was set, touched or dragged.
 * The fixture holds a canvas on which Box places objects. Tests press and move fingers through
 * engine::Input and then step the world, because drags, watchers and turning pages get on only
 * with its frames. Where an expectation follows a call without a step, the widget has to act at
 * once.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/screen/NavigationBar.h"
#include "module/QUVELO.GUI/screen/QuveloNavigationBarAnimation.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO.GUI/screen/QuveloText.h"
#include "module/QUVELO.GUI/shapes/MeshImage.h"
#include "module/QUVELO.GUI/shapes/QuadUtils.h"
#include "module/QUVELO.GUI/widgets/ChatBubbleView.h"
#include "module/QUVELO.GUI/widgets/ConstraintSizeFitter.h"
#include "module/QUVELO.GUI/widgets/ImageButton.h"
#include "module/QUVELO.GUI/widgets/LayoutElementWithPadding.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/QUVELO.GUI/widgets/QuveloInputField.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/QUVELO.GUI/widgets/ToggleDecorators.h"
#include "module/QUVELO.GUI/widgets/UiObserver.h"

class TestPageView : public SwipeablePageView<int> {};
// Item i holds first + 10 * i, so a value tells which page is shown. GetData also answers for -1
// and count, which the views beside the end pages are bound to; only IsValidIndex knows the ends.
class TestPager : public SwipeablePage<int> {
public:
    int count = 5;
    int first = 0;

protected:
    int GetData(int index) override { return first + index * 10; }
    bool IsValidIndex(int index) override { return index >= 0 && index < count; }
};
class TestObserver : public UiObserver {
public:
    std::string told;

protected:
    // Anything but white is written as black, also the dark grey that the observer really hands
    // out.
    void OnChangedUi(bool isDark, engine::Color color) override {
        told += isDark ? "dark" : "light";
        told += color == white ? " white;" : " black;";
    }
};
ENGINE_COMPONENT(TestObserver, "TestObserver")
ENGINE_COMPONENT(TestPageView, "TestPageView")
ENGINE_COMPONENT(TestPager, "TestPager")

namespace {

using engine::SceneObject;
using engine::UiRect;

class WidgetsTest : public testing::Test {
protected:
    // With no design size a pixel of the finger is one unit of the page, which the places expected
    // below rely on.
    WidgetsTest() { canvas.Add<engine::Canvas>().design = {0, 0}; }
    SceneObject& Box(const std::string& name, engine::Rect rect) {
        auto& box = SceneObject::Create(name, canvas);
        UiRect::Of(box).SetForm(
            {{0, 0}, {0, 0}, {0, 0}, {rect.x, rect.y}, {rect.width, rect.height}});
        return box;
    }
    /// A row of pages, as wide as itself.
    TestPager& Pager() {
        auto& object = Box("Pager", {0, 0, 400, 300});
        object.Add<engine::Picture>();
        auto& view = Box("View", {});
        // The fields are set in the function given to Add, because OnCreate already copies the
        // template and does nothing without one.
        auto& pager = object.Add<TestPager>([&](TestPager& made) {
            made.swipePageViewTemplate = view.Add<TestPageView>();
            made.direction = SwipeablePageBase::Axis::Horizontal;
        });
        world.Step();
        return pager;
    }
    engine::TestWorld world;
    SceneObject& canvas = world.Create("Canvas");
};

TEST_F(WidgetsTest, PagesTurnWithTheFinger) {
    auto& view = Box("View", {});
    view.Add<engine::Picture>();
    auto& pattern = view.Add<TestPageView>();
    auto& object = Box("Pager", {0, 0, 400, 300});
    object.Add<engine::Picture>();
    auto& pager = object.Add<TestPager>([&](TestPager& made) {
        made.swipePageViewTemplate = pattern;
        made.direction = SwipeablePageBase::Axis::Horizontal;
    });
    auto shown = [&pager] { return dynamic_cast<TestPageView&>(*pager.ActivePage()).Data(); };
    world.Step();
    EXPECT_EQ(shown(), 0);
    // 200 of 400 units is 0.5 of a page and more than turnsFrom, so it turns. A horizontal page
    // moved to the left brings the next one. The rest takes 0.15 seconds, well within the run.
    world.Drag({300, 100}, {100, 100}, 0.3);
    world.Run(0.5);
    EXPECT_EQ(pager.CurrentPageIndex(), 1);
    EXPECT_EQ(shown(), 10);
    // Too little, and slowly, though a pause has left the game's clock behind.
    world.Step(5);
    // 80 units are 0.2 of a page, below the 0.3 that a turn needs, and half a second is too long
    // for a flick. So the page goes back.
    world.Drag({300, 100}, {220, 100}, 0.5);
    world.Run(0.5);
    EXPECT_EQ(shown(), 10);
    EXPECT_EQ(UiRect::Of(pager.ActivePage()->Object()).Position().x, 0);
    // Just enough: it is pulled from where the finger has set out.
    engine::Input::Press(0, {300, 100});
    for (float x : {300, 280, 160}) {
        engine::Input::Move(0, {x, 100});
        world.Step();
    }
    // The finger is 140 units from its start, 0.35 of a page. Holding it for half a second rules
    // out a flick, so the way alone must turn the page.
    world.Run(0.5);
    engine::Input::Release(0);
    world.Run(0.5);
    EXPECT_EQ(shown(), 20);
    pager.SetCurrentPageIndex(4);
    // Far enough with 250 units, but index 5 is not valid and the pager doesn't loop, so the page
    // comes back.
    world.Drag({300, 100}, {50, 100}, 0.3);
    world.Run(0.5);
    EXPECT_EQ(shown(), 40);
    // A call is not held at the end as a finger is: 4 goes on to 0, and PrevPage goes from 0 back
    // to 4.
    pager.NextPage();
    world.Run(0.5);
    EXPECT_EQ(shown(), 0);
    pager.PrevPage();
    world.Run(0.5);
    EXPECT_EQ(shown(), 40);
    // Without padding there are three views and no extra one. The template lies on the canvas and
    // isn't counted.
    EXPECT_EQ(object.ChildCount(), 3U);
    // Another category has more pages.
    pager.count = 7;
    // The same drag that was stopped on page 4 now finds index 5 valid and turns.
    world.Drag({300, 100}, {100, 100}, 0.3);
    world.Run(0.5);
    EXPECT_EQ(shown(), 50);
    // The next finger comes elsewhere, before the page has turned.
    world.Drag({100, 100}, {300, 100}, 0.3);
    // This finger goes down while the page still turns. Until that ends its start moves along with
    // it, so the 20 units to 120 don't count.
    engine::Input::Press(0, {100, 100});
    world.Step();
    engine::Input::Move(0, {120, 100});
    world.Step();
    world.Run(0.5);
    engine::Input::Move(0, {150, 100});
    world.Step();
    auto place = [&pager] { return UiRect::Of(pager.ActivePage()->Object()).Position().x; };
    EXPECT_EQ(shown(), 40);
    // 150 - 120 = 30: only what the finger moved after the turn pulls the page.
    EXPECT_NEAR(place(), 30, 0.01);
    // Another one takes the page over where it is.
    engine::Input::Press(1, {300, 100});
    world.Step();
    engine::Input::Move(1, {280, 100});
    world.Step();
    // The page stood at 30 when the second finger came, so its start of 300 counts as 270, and 280
    // - 270 = 10.
    EXPECT_NEAR(place(), 10, 0.01);
    // The first finger no longer owns the page and its 250 changes nothing. The second gives 260 -
    // 270 = -10.
    engine::Input::Move(0, {250, 100});
    engine::Input::Move(1, {260, 100});
    world.Step();
    EXPECT_NEAR(place(), -10, 0.01);
    engine::Input::Release(0);
    engine::Input::Release(1);
    world.Run(0.5);
    // Other contents come while it turns.
    pager.NextPage();
    world.Run(0.1);
    // Set in the middle of a turn, this must end it. If the turn went on, it would lead to page 1
    // and show 10.
    pager.SetCurrentPageIndex(0);
    world.Run(0.5);
    EXPECT_EQ(shown(), 0);
    EXPECT_EQ(place(), 0);
}

/// One turns a page, the other scrolls the list in which the pager lies.
TEST_F(WidgetsTest, TwoFingersLeaveNoPageHalfTurned) {
    auto& window = Box("Window", {0, 0, 400, 600});
    auto& list = SceneObject::Create("List", window);
    // The list is 2000 high in a window of 600, so it can scroll. The pager at its top covers
    // heights 300 to 600 of the window, and both fingers start inside it.
    UiRect::Of(list).SetForm({{0, 1}, {1, 1}, {0.5F, 1}, {0, 0}, {0, 2000}});
    auto& scroll = window.Add<engine::ScrollView>(
        [&list](engine::ScrollView& made) { made.content = UiRect::Of(list); });
    auto& object = SceneObject::Create("Pager", list);
    UiRect::Of(object).SetForm({{0, 1}, {0, 1}, {0, 1}, {0, 0}, {400, 300}});
    object.Add<engine::Picture>();
    auto& view = Box("View", {});
    auto& pager = object.Add<TestPager>([&view](TestPager& made) {
        made.swipePageViewTemplate = view.Add<TestPageView>();
        made.direction = SwipeablePageBase::Axis::Horizontal;
    });
    world.Step();
    const engine::Vector2 aside(-100, 0);
    const engine::Vector2 up(0, 60);
    // Both orders are tried. When the sideways finger comes first, the one that moves up takes
    // over the pulled page. When the upward one comes first, it goes to the list, and the second
    // pulls the page.
    for (auto [first, second] : {std::pair(aside, up), {up, aside}}) {
        const engine::Vector2 from(250, 450);
        for (auto [finger, way] : {std::pair(0, first), {1, second}}) {
            engine::Input::Press(finger, from);
            world.Step();
            for (float share : {0.5F, 1.0F}) {
                engine::Input::Move(finger, from + way * share);
                world.Step();
            }
        }
        // The finger that owns the page is the last to leave in both rounds, so the first release
        // must not settle the page or leave the list dragging.
        engine::Input::Release(0);
        world.Step();
        engine::Input::Release(1);
        world.Run(1);
        EXPECT_EQ(UiRect::Of(pager.ActivePage()->Object()).Position().x, 0);
        EXPECT_FALSE(scroll.Dragging());
    }
}

TEST_F(WidgetsTest, NoPageOfFormerContentsComesBack) {
    auto& view = Box("View", {});
    auto& pager = Box("Pager", {0, 0, 400, 300}).Add<TestPager>([&](TestPager& made) {
        made.swipePageViewTemplate = view.Add<TestPageView>();
        made.direction = SwipeablePageBase::Axis::Horizontal;
        // Padding gives the pager its fourth view, which this test is about.
        made.padding = 40;
    });
    world.Step();
    auto turn = [&](bool isNext) {
        isNext ? pager.NextPage() : pager.PrevPage();
        world.Run(0.5);
        return dynamic_cast<TestPageView&>(*pager.ActivePage()).Data();
    };
    turn(true);
    // After two turns the views hold pages 1, 2 and 3, and the extra view still holds page 0 with
    // the value 0.
    EXPECT_EQ(turn(true), 20);
    pager.first = 1;
    // The extra view must forget its index here. Otherwise it would count as bound to page 0, and
    // the last turn would bring back 0 instead of 1.
    pager.ForceReloadData();
    EXPECT_EQ(turn(false), 11);
    EXPECT_EQ(turn(false), 1);
}

TEST_F(WidgetsTest, APageStaysUnderTheFinger) {
    engine::Screen::SetSize(1500, 3248);
    // The screen is twice as wide and high as the design, so finger pixels and page units differ
    // here.
    canvas.Get<engine::Canvas>()->design = {750, 1624};
    TestPager& pager = Pager();
    engine::Input::Press(0, {600, 200});
    world.Step();
    engine::Input::Move(0, {580, 200});
    world.Step();
    engine::Input::Move(0, {380, 200});
    world.Step();
    // Two pixels are a unit there.
    EXPECT_EQ(UiRect::Of(pager.ActivePage()->Object()).Position().x, -110);
}

TEST_F(WidgetsTest, ASwipeTurnsThePageHoweverFewFramesSeeIt) {
    TestPager& pager = Pager();
    int page = 0;
    // 160 of 400 units is 0.4 of a page, enough in each round. The page is one further each time,
    // up to 3 of the 5.
    for (int frames : {1, 2, 20}) {
        engine::Input::Press(0, {300, 100});
        world.Step(0.02);
        for (int i = 1; i <= frames; ++i) {
            engine::Input::Move(0, {300 - 160 * float(i) / float(frames), 100});
            // The last move gets no step of its own, so it arrives together with the release. With
            // one frame that is the whole way, and OnDragEnd has to reckon it by itself.
            if (i < frames) world.Step(0.02);
        }
        engine::Input::Release(0);
        world.Run(0.5);
        EXPECT_EQ(pager.CurrentPageIndex(), ++page) << frames << " frames";
    }
}

TEST_F(WidgetsTest, DecoratorsFollowTheirToggle) {
    auto& object = Box("Toggle", {0, 0, 50, 50});
    auto& picture = object.Add<engine::Picture>();
    auto& toggle = object.Add<engine::Toggle>();
    auto& target = world.Create("Target");
    object.Add<ToggleStateColor>([](ToggleStateColor& made) {
        made.OnColor = {1, 0, 0, 1};
        made.OffColor = {0, 1, 0, 1};
        made.DisabledColor = {0, 0, 1, 1};
    });
    // Setting the target after Add is early enough, since this listener begins with OnStart in the
    // first step.
    object.Add<ToggleActivator>().Target = target;
    object.Add<ToggleTranslate>().OnPosition = {10, 0, 0};
    // Read before the first step. OffPosition is zero, so the start itself doesn't move the
    // object.
    float place = object.LocalPosition().x;
    world.Step();
    EXPECT_FALSE(target.Active());
    EXPECT_EQ(picture.color.g, 1);
    // Listeners hear of this at once; the two expectations below need no step.
    toggle.SetOn(true);
    EXPECT_TRUE(target.Active());
    EXPECT_EQ(object.LocalPosition().x, place + 10);
    // Changes the state without raising the event, so the activator keeps its target on though the
    // toggle is off.
    toggle.SetSilently(false);
    world.Step();
    // Only what watches has noticed.
    EXPECT_EQ(picture.color.g, 1);
    EXPECT_TRUE(target.Active());
    // The state stays off; only the second watch of ToggleStateColor can bring the blue.
    toggle.interactable = false;
    world.Step();
    EXPECT_EQ(picture.color.b, 1);
}

TEST_F(WidgetsTest, APictureThatIsAButtonShowsWhetherItIsOne) {
    auto& button = Box("Button", {0, 0, 50, 50}).Add<ImageButton>();
    bool isOn = false;
    int clicks = 0;
    button.onClick.Add(button, [&clicks] { ++clicks; });
    // The condition is asked again as the world runs, so turning isOn is enough and the button
    // isn't told.
    ObservableUIExtension::ObserveInteractable(button, [&isOn] { return isOn; });
    world.Run(0.1);
    EXPECT_EQ(button.color, button.disabledColor);
    // The touch hits the button, yet while it isn't interactable no click may be counted.
    world.Touch({25, 25});
    EXPECT_EQ(clicks, 0);
    isOn = true;
    world.Run(0.1);
    EXPECT_EQ(button.color, button.normalColor);
    world.Touch({25, 25});
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, TextsFollowValuesAndSizesFollowTexts) {
    int coins = 42;
    auto& label = Box("Text", {0, 0, 10, 40}).Add<QuveloText>();
    label.horizontalFit = true;
    label.padding = {10, 0};
    // The pattern holds a backslash and an n as two characters; the label must show a real line
    // break.
    ObservableUIExtension::ObserveText(label, [&coins] { return coins; }, "{0} coins\\nleft");
    world.Step();
    EXPECT_EQ(label.text, "42 coins\nleft");
    // The box was 10 wide and takes the text's width with 10 units of padding on each side.
    EXPECT_EQ(label.Rect().Width(), label.PreferredSize().x + 20);
    coins = 7;
    world.Step();
    EXPECT_EQ(label.text, "7 coins\nleft");

    auto& frame = Box("Frame", {0, 0, 200, 50});
    auto& border = frame.Add<RoundedRectangle>();
    auto& field = Box("Field", {0, 0, 200, 50}).Add<engine::TextField>();
    auto& clear = world.Create("Clear");
    auto& input = frame.Add<QuveloInputField>([&](QuveloInputField& made) {
        made.inputField = field;
        made.clearButton = clear;
    });
    world.Step();
    // There is nothing to clear in an empty field, so the button is hidden until a text is set.
    EXPECT_FALSE(clear.Active());
    input.SetText("abc");
    input.SetValidationResult(false);
    world.Step();
    EXPECT_TRUE(clear.Active());
    EXPECT_EQ(border.borderColor, input.invalidColor);
    input.TextClear();
    world.Step();
    // Clearing the text also takes back the failed validation, without another call of
    // SetValidationResult.
    EXPECT_EQ(border.borderColor, input.validColor);
}

TEST_F(WidgetsTest, ABarReachesTheScreensEdge) {
    engine::Screen::SetSize(750, 1624);
    engine::Screen::SetMargins({0, 0, 0, 88});
    world.Step();
    QuveloScreen::SetSize({750, 1624});
    world.Run(0.1);
    auto& object = Box("Bar", {0, 0, 0, 120});
    auto& bar = object.Add<NavigationBar>();
    auto& animation = object.Add<QuveloNavigationBarAnimation>();
    const auto& vertices = bar.Mesh(1).parts[0].vertices;
    // The mesh reaches over the margin of 88 and half a unit further.
    EXPECT_EQ(vertices[1].position.y, 88.5F);
    animation.Show();
    // Show sets out from fully hidden: the height of 120 and the margin of 88 make 208. After the
    // run the bar is at its place.
    EXPECT_EQ(bar.Rect().Position().y, 208);
    world.Run(0.4);
    EXPECT_EQ(bar.Rect().Position().y, 0);
}

TEST_F(WidgetsTest, AMeshIsStretchedOverItsRectangle) {
    auto& image = Box("Image", {0, 0, 200, 100}).Add<MeshImage>();
    // Without a mesh a plain quad of four corners is drawn.
    EXPECT_EQ(image.Mesh(1).parts[0].vertices.size(), 4U);
    engine::Geometry geometry;
    geometry.positions = {{0, 0, 0}, {0.5F, 1, 0}, {1, 1, 0.5F}};
    geometry.parts = {{0, 1, 2}};
    image.mesh = engine::Make<engine::Mesh>(geometry);
    const engine::UiMesh::Part& part = image.Mesh(1).parts[0];
    // Positions from 0 to 1 are multiplied by the size of 200 by 100, while the depth of 0.5 is
    // kept.
    EXPECT_EQ(part.vertices[2].position, engine::Vector3(200, 100, 0.5F));
    // The triangle's corners come in the opposite order.
    EXPECT_EQ(part.indices, (std::vector<uint32_t>{2, 1, 0}));
}

TEST_F(WidgetsTest, ARectangleFitsWithinItsLimits) {
    using VezeZurozu::Net::ConstraintSizeFitter;
    auto& box = Box("Box", {0, 0, 10, 10});
    box.Add<engine::LayoutElement>().preferred = {700, 500};
    auto& fitter = box.Add<ConstraintSizeFitter>();
    fitter.heightMin = 100;
    fitter.heightMax = 300;
    fitter.height = true;
    world.Step();
    // The preferred height of 500 is cut to the limit of 300; the width has no limit set and stays
    // at 700.
    EXPECT_EQ(UiRect::Of(box).Size(), engine::Vector2(700, 300));

    engine::Screen::SetMargins({0, 20.2F, 0, 33.7F});
    auto& bar = Box("Bar", {0, 0, 10, 10});
    auto& element = bar.Add<engine::LayoutElement>();
    bar.Add<VezeZurozu::Net::LayoutElementWithPadding>([](auto& made) {
        made.top = made.bottom = true;
        made.minHeight = 100;
    });
    world.Run(0.1);
    QuveloScreen::SetSize({float(engine::Screen::Width()), float(engine::Screen::Height())});
    world.Run(0.1);
    // 100 + 20.2 + 33.7 is 153.9, and the fraction must not show in the result.
    EXPECT_EQ(element.preferred.y, 153);
}

TEST_F(WidgetsTest, ABubbleIsSeenWhileItIsVisibleAndSaysSomething) {
    auto& object = Box("Bubble", {0, 0, 10, 10});
    auto& bubble = object.Add<VezeZurozu::Net::ChatBubbleView>();
    bubble.messageText = object.Add<engine::Label>();
    bubble.SetVisible(true);
    // Visible but without a message, the bubble stays hidden.
    EXPECT_FALSE(object.Active());
    bubble.Show("Hi");
    bubble.SetVisible(false);
    EXPECT_FALSE(object.Active());
    // Hiding must not lose the message: it is back without another Show.
    bubble.SetVisible(true);
    EXPECT_TRUE(object.Active());
    EXPECT_EQ(bubble.messageText->text, "Hi");
}

TEST_F(WidgetsTest, GroundsAreLightWhereTheirTextsAreDark) {
    auto& text = world.Create().Add<TestObserver>();
    auto& ground = world.Create().Add<TestObserver>();
    // Set after Add, which is early enough because the flag is read at each notice.
    ground.isBackground = true;
    UiObserver::Notify(true);
    UiObserver::Notify(false);
    EXPECT_EQ(text.told, "dark white;light black;");
    // On a dark screen the ground hears light, but both get white, the colour of what stands on
    // the ground.
    EXPECT_EQ(ground.told, "light white;dark black;");
}

TEST(QuadUtils, TurnAndHang) {
    using ExternalAssets::SourceScripts::Utilities::QuadUtils;
    auto turned =
        QuadUtils::GetBillboardRotatedQuad({5, 5}, glm::half_pi<float>(), {2, 1}, {}, {0, 0, 1, 1});
    // The first corner lies at (-2, -1) from the centre. A quarter turn makes that (1, -2), and
    // with the centre at (5, 5) it is (6, 3).
    EXPECT_NEAR(turned[0].position.x, 6, 1e-5);
    EXPECT_NEAR(turned[0].position.y, 3, 1e-5);
    EXPECT_EQ(turned[2].uv, engine::Vector4(1, 1, 0, 0));
    auto hanging = QuadUtils::GenerateModel(4, 3, 2, {}, {0, 0, 1, 0.5F});
    // Half of the 4 lies to the left, which gives -2; 3 times 2 hangs down, which gives -6.
    EXPECT_EQ(hanging[0].position, engine::Vector3(-2, -6, 0));
    EXPECT_EQ(hanging[2].uv, engine::Vector4(0, 0.5F, 0, 0));
}

}  // namespace
