/*
 * Keeps a list of all bridge modules, which each adds itself to on construction, and gives the
 * shell their handlers, singly or in one pass.
 */
#include "module/host-bridge/NativeProxy.h"

#include <vector>

#include "engine/base/Log.h"

namespace Plugins::NativeRenderer {

namespace {

/// Filled before `main`, never freed.
std::vector<const NativeProxy*>& Proxies() {
    // Made on first use, because bridges in other source files may be constructed before this
    // file's own statics.
    static auto* proxies = new std::vector<const NativeProxy*>();
    return *proxies;
}

}  // namespace

NativeProxy::NativeProxy(std::string className, Listen listen)
    : className_(std::move(className)), listen_(listen) {
    Proxies().push_back(this);
}

void NativeProxy::RegisterHandler() const {
    auto handler =
        std::make_shared<engine::ShellHandler>(PackageName + "." + className_ + "Handler");
    // The entries are filled in first, so the shell receives a handler that can answer at once.
    listen_(*handler);
    Call("setEngineHandler", handler);
}

void NativeProxy::RegisterAll() {
    for (const NativeProxy* proxy : Proxies()) {
        if (!proxy->HasHandler() || proxy->className_.starts_with("framework.")) continue;
        try {
            proxy->RegisterHandler();
        } catch (const engine::ShellError& error) {
            // The shell has no such feature: the others still work.
            engine::Log::Error(proxy->className_ + " is not registered: " + error.what());
        }
    }
}

}  // namespace Plugins::NativeRenderer
