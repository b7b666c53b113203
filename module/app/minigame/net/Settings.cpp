/*
 * Chooses the hall's address by region and mode, and the code under which the servers know the
 * user.
 */
#include "module/app/minigame/net/Settings.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

ENGINE_COMPONENT(MiniGame::Settings, "MiniGame.Settings", GLOBAL_BETA_SERVER, GLOBAL_REAL_SERVER,
                 BETA_SERVER, REAL_SERVER, GLOBAL_PORT, CHINA_PORT, isEncrypted, GlobalConfigAPI,
                 ChinaConfigAPI, defaultUserCode)

namespace MiniGame {

// The mode chooses between test and real hosts, the region between China's and the others. The
// port depends on the region alone.
std::string Settings::HallAddress() const {
    const auto& settings = QuveloRuntimeSettings::Active();
    bool isTest = settings.runtimeMode == QuveloRuntimeSettings::RuntimeServiceMode::INHOUSE;
    const std::string& global = isTest ? GLOBAL_BETA_SERVER : GLOBAL_REAL_SERVER;
    const std::string& china = isTest ? BETA_SERVER : REAL_SERVER;
    const std::string& host = settings.IsChina() ? china : global;
    int32_t port = settings.IsChina() ? CHINA_PORT : GLOBAL_PORT;
    // Without a host the result is "", not ":9977", so that callers can test for it.
    return host.empty() ? "" : host + ":" + std::to_string(port);
}

std::string Settings::UserCode() {
    const std::string& code = QuveloUserInfo::Instance().hashCode;
    const Settings* settings = instance();
    // Without a settings asset an empty code stays empty.
    return code.empty() && settings ? settings->defaultUserCode : code;
}

}  // namespace MiniGame
