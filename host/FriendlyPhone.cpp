#include "host/FriendlyPhone.h"

using engine::ShellHandler;
using engine::ShellValue;

void AnswerAsFriendlyPhone(engine::ShellRecord& shell) {
    shell.Answer("service.NativeProxyService.getDUID", [](std::span<const ShellValue> values) {
        values.back().To<std::shared_ptr<ShellHandler>>()->FromShell("onGetDUID", {"linux-device"});
        return ShellValue();
    });
    shell.Answer("advertisement.NativeProxyAdvertisement.isShowing", false);
    shell.Answer("blockuser.NativeProxyBlockUser.canPlay", true);
    shell.Answer("blockuser.NativeProxyBlockUser.isRestriction", false);
    shell.Answer("blockuser.NativeProxyBlockUser.isBlocked", false);
}
