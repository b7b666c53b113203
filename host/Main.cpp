/*
 * Reads the options, chooses the folder for data, sets up the record and the log, and lets the
 * host run until it returns. Whatever goes wrong arrives in `main` as an exception and becomes the
 * exit code: 2 for an invalid argument, 1 for other errors.
 */
#include <cstdlib>
#include <iostream>
#include <stdexcept>

#include "engine/base/Checkout.h"
#include "engine/base/Files.h"
#include "host/Host.h"
#include "host/LogFile.h"

namespace {

constexpr int failed = 1;
constexpr int wrongOptions = 2;

/// Each user's own, unless the options say another.
std::filesystem::path DataOf(const Options& options, const Player& player) {
    if (!options.data.empty()) return options.data;
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    auto folder = data ? std::filesystem::path(data)
                       : std::filesystem::path(home ? home : "/tmp") / ".local/share";
    // Player 0 has "quvelo", player 1 "quvelo-2".
    std::string other = player.Number() > 0 ? "-" + std::to_string(player.Number() + 1) : "";
    return folder / ("quvelo" + other);
}

void Run(const Options& options, std::filesystem::path caller) {
    // Holds its lock until `Run` returns, so no other host takes the same number meanwhile.
    Player player;
    const auto data = DataOf(options, player);
    engine::Files::SetRoot(data);
    std::optional<LineFile> record;
    if (options.record) record.emplace(*options.record);
    std::optional<LogFile> log;
    const auto file = data / "log.txt";
    // Said now, not once there is something to save.
    if (!engine::Files::Write(file, ""))
        throw std::invalid_argument("can't write " + file.string());
    // With --log standard error stays where it is, and `tell` writes there too.
    if (!options.log) log.emplace(file);
    auto tell = [&](const std::string& text) {
        if (options.piped) {
            // `std::endl` flushes, so whoever reads the pipe gets each line at once.
            std::cout << text << std::endl;
        } else if (log) {
            log->Tell(text);
        } else {
            std::cerr << text << std::endl;
        }
    };
    if (!options.script && !options.piped) {
        tell("Saved pictures lie in " + engine::Files::In(engine::Folder::Pictures).string() +
             ", the log in " + file.string() + ".");
    }
    {
        // The inner block ends the host before the record, which it uses by pointer, is checked.
        Host host(options, player, std::move(caller));
        host.Run(tell, record ? &*record : nullptr);
    }
    if (record) record->Check();
}

}  // namespace

int main(int count, char** arguments) {
    const auto caller = std::filesystem::current_path();
    try {
        // Relative paths are resolved in here, so it comes before the checkout is entered.
        const Options options = Options::Read(count, arguments);
        engine::EnterCheckout();
        if (options.help) {
            std::cout << engine::Files::ReadText("host/usage.txt").ValueOr("");
            return 0;
        }
        Run(options, caller);
        return 0;
    } catch (const std::invalid_argument& error) {
        // Caught before the general case, since this is a `std::exception` as well. A log that
        // can't be written ends here too.
        std::cerr << error.what() << "\n./run --help tells the options.\n";
        return wrongOptions;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return failed;
    }
}
