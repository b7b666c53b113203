/*
 * Shows popups, questions and toasts for a map's scripts. Do checks the fields and starts a
 * routine; popup, question and toast then wait until Tutorials::UntilFreeToLook lets them go on.
 * ActionPopup and ActionPopupModal wait for the user's answer as well and hand it to
 * QuestionAction::Follow, which runs okActions or cancelActions. The other two actions have no
 * answer to follow.
 */
#include "module/app/world/script/ui/PopupActions.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/app/world/people/Tutorials.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldNotices.h"
#include "module/app/world/screen/WorldSystemPopup.h"

using namespace QuveloWorld;

ENGINE_RECORD(QuestionAction, okActions, cancelActions)
ENGINE_COMPONENT(ActionPopup, "QuveloWorld.ActionPopup", layer, nameSpace, key, jsonParams,
                 allowMultiple, autoClose)
ENGINE_COMPONENT(ActionPopupModal, "QuveloWorld.ActionPopupModal", title, message, okButton,
                 cancelButton)
ENGINE_COMPONENT(ActionPopupQuveloful, "QuveloWorld.ActionPopupQuveloful", popupName)
ENGINE_COMPONENT(ActionToast, "QuveloWorld.ActionToast", preset, message)

namespace QuveloWorld {

using Common = ActionSystemCommon;

namespace {

/// Screens that are there by a button of the HUD.
struct HudScreen {
    // Compared with ActionPopup's key; button is the name whose press is raised in its place.
    // Several keys may share a button, as both inventory keys do.
    std::string_view key;
    std::string_view button;
};
constexpr HudScreen hudScreens[] = {{"WorldCameraPopup", "Camera"},
                                    {"WorldGesturesPopup", "Gestures"},
                                    {"WorldQuestPopup", "Quest"},
                                    {"JumpShopPopup", "JumpShop"},
                                    {"WorldRoomNoticeController", "RoomTitle"},
                                    {"WorldRoomUsersPopup", "RoomUsers"},
                                    {"WorldInventoryController", "Inventory"},
                                    {"WorldInventoryPopup", "Inventory"},
                                    {"WorldMenuPopup", "Menu"}};

}  // namespace

// --- With answers ----------------------------------------------------------------------------------

void QuestionAction::Initialize(const ActionRun& run) {
    // The nested actions are reached only through this one, so it has to pass Initialize,
    // Terminate and HasType on to both lists.
    Common::Initialize(okActions, run);
    Common::Initialize(cancelActions, run);
}
void QuestionAction::Terminate(engine::SceneObject& owner) {
    Common::Terminate(okActions, owner);
    Common::Terminate(cancelActions, owner);
}
bool QuestionAction::HasType(std::string_view typeName) {
    return ActionBase::HasType(typeName) || Common::HasActionType(okActions, typeName) ||
           Common::HasActionType(cancelActions, typeName);
}
void QuestionAction::Follow(const WorldBasePopup::End& answer, const ActionRun& run,
                            std::string_view script) const {
    // A popup that was taken away has no answer, so neither list runs.
    if (answer.isTakenAway()) return;
    bool isCanceled = answer.isCanceled();
    Common::DoActions(isCanceled ? cancelActions : okActions, run, script, name, isCanceled);
}

void ActionPopup::Do(const ActionRun& run) {
    if (key.empty()) return Common::LogWarning("Popup({0}): key is empty!", name);
    Common::Log("Popup({0}): OK ({1}, {2}.{3}, {4}, {5})", name, int(layer), nameSpace, key,
                allowMultiple, autoClose);
    Start(run, Show(run));
}

// Takes run by value: the routine outlives Do, and a reference could be gone by the time the
// answer comes.
engine::Routine ActionPopup::Show(ActionRun run) {
    co_await Tutorials::UntilFreeToLook();
    auto inHud = std::ranges::find(hudScreens, key, &HudScreen::key);
    // With nameSpace "QuveloWorld", the key "WorldQuestPopup" raises a press of "Quest" and ends
    // here, without answer or actions. The same key in another namespace goes on as an ordinary
    // popup.
    if (nameSpace == "QuveloWorld" && inHud != std::end(hudScreens)) {
        WorldButtonBind::Pressed(inHud->button).Raise();
        co_return;
    }
    const std::string popupName = nameSpace + "." + key;
    // Done before the new popup is created, so it can only meet those that were already there.
    if (!allowMultiple) WorldBasePopup::CloseActive(popupName, layer);
    WorldBasePopup* popup = WorldBasePopup::CreateByName(popupName, layer);
    // An unknown name ends the routine quietly; neither okActions nor cancelActions run.
    if (!popup) co_return;
    // Another run of this script leaves it open.
    engine::Dispatcher::Start(popup->InitAndOpen(jsonParams, autoClose), *popup);
    auto answer = popup->Open(autoClose);
    co_await answer;
    Follow(answer, run, "Popup(" + name + ")");
}

void ActionPopupModal::Do(const ActionRun& run) {
    if (message.Get().empty()) {
        return Common::LogWarning("PopupModal({0}): message is empty!", name);
    }
    Common::Log("PopupModal({0}): OK", name);
    Start(run, Ask(run));
}

engine::Routine ActionPopupModal::Ask(ActionRun run) {
    co_await Tutorials::UntilFreeToLook();
    std::string confirm = okButton.Get();
    // The confirming button always gets a label, here a text key. An empty cancelButton is passed
    // on as it is.
    if (confirm.empty()) confirm = "COMMON_CONFIRM_OK";
    WorldSystemPopup::Content question{.title = title.Get(),
                                       .text = message.Get(),
                                       .confirm = confirm,
                                       .cancel = cancelButton.Get()};
    auto answer = WorldSystemPopup::Ask(question);
    co_await answer;
    // A copy of run came with the routine, as in ActionPopup::Show, and is still valid after the
    // wait.
    Follow(answer, run, "PopupModal");
}

// --- Without ---------------------------------------------------------------------------------------

void ActionPopupQuveloful::Do(const ActionRun& run) {
    const auto& messages = QuveloNotices::Instance().WorldMessages;
    // Searches by the name field; if several messages share a name, the first is shown.
    auto found = std::ranges::find(messages, popupName.Get(), &MessageBoxContent::name);
    if (found == messages.end()) {
        return Common::LogWarning("QuvelofulPopup({0}: popup not found!", name);
    }
    Common::Log("QuvelofulPopup({0}): OK", name);
    Start(run, ShowWorldNotices({*found}));
}

void ActionToast::Do(const ActionRun& run) { Start(run, Show()); }

engine::Routine ActionToast::Show() {
    co_await Tutorials::UntilFreeToLook();
    WorldToast::Show(preset, message.Get());
    // Logged here and not in Do, so the OK appears only after the wait, once the toast has been
    // shown.
    Common::Log("Toast({0}): OK", name);
}

}  // namespace QuveloWorld
