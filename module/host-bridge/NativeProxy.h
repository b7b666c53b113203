#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/base/Ref.h"
#include "engine/shell/Shell.h"

namespace Plugins::NativeRenderer {

/// The package of all classes and interfaces that the shell and this module know each other by.
inline const std::string PackageName = "com.ostrelvo.engine";

/// One bridge module: a class of the shell with static methods, the handler that the shell calls, and the
/// listeners that hear its answers. Stands as a static variable in the module's .cpp; names are relative
/// to the package.
///
///     const NativeProxy bridge("party.NativeProxyParty", [](engine::ShellHandler& handler) {
///         handler.On("open", NativeProxyParty::Open);
///     });
class NativeProxy {
public:
    using Listen = void (*)(engine::ShellHandler& handler);
    /// Without `listen` the shell calls nothing of this module.
    explicit NativeProxy(std::string className, Listen listen = nullptr);

    /// A static method of the shell's class. Its failure reaches the caller.
    template <typename... Values>
    engine::ShellValue Call(const std::string& method, Values&&... values) const {
        return engine::Shell::Call(PackageName + "." + className_, method,
                                   std::forward<Values>(values)...);
    }

    /// Hears one answer of the shell: `bridge.Answer("onGetDUID", [](std::string id) {…})`.
    template <typename F>
    std::shared_ptr<engine::ShellListener> Answer(const std::string& method, F function) const {
        auto listener = std::make_shared<engine::ShellListener>(PackageName + "." + className_ +
                                                                "CallbackListener");
        listener->On(method, std::move(function));
        return listener;
    }

    /// The same for questions whose every answer goes to the one who asked last; the slot keeps that one.
    template <typename T, typename Until>
    std::shared_ptr<engine::ShellListener> AnswerLast(
        const std::string& method, engine::detail::Lasting<std::function<void(T)>, Until>& slot,
        std::type_identity_t<std::function<void(T)>> callback) const {
        *slot = std::move(callback);
        return Answer(method, [&slot](T value) {
            // A copy: it may ask again, which puts another one in its place.
            if (auto last = *slot) last(std::move(value));
        });
    }

    const std::string& ClassName() const { return className_; }
    bool HasHandler() const { return listen_ != nullptr; }

    /// Gives the shell a new handler; once a run, before the splash screen.
    void RegisterHandler() const;
    /// All modules with a handler, except `framework`, which registers itself.
    static void RegisterAll();

private:
    std::string className_;
    Listen listen_;
};

}  // namespace Plugins::NativeRenderer
