#include "module/app/orders/Prize.h"

#include "module/app/links/QuveloAdvertisementManager.h"

engine::RoutineOf<bool> Prize::Earn() const {
    const std::string name = name_;
    if (Orders::IsOwed(name)) co_return true;
    if (!co_await QuveloAdvertisementManager::Watch(advert_)) co_return false;
    Orders::Owe(name);
    co_return true;
}
