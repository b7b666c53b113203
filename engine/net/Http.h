#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Answer.h"

namespace engine {

/// Names are found in any letter case and kept as they were set.
class HttpHeaders {
public:
    HttpHeaders() = default;
    HttpHeaders(std::initializer_list<std::pair<std::string, std::string>> headers);

    /// Replaces one of that name.
    void Set(std::string_view name, std::string_view value);
    void Remove(std::string_view name);
    /// "" when there is none.
    std::string Get(std::string_view name) const;
    bool Has(std::string_view name) const;

    auto begin() const { return headers_.begin(); }
    auto end() const { return headers_.end(); }

private:
    std::vector<std::pair<std::string, std::string>> headers_;
};

/// How far a transfer has come. Any thread reads it.
struct HttpProgress {
    /// What an earlier transfer brought; it counts in `received` and `size`.
    std::atomic<int64_t> before = 0;
    std::atomic<int64_t> received = 0;
    std::atomic<int64_t> sent = 0;
    /// -1 until the server told it.
    std::atomic<int64_t> size = -1;
};

struct HttpRequest {
    /// http, https or file.
    std::string url;
    std::string method = "GET";
    HttpHeaders headers;
    std::string body;
    /// Sent in place of `body`, in blocks.
    std::filesystem::path bodyFile;

    /// Seconds: to connect, without a byte, and for all of it (0: no limit).
    float connectTimeout = 30;
    float silenceTimeout = 60;
    float timeout = 0;

    /// An answer may have so many bytes, unpacked, unless a sink takes them.
    size_t largestBody = size_t(256) << 20;

    /// Hosts to which redirects may lead besides the own one; an answer that leads elsewhere is an error. `AnyHost`
    /// is for what carries nothing that others must not see.
    std::vector<std::string> redirectHosts;
    static constexpr const char* AnyHost = "*";

    /// Hears the status and the headers before the first of the body, also of an empty one, on the
    /// network's thread.
    std::function<void(int status, const HttpHeaders& headers)> begun;
    /// Gets the body as it comes, on the network's thread, in place of `response.body`; false ends the
    /// transfer with an error.
    std::function<bool(std::span<const uint8_t> chunk)> sink;
    std::shared_ptr<HttpProgress> progress;
};

struct HttpResponse {
    enum class Failure : uint8_t {
        None,
        /// An answer with a status of 400 or above.
        Status,
        /// Name, connection, time-out, cut short: no whole answer.
        Connection,
    };

    /// 0 without an answer.
    int status = 0;
    HttpHeaders headers;
    /// As far as it came.
    std::string body;
    Failure failure = Failure::None;
    /// False: there was never a connection, so nobody can have done what it asks for.
    bool hasLeft = true;
    /// "" on success.
    std::string error;
    /// Where redirects led.
    std::string url;

    bool Success() const { return failure == Failure::None; }
};

/// One request, one answer, no second try. Redirects never fall from https to http, lead to other hosts only where
/// the request says so, and never take `Authorization` there. Larger bodies than it allows need a sink.
class Http {
public:
    static Answer<HttpResponse> Send(HttpRequest request);
};

namespace detail {

/// Tests answer in place of the network: whatever they return is what `Send` returns.
using HttpTransport = std::function<Answer<HttpResponse>(const HttpRequest&)>;
void SetHttpTransport(HttpTransport transport);
/// The World's end: what is still being sent gets so many seconds.
void EndHttp(double seconds);
bool HttpIdle();

}  // namespace detail

}  // namespace engine
