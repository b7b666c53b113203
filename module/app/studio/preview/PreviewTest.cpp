#include "engine/assets/Resources.h"
#include "module/app/studio/preview/CharacterInputController.h"
#include "module/app/studio/preview/QuveloExtension.h"
#include "module/app/studio/testing/AvatarTest.h"

namespace {

using Quvelo::QuveloMetadata;

class PreviewTest : public AvatarTest {};

TEST_F(PreviewTest, OnlyADragThatBeginsOnTheAvatarTurnsIt) {
    auto& panel =
        engine::Instantiate(*engine::Resources::Load<engine::Template>("studio/parts/AvatarPanel"),
                            QuveloApplication::Instance()->sharedCanvas.Get());
    int clicks = 0;
    panel.Get<CharacterInputController>()->clicked.Add(panel, [&clicks] { ++clicks; });
    world.Run(0.2);
    auto angle = [this] { return std::lround(Avatar().Object().LocalAngles().y); };
    float width = float(engine::Screen::Width());
    engine::Vector2 middle{width / 2, float(engine::Screen::Height()) / 2};
    engine::Vector2 beside{20, middle.y};

    world.Drag(middle, {middle.x + width / 4, middle.y});
    EXPECT_EQ(angle(), -45);
    world.Drag(beside, middle);
    EXPECT_EQ(angle(), -45);
    world.Touch(beside);
    EXPECT_EQ(clicks, 0);
    world.Touch(middle);
    EXPECT_EQ(clicks, 1);
}

TEST(QuveloExtension, TellsWhatHasChanged) {
    QuveloMetadata before;
    before.SetColor(QuveloPropertyFlag::Hair, "F0A186");
    QuveloMetadata after = before;
    after.SetColor(QuveloPropertyFlag::Hair, "f0a186ff");
    EXPECT_TRUE(QuveloExtension::GetChangedProperties(before, after).empty());
    after.SetColor(QuveloPropertyFlag::Hair, "F0A187");
    after.Set(QuveloPropertyFlag::Lips, "@LIP_01");
    EXPECT_EQ(QuveloExtension::GetChangedProperties(before, after),
              (std::vector<std::string>{"Lips", "Hair"}));

    EXPECT_FALSE(QuveloExtension::IsDeformChanged({}, {{.name = "head"}, {.scaleX = 2}}));
    EXPECT_TRUE(QuveloExtension::IsDeformChanged({}, {{.name = "head", .scaleX = 1.01F}}));
    EXPECT_TRUE(QuveloExtension::IsDeformChanged({{.name = "head", .scaleX = 1.01F}}, {}));
}

}  // namespace
