/*
 * Asks the phone's permission plugin about one permission: CheckPermission for its present state,
 * at once, and RequestPermission with a question whose answer comes later through a listener.
 * Three things can settle that promise: the listener, a call that fails, and EndUnanswered, which
 * watches for a question that got no answer.
 */
#include "module/QUVELO.Common/phone/NativePermission.h"

#include <tuple>

#include "engine/base/Enum.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/phone/AskPhone.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_ENUM(NativePermission::Type, CAMERA, MICROPHONE, CAMERAROLL, PHONE_STATE, VIBRATE)
ENGINE_ENUM(NativePermission::State, ALLOWED, DENIED)
ENGINE_ENUM(NativePermission::Result, ALLOWED, DENIED_TEMPORARY, DENIED)

using engine::Shell;

namespace {

const std::string plugin = "me.quvelo.plugins.permission.NativePermission";

template <typename T>
T Read(const std::string& answer) {
    // Letter case doesn't matter. A text that names no value, "" included, counts as DENIED, so T
    // needs a value of that name.
    return engine::ReadEnum<T>(answer, engine::LetterCase::Any).value_or(T::DENIED);
}

/// The user must change it there.
void OpenSettings() {
    std::ignore = AskPhone([] {
        Shell::Call("com.tarnelcorp.quvelo.group.utils.ToastUtils", "show", Shell::Activity(),
                    Localization::Get("AUTHORITY_PHOTO_BOTTOM"));
    });
    // Also without a word about it.
    std::ignore = AskPhone([] {
        Shell::Call("com.tarnelcorp.quvelo.group.permission.PermissionUtils",
                    "startPermissionSettingActivity", Shell::Activity());
    });
}

/// Phones drop their answer when they had to end the question. Whoever is heard to do something a while later has none of
/// it above, and can be asked again.
engine::Routine EndUnanswered(engine::Promise<NativePermission::Result> promise) {
    constexpr double patience = 3;
    const double askedAt = engine::Time::Real();
    co_await engine::Until([answer = promise.Answer(), askedAt] {
        // Time alone doesn't end the wait, as the user may leave the question open for long. With
        // a patience of 3, a touch at 2.5 is ignored and one at 3.5 ends it.
        const bool isHeard = !engine::Input::Touches().empty() || engine::Input::BackKey();
        return answer.Ready() || (isHeard && engine::Time::Real() - askedAt > patience);
    });
    // Also reached when the answer has come, so this relies on a promise keeping its first one.
    promise.Give(engine::Error{"the phone has dropped the question"});
}

}  // namespace

engine::Result<NativePermission::State> NativePermission::CheckPermission(Type type) {
    return AskPhone([type] {
        auto answer =
            Shell::Call(plugin, "checkPermission", Shell::Activity(), engine::EnumName(type));
        return Read<State>(TextOf(answer));
    });
}

engine::Answer<NativePermission::Result> NativePermission::RequestPermission(Type type) {
    // Result is the enum of this class here, not engine::Result.
    engine::Promise<Result> promise;
    auto listener =
        std::make_shared<engine::ShellListener>("me.quvelo.plugins.permission.PermissionCallback");
    listener->On("onPermission", [promise](const std::string& answer) {
        // Only the exact text "DENIED" leads to the settings; DENIED_TEMPORARY is passed on
        // directly.
        if (answer != "DENIED") return promise.Give(Read<Result>(answer));
        OpenSettings();
        // The caller hears of the refusal shortly after the settings were asked for, not before.
        engine::After(engine::Always(), 0.1, [promise] { promise.Give(Result::DENIED); });
    });
    auto asked = AskPhone([type, &listener] {
        Shell::Call(plugin, "requestPermission", Shell::Activity(), engine::EnumName(type),
                    listener);
    });
    // The error settles the promise at once, and the routine started next finds it ready and ends.
    if (!asked) promise.Give(asked.Error());
    engine::Dispatcher::Start(EndUnanswered(promise));
    return promise.Answer();
}
