#include "engine/shell/ShellMethods.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <string_view>
#include <vector>

#include "engine/base/Text.h"
#include "engine/shell/Shell.h"

namespace engine {

namespace {

struct Form {
    std::vector<std::string> kinds;
    std::string result;
};
/// Each method's forms, by class and name.
using Classes = std::map<std::string, std::multimap<std::string, Form>>;

/// Filled before `main`, never freed.
std::vector<const char*>& Tables() {
    static auto* tables = new std::vector<const char*>();
    return *tables;
}

void Read(const std::string& line, std::multimap<std::string, Form>& methods) {
    const size_t open = line.find('(');
    const size_t close = line.find(')');
    Form form;
    for (const std::string& kind : Text::Split(line.substr(open + 1, close - open - 1), ','))
        if (!kind.empty()) form.kinds.push_back(Text::Trim(kind));
    if (close + 1 < line.size()) form.result = Text::Trim(line.substr(close + 2));
    methods.emplace(line.substr(0, open), std::move(form));
}

Classes ReadAll() {
    Classes classes;
    for (const char* table : Tables()) {
        auto methods = classes.end();
        for (const std::string& part : Text::Split(table, '\n')) {
            const std::string line = Text::Trim(part);
            if (line.empty()) continue;
            if (line.contains('(')) {
                Read(line, methods->second);
            } else {
                methods = classes.try_emplace(line).first;
            }
        }
    }
    return classes;
}

const Classes& All() {
    static const auto* all = new Classes(ReadAll());
    return *all;
}

/// What it is: a kind, or the name of a class or interface.
std::string KindOf(const ShellValue& value) {
    constexpr const char* kinds[] = {"null", "bool", "int",    "long", "float",
                                     "text", "ints", "floats", "texts"};
    switch (value.Kind()) {
        case ShellKind::Handler: return value.To<std::shared_ptr<ShellHandler>>()->Interface();
        case ShellKind::Object: return value.To<std::shared_ptr<ShellTarget>>()->Name();
        default: return kinds[int(value.Kind())];
    }
}

bool Fits(std::string_view wanted, const std::string& className, const ShellValue& value) {
    if (wanted.ends_with('?')) {
        if (value.IsNull()) return true;
        wanted.remove_suffix(1);
    }
    const std::string kind = KindOf(value);
    // Its package stands before the interface's name only.
    if (wanted == "handler") return kind.ends_with("." + className + "Handler");
    if (wanted == "listener") return kind.ends_with("." + className + "CallbackListener");
    return kind == wanted;
}

template <typename Kinds>
std::string Listed(const Kinds& kinds) {
    std::string text;
    for (const std::string& kind : kinds) text += (text.empty() ? "(" : ", ") + kind;
    return text.empty() ? "()" : text + ")";
}

}  // namespace

ShellMethods::ShellMethods(const char* table) { Tables().push_back(table); }

std::string ShellMethods::Check(const std::string& className, const std::string& method,
                                std::span<const ShellValue> values) {
    const bool isCallback = method.starts_with('.') && !All().contains(className);
    auto known = All().find(isCallback ? "callback" : className);
    if (known == All().end()) throw ShellError("the shell has no class " + className);
    std::string expected;
    auto [from, to] = known->second.equal_range(method);
    for (const auto& [name, form] : std::ranges::subrange(from, to)) {
        auto fits = [&](const std::string& kind, const ShellValue& value) {
            return Fits(kind, className, value);
        };
        if (std::ranges::equal(form.kinds, values, fits)) return form.result;
        expected += (expected.empty() ? "" : " or ") + Listed(form.kinds);
    }
    // A point stands between them anyway.
    const std::string name = className + (method.starts_with('.') ? "" : ".") + method;
    if (expected.empty()) throw ShellError("the shell has no " + name);
    throw ShellError(name + " takes " + expected + ", not " +
                     Listed(values | std::views::transform(KindOf)));
}

}  // namespace engine
