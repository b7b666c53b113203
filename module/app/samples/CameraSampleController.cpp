/*
 * A page for testers that opens the file chooser, the list of booths, or one booth by the id in
 * the text field. The id is read from a preference at the start and stored again at the end.
 * OpenBoothContent looks it up, then opens the booth at once or lets members be chosen first and
 * shows the result.
 */
#include "module/app/samples/CameraSampleController.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/booth/BoothController.h"
#include "module/app/camera/booth/BoothMemberSelectController.h"
#include "module/app/camera/booth/BoothResultController.h"
#include "module/app/camera/booth/ContentsUtils.h"
#include "module/app/popup/ArPopupBase.h"
#include "module/app/samples/LoginSampleController.h"

ENGINE_COMPONENT(CameraSampleController, "CameraSampleController", boothContentId)

namespace {

const engine::HeldKey lastBooth("CameraSampleController::boothContentId");
Preference<std::string> LastBooth() { return Preference<std::string>(lastBooth); }

void ShowVideoEdit() {
    constexpr int largest = 1024;
    ArPopup::OpenFileChooser(
        largest,
        [](const std::string& path, bool) {
            // An empty path means there is nothing to edit.
            if (!path.empty()) NativeProxyARCamera::OpenGallery(path, "");
        },
        Localization::Get("PHOTOBOOTH_MSG_BACKGROUND"), true, false);
}

}  // namespace

void CameraSampleController::OnStart() {
    SamplePage::OnStart();
    boothContentId->SetText(LastBooth().Get());
    // Opening this page switches on the remembering of the log-in, whatever was chosen before.
    LoginSampleController::Remember(true);
}

void CameraSampleController::OnDestroy() {
    // The field may be gone before the page; then the stored id stays as it was.
    if (boothContentId) LastBooth().Set(engine::Text::Upper(boothContentId->Text()));
    SamplePage::OnDestroy();
}

void CameraSampleController::AddButtons() {
    AddButton("Edit Photo", ShowVideoEdit);
    AddButton("Booths", [this] { PopupExtensions::OpenPopuphPage<BoothController>(*this); });
    AddButton("Booth", [this] { Start(OpenBoothContent(false)); });
    AddButton("Booth Result", [this] { Start(OpenBoothContent(true)); });
}

engine::Routine CameraSampleController::OpenBoothContent(bool useLegacyBooth) {
    // The field may hold small letters until the page ends, so the id is raised here as well:
    // "ab12" looks for "AB12".
    auto booth =
        co_await ContentsUtils::FindBoothContent(engine::Text::Upper(boothContentId->Text()));
    // An unknown id ends it without a message.
    if (!booth) co_return;
    if (!useLegacyBooth) co_return BoothGridCollectionView::OpenBooth(booth, "");
    auto* members = TemplateFactory::Instantiate<BoothMemberSelectController>();
    if (!members) co_return;
    members->content = *booth;
    // This runs when the popup closes, after the routine has ended, so it holds booth by value. It
    // is added before Open, so that no closing is missed. Without a choice no result is shown.
    members->OnPopupClosed()->Add(*this, [this, booth, members] {
        if (members->Result.empty()) return;
        BoothResultController::ShowBoothResult(*booth, members->Result, "", &Object());
    });
    members->Open();
}
