/*
 * Puts a message and one quest's cell into a toast, and on OpenQuests hides it and opens the quest
 * page by its link.
 */
#include "module/app/home/games/QuestCompleteToast.h"

#include "engine/base/Record.h"
#include "engine/ui/Label.h"
#include "module/app/bridge/NativeProxyService.h"

ENGINE_COMPONENT(QuestCompleteToast, "QuestCompleteToast", template_)
ENGINE_CALLS(QuestCompleteToast, OpenQuests)

QuestCompleteToast* QuestCompleteToast::Show(Type type, const std::string& message,
                                             QuveloQuestModel quest) {
    auto* toast = Make<QuestCompleteToast>("system");
    if (!toast) return nullptr;
    toast->messageText->text = message;
    toast->Dress(type);
    // The quest came by value, so this state is set on a copy and the caller's quest keeps its
    // own.
    quest.SetQuestState(Quvelo::Services::QuestStateType::Unknown);
    toast->template_->SetData(std::make_shared<QuveloQuestModel>(std::move(quest)));
    return toast;
}

void QuestCompleteToast::OpenQuests() {
    if (Animation()) Animation()->Hide();
    NativeProxyService::OnOpenWithUrl("quvelo://home/play/quest?place=toast", true);
}
