/*
 * Shows a toast, a popup or one of the service's messages when its area is used. `Operate` goes
 * through the conditions in turn, attachment first and then the password, and shows something only
 * when both are met. Subscribers hear of it through the `Broker`: a `MessageObjectFail` with the
 * reason, or a `MessageObjectSuccess` with the texts. A message of the service is found by name,
 * once at the start to hide what would have nothing to say and again at each use.
 */
#include "module/app/world/area/show/WorldMessageObjectArea.h"

#include <algorithm>

#include "engine/base/Event.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/screen/WorldNotices.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/script/ui/OpenMapLink.h"

ENGINE_ENUM(QuveloWorld::WorldMessageObjectArea::Style, POPUP, POPUP_QUVELOFUL, TOAST)
ENGINE_COMPONENT(QuveloWorld::WorldMessageObjectArea, "QuveloWorld.WorldMessageObjectArea", style,
                 toastMessage, popupTitle, popupMessage, popupOkButton, popupOkButtonURL,
                 popupCancelButton, invalidPasswordMsg, invalidAttachMsg, popupKey,
                 rootObjectToHide)

namespace QuveloWorld {

using engine::Broker;
using MasterData::WorldLocalization;

namespace {

/// Null when the service has none of that name.
const MessageBoxContent* FindMessage(std::string_view name) {
    const auto& messages = QuveloNotices::Instance().WorldMessages;
    auto found = std::ranges::find(messages, name, &MessageBoxContent::name);
    return found == messages.end() ? nullptr : &*found;
}

}  // namespace

// The one string without which the present style has nothing to say.
const std::string& WorldMessageObjectArea::Text() const {
    return style == Style::TOAST ? toastMessage : style == Style::POPUP ? popupMessage : popupKey;
}

void WorldMessageObjectArea::OnStart() {
    // An empty key hides nothing; only a key that finds no message does.
    if (style != Style::POPUP_QUVELOFUL || popupKey.empty() || FindMessage(popupKey)) return;
    // Without a set root and without a parent there is nothing to hide, and the object stays.
    engine::SceneObject* hidden = rootObjectToHide ? rootObjectToHide.Get() : Object().Parent();
    if (hidden) hidden->SetActive(false);
}

engine::Routine WorldMessageObjectArea::Operate() {
    // Comes before the checks, so that nobody is asked for a password in vain.
    if (Text().empty()) co_return;
    if (!CheckAttach(invalidAttachMsg)) {
        Broker::Publish(MessageObjectFail{WorldLocalization::Get(invalidAttachMsg)});
        co_return;
    }
    PASSWORD answer = co_await CheckPassword(invalidPasswordMsg);
    // Only a wrong password is reported. Any other answer that isn't `VALID` ends here without a
    // word.
    if (answer == PASSWORD::INVALID) {
        Broker::Publish(MessageObjectFail{WorldLocalization::Get(invalidPasswordMsg)});
    }
    if (answer != PASSWORD::VALID) co_return;
    if (style == Style::POPUP) {
        co_await ShowPopup();
    } else if (style == Style::POPUP_QUVELOFUL) {
        co_await ShowMessageBox();
    } else {
        Broker::Publish(
            MessageObjectSuccess{.style = style, .message = WorldLocalization::Get(toastMessage)});
        // The toast is given the key, while subscribers have got the text it stands for.
        WorldToast::Show(TOAST_PRESET::NORMAL, toastMessage);
    }
}

engine::Routine WorldMessageObjectArea::ShowPopup() {
    auto textOf = [](const std::string& key) {
        // An empty key isn't looked up but stays empty. Only the confirming button has a text to
        // fall back on.
        return key.empty() ? "" : WorldLocalization::Get(key);
    };
    WorldSystemPopup::Content content{
        .title = textOf(popupTitle),
        .text = textOf(popupMessage),
        .confirm = textOf(popupOkButton.empty() ? "COMMON_CONFIRM_OK" : popupOkButton),
        .cancel = textOf(popupCancelButton)};
    // Sent before the user answers, so it tells that the popup is shown and not that somebody
    // agreed.
    Broker::Publish(MessageObjectSuccess{.style = style,
                                         .title = content.title,
                                         .message = content.text,
                                         .ok = content.confirm,
                                         .cancel = content.cancel});
    bool agrees = co_await WorldSystemPopup::Ask(content);
    if (agrees && !popupOkButtonURL.empty()) OpenMapLink(popupOkButtonURL);
}

engine::Routine WorldMessageObjectArea::ShowMessageBox() {
    const MessageBoxContent* message = FindMessage(popupKey);
    // Without the message neither a popup nor a success is sent.
    if (!message) co_return;
    // These texts go out as the service wrote them; they aren't keys to look up.
    Broker::Publish(MessageObjectSuccess{.style = style,
                                         .title = message->title,
                                         .message = message->description,
                                         .ok = message->okButton,
                                         .cancel = message->cancelButton});
    co_await ShowWorldNotices({*message});
}

}  // namespace QuveloWorld
