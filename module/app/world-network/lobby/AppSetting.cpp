/*
 * Keeps the drawing and running settings as JSON text in the preferences. SaveCurrent must run
 * before a world changes them, and ApplyCurrent afterwards puts them back.
 */
#include "module/app/world-network/lobby/AppSetting.h"

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::Screen;
using VezeZurozu::Net::AppSetting;

// The JSON is made and read by this list, so a new field must be added here too.
ENGINE_RECORD(AppSetting, antiAliasing, runInBackground, targetFrameRate, screenSize, safeArea)

namespace VezeZurozu::Net {

namespace {
const engine::HeldKey key("VEZEZUROZU.APPSETTINGS");
}

void AppSetting::Save() const { engine::Preferences::SetText(key, engine::ToJson(*this).Write()); }

bool AppSetting::Load() {
    auto json = engine::Json::Parse(engine::Preferences::Text(key));
    // Text that doesn't parse, or isn't an object, leaves this setting as it was.
    if (!json || !json->IsObject()) return false;
    *this = engine::FromJson<AppSetting>(*json);
    return true;
}

void AppSetting::SaveCurrent() {
    AppSetting{.antiAliasing = Screen::Samples(),
               .runInBackground = engine::Device::Now().runInBackground,
               .targetFrameRate = Screen::FrameRate(),
               .screenSize = QuveloScreen::Size(),
               .safeArea = QuveloScreen::InternalSafeArea()}
        .Save();
}

void AppSetting::ApplyCurrent() {
    // Loading into a local first means that nothing is touched when there is no usable entry. The
    // entry stays, so applying twice gives the same result.
    AppSetting saved;
    if (!saved.Load()) return;
    Screen::SetSamples(saved.antiAliasing);
    engine::Device::Now().runInBackground = saved.runInBackground;
    Screen::SetFrameRate(saved.targetFrameRate);
    QuveloScreen::SetSize(saved.screenSize);
    QuveloScreen::SetInternalSafeArea(saved.safeArea);
}

}  // namespace VezeZurozu::Net
