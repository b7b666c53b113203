#include "module/app/orders/Prize.h"

#include "engine/base/OfUser.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/links/QuveloAdvertisementManager.h"

namespace {

const engine::HeldKey watched("advert {0} {1}");
engine::Global<engine::Event<>> changed;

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
    auto take = [name = prize.name_, user = engine::Ref(engine::TheUser())](ShowResult result) {
        if (result != ShowResult::Finished || !user) return;
        Orders::Owe(name);
        // The application may end as the advert closes.
        NativePreference::Save();
        changed->Raise();
    };
    // Who has left by its end, or doesn't wait so long, has earned it all the same.
    QuveloAdvertisementManager::ShowAds(prize.advert_, take);
    co_await engine::While([] { return QuveloAdvertisementManager::IsAwaited(); });
    co_return prize.IsEarned();
}
