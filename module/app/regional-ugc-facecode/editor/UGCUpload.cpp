/*
 * Sends an editor's named texts and files to the creators' service as one multipart form and picks
 * the draft's id out of the reply. UGCUpload::Send puts the user's code in front of the parts, and
 * SendAll then writes the form into a temporary file on a job, posts that file and hands back the
 * body of the answer. The boundary made at the start ties the two halves together: the same text
 * has to stand in the file and in the Content-Type header. DraftId works on the returned text
 * alone, after a draft has been sent.
 */
#include "module/app/regional-ugc-facecode/editor/UGCUpload.h"

#include <array>
#include <fstream>
#include <sstream>

#include "engine/base/Date.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/jobs/Jobs.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/regional-vlog/service/VLogServer.h"

namespace QuveloHesparo {

namespace {

using Path = std::filesystem::path;

/// Gone with its scope.
struct TemporaryFile {
    // A random name keeps two uploads that run at once out of each other's file. Nothing is on the
    // disk until Write opens the path.
    Path path = engine::Files::In(engine::Folder::Cache) / (engine::Random::Id() + ".upload");

    TemporaryFile() = default;
    // A copy would delete the file while the other one still needs it.
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile() { engine::Files::Delete(path); }
};

// 27 dashes and the clock's ticks in hexadecimal.
std::string NewBoundary() {
    std::ostringstream boundary;
    boundary << std::string(27, '-') << std::hex << engine::Date::Now().Ticks();
    return boundary.str();
}

// The last block is usually short: read() then fails, but gcount() still tells how much came. A
// file of 70,000 bytes gives 65,536, then 4,464, then 0, which ends the loop. A file that can't be
// opened doesn't reach its end, so the result is false; an empty one does, and is fine.
bool Append(std::ofstream& body, const Path& file) {
    std::ifstream from(file, std::ios::binary);
    std::array<char, 65'536> block{};
    while (from.read(block.data(), block.size()) || from.gcount() > 0)
        body.write(block.data(), from.gcount());
    return from.eof();
}

// An estimate of the room the body needs. Parts of text have no file, so file_size fails for them
// and they add nothing; the same goes for a missing file.
uint64_t SizeOf(const std::vector<UGCUpload::Part>& parts) {
    uint64_t size = 0;
    for (const UGCUpload::Part& part : parts) {
        std::error_code missing;
        const auto bytes = std::filesystem::file_size(part.file, missing);
        if (!missing) size += bytes;
    }
    return size;
}

/// The services read exactly this form, with a line break before the first boundary.
engine::Result<> Write(const std::vector<UGCUpload::Part>& parts, const std::string& boundary,
                       const Path& to) {
    // Opening cuts the file to nothing, so a second attempt doesn't add to the remains of the
    // first.
    std::ofstream body(to, std::ios::binary);
    for (const UGCUpload::Part& part : parts) {
        body << "\r\n--" << boundary << "\r\nContent-Disposition: form-data; name=\"" << part.name
             << '"';
        if (part.file.empty()) {
            body << "\r\n\r\n" << part.text;
            continue;
        }
        body << "; filename=\"" << part.file.string()
             << "\"\r\nContent-Type: multipart/form-data\r\n\r\n";
        if (!Append(body, part.file)) return engine::Error{"can't read " + part.file.string()};
    }
    body << "\r\n--" << boundary << "--\r\n";
    // Closing writes out what is still buffered, so the stream can be judged only after it.
    body.close();
    return body ? engine::Result<>(engine::Nothing{}) : engine::Error{"the disk is full"};
}

engine::RoutineOf<engine::Result<std::string>> SendAll(
    std::string url, std::vector<UGCUpload::Part> parts,
    std::shared_ptr<engine::HttpProgress> progress) {
    // It lives as long as this routine, so the file is there during the whole request and goes at
    // whichever co_return ends it.
    TemporaryFile body;
    std::string boundary = NewBoundary();
    auto written = co_await engine::Jobs::Run([parts = std::move(parts), boundary, to = body.path] {
        auto first = Write(parts, boundary, to);
        // After a failure, room is made for the files' size and the form is written once more from
        // its start. If no room can be made, the first error stands.
        return first || !engine::DiskRoom::Make(SizeOf(parts)) ? first : Write(parts, boundary, to);
    });
    if (!written) co_return written.Error();

    engine::HttpRequest request{.url = std::move(url), .method = "POST", .bodyFile = body.path};
    request.headers.Set("Content-Type", "multipart/form-data; boundary=" + boundary);
    request.headers.Set("Transfer-Encoding", "chunked");
    constexpr float patience = 65;
    request.silenceTimeout = patience;
    request.progress = std::move(progress);
    auto response = co_await engine::Http::Send(std::move(request));
    if (!response) co_return response.Error();
    // An answer with an error status becomes an error that carries the status as its code.
    if (!response->Success()) co_return engine::Error{response->error, response->status};
    co_return std::move(response->body);
}

}  // namespace

engine::Answer<std::string> UGCUpload::Send(const std::string& route, std::vector<Part> parts,
                                            std::shared_ptr<engine::HttpProgress> progress) {
    parts.insert(parts.begin(), {"uperDdid", QuveloUserInfo::Instance().hashCode});
    return AnswerOf(
        SendAll(VLogServer::UGCServerAPI() + route, std::move(parts), std::move(progress)));
}

engine::Result<std::string> UGCUpload::DraftId(const std::string& answer) {
    // What isn't JSON becomes an empty value, so it ends at the same check as an answer without an
    // id.
    engine::Json json = engine::Json::Parse(answer).ValueOr({});
    std::string id = json["result"]["templateId"].AsText();
    if (id.empty()) return engine::Error{"the draft wasn't kept", -1};
    return id;
}

}  // namespace QuveloHesparo
