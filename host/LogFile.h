#pragma once

#include <filesystem>
#include <string_view>

/// Takes all that is written to standard error, also by libraries, into a file: the terminal is for people.
class LogFile {
public:
    /// Throws std::invalid_argument when the file can't be made.
    explicit LogFile(const std::filesystem::path& path);
    /// Standard error is the terminal again.
    ~LogFile();
    LogFile(const LogFile&) = delete;
    LogFile& operator=(const LogFile&) = delete;

    void Tell(std::string_view line) const;

private:
    int terminal_;
};
