#include "module/app/orders/Prize.h"

#include "engine/base/OfUser.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/links/QuveloAdvertisementManager.h"

namespace {

const engine::HeldKey watched("advert {0} {1}");
engine::Global<engine::Event<>> changed;

/// Goes on without the screen that offers it: who leaves while it loads sees it all the same.
engine::Routine Watch(std::string advert, std::string name) {
    if (!co_await QuveloAdvertisementManager::Watch(std::move(advert))) co_return;
    Orders::Owe(name);
    // The application may end as the advert closes.
    NativePreference::Save();
    changed->Raise();
}

}  // namespace

Prize::Prize(std::string advert, std::string_view thing)
    : advert_(std::move(advert)), name_(watched.Of(advert_, thing).Text()) {}

engine::Event<>& Prize::Changed() { return *changed; }

void Prize::End() const {
    Orders::Arrived(name_);
    changed->Raise();
}

engine::RoutineOf<bool> Prize::Earn() const {
    const Prize prize = *this;
    if (prize.IsEarned()) co_return true;
    co_await engine::Dispatcher::Start(Watch(prize.advert_, prize.name_), engine::TheUser());
    co_return prize.IsEarned();
}
