#include "engine/net/Download.h"

#include <zlib.h>

#include <cstdio>
#include <vector>

#include "engine/base/Files.h"
#include "engine/jobs/Jobs.h"

namespace engine {

namespace {

namespace fs = std::filesystem;

int64_t SizeOf(const fs::path& file) {
    std::error_code missing;
    auto size = fs::file_size(file, missing);
    return missing ? 0 : int64_t(size);
}

/// Written by the network's thread.
struct PartFile {
    fs::path path;
    std::FILE* file = nullptr;
    ~PartFile() { Close(); }
    bool Close() {
        std::FILE* open = std::exchange(file, nullptr);
        return !open || std::fclose(open) == 0;
    }
    bool Write(std::span<const uint8_t> chunk) {
        return file && std::fwrite(chunk.data(), 1, chunk.size(), file) == chunk.size();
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

/// On a worker: only a file that is what it should be gets its name.
Result<fs::path> Finish(const DownloadRequest& request, const fs::path& part) {
    bool fits = (!request.size || SizeOf(part) == *request.size) &&
                (!request.crc32 || CrcOf(part) == *request.crc32);
    if (!fits) {
        Files::Delete(part);
        return Error{"the file isn't what it should be"};
    }
    std::error_code error;
    fs::rename(part, request.file, error);
    if (error) return Error{error.message()};
    return request.file;
}

}  // namespace

Answer<fs::path> Download::Start(DownloadRequest request) {
    std::error_code ignored;
    fs::create_directories(request.file.parent_path(), ignored);
    auto part = std::make_shared<PartFile>();
    part->path = request.file;
    part->path += ".part";
    int64_t present = SizeOf(part->path);

    HttpRequest http{.url = request.url, .headers = request.headers};
    http.silenceTimeout = request.silenceTimeout;
    http.progress = request.progress;
    if (present > 0) http.headers.Set("Range", "bytes=" + std::to_string(present) + "-");
    http.begun = [part, present, progress = request.progress](int status, const HttpHeaders&) {
        constexpr int partialContent = 206;
        if (progress) progress->before = status == partialContent ? present : 0;
        if (status >= 400) return;  // an error's text is no part of the file
        part->file = std::fopen(part->path.c_str(), status == partialContent ? "ab" : "wb");
    };
    http.sink = [part](std::span<const uint8_t> chunk) { return part->Write(chunk); };

    Promise<fs::path> promise;
    Answer<HttpResponse> sent = Http::Send(std::move(http));
    promise.OnCancel([sent] { sent.Cancel(); });
    sent.Then(Always(), [promise, part, request](const Result<HttpResponse>& answer) {
        constexpr int nothingLeft = 416;  // the part may already be whole
        bool written = part->Close();
        if (!answer->Success() && answer->status != nothingLeft) {
            return promise.Give(Error{answer->error, answer->status});
        }
        if (!written) return promise.Give(Error{"the file can't be written"});
        if (answer->status != nothingLeft && !Files::Exists(part->path))
            (void)Files::Write(part->path, "");
        if (request.progress) request.progress->received = SizeOf(part->path);
        Jobs::Run([request, path = part->path] {
            return Finish(request, path);
        }).Then(Always(), [promise](const Result<fs::path>& file) { promise.Give(file); });
    });
    return promise.Answer();
}

}  // namespace engine
