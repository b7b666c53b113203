/*
 * Points standard error at a file and keeps a second descriptor of the terminal, which `Tell`
 * writes to and the destructor puts back.
 */
#include "host/LogFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <stdexcept>

LogFile::LogFile(const std::filesystem::path& path) : terminal_(-1) {
    std::error_code ignored;
    std::filesystem::create_directories(path.parent_path(), ignored);
    int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) throw std::invalid_argument("can't write " + path.string());
    // Has to come before `dup2`, which closes the terminal's descriptor.
    terminal_ = fcntl(STDERR_FILENO, F_DUPFD_CLOEXEC, 0);
    dup2(file, STDERR_FILENO);
    close(file);
}

LogFile::~LogFile() {
    // What is still buffered belongs into the file, not on the terminal.
    std::fflush(stderr);
    dup2(terminal_, STDERR_FILENO);
    close(terminal_);
}

void LogFile::Tell(std::string_view line) const {
    dprintf(terminal_, "%.*s\n", int(line.size()), line.data());
}
