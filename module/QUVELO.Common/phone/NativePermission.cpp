#include "module/QUVELO.Common/phone/NativePermission.h"

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_ENUM(NativePermission::Type, CAMERA, MICROPHONE, CAMERAROLL, PHONE_STATE, VIBRATE)
ENGINE_ENUM(NativePermission::State, ALLOWED, DENIED)
ENGINE_ENUM(NativePermission::Result, ALLOWED, DENIED_TEMPORARY, DENIED)

using engine::Shell;

namespace {

const std::string plugin = "me.quvelo.plugins.permission.NativePermission";

template <typename T>
T Read(const std::string& answer) {
    return engine::ReadEnum<T>(answer, engine::LetterCase::Any).value_or(T::DENIED);
}

/// The user must change it there.
void OpenSettings() {
    try {
        Shell::Call("com.tarnelcorp.quvelo.group.utils.ToastUtils", "show", nullptr,
                    Localization::Get("AUTHORITY_PHOTO_BOTTOM"));
        Shell::Call("com.tarnelcorp.quvelo.group.permission.PermissionUtils",
                    "startPermissionSettingActivity", nullptr);
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(error.what());
    }
}

}  // namespace

NativePermission::State NativePermission::CheckPermission(Type type) {
    auto answer = Shell::Call(plugin, "checkPermission", nullptr, engine::EnumName(type));
    return answer.Kind() == engine::ShellKind::Text ? Read<State>(answer.To<std::string>())
                                                    : State::DENIED;
}

engine::Answer<NativePermission::Result> NativePermission::RequestPermission(Type type) {
    engine::Promise<Result> promise;
    auto listener =
        std::make_shared<engine::ShellListener>("me.quvelo.plugins.permission.PermissionCallback");
    listener->On("onPermission", [promise](const std::string& answer) {
        if (answer != "DENIED") return promise.Give(Read<Result>(answer));
        OpenSettings();
        engine::After(engine::Always(), 0.1, [promise] { promise.Give(Result::DENIED); });
    });
    try {
        Shell::Call(plugin, "requestPermission", nullptr, engine::EnumName(type), listener);
    } catch (const engine::ShellError& error) {
        promise.Give(engine::Error{error.what()});
    }
    return promise.Answer();
}
