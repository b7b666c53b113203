#include "module/app/links/QuveloAdvertisementManager.h"

#include "engine/base/Answer.h"
#include "engine/base/Log.h"
#include "engine/base/SureCallback.h"
#include "engine/device/Device.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"

using engine::Log;

namespace {

std::string WithPlatform(const std::string& key) {
    using Region = QuveloRuntimeSettings::ServiceRegion;
    if (QuveloRuntimeSettings::Active().region != Region::Global) return key;
    const std::string& platform = engine::Device::Now().platform;
    return (platform == "Android" ? "AOS_" : platform == "iOS" ? "iOS_" : "") + key;
}

void Tell(const std::string& key, ShowResult result) {
    switch (result) {
        case ShowResult::Failed: return Log::Error(key + " : The ad failed to be shown.");
        case ShowResult::Skipped:
            return Log::Info(key + " : The ad was skipped before reaching the end.");
        case ShowResult::Finished: return Log::Info(key + " : The ad was successfully shown.");
        case ShowResult::NotReady: break;
    }
    Log::Warning(key + " : is not initialized");
    MessageBox* box = MessageBox::ShowMessageBox(
        Localization::Get("ALERT_WAIT"), Localization::Get("ALERT_ADS_NO"), Localization::OK());
    if (box) box->Open();
}

}  // namespace

void QuveloAdvertisementManager::ShowAds(const std::string& adsKey,
                                         std::function<void(ShowResult)> callback) {
    std::string key = WithPlatform(adsKey);
    QuveloAnalytics::AppendEventCount("advertisement");
    Loading::ShowLoading("showAds");
    auto tell = [key, callback = std::move(callback)](ShowResult result) {
        Tell(key, result);
        Loading::HideAllLoading();
        callback(result);
    };
    // A shell that forgets it must not leave the screen covered.
    engine::SureCallback<ShowResult> end(std::move(tell), ShowResult::Failed);
    try {
        NativeProxyAdvertisement::Show(key, end);
    } catch (const engine::ShellError& error) {
        Log::Error(error.what());
        end(ShowResult::Failed);
    }
}

engine::RoutineOf<bool> QuveloAdvertisementManager::Watch(std::string adsKey) {
    engine::Promise<ShowResult> shown;
    engine::Answer<ShowResult> answer = shown.Answer();
    ShowAds(adsKey, [shown = std::move(shown)](ShowResult result) { shown.Give(result); });
    engine::Result<ShowResult> result = co_await answer;
    co_return result && *result == ShowResult::Finished;
}
