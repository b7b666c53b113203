#pragma once

#include "module/app/entry/LoadingScreen.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Covers the room until the user stands in it.
class WorldLoadingPopup : public WorldBasePopup {
public:
    engine::Ref<WorldLoadingController> screen;

    /// Does nothing where there is no room's screen.
    static void Show();
    /// 0 to 1.
    static void Progress(float value);

    void OnCreate() override;
};

}  // namespace QuveloWorld
