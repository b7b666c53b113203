/*
 * Keeps up to two labels in step with the user's balances, through one watch for each label that
 * is set.
 */
#include "module/app/world/item/WorldCreditBox.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world/item/Balance.h"

ENGINE_COMPONENT(QuveloWorld::WorldCreditBox, "QuveloWorld.WorldCreditBox", coinText, vokkText)

namespace QuveloWorld {

namespace {
// The watch copies the view, not its text, so `currency` must point to text that outlives it.
// 1234567 is shown as "1,234,567" and 0 as "0".
void Follow(const engine::Ref<engine::Label>& label, std::string_view currency) {
    if (!label) return;
    engine::Watch(
        *label, [currency] { return Balance::Of(currency); },
        [label](int64_t amount) { label->text = engine::Format("{0:###,###,##0}", amount); });
}
}  // namespace

void WorldCreditBox::OnStart() {
    Follow(coinText, Balance::Coin);
    Follow(vokkText, Balance::Vokk);
}

}  // namespace QuveloWorld
