/*
 * Asks for the vibration permission on each call and plays a pulse once it is allowed: the warning
 * one for true, the selection one for false.
 */
#include "module/QUVELO.Common/phone/HapticUtils.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/device/Haptics.h"
#include "module/QUVELO.Common/phone/NativePermission.h"

void HapticUtils::Execute(bool strength) {
    engine::Log::Info(engine::Format("HapticUtils::Execute({0})", strength));
    auto permission = NativePermission::RequestPermission(NativePermission::Type::VIBRATE);
    permission.Then(engine::Always(), [strength](const auto& answer) {
        // An error means that no answer came, and is logged; a refusal ends quietly.
        if (!answer) return engine::Log::Warning(answer.Error().text);
        if (*answer != NativePermission::Result::ALLOWED) return;
        engine::Haptics::Play(strength ? engine::Haptic::Warning : engine::Haptic::Selection);
    });
}
