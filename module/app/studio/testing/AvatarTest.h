/*
 * A fixture that starts the whole application in a test world and holds tests back until the
 * avatar has its content. Its helpers then advance that same world: they open popups, wait for
 * loading, turn the screen and compare pictures. Work on other threads needs the world to settle
 * as well as its time to pass, which is why the waiting helpers do both. Picture checks leave the
 * screen upright again for whatever follows.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/popup/Popup.h"
#include "module/app/shell/Module.h"

/// The application with the user's avatar, dressed, in English.
class AvatarTest : public testing::Test {
protected:
    AvatarTest() {
        EXPECT_TRUE(world.RunUntil([] {
            // There may be no instance in the first frames, so null counts as not ready yet.
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        Dressed(Avatar());
    }

    Quvelo::QuveloContext& Avatar() { return *MainAvatar::MainContext(); }
    void Dressed(Quvelo::QuveloContext& context) {
        // A timeout is noted as a failure but does not stop the test, which goes on with a
        // half-loaded avatar.
        EXPECT_TRUE(world.RunUntil([&] { return !context.IsContentLoading(); }));
    }
    /// An open popup.
    template <typename T>
    T& Open() {
        T& popup = *PopupExtensions::OpenPopuphPage<T>();
        // Gives the popup half a second of the world's time to open before the test touches it.
        world.Run(0.5);
        return popup;
    }
    /// However long workers take.
    void Until(const std::function<bool()>& test) {
        EXPECT_TRUE(world.RunUntil([&] {
            // Settled before each look, so that the test sees what the workers have delivered.
            world.Settle();
            return test();
        }));
    }
    void Loaded() {
        Until([] { return !Loading::HasLoading(); });
    }
    /// Both orientations, against "pictures/Name.png" and "pictures/NameWide.png" in that folder.
    void ExpectPictures(const std::string& folder, const std::string& name) {
        for (bool isUpright : {true, false}) {
            Turn(isUpright);
            engine::ExpectPicture(world.Picture(),
                                  folder + "/pictures/" + name + (isUpright ? ".png" : "Wide.png"));
        }
        Turn(true);
    }
    /// The same, then in every shape.
    void ExpectLook(const std::string& folder, const std::string& name) {
        ExpectPictures(folder, name);
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) { Turn(isUpright); });
    }

    /// As the user would turn the phone.
    void Turn(bool isUpright) {
        QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                               : engine::Orientation::LandscapeLeft);
        // The step lets the new orientation take hold before the screen's width and height are
        // read for the layout.
        world.Step();
        QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
        world.Run(0.7);
        world.Settle();
    }

    // Built before the constructor's body runs, which already needs it.
    engine::TestWorld world{ModuleOptions()};
};
