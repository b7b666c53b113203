/*
 * Frees disk space by deleting cached files, those unused longest first. Spare objects name the
 * cache folders that may be emptied, Use objects protect single files while they live, and Make
 * deletes until enough is free. Make holds its own lock throughout and takes the one of the files
 * in use briefly for each file.
 */
#include "engine/base/DiskRoom.h"

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <map>
#include <mutex>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

namespace fs = std::filesystem;

/// Filled before main; never freed.
std::vector<std::string>& Spares() {
    static auto* folders = new std::vector<std::string>();
    return *folders;
}

// Counts the uses of each file, so it stays protected until the last one ends.
struct InUse {
    std::mutex lock;
    std::map<fs::path, int> files;
    static InUse& Get() {
        static auto* all = new InUse();
        return *all;
    }
};

// Below 0 the real disk is asked; otherwise this number stands in for its free bytes.
std::atomic<int64_t> roomOfTests = -1;

uint64_t Available() {
    if (roomOfTests >= 0) return uint64_t(roomOfTests);
    std::error_code unknown;
    auto disk = fs::space(Files::In(Folder::Persistent), unknown);
    // A disk that can't be asked counts as full.
    return unknown ? 0 : disk.available;
}

struct File {
    fs::path path;
    /// When it was read or written last.
    time_t used;
    uint64_t size;
};

/// The oldest first.
std::vector<File> Droppable() {
    std::vector<File> files;
    for (const std::string& folder : Spares()) {
        // Others may delete folders there meanwhile.
        std::error_code missing;
        fs::recursive_directory_iterator entry(Files::In(Folder::Cache) / folder, missing);
        for (; entry != fs::recursive_directory_iterator(); entry.increment(missing)) {
            struct stat file{};
            // Skips folders, links to nothing and files that vanished since they were listed.
            if (stat(entry->path().c_str(), &file) != 0 || !S_ISREG(file.st_mode)) continue;
            files.push_back(
                {entry->path(), std::max(file.st_atime, file.st_mtime), uint64_t(file.st_size)});
        }
    }
    std::ranges::stable_sort(files, {}, &File::used);
    return files;
}

bool DropUnused(const fs::path& file) {
    // The lock covers both the check and the deletion, so no Use can begin in between.
    std::lock_guard guard(InUse::Get().lock);
    return !InUse::Get().files.contains(file) && Files::Delete(file);
}

}  // namespace

DiskRoom::Spare::Spare(std::string folder) { Spares().push_back(std::move(folder)); }

DiskRoom::Use::Use(Path file) : file_(std::move(file)) {
    std::lock_guard guard(InUse::Get().lock);
    ++InUse::Get().files[file_];
}
DiskRoom::Use::~Use() {
    std::lock_guard guard(InUse::Get().lock);
    auto found = InUse::Get().files.find(file_);
    if (--found->second == 0) InUse::Get().files.erase(found);
}

bool DiskRoom::Make(uint64_t bytes) {
    // Who writes in small pieces needn't come back for each.
    constexpr uint64_t atOnce = 32 << 20;
    // One thread at a time, so that two don't delete files for the same shortage.
    static std::mutex turn;
    std::lock_guard guard(turn);
    uint64_t dropped = 0;
    // The folders are searched only when room is short.
    const std::vector<File> files =
        Available() > bytes + atOnce ? std::vector<File>() : Droppable();
    for (const File& file : files) {
        // Asks again before each file, as others write and delete too.
        if (Available() > bytes + atOnce) break;
        if (!DropUnused(file.path)) continue;
        dropped += file.size;
        if (roomOfTests >= 0) roomOfTests += int64_t(file.size);
    }
    if (dropped > 0)
        Log::Info("the disk is full: " + std::to_string(dropped >> 10) + " kB of the cache went");
    // The extra 32 MB are a goal, not a condition: success needs only more than `bytes`.
    return Available() > bytes;
}

bool DiskRoom::IsMissing(const Error& error) {
    // A used-up quota counts like a full disk.
    return error.code == ENOSPC || error.code == EDQUOT;
}

void detail::SetDiskRoom(int64_t bytes) { roomOfTests = bytes; }
bool detail::TakeDiskRoom(size_t bytes) {
    if (roomOfTests < 0) return true;
    if (roomOfTests < int64_t(bytes)) {
        // Fails the way a real write does, so that IsMissing recognizes an error with this code.
        errno = ENOSPC;
        return false;
    }
    roomOfTests -= int64_t(bytes);
    return true;
}

}  // namespace engine
