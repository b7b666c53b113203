/*
 * Reads and replaces whole files and writes growing ones piece by piece. Opening and writing both
 * ask for room when the disk is full and then try once more. A replacement is written beside its
 * target, brought to the disk and only then renamed over it. Failures travel in `errno` up to the
 * point where an error is built from it, so no other system call may come between. The folder
 * settings are shared by all threads under one lock.
 */
#include "engine/base/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <mutex>

#include "engine/base/DiskRoom.h"
#include "engine/base/GrowingFile.h"

namespace engine {

namespace {

// Indexed by the value of `Folder`, so the order must be that of the enum.
constexpr const char* folderNames[] = {"persistent", "cache", "streaming", "pictures"};

// Guards both paths below; hold it for as long as a reference to either is used.
std::mutex rootLock;
Files::Path& Root() {
    static auto* root = new Files::Path(std::filesystem::temp_directory_path() / "engine");
    return *root;
}
Files::Path& StreamingFolder() {
    static auto* folder = new Files::Path();
    return *folder;
}

// Call it right after the failure, before a cleanup can overwrite `errno`.
Error SystemError(const Files::Path& path) {
    return {path.string() + ": " + std::strerror(errno), errno};
}

/// Closes at its end.
struct OpenFile {
    int number;
    explicit OpenFile(int number) : number(number) {}
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() {
        if (number >= 0) close(number);
    }
};

template <typename Bytes>
Result<Bytes> ReadAll(const Files::Path& path) {
    OpenFile file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat status{};
    if (file.number < 0 || fstat(file.number, &status) != 0) return SystemError(path);
    // A folder can be opened for reading, so opening alone doesn't turn it away, and the size of a
    // pipe or device doesn't tell how much can be read.
    if (!S_ISREG(status.st_mode)) return Error{path.string() + ": not a file"};
    Bytes bytes;
    bytes.resize(size_t(status.st_size));
    size_t done = 0;
    // The size is only what the file had when it was opened. If it shrinks from 100 bytes to 60
    // meanwhile, the read of zero ends the loop and 60 are returned; what is appended meanwhile is
    // left out.
    while (done < bytes.size()) {
        ssize_t count = read(file.number, bytes.data() + done, bytes.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return SystemError(path);
        if (count == 0) break;
        done += size_t(count);
    }
    bytes.resize(done);
    return bytes;
}

/// Whether to try once more: the last call found no room, and now there is some.
bool MakesRoom(size_t bytes) {
    // Making room may itself change `errno`, but the caller reports the failure that led here.
    const int why = errno;
    const bool isMade = DiskRoom::IsMissing({"", why}) && DiskRoom::Make(bytes);
    errno = why;
    return isMade;
}

bool WriteAll(int file, const char* bytes, size_t size) {
    bool hasRoom = false;
    while (size > 0) {
        ssize_t count = detail::TakeDiskRoom(size) ? write(file, bytes, size) : -1;
        if (count < 0 && errno != EINTR) {
            // The first failure sets the flag and asks for room; a second one in the same call
            // gives up without asking, so the loop can't go on freeing and failing forever.
            if (std::exchange(hasRoom, true) || !MakesRoom(size)) return false;
        }
        // An interrupted call or newly made room leads here: nothing was written, so the same
        // bytes are tried again.
        if (count <= 0) continue;
        bytes += count;
        size -= size_t(count);
    }
    return true;
}

/// With its folder: a full disk has no room for names, either.
int OpenToWrite(const Files::Path& path, int how, mode_t mode) {
    constexpr size_t names = 64 << 10;
    for (bool hasRoom = false;; hasRoom = true) {
        std::error_code fault;
        std::filesystem::create_directories(path.parent_path(), fault);
        int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | how, mode);
        if (file >= 0 || hasRoom) return file;
        // When the folder couldn't be made, `open` just says that the path is missing. The earlier
        // fault tells the real reason, without which a full disk wouldn't be recognised.
        if (fault) errno = fault.value();
        if (!MakesRoom(names)) return file;
    }
}

Result<> WriteWhole(const Files::Path& path, const char* bytes, size_t size, mode_t mode) {
    static std::atomic<unsigned> count = 0;
    Files::Path temporary = path;
    // The process and a counter keep simultaneous writers apart, as in "file.new4711-1". The same
    // folder keeps both names on one file system, which `rename` needs.
    temporary += ".new" + std::to_string(getpid()) + "-" + std::to_string(++count);
    {
        OpenFile file(OpenToWrite(temporary, O_TRUNC, mode));
        if (file.number < 0) return SystemError(path);
        // The contents must be on the disk before the rename, else a power cut could leave the new
        // name with incomplete data.
        if (!WriteAll(file.number, bytes, size) || fsync(file.number) != 0) {
            // Built before `unlink`, which may change `errno`.
            Error error = SystemError(path);
            unlink(temporary.c_str());
            return error;
        }
    }
    // Replaces an existing file in one step. It fails when the target is a folder, and then only
    // the temporary file is removed.
    if (rename(temporary.c_str(), path.c_str()) != 0) {
        Error error = SystemError(path);
        unlink(temporary.c_str());
        return error;
    }
    // The new name itself must reach the disk too.
    OpenFile folder(open(path.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder.number >= 0) fsync(folder.number);
    return Nothing();
}

}  // namespace

Files::Path Files::In(Folder folder) {
    Path path;
    {
        std::lock_guard guard(rootLock);
        // A folder that was set is returned as it is and not created, unlike the ones below the
        // root.
        if (folder == Folder::Streaming && !StreamingFolder().empty()) return StreamingFolder();
        path = Root() / folderNames[int(folder)];
    }
    // Outside the lock, so a slow disk doesn't hold up other threads.
    std::error_code ignored;
    std::filesystem::create_directories(path, ignored);
    return path;
}

void Files::SetRoot(const Path& root) {
    std::lock_guard guard(rootLock);
    Root() = root;
}

void Files::SetStreaming(const Path& folder) {
    std::lock_guard guard(rootLock);
    StreamingFolder() = folder;
}

std::optional<Files::Path> Files::Inside(const Path& folder, std::string_view name) {
    if (name.empty() || name.find('\0') != name.npos || name.find('\\') != name.npos) return {};
    // Works on the text alone, so the path needn't exist. Normalising moves every remaining ".."
    // to the front: "a/../../x" becomes "../x", so looking at the first part is enough.
    Path relative = Path(name).lexically_normal();
    if (relative.is_absolute() || relative == "." || *relative.begin() == "..") return {};
    return folder / relative;
}

Result<std::vector<uint8_t>> Files::Read(const Path& path) {
    return ReadAll<std::vector<uint8_t>>(path);
}
Result<std::string> Files::ReadText(const Path& path) { return ReadAll<std::string>(path); }
Result<> Files::Write(const Path& path, std::span<const uint8_t> bytes) {
    return WriteWhole(path, reinterpret_cast<const char*>(bytes.data()), bytes.size(), 0644);
}
Result<> Files::Write(const Path& path, std::string_view text) {
    return WriteWhole(path, text.data(), text.size(), 0644);
}
Result<> Files::WritePrivate(const Path& path, std::string_view text) {
    // The temporary file already has this mode and brings it along in the rename, so a wider mode
    // of the old file doesn't survive.
    return WriteWhole(path, text.data(), text.size(), 0600);
}

bool Files::Exists(const Path& path) {
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

std::optional<int64_t> Files::Created(const Path& path) {
    struct statx info{};
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME, &info) != 0) return std::nullopt;
    // The call can succeed without knowing the creation time; the mask tells whether the field was
    // filled.
    if (!(info.stx_mask & STATX_BTIME)) return std::nullopt;
    // 5 seconds and 250'000'000 nanoseconds become 5250.
    return info.stx_btime.tv_sec * 1000 + info.stx_btime.tv_nsec / 1'000'000;
}

bool Files::Delete(const Path& path) {
    std::error_code ignored;
    auto count = std::filesystem::remove_all(path, ignored);
    // `remove_all` reports an error as the greatest value of its type, which would otherwise pass
    // for a count.
    return count > 0 && count != static_cast<std::uintmax_t>(-1);
}

GrowingFile::GrowingFile(const Files::Path& path, From from)
    : file_(OpenToWrite(path, from == From::End ? O_APPEND : O_TRUNC, 0644)) {
    // Kept until the first write, which returns it; a constructor has no result to give.
    if (file_ < 0) fault_ = SystemError(path);
}
GrowingFile::~GrowingFile() {
    if (file_ >= 0) close(file_);
}

Result<> GrowingFile::Write(std::span<const uint8_t> bytes) {
    // A fault stays for good. After a failed piece, a later one would follow a gap, so it is
    // refused even when there is room again. This also keeps a file that never opened away from
    // `WriteAll`.
    if (fault_.code == 0 &&
        !WriteAll(file_, reinterpret_cast<const char*>(bytes.data()), bytes.size())) {
        fault_ = SystemError("a file");
    }
    if (fault_.code != 0) return fault_;
    return Nothing();
}

}  // namespace engine
