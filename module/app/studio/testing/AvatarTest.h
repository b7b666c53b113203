#pragma once

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/popup/Popup.h"
#include "module/app/shell/Module.h"

/// The application with the user's avatar, dressed, in English.
class AvatarTest : public testing::Test {
protected:
    AvatarTest() {
        EXPECT_TRUE(world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        Dressed(Avatar());
    }

    Quvelo::QuveloContext& Avatar() { return *MainAvatar::MainContext(); }
    void Dressed(Quvelo::QuveloContext& context) {
        EXPECT_TRUE(world.RunUntil([&] { return !context.IsContentLoading(); }));
    }
    /// An open popup.
    template <typename T>
    T& Open() {
        T& popup = *PopupExtensions::OpenPopuphPage<T>();
        world.Run(0.5);
        return popup;
    }

    engine::TestWorld world{ModuleOptions()};
};
