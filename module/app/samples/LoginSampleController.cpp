/*
 * Logs a tester in with two requests, one for a token and one for the account, and keeps id and
 * password if he wishes. OnCreate fills the fields with what was kept, and Login hands their texts
 * to SignIn. The wish itself is read from the preferences each time, so a call of Remember from
 * another page counts here too.
 */
#include "module/app/samples/LoginSampleController.h"

#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/UserSession.h"

ENGINE_COMPONENT(LoginSampleController, "LoginSampleController", idInput, pwInput, rememberCheck)
ENGINE_CALLS(LoginSampleController, OnRememberCheck, Login)

namespace {

const engine::HeldKey rememberKey("dev_is_remember_id_pw");
const engine::HeldKey idKey("dev_saved_id");
const engine::HeldKey passwordKey("dev_saved_pw");

bool Remembers() { return engine::Preferences::Int(rememberKey) == 1; }

void TellFailure(const QuveloServiceRequestBase& request) {
    std::string reason = request.ErrorMessage();
    // The code stands in when the service gives no message.
    if (reason.empty()) reason = request.ErrorCode();
    engine::Log::Error("the log-in failed: " + reason);
    Toast::Show(Toast::Type::Error, reason);
}

}  // namespace

void LoginSampleController::Remember(bool remembers) {
    engine::Preferences::SetInt(rememberKey, remembers ? 1 : 0);
}

void LoginSampleController::OnCreate() {
    // Old versions kept it in the clear.
    if (std::string clear = engine::Preferences::Text(passwordKey); !clear.empty()) {
        // Both forms share one key, so the clear text is deleted before the secret is written; the
        // other way round the deletion could take the secret along. This comes before the question
        // of remembering, so the text is moved either way.
        engine::Preferences::Delete(passwordKey);
        engine::Preferences::SetSecret(passwordKey, clear);
    }
    rememberCheck->SetActive(Remembers());
    if (!Remembers()) return;
    idInput->SetSilently(engine::Preferences::Text(idKey));
    pwInput->SetSilently(engine::Preferences::Secret(passwordKey));
}

void LoginSampleController::OnRememberCheck() {
    Remember(!Remembers());
    rememberCheck->SetActive(Remembers());
}

void LoginSampleController::Login() { Start(SignIn(idInput->Text(), pwInput->Text())); }

// The texts are taken by value, as the routine goes on after Login has returned and the fields may
// change meanwhile.
engine::Routine LoginSampleController::SignIn(std::string userId, std::string password) {
    using Quvelo::Services::Send;
    auto session = co_await Send({.request = "AuthenticationRequest_v2",
                                  .parameters = {{"userId", userId}, {"password", password}}});
    if (!session.isSuccess()) co_return TellFailure(session);
    // The next request names no user, so the token has to be set before it is sent.
    UserSession::SetToken(session.Json()["authToken"].AsText());
    auto account = co_await Send(
        {.request = "AccountUser_v5", .parameters = {{"timeZone", QuveloNative::GetTimeZone()}}});
    // Here the new token stays set, but nothing is stored and the page stays open.
    if (!account.isSuccess()) co_return TellFailure(account);
    // Only after both answers, so that a mistyped password is never kept.
    if (Remembers()) {
        engine::Preferences::SetText(idKey, userId);
        engine::Preferences::SetSecret(passwordKey, password);
    }
    Toast::Show(Toast::Type::Info, "Login Success");
    Close(true);
    // Last, as somebody else may have to leave first.
    UserSession::SetAccount(account.Text());
}
