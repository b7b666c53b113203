#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/shell/Shell.h"

namespace engine {

/// A stand-in for the shell: keeps every call in both directions, answers from what it was taught, and
/// calls the handlers that the module registered. What no phone would take (`ShellMethods`) it refuses and
/// logs as an error. Any thread.
class ShellRecord : public ShellPort {
public:
    /// To "shell", to "module", or to a "callback" object of the shell.
    struct Entry {
        uint64_t frame = 0;
        double time = 0;
        std::string to;
        /// Relative to the shell's package, or the callback's id.
        std::string className;
        std::string method;
        std::vector<ShellValue> values;
        ShellValue result = {};
        /// Why a call to the module failed.
        std::string error = {};

        /// "world.NativeProxyWorld.onInvite(1,"x")".
        std::string Line() const;
    };
    using Answerer = std::function<ShellValue(std::span<const ShellValue>)>;

    /// Names below it are written without it.
    std::string package = "com.ostrelvo.engine.";
    /// What comes in every frame: it isn't kept.
    std::set<std::string> unrecorded{"frameStart", "frameEnded"};

    /// From now on answers "method" or "class.method"; only the latter for objects of the shell. The answerer may throw, and may call listeners
    /// among the values.
    void Answer(const std::string& method, Answerer answerer);
    void Answer(const std::string& method, ShellValue value) {
        Answer(method, [value](std::span<const ShellValue>) { return value; });
    }

    /// Calls "handler class.method" as the shell would, on this thread.
    template <typename... Values>
    ShellValue CallModule(const std::string& method, Values&&... values) {
        return CallModuleWith(method, {ShellValue(std::forward<Values>(values))...});
    }
    ShellValue CallModuleWith(const std::string& method, std::vector<ShellValue> values);
    bool HasHandler(const std::string& interface) const;
    /// All that the module can be called, as "handler class.method".
    std::set<std::string> Methods() const;

    /// An object of the shell whose calls are recorded under this id: a class's full name, or any other for
    /// a callback.
    std::shared_ptr<ShellTarget> Callback(std::string id);

    /// All calls, or those from that place on, in the order in which they were made.
    std::vector<Entry> Entries(size_t from = 0) const;
    /// What the module called, one line each, and forgets it.
    std::vector<std::string> Calls();
    /// Told of each entry in the order of the calls, once it has its result: what the module calls
    /// while it is being called comes after that call. Must not call the record.
    std::function<void(const Entry&)> recorded;

    ShellValue Call(const std::string& className, const std::string& method,
                    std::span<const ShellValue> values) override;
    std::shared_ptr<ShellTarget> Create(const std::string& className,
                                        std::span<const ShellValue> values) override;
    std::shared_ptr<ShellTarget> Activity() override { return Callback("android.app.Activity"); }

private:
    friend struct RecordedObject;
    /// The entry's place.
    size_t Keep(Entry entry, bool finished = true);
    void Finish(size_t place, ShellValue result, std::string error);
    void TellFinished();
    std::string Relative(const std::string& name) const;
    /// What a method returns until somebody teaches its answer: an object of that class, or nothing.
    ShellValue Untaught(const std::string& result);

    mutable std::mutex lock_;
    std::vector<Entry> entries_;
    /// Places of calls to the module that are under way.
    std::set<size_t> unfinished_;
    /// What `Calls` and `recorded` have had.
    size_t told_ = 0;
    size_t recorded_ = 0;
    /// Other threads can't read the frame's number: they take the last one seen.
    uint64_t frame_ = 0;
    std::map<std::string, Answerer> answers_;
    std::map<std::string, std::shared_ptr<ShellHandler>> handlers_;
};

}  // namespace engine
