#include "module/app/orders/Prize.h"

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/links/QuveloAdvertisementManager.h"

namespace {
const engine::HeldKey watched("advert {0} {1}");
}

Prize::Prize(std::string advert, std::string_view thing)
    : advert_(std::move(advert)), name_(watched.Of(advert_, thing).Text()) {}

engine::RoutineOf<bool> Prize::Earn() const {
    const std::string name = name_;
    if (Orders::IsOwed(name)) co_return true;
    if (!co_await QuveloAdvertisementManager::Watch(advert_)) co_return false;
    Orders::Owe(name);
    // The application may end as the advert closes.
    NativePreference::Save();
    co_return true;
}
