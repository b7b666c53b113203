/*
 * Takes a typed code, asks the service for its face and opens the preview with it. Typing only
 * checks the length; whether the code leads anywhere is found out in Find, started by Ok.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodeEntry.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeEntry, "QuveloHesparo.FaceCodeEntry", inputField, errorText,
                 okButton)
ENGINE_CALLS(QuveloHesparo::FaceCodeEntry, Ok)

namespace QuveloHesparo {

void FaceCodeEntry::OnStart() {
    PopupBase::OnStart();
    FaceCodeController::Tell("facecode.import");
    ShowError(false);
    // Has to follow ShowError(false), which enables the button. An empty field thus starts without
    // an error, yet can't be sent.
    okButton->interactable = false;
    inputField->changed.Add(*this, [this](const std::string& text) {
        constexpr size_t shortest = 16;
        // Spaces around the code don't count: 15 units are an error, 16 pass.
        ShowError(engine::Text::Units(engine::Text::Trim(text)) < shortest);
    });
}

void FaceCodeEntry::ShowError(bool isWrong) {
    errorText->SetActive(isWrong);
    okButton->interactable = !isWrong;
}

void FaceCodeEntry::Ok() {
    if (finding_.Done()) finding_ = Start(Find(engine::Text::Trim(inputField->Text())));
}

engine::Routine FaceCodeEntry::Find(std::string code) {
    auto loading = Loading::Create();
    auto face = co_await DovServiceManager::GetFaceCodeInfoRequest(code);
    if (!face) {
        // With any other code than 0 the service did answer, so the typed code is at fault and not
        // the network.
        if (face.Error().code != 0) co_return ShowError(true);
        co_return FaceCodeController::ShowNetworkError();
    }
    FaceCodeController::Tell("facecode.import.try", code);
    if (auto* faces = FaceCodeController::Instance()) faces->Preview(code, std::move(*face));
    Toast::Show(Toast::Type::Success, Localization::Get("FACECODE_CODE_RIGHT"));
    Close();
}

}  // namespace QuveloHesparo
