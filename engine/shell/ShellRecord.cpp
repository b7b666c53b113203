#include "engine/shell/ShellRecord.h"

#include <algorithm>

#include "engine/base/Answer.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/shell/ShellMethods.h"

namespace engine {

namespace {

/// Whoever calls may catch it and go on, so the log says it, too.
std::string Check(const std::string& className, const std::string& method,
                  std::span<const ShellValue> values) {
    try {
        return ShellMethods::Check(className, method, values);
    } catch (const ShellError& error) {
        Log::Error(error.what());
        throw;
    }
}

}  // namespace

struct RecordedObject final : ShellTarget {
    RecordedObject(ShellRecord& record, std::string id) : record(record), id(std::move(id)) {}

    std::string Name() const override { return id; }

    ShellValue Call(const std::string& method, std::span<const ShellValue> values) override {
        const std::string result = Check(id, "." + method, values);
        if (!record.unrecorded.contains(method)) {
            record.Keep({.to = "callback",
                         .className = id,
                         .method = method,
                         .values = {values.begin(), values.end()}});
        }
        ShellRecord::Answerer answerer;
        {
            std::lock_guard guard(record.lock_);
            auto found = record.answers_.find(id + "." + method);
            if (found != record.answers_.end()) answerer = found->second;
        }
        return answerer ? answerer(values) : record.Untaught(result);
    }

    ShellRecord& record;
    std::string id;
};

std::string ShellRecord::Entry::Line() const {
    std::string line = className + "." + method + "(";
    for (size_t i = 0; i < values.size(); ++i) line += (i > 0 ? "," : "") + values[i].Describe();
    return line + ")";
}

void ShellRecord::Answer(const std::string& method, Answerer answerer) {
    std::lock_guard guard(lock_);
    answers_[method] = std::move(answerer);
}

std::string ShellRecord::Relative(const std::string& name) const {
    return name.starts_with(package) ? name.substr(package.size()) : name;
}

size_t ShellRecord::Keep(Entry entry, bool finished) {
    std::lock_guard guard(lock_);
    if (OnMainThread()) frame_ = Time::Frame();
    entry.frame = frame_;
    entry.time = Time::Real();
    size_t place = entries_.size();
    entries_.push_back(std::move(entry));
    if (!finished) unfinished_.insert(place);
    TellFinished();
    return place;
}

void ShellRecord::Finish(size_t place, ShellValue result, std::string error) {
    std::lock_guard guard(lock_);
    entries_[place].result = std::move(result);
    entries_[place].error = std::move(error);
    unfinished_.erase(place);
    TellFinished();
}

void ShellRecord::TellFinished() {
    size_t end = unfinished_.empty() ? entries_.size() : *unfinished_.begin();
    for (; recorded_ < end; ++recorded_) {
        if (recorded) recorded(entries_[recorded_]);
    }
}

ShellValue ShellRecord::Call(const std::string& className, const std::string& method,
                             std::span<const ShellValue> values) {
    const std::string result = Check(Relative(className), method, values);
    if (unrecorded.contains(method)) return {};
    Entry entry{.to = "shell",
                .className = Relative(className),
                .method = method,
                .values = {values.begin(), values.end()}};
    Answerer answerer;
    {
        std::lock_guard guard(lock_);
        if (method == "setEngineHandler" && values.size() == 1) {
            auto handler = values[0].To<std::shared_ptr<ShellHandler>>();
            if (handler) handlers_[Relative(handler->Interface())] = handler;
        }
        auto found = answers_.find(entry.className + "." + method);
        if (found == answers_.end()) found = answers_.find(method);
        if (found != answers_.end()) answerer = found->second;
    }
    Keep(entry);
    return answerer ? answerer(values) : Untaught(result);
}

ShellValue ShellRecord::Untaught(const std::string& result) {
    return result.empty() ? ShellValue() : Callback(result);
}

std::shared_ptr<ShellTarget> ShellRecord::Create(const std::string& className,
                                                 std::span<const ShellValue> values) {
    Check(Relative(className), "new", values);
    Keep({.to = "shell",
          .className = Relative(className),
          .method = "new",
          .values = {values.begin(), values.end()}});
    return Callback(Relative(className));
}

std::shared_ptr<ShellTarget> ShellRecord::Callback(std::string id) {
    return std::make_shared<RecordedObject>(*this, std::move(id));
}

ShellValue ShellRecord::CallModuleWith(const std::string& method, std::vector<ShellValue> values) {
    size_t dot = method.rfind('.');
    std::string interface = method.substr(0, dot);
    std::shared_ptr<ShellHandler> handler;
    {
        std::lock_guard guard(lock_);
        auto found = handlers_.find(interface);
        if (found != handlers_.end()) handler = found->second;
    }
    if (!handler) throw ShellError("the module has no handler " + interface);
    std::string name = method.substr(dot + 1);
    size_t place =
        Keep({.to = "module", .className = interface, .method = name, .values = values}, false);
    try {
        ShellValue result = handler->FromShell(name, std::move(values));
        Finish(place, result, {});
        return result;
    } catch (const std::exception& error) {
        Finish(place, {}, error.what());
        throw;
    }
}

bool ShellRecord::HasHandler(const std::string& interface) const {
    std::lock_guard guard(lock_);
    return handlers_.contains(interface);
}

std::set<std::string> ShellRecord::Methods() const {
    std::lock_guard guard(lock_);
    std::set<std::string> names;
    for (const auto& [interface, handler] : handlers_) {
        for (const std::string& method : handler->Methods()) names.insert(interface + "." + method);
    }
    return names;
}

std::vector<ShellRecord::Entry> ShellRecord::Entries(size_t from) const {
    std::lock_guard guard(lock_);
    return {entries_.begin() + ptrdiff_t(std::min(from, entries_.size())), entries_.end()};
}

std::vector<std::string> ShellRecord::Calls() {
    std::lock_guard guard(lock_);
    std::vector<std::string> lines;
    for (; told_ < entries_.size(); ++told_) {
        if (entries_[told_].to != "module") lines.push_back(entries_[told_].Line());
    }
    return lines;
}

}  // namespace engine
