/*
 * Shows an advert through the shell and hands its result to the caller's callback. Meanwhile one
 * global Wait covers the screen, until the result, the next advert or the timeout ends it. The
 * result handler holds a weak pointer to its own Wait, so a late answer still reaches the callback
 * but leaves the cover of a newer advert alone.
 */
#include "module/app/links/QuveloAdvertisementManager.h"

#include <memory>

#include "engine/base/Log.h"
#include "engine/base/SureCallback.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"

using engine::Log;

namespace {

/// Of the last one, as long as the screen waits for it.
struct Wait {
    Loading::LoadingScope cover{"showAds"};
    engine::Scope clock;
};
engine::Global<std::shared_ptr<Wait>> wait;

// In the Global region "coins" becomes "AOS_coins" on Android and "iOS_coins" on iOS. Elsewhere
// the key stays as it is.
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
    // Only NotReady gets here, the one result that the user sees a message for.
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
    // Both covers have one name.
    wait->reset();
    *wait = std::make_shared<Wait>();
    // The phone may never answer. While it shows one, this clock stands.
    constexpr double patience = 120;
    // Frees the screen only; the callback goes on waiting for the result.
    engine::After((*wait)->clock, patience, [] { wait->reset(); });
    auto tell = [key, own = std::weak_ptr(*wait),
                 callback = std::move(callback)](ShowResult result) {
        Tell(key, result);
        // One that comes later finds only covers of others.
        if (!own.expired()) {
            // Hiding takes away all covers, so it is done only while this advert's own still
            // stands.
            if ((*wait)->cover.IsThere()) Loading::HideAllLoading();
            wait->reset();
        }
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

bool QuveloAdvertisementManager::IsAwaited() { return *wait != nullptr; }
