#pragma once

#include "engine/base/Math.h"

namespace VezeZurozu::Net {

/// How the application draws and runs, kept while a world or game changes it. One is saved at a time.
struct AppSetting {
    int32_t antiAliasing = 0;
    bool runInBackground = false;
    int32_t targetFrameRate = 0;
    engine::Vector2 screenSize;
    engine::Rect safeArea;

    void Save() const;
    /// False, with nothing changed, when there is none.
    bool Load();

    static void SaveCurrent();
    /// Puts back what was saved, if anything was.
    static void ApplyCurrent();
};

}  // namespace VezeZurozu::Net
