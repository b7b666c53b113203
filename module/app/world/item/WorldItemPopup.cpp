/*
 * Asks about an item in two ways, to use it or to pay for it, and returns the `End` of the opened
 * popup. Both ways let `Make` fill in the picture and buttons, then start `ShowCount`, which adds
 * the number when the content has been found.
 */
#include "module/app/world/item/WorldItemPopup.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"

ENGINE_COMPONENT(QuveloWorld::WorldItemPopup, "QuveloWorld.WorldItemPopup", picture, messageText,
                 countText, confirmText, cancelText)

namespace QuveloWorld {

using MasterData::WorldLocalization;

WorldItemPopup* WorldItemPopup::Make(const ItemContent& content) {
    auto item = MasterData::Item::Get(content.itemKey);
    // An unknown item gets no popup at all, so both `Ask` can take its name without another check.
    auto* popup = item ? Create<WorldItemPopup>() : nullptr;
    if (!popup) return nullptr;
    popup->confirmText->text = WorldLocalization::Get(content.confirm);
    popup->cancelText->text = WorldLocalization::Get(content.cancel);
    popup->picture->ShowPicture("Item/" + item->thumb);
    return popup;
}

WorldBasePopup::End WorldItemPopup::Ask(const ItemContent& content) {
    auto* popup = Make(content);
    if (!popup) return {};
    std::string name = MasterData::Item::Get(content.itemKey)->GetName();
    popup->messageText->text = WorldLocalization::Get(content.message, name);
    End end = popup->Open();
    // 0 bought stands for the question of use, so a purchase needs a count of at least 1.
    engine::Dispatcher::Start(popup->ShowCount(content.itemKey, 0), *popup);
    return end;
}

WorldBasePopup::End WorldItemPopup::Ask(const CostContent& content) {
    auto* popup = Make(content);
    if (!popup) return {};
    std::string name = MasterData::Item::Get(content.itemKey)->GetName();
    // The bonus is told but not charged: with 10 and a bonus of 2 the message says 12, while
    // `ShowCount` gets 10.
    popup->messageText->text =
        WorldLocalization::Get(content.message, name, content.itemCount + content.bonusCount);
    End end = popup->Open();
    engine::Dispatcher::Start(popup->ShowCount(content.itemKey, content.itemCount), *popup);
    return end;
}

engine::Routine WorldItemPopup::ShowCount(std::string itemKey, int bought) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(itemKey);
    // Without the content there is no number to show, so the question ends as if cancelled.
    if (!content) co_return OnCancel();
    if (bought == 0) {
        countText->text =
            WorldLocalization::Get("QW_Popup_Own", QuveloAccountUser::GetItemQuantity(itemKey));
        co_return;
    }
    // One price is rounded before it is multiplied, halves to the even side: 3 at 2.5 cost 3 × 2 =
    // 6.
    countText->text = engine::Format("{0:n0}", float(bought) * engine::RoundEven(content->price));
    picture->Show({.icon = content->isVokk ? "vokk" : "coin"});
}

}  // namespace QuveloWorld
