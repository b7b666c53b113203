#include "host/Options.h"

#include <cstdlib>
#include <map>
#include <stdexcept>

#include "engine/base/Text.h"

namespace {

std::filesystem::path DefaultData() {
    if (const char* home = std::getenv("XDG_DATA_HOME"))
        return std::filesystem::path(home) / "quvelo";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/tmp") / ".local/share/quvelo";
}

int ReadNumber(const std::string& text, int least) {
    auto number = engine::Text::Read<int32_t>(text);
    if (!number || *number < least) throw std::invalid_argument("not a fitting number: " + text);
    return *number;
}

}  // namespace

Options Options::Read(int count, char** arguments) {
    Options options;
    options.data = DefaultData();
    const std::map<std::string, std::function<void(const std::string&)>> withValue = {
        {"--script", [&](const std::string& value) { options.script = value; }},
        {"--record", [&](const std::string& value) { options.record = value; }},
        {"--frames", [&](const std::string& value) { options.frames = value; }},
        {"--answers", [&](const std::string& value) { options.answers = value; }},
        {"--data",
         [&](const std::string& value) { options.data = std::filesystem::absolute(value); }},
        {"--fps", [&](const std::string& value) { options.fps = ReadNumber(value, 0); }},
        {"--size", [&](const std::string& value) {
             size_t cross = value.find('x');
             if (cross == value.npos) throw std::invalid_argument("a size is like 750x1624");
             options.width = ReadNumber(value.substr(0, cross), 1);
             options.height = ReadNumber(value.substr(cross + 1), 1);
         }}};
    for (int i = 1; i < count; ++i) {
        std::string name = arguments[i];
        if (name == "--headless") {
            options.headless = true;
        } else if (name == "--help") {
            options.help = true;
        } else if (auto found = withValue.find(name); found == withValue.end()) {
            throw std::invalid_argument("unknown option " + name);
        } else if (i + 1 == count) {
            throw std::invalid_argument(name + " needs a value");
        } else {
            found->second(arguments[++i]);
        }
    }
    return options;
}
