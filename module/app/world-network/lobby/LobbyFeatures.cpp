#include "module/app/world-network/lobby/LobbyFeatures.h"

#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"

namespace VezeZurozu::Net::World {

using MasterData::WorldLocalization;

namespace {
engine::Global<LobbyFeatures> features;
}

LobbyFeatures& LobbyFeatures::Now() { return *features; }

Question Question::Of(std::string text, std::function<void(bool)> answered) {
    return {WorldLocalization::Get("QW_ALERT_WAIT"), std::move(text), WorldLocalization::OK(),
            WorldLocalization::Cancel(), std::move(answered)};
}

bool LobbyFeatures::IsAtHome() {
    const std::string scene = engine::Text::Lower(engine::Scenes::Active().Name());
    // After the start its first scene shows the home.
    return scene == "home" || scene == "start";
}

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
