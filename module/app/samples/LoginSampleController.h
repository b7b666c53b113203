#pragma once

#include "engine/ui/TextField.h"
#include "module/app/popup/Popup.h"

/// Signs a developer in without the shell. It may remember id and password.
class LoginSampleController : public PopupBase<bool> {
public:
    engine::Ref<engine::TextField> idInput;
    engine::Ref<engine::TextField> pwInput;
    engine::Ref<engine::SceneObject> rememberCheck;

    /// From now on, also for the next form.
    static void Remember(bool remembers);

    void OnCreate() override;
    void OnRememberCheck();
    void Login();

private:
    engine::Routine SignIn(std::string userId, std::string password);
};
