#include "engine/net/Download.h"

#include <zlib.h>

#include <cstdio>
#include <mutex>
#include <set>
#include <vector>

#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/GrowingFile.h"
#include "engine/base/Text.h"
#include "engine/jobs/Jobs.h"

namespace engine {

namespace {

namespace fs = std::filesystem;

int64_t SizeOf(const fs::path& file) {
    std::error_code missing;
    auto size = fs::file_size(file, missing);
    return missing ? 0 : int64_t(size);
}

/// The parts that are being written, on any thread. Never freed: transfers may end with the process.
struct Busy {
    std::mutex lock;
    std::set<fs::path> parts;
    static Busy& Get() {
        static auto* busy = new Busy();
        return *busy;
    }
};

/// Written by the network's thread. A second one of the same file gets a name of its own, which is not kept.
struct PartFile {
    fs::path path;
    std::optional<GrowingFile> file;
    /// Why it couldn't be written.
    Error fault;
    std::optional<DiskRoom::Use> use;
    bool isExtra = false;
    bool isRefused = false;

    explicit PartFile(const fs::path& whole) : path(whole.string() + ".part") {
        std::lock_guard guard(Busy::Get().lock);
        for (int number = 2; !Busy::Get().parts.insert(path).second; ++number) {
            path = whole.string() + ".part" + std::to_string(number);
            isExtra = true;
        }
        use.emplace(path);
    }
    PartFile(const PartFile&) = delete;
    ~PartFile() {
        file.reset();
        if (isExtra) Delete(path);
        std::lock_guard guard(Busy::Get().lock);
        Busy::Get().parts.erase(path);
    }
    /// Beside it lies what the server calls this version of the file.
    static fs::path VersionOf(const fs::path& part) { return part.string() + ".version"; }
    static void Delete(const fs::path& part) {
        Files::Delete(part);
        Files::Delete(VersionOf(part));
    }
    std::string Version() const { return Files::ReadText(VersionOf(path)).ValueOr(""); }
    void Begin(const HttpHeaders& headers) {
        std::string version = headers.Get("ETag");
        // Two files with the same weak one may differ.
        if (version.starts_with("W/")) version = "";
        if (version.empty()) version = headers.Get("Last-Modified");
        Delete(path);
        if (!version.empty()) (void)Files::Write(VersionOf(path), version);
        file.emplace(path, GrowingFile::From::Beginning);
    }
    void GoOn() { file.emplace(path, GrowingFile::From::End); }
    bool Write(std::span<const uint8_t> chunk) {
        if (isRefused) return true;  // an error's text is no part of the file
        auto written = file ? file->Write(chunk) : Error{"the file isn't open"};
        if (!written) fault = written.Error();
        return bool(written);
    }
};

uint32_t CrcOf(const fs::path& path) {
    std::vector<uint8_t> block(1 << 20);
    uLong crc = crc32(0, nullptr, 0);
    if (std::FILE* file = std::fopen(path.c_str(), "rb")) {
        while (size_t count = std::fread(block.data(), 1, block.size(), file)) {
            crc = crc32(crc, block.data(), uInt(count));
        }
        std::fclose(file);
    }
    return uint32_t(crc);
}

/// The whole file's, from "bytes */10"; -1 when it isn't told.
int64_t SizeToldBy(const HttpHeaders& headers) {
    std::string range = headers.Get("Content-Range");
    return Text::Read<int64_t>(range.substr(range.find('/') + 1)).value_or(-1);
}

/// On a worker: only a file that is what it should be gets its name.
Result<fs::path> Finish(const DownloadRequest& request, const fs::path& part) {
    bool fits = (!request.size || SizeOf(part) == *request.size) &&
                (!request.crc32 || CrcOf(part) == *request.crc32);
    if (!fits) {
        PartFile::Delete(part);
        return Error{"the file isn't what it should be"};
    }
    std::error_code error;
    fs::rename(part, request.file, error);
    if (error) return Error{error.message(), error.value()};
    PartFile::Delete(part);
    return request.file;
}

}  // namespace

Answer<fs::path> Download::Start(DownloadRequest request) {
    std::error_code ignored;
    fs::create_directories(request.file.parent_path(), ignored);
    auto part = std::make_shared<PartFile>(request.file);
    int64_t present = SizeOf(part->path);

    HttpRequest http{.url = request.url, .headers = request.headers};
    http.silenceTimeout = request.silenceTimeout;
    http.progress = request.progress;
    // Without headers nobody learns more than the address.
    if (http.headers.begin() == http.headers.end()) http.redirectHosts = {HttpRequest::AnyHost};
    // The places in a packed body are not those in the file.
    http.headers.Set("Accept-Encoding", "identity");
    std::string version = part->Version();
    // Else nobody would notice that another file goes on there.
    bool isKnown = request.size || request.crc32 || request.isOwnPlace || !version.empty();
    if (present > 0 && isKnown) {
        http.headers.Set("Range", "bytes=" + std::to_string(present) + "-");
        if (!version.empty()) http.headers.Set("If-Range", version);
    }
    http.begun = [part, present, progress = request.progress](int status,
                                                              const HttpHeaders& headers) {
        constexpr int partialContent = 206;
        if (progress) progress->before = status == partialContent ? present : 0;
        part->isRefused = status >= 400;
        if (part->isRefused) return;
        status == partialContent ? part->GoOn() : part->Begin(headers);
    };
    http.sink = [part](std::span<const uint8_t> chunk) { return part->Write(chunk); };

    Promise<fs::path> promise;
    Answer<HttpResponse> sent = Http::Send(std::move(http));
    promise.OnCancel([sent] { sent.Cancel(); });
    sent.Then(Always(), [promise, part, request](const Result<HttpResponse>& answer) mutable {
        constexpr int nothingLeft = 416;  // the part may already be whole
        part->file.reset();
        if (!part->fault.text.empty()) return promise.Give(part->fault);
        if (!answer->Success() && answer->status != nothingLeft) {
            return promise.Give(Error{answer->error, answer->status});
        }
        // Without a size or sum to compare, what lies there may be another, longer file.
        if (answer->status == nothingLeft && !request.size && !request.crc32)
            request.size = SizeToldBy(answer->headers);
        if (request.progress) request.progress->received = SizeOf(part->path);
        Jobs::Run([request, part] {
            return Finish(request, part->path);
        }).Then(Always(), [promise](const Result<fs::path>& file) { promise.Give(file); });
    });
    return promise.Answer();
}

}  // namespace engine
