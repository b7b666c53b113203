/*
 * Gathers what standard input holds at the moment and hands it out by lines, without their
 * newlines.
 */
#include "host/StepPipe.h"

#include <poll.h>
#include <unistd.h>

#include <utility>

std::optional<std::string> StepPipe::Next() {
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    // A timeout of 0 keeps poll from waiting.
    while (!closed_ && !read_.contains('\n') && poll(&input, 1, 0) > 0) {
        char block[4096];
        ssize_t count = read(STDIN_FILENO, block, sizeof block);
        // An error counts as the end, too.
        closed_ = count <= 0;
        if (count > 0) read_.append(block, size_t(count));
    }
    size_t end = read_.find('\n');
    if (end == std::string::npos) {
        if (!closed_ || read_.empty()) return {};
        return std::exchange(read_, {});
    }
    std::string line = read_.substr(0, end);
    read_.erase(0, end + 1);
    return line;
}
