#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/shell/ShellValue.h"

namespace engine {

namespace detail {

/// The parameters and the result of a callable with one `operator()`.
template <typename F>
struct Shape : Shape<decltype(&F::operator())> {};
template <typename R, typename... Args>
struct Shape<R (*)(Args...)> {
    using Result = R;
    static constexpr size_t count = sizeof...(Args);
    template <typename F, size_t... I>
    static ShellValue Call(F& function, std::span<const ShellValue> values,
                           std::index_sequence<I...>) {
        if constexpr (std::is_void_v<R>) {
            function(values[I].template To<std::remove_cvref_t<Args>>()...);
            return {};
        } else {
            return function(values[I].template To<std::remove_cvref_t<Args>>()...);
        }
    }
};
template <typename R, typename C, typename... Args>
struct Shape<R (C::*)(Args...) const> : Shape<R (*)(Args...)> {};
template <typename R, typename C, typename... Args>
struct Shape<R (C::*)(Args...)> : Shape<R (*)(Args...)> {};

}  // namespace detail

/// An object of the module whose methods the shell calls by name. A call runs on the main thread: at
/// once when it comes from there, else queued in order, and the shell waits only for a result. Pass it
/// to the shell as a value; it lives as long as the shell holds it.
class ShellHandler {
public:
    using Method = std::function<ShellValue(std::span<const ShellValue>)>;

    explicit ShellHandler(std::string interface) : interface_(std::move(interface)) {}
    virtual ~ShellHandler() = default;

    /// Found by exact name and number of parameters. Parameters: bool, int32_t, int64_t, float,
    /// std::string, vectors of these, and std::shared_ptr<ShellTarget> for objects of the shell.
    template <typename F>
    ShellHandler& On(std::string name, F function) {
        using Shape = detail::Shape<std::decay_t<F>>;
        return Add(std::move(name), Shape::count, !std::is_void_v<typename Shape::Result>,
                   [function = std::move(function)](std::span<const ShellValue> values) mutable {
                       return Shape::Call(function, values,
                                          std::make_index_sequence<Shape::count>());
                   });
    }

    const std::string& Interface() const { return interface_; }
    std::vector<std::string> Methods() const;

    /// What the shell calls, from any thread. Throws ShellError when there is no such method, when it
    /// fails and the shell waits for it, and when the World ends first.
    virtual ShellValue FromShell(const std::string& method, std::vector<ShellValue> values);

protected:
    struct Entry {
        std::string name;
        size_t count;
        bool answers;
        Method method;
    };
    const Entry& Find(const std::string& name, size_t count) const;

private:
    ShellHandler& Add(std::string name, size_t count, bool answers, Method method);

    std::string interface_;
    std::vector<Entry> entries_;
};

/// Hears the shell's answer to one call: in a later frame, never inside the call that passed it, and
/// once unless `many` answers are expected. What comes after that is dropped.
class ShellListener final : public ShellHandler {
public:
    explicit ShellListener(std::string interface, bool many = false)
        : ShellHandler(std::move(interface)), many_(many) {}

    ShellValue FromShell(const std::string& method, std::vector<ShellValue> values) override;

private:
    bool many_;
    bool answered_ = false;
};

/// The shell as the module sees it: implemented by the host, by tests, and by a phone's bridge.
class ShellPort {
public:
    virtual ~ShellPort() = default;
    /// Throw ShellError for a missing class or method and for a failing shell.
    virtual ShellValue Call(const std::string& className, const std::string& method,
                            std::span<const ShellValue> values) = 0;
    virtual std::shared_ptr<ShellTarget> Create(const std::string& className,
                                                std::span<const ShellValue> values) = 0;
    /// The one that shows the module: most methods of the phone take it first.
    virtual std::shared_ptr<ShellTarget> Activity() = 0;
};

/// Calls to the shell.
class Shell {
public:
    /// A static method of a class of the shell. The class is opened for this call and released, also
    /// when it fails.
    template <typename... Values>
    static ShellValue Call(const std::string& className, const std::string& method,
                           Values&&... values) {
        return CallWith(className, method, {ShellValue(std::forward<Values>(values))...});
    }
    static ShellValue CallWith(const std::string& className, const std::string& method,
                               std::vector<ShellValue> values);

    template <typename... Values>
    static std::shared_ptr<ShellTarget> Create(const std::string& className, Values&&... values) {
        return CreateWith(className, {ShellValue(std::forward<Values>(values))...});
    }
    static std::shared_ptr<ShellTarget> CreateWith(const std::string& className,
                                                   std::vector<ShellValue> values);

    /// The current activity, never null. Ask each time: the phone may have made another one.
    static std::shared_ptr<ShellTarget> Activity();

    /// A method of an object of the shell. Throws ShellError for a null one, too.
    template <typename... Values>
    static ShellValue CallOn(const std::shared_ptr<ShellTarget>& object, const std::string& method,
                             Values&&... values) {
        return CallOnWith(object, method, {ShellValue(std::forward<Values>(values))...});
    }
    static ShellValue CallOnWith(const std::shared_ptr<ShellTarget>& object,
                                 const std::string& method, std::vector<ShellValue> values);

    /// Calls a callback object of the shell with no value or one; a null one is ignored.
    static void Tell(const std::shared_ptr<ShellTarget>& callback, const std::string& method);
    static void Tell(const std::shared_ptr<ShellTarget>& callback, const std::string& method,
                     ShellValue value);

    /// Classes that are open at this moment: 0 outside of calls.
    static int Open();
    /// Whether the shell is calling at this moment: what is done now it has asked for, not the user or the module.
    /// Answers are no calls. Main thread.
    static bool IsCalling();
};

namespace detail {

/// The World begins and ends the bridge, and serves it once a frame, also during a pause.
struct ShellQueue {
    static void Begin(ShellPort* port);
    static void Serve();
    /// Calls that still wait fail.
    static void End();
};

}  // namespace detail

}  // namespace engine
