/*
 * Sells one currency at a time, with its packages merged into a single card. The tab is chosen
 * before the popup opens, and the catalogue is then awaited under a cover. Until it is ready, the
 * tab handlers show nothing, so Load calls them itself at the end and the one whose toggle is on
 * fills the list.
 */
#include "module/app/home/store/WorldInAppPurchaseController.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/Loading.h"

ENGINE_COMPONENT(WorldInAppPurchaseController, "WorldInAppPurchaseController", list, toggles)
ENGINE_CALLS(WorldInAppPurchaseController, OnToggleCoinTab, OnToggleVokkTab)

using Packages = ReferenceableCard<QuveloCurrencyPackageModel>;

WorldInAppPurchaseController* WorldInAppPurchaseController::Open(TAB tab) {
    auto* store = TemplateFactory::Instantiate<WorldInAppPurchaseController>();
    if (!store) return nullptr;
    store->SetToggle(tab);
    store->PopupBase::Open();
    return store;
}

void WorldInAppPurchaseController::OnStart() {
    PopupBase::OnStart();
    engine::Dispatcher::Start(Load(), *this);
}

engine::Routine WorldInAppPurchaseController::Load() {
    auto loading = Loading::Create();
    if (!co_await InAppPurchaseInitializer::WaitInitialize(
            *this, {.seconds = 10, .message = "PURCHASE_IAP_ERR", .cards = "IAP"}))
        co_return;
    // Has to be set before the two calls, since ShowPackages returns at once without it and the
    // list would stay empty.
    isReady_ = true;
    OnToggleCoinTab(toggles[size_t(TAB::COIN)]->isOn);
    OnToggleVokkTab(toggles[size_t(TAB::VOKK)]->isOn);
}

void WorldInAppPurchaseController::SetToggle(TAB tab) {
    if (tab < TAB::MAX) toggles[size_t(tab)]->SetOn(true);
}
void WorldInAppPurchaseController::OnToggleCoinTab(bool isActive) {
    if (isActive) ShowPackages("coin");
}
void WorldInAppPurchaseController::OnToggleVokkTab(bool isActive) {
    if (isActive) ShowPackages("vokk");
}

/// Of all cards whose title names the currency, on one.
void WorldInAppPurchaseController::ShowPackages(std::string_view currency) {
    if (!isReady_) return;
    auto all = std::make_shared<Packages>();
    all->type = "IAP";
    for (const auto& card : Card::GetCards("IAP").value_or(Card::List())) {
        auto* packages = dynamic_cast<Packages*>(card.get());
        // The case of the letters counts: "Get coins" is found by "coin", but "Coins for you"
        // would not be.
        if (!packages || card->type != all->type || !card->title.contains(currency)) continue;
        for (auto& package : packages->FilteredReferences())
            all->references.push_back(std::move(package));
    }
    list->SetCards({all});
}
