#pragma once

#include <functional>
#include <string>

/// A general channel of typed texts from the shell, offered for its use.
class NativeMessageHandler {
public:
    using ProxyMessageHandler =
        std::function<void(const std::string& type, const std::string& message)>;
    static void InitializeNativeMessageHandler(ProxyMessageHandler customHandler);
};

/// The shell's chat keeps no block list on this platform, so there is nothing to tell it.
class QuveloNativeChat {
public:
    static void BlockChatUser(const std::string& /*userId*/) {}
    static void UnblockChatUser(const std::string& /*userId*/) {}
};
