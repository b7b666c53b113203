#include "module/app/minigame/net/Settings.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

ENGINE_COMPONENT(MiniGame::Settings, "MiniGame.Settings", GLOBAL_BETA_SERVER, GLOBAL_REAL_SERVER,
                 BETA_SERVER, REAL_SERVER, GLOBAL_PORT, CHINA_PORT, isEncrypted, GlobalConfigAPI,
                 ChinaConfigAPI, defaultUserCode)

std::string MiniGame::Settings::HallAddress() const {
    const auto& settings = QuveloRuntimeSettings::Active();
    bool isTest = settings.runtimeMode == QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE;
    const std::string& global = isTest ? GLOBAL_BETA_SERVER : GLOBAL_REAL_SERVER;
    const std::string& china = isTest ? BETA_SERVER : REAL_SERVER;
    const std::string& host = settings.IsChina() ? china : global;
    int32_t port = settings.IsChina() ? CHINA_PORT : GLOBAL_PORT;
    return host.empty() ? "" : host + ":" + std::to_string(port);
}
