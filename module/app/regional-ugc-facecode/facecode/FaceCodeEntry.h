#pragma once

#include "engine/ui/TextField.h"
#include "module/app/popup/Popup.h"

namespace QuveloHesparo {

/// Where the user types a face's code. One that leads to a face opens it.
class FaceCodeEntry : public PopupBase<bool> {
public:
    engine::Ref<engine::TextField> inputField;
    engine::Ref<engine::SceneObject> errorText;
    engine::Ref<engine::Button> okButton;

    void Ok();
    void OnStart() override;

private:
    engine::Routine Find(std::string code);
    void ShowError(bool isWrong);

    engine::RoutineHandle finding_;
};

}  // namespace QuveloHesparo
