/*
 * Refuses a file that can't be opened; later failures surface at `Check`, as the stream keeps its
 * error.
 */
#include "host/LineFile.h"

#include <stdexcept>

LineFile::LineFile(std::filesystem::path path) : path_(std::move(path)), file_(path_) {
    if (!file_) throw std::invalid_argument("can't write " + path_.string());
}

void LineFile::Check() const {
    if (!file_) throw std::runtime_error("can't write " + path_.string() + ": is the disk full?");
}
