#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"

namespace VezeZurozu::Net::World {

void LobbyFeatures::Ask(Question question) {
    if (IsAtHome()) {
        return NativeProxyWorld::OpenSystemPopup(
            {.title = question.title,
             .text = question.text,
             .confirm = question.confirm,
             .cancel = question.cancel,
             .confirmAction = [answered = question.answered] { answered(true); },
             .cancelAction = [answered = question.answered] { answered(false); }});
    }
    MessageBox* box = MessageBox::ShowMessageBox(question.title, question.text, question.confirm,
                                                 question.cancel);
    if (!box) return question.answered(false);
    box->Open();
    box->OnPopupClosed()->Add(
        *box, [box, answered = std::move(question.answered)] { answered(!box->isCanceled); });
}

}  // namespace VezeZurozu::Net::World
