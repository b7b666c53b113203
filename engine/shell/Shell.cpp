/*
 * Carries calls between the engine and the shell. Ours go straight through the port that `Begin`
 * sets. Those of the shell run at once if they come on the main thread, and otherwise wait in a
 * locked queue until `Serve`; a caller who needs an answer blocks on a promise meanwhile. `End`
 * closes the queue and fails whoever still waits.
 */
#include "engine/shell/Shell.h"

#include <algorithm>
#include <future>
#include <mutex>

#include "engine/base/Answer.h"
#include "engine/base/Attention.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

struct QueuedCall {
    std::function<ShellValue()> run;
    /// Set when the shell's thread waits.
    std::shared_ptr<std::promise<ShellValue>> answer;
};

/// Reached by the shell's threads; never freed.
struct Queue {
    // Guards the two members below, and also `answered_` of the listeners.
    std::mutex lock;
    std::vector<QueuedCall> calls;
    // True from `Begin` to `End`; outside of that `Enqueue` throws.
    bool open = false;
};
Queue& TheQueue() {
    static auto* queue = new Queue();
    return *queue;
}

ShellPort* shellPort = nullptr;
int openClasses = 0;

// Counts calls to classes that are under way. As the destructor counts down, an exception on the
// way doesn't leave the number too high.
struct OpenClass {
    OpenClass() { ++openClasses; }
    ~OpenClass() { --openClasses; }
};

// A number and not a flag, since one call of the shell may lead to another inside it.
int callsOfShell = 0;

struct CallOfShell {
    CallOfShell() { ++callsOfShell; }
    ~CallOfShell() { --callsOfShell; }
};

ShellPort& Port() {
    if (!shellPort) throw ShellError("there is no shell");
    return *shellPort;
}

// Looks at `open` and adds under one lock, so no call can slip in after `End` has closed the queue
// and emptied it.
void Enqueue(QueuedCall call) {
    std::lock_guard guard(TheQueue().lock);
    if (!TheQueue().open) throw ShellError("the module has ended");
    TheQueue().calls.push_back(std::move(call));
}

// An exception goes to the waiting thread as a `ShellError` with the same text; when nobody waits,
// it goes to the log.
void RunCall(const QueuedCall& call) {
    try {
        ShellValue value = call.run();
        if (call.answer) call.answer->set_value(std::move(value));
    } catch (const std::exception& error) {
        if (call.answer) {
            call.answer->set_exception(std::make_exception_ptr(ShellError(error.what())));
        } else {
            Log::Error(std::string("a call from the shell failed: ") + error.what());
        }
    }
}

// Takes the whole list at once, so the lock is free while the calls run. What they add waits for
// the next `Serve`.
std::vector<QueuedCall> TakeCalls() {
    std::lock_guard guard(TheQueue().lock);
    return std::exchange(TheQueue().calls, {});
}

}  // namespace

ShellHandler& ShellHandler::Add(std::string name, size_t count, bool answers, Method method) {
    entries_.push_back({std::move(name), count, answers, std::move(method)});
    return *this;
}

std::vector<std::string> ShellHandler::Methods() const {
    std::vector<std::string> names;
    for (const Entry& entry : entries_) names.push_back(entry.name);
    return names;
}

// The same name may stand here several times with different numbers of values, so both must match.
const ShellHandler::Entry& ShellHandler::Find(const std::string& name, size_t count) const {
    auto found = std::ranges::find_if(
        entries_, [&](const Entry& entry) { return entry.name == name && entry.count == count; });
    if (found == entries_.end()) {
        throw ShellError(interface_ + " has no method " + name + " with " + std::to_string(count) +
                         " values");
    }
    return *found;
}

ShellValue ShellHandler::FromShell(const std::string& method, std::vector<ShellValue> values) {
    const Entry& entry = Find(method, values.size());
    // Some phones ask again and again how things stand.
    if (!entry.answers) Attention::Called();
    // A main thread that waited for an answer below could never get to `Serve`, so it calls the
    // method itself.
    if (OnMainThread()) {
        CallOfShell call;
        try {
            return entry.method(values);
        } catch (const ShellError&) {
            throw;
        } catch (const std::exception& error) {
            throw ShellError(error.what());
        }
    }
    // Holds its own copy of the method and the values, so it needs nothing of this handler when it
    // runs later.
    auto run = [method = entry.method, values = std::move(values)] {
        CallOfShell call;
        return method(values);
    };
    QueuedCall call{std::move(run), {}};
    if (!entry.answers) {
        Enqueue(std::move(call));
        return {};
    }
    call.answer = std::make_shared<std::promise<ShellValue>>();
    std::future<ShellValue> answer = call.answer->get_future();
    Enqueue(std::move(call));
    // Blocks until `RunCall` or `End` has set the promise, and throws here if that was an error.
    return answer.get();
}

// Even on the main thread the call is queued, and the shell gets an empty value at once. Without
// `many_` the first call counts and later ones are dropped; a method that isn't found throws
// before that and uses nothing up.
ShellValue ShellListener::FromShell(const std::string& method, std::vector<ShellValue> values) {
    const Entry& entry = Find(method, values.size());
    {
        std::lock_guard guard(TheQueue().lock);
        if (answered_ && !many_) return {};
        answered_ = true;
    }
    Enqueue({[method = entry.method, values = std::move(values)] { return method(values); }, {}});
    return {};
}

ShellValue Shell::CallWith(const std::string& className, const std::string& method,
                           std::vector<ShellValue> values) {
    OpenClass open;
    return Port().Call(className, method, values);
}

std::shared_ptr<ShellTarget> Shell::CreateWith(const std::string& className,
                                               std::vector<ShellValue> values) {
    OpenClass open;
    return Port().Create(className, values);
}

std::shared_ptr<ShellTarget> Shell::Activity() {
    auto activity = Port().Activity();
    if (!activity) throw ShellError("there is no activity");
    return activity;
}

ShellValue Shell::CallOnWith(const std::shared_ptr<ShellTarget>& object, const std::string& method,
                             std::vector<ShellValue> values) {
    if (!object) throw ShellError("there is no object to call " + method);
    return object->Call(method, values);
}

void Shell::Tell(const std::shared_ptr<ShellTarget>& callback, const std::string& method) {
    if (callback) callback->Call(method, {});
}

void Shell::Tell(const std::shared_ptr<ShellTarget>& callback, const std::string& method,
                 ShellValue value) {
    // The one value is passed as a range of length 1, without a vector.
    if (callback) callback->Call(method, {&value, 1});
}

int Shell::Open() { return openClasses; }
bool Shell::IsCalling() { return callsOfShell > 0; }

namespace detail {

void ShellQueue::Begin(ShellPort* port) {
    shellPort = port;
    std::lock_guard guard(TheQueue().lock);
    TheQueue().open = true;
}

void ShellQueue::Serve() {
    for (const QueuedCall& call : TakeCalls()) RunCall(call);
}

void ShellQueue::End() {
    {
        // Closed before the rest is taken: a call added in between would stay behind, and its
        // thread would wait for ever.
        std::lock_guard guard(TheQueue().lock);
        TheQueue().open = false;
    }
    for (const QueuedCall& call : TakeCalls()) {
        // Calls that nobody waits for are dropped without being run.
        if (!call.answer) continue;
        call.answer->set_exception(std::make_exception_ptr(ShellError("the module has ended")));
    }
    shellPort = nullptr;
}

}  // namespace detail

}  // namespace engine
