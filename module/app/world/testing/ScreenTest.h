#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

namespace QuveloWorld {

/// For tests: the screen of a room over a plain ground, in English, without a room.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        auto& ground = world.Create("Ground");
        ground.Add<engine::Canvas>().order = -1;
        auto& sky = ground.Add<engine::Picture>();
        sky.color = {0.55F, 0.73F, 0.91F, 1};
        sky.bottomColor = {0.62F, 0.8F, 0.52F, 1};
        screen = engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        Turn(true);
    }

    /// As the user would turn the phone.
    void Turn(bool isUpright) {
        QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                               : engine::Orientation::LandscapeLeft);
        world.Step();
        QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
        world.Run(0.1);
    }

    void Tap(const engine::SceneObject& object) {
        engine::Rect rect = engine::UiRect::Find(object)->Local();
        engine::Vector3 middle(rect.x + rect.width / 2, rect.y + rect.height / 2, 0);
        world.Touch(engine::Vector2(object.PointToWorld(middle)));
    }

    /// Both orientations, against "pictures/Name.png" and "pictures/NameWide.png" in that folder; then in every shape.
    void ExpectLook(const std::string& folder, const std::string& name) {
        for (bool isUpright : {true, false}) {
            Turn(isUpright);
            // What is still being loaded comes, however busy the machine is.
            for (int i = 0; i < 3; ++i) {
                world.Run(0.1);
                world.Settle();
            }
            engine::ExpectPicture(world.Picture(),
                                  folder + "/pictures/" + name + (isUpright ? ".png" : "Wide.png"));
        }
        Turn(true);
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) { Turn(isUpright); });
    }

    engine::TestWorld world;
    engine::Ref<engine::SceneObject> screen;
};

}  // namespace QuveloWorld
