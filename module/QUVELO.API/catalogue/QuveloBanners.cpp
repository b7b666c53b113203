/*
 * Loads the banners and keeps them in one shared State. Initialize waits for the banners document,
 * reads it, lets CheckWorldBannerCondition sort out the world banners by the device's memory, and
 * sets isInitialized last.
 */
#include "module/QUVELO.API/catalogue/QuveloBanners.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"

ENGINE_RECORD(QuveloBanner::Size, width, height)
ENGINE_DERIVED(QuveloBanner, FilterableContent, title, image, imageSize, link, height, popup)
ENGINE_RECORD(QuveloBanners, BoothRecommended, Play, VezeZurozuTop, VezeZurozuBottom, Home,
              Discover, SettingsTop, SettingsBottom, IAP)

namespace {

struct State {
    QuveloBanners banners;
    bool isInitialized = false;
};
engine::Global<State> state;

/// The first banner found says how much memory both need.
void FilterBanners(std::vector<QuveloBanner>& banners, const char* title, int& required) {
    auto banner = std::ranges::find(banners, title, &QuveloBanner::title);
    if (banner == banners.end()) return;
    // Negative means not known yet. If the first banner says 6000 and the device has 4000, that
    // banner is erased, and the one in the next list is measured against the same 6000, whatever
    // its own height.
    if (required < 0) required = banner->height;
    if (engine::Device::Now().memoryMb < required) {
        banners.erase(banner);
    } else {
        banner->needLogin = true;
    }
}

}  // namespace

QuveloBanners& QuveloBanners::Instance() { return state->banners; }
bool QuveloBanners::IsInitialized() { return state->isInitialized; }

engine::Routine QuveloBanners::Initialize() {
    if (IsInitialized()) co_return;
    const engine::Json& document = co_await QuveloContentVersions::BannersRequest();
    // Leaves isInitialized false, so a later call tries again.
    if (!document.IsObject()) co_return;
    state->banners = engine::FromJson<QuveloBanners>(document);
    state->banners.CheckWorldBannerCondition();
    state->isInitialized = true;
}

void QuveloBanners::CheckWorldBannerCondition() {
    int required = -1;
    FilterBanners(Home, "QUVELO WORLD", required);
    FilterBanners(Discover, "QUVELO PARK", required);
    // Shows -1 as required when neither banner was found.
    engine::Log::Info(
        engine::Format("[QUVELO WORLD BANNER] Required Memory: {0} MB, System Memory: {1} MB",
                       required, engine::Device::Now().memoryMb));
}
