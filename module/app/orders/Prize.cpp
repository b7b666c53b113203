#include "module/app/orders/Prize.h"

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/links/QuveloAdvertisementManager.h"

engine::RoutineOf<bool> Prize::Earn() const {
    const std::string name = name_;
    if (Orders::IsOwed(name)) co_return true;
    if (!co_await QuveloAdvertisementManager::Watch(advert_)) co_return false;
    Orders::Owe(name);
    // The application may end as the advert closes.
    NativePreference::Save();
    co_return true;
}
