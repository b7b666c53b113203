/*
 * Gives the shell a handler object that logs each typed text and then passes it to the caller's
 * function.
 */
#include "module/host-bridge/NativeMessageHandler.h"

#include "engine/base/Log.h"
#include "engine/shell/Shell.h"

void NativeMessageHandler::InitializeNativeMessageHandler(ProxyMessageHandler customHandler) {
    auto handler = std::make_shared<engine::ShellHandler>("me.quvelo.common.INativeMessageHandler");
    handler->On("onReceiveProxyMessage", [customHandler = std::move(customHandler)](
                                             const std::string& type, const std::string& message) {
        engine::Log::Info(type + "=>" + message);
        // An empty function is allowed; calling it would throw, so the text is then just logged.
        if (customHandler) customHandler(type, message);
    });
    engine::Shell::Call("me.quvelo.common.NativeMessageHandler", "init", handler);
}
