#pragma once

#include <filesystem>
#include <fstream>
#include <string_view>

/// A file that is written line by line, none of which may get lost unnoticed. One thread at a time.
class LineFile {
public:
    /// Throws std::invalid_argument when it can't be made.
    explicit LineFile(std::filesystem::path path);

    void Write(std::string_view line) { file_ << line << std::endl; }
    /// Throws std::runtime_error when a line could not be written.
    void Check() const;

private:
    std::filesystem::path path_;
    std::ofstream file_;
};
