/*
 * Turns the command line into `Options` by two tables: switches, which set a flag through a
 * pointer to the member, and options that take the next argument. Whatever doesn't fit is thrown
 * as std::invalid_argument. Relative paths are completed with the current folder, so `Read` has to
 * run before that changes.
 */
#include "host/Options.h"

#include <map>
#include <stdexcept>

#include "engine/base/Text.h"

namespace {

int ReadNumber(const std::string& text, int least) {
    auto number = engine::Text::Read<int32_t>(text);
    // With `least` 1 a "0" is refused, with 0 it passes.
    if (!number || *number < least) throw std::invalid_argument("not a fitting number: " + text);
    return *number;
}

/// Both at least 1.
std::pair<int, int> ReadTwo(const std::string& text, char between, const char* example) {
    size_t middle = text.find(between);
    if (middle == text.npos) throw std::invalid_argument(text + " should be like " + example);
    // "750x1624" is split at place 3 into 750 and 1624.
    return {ReadNumber(text.substr(0, middle), 1), ReadNumber(text.substr(middle + 1), 1)};
}

}  // namespace

Options Options::Read(int count, char** arguments) {
    Options options;
    const std::map<std::string, bool Options::*> switches = {
        {"--headless", &Options::headless}, {"--log", &Options::log}, {"--help", &Options::help}};
    const std::map<std::string, std::function<void(const std::string&)>> withValue = {
        {"--script",
         [&](const std::string& value) {
             // A single dash is no file: the steps then come through standard input.
             options.piped = value == "-";
             if (!options.piped) options.script = std::filesystem::absolute(value);
         }},
        {"--record",
         [&](const std::string& value) { options.record = std::filesystem::absolute(value); }},
        {"--frames",
         [&](const std::string& value) { options.frames = std::filesystem::absolute(value); }},
        {"--answers",
         [&](const std::string& value) { options.answers = std::filesystem::absolute(value); }},
        {"--data",
         [&](const std::string& value) { options.data = std::filesystem::absolute(value); }},
        {"--language", [&](const std::string& value) { options.language = value; }},
        {"--fps", [&](const std::string& value) { options.fps = ReadNumber(value, 0); }},
        {"--size",
         [&](const std::string& value) {
             std::tie(options.width, options.height) = ReadTwo(value, 'x', "750x1624");
         }},
        {"--place", [&](const std::string& value) {
             auto [number, of] = ReadTwo(value, '/', "1/2");
             // "1/2" is the first of two places; "3/2" ends here.
             if (number > of) throw std::invalid_argument("there is no place " + value);
             options.place = engine::Window::Part{number, of};
         }}};
    for (int i = 1; i < count; ++i) {
        std::string name = arguments[i];
        // Switches are looked up first, then options with a value. An unknown name is reported as
        // such even when it is the last argument.
        if (auto found = switches.find(name); found != switches.end()) {
            options.*found->second = true;
        } else if (auto taker = withValue.find(name); taker == withValue.end()) {
            throw std::invalid_argument("unknown option " + name);
        } else if (i + 1 == count) {
            throw std::invalid_argument(name + " needs a value");
        } else {
            // Moves past the value, so that it isn't read as a name in the next round. It is taken
            // whatever it looks like, even with dashes in front.
            taker->second(arguments[++i]);
        }
    }
    return options;
}
