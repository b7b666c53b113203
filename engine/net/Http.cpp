/*
 * Sends HTTP requests with curl on one thread of its own and brings each response back as an
 * `Answer`. `Http::Send` passes a request to the transport if one is set, else to `Network`, which
 * is made at the first need. There the request becomes a `Transfer`, waits in a locked queue, and
 * is then run by the network's thread, where curl's callbacks check redirects, unpack the body and
 * hand it to the sink or to memory. `Finish` makes the response out of curl's code and the
 * transfer's own refusal, and the transfer is destroyed before the answer is given.
 */
#include "engine/net/Http.h"

#include <curl/curl.h>

#include <chrono>
#include <cstdio>
#include <mutex>
#include <thread>

#include "engine/base/Slow.h"
#include "engine/base/Text.h"
#include "engine/net/Unpacker.h"

namespace engine {

// --- Headers ---------------------------------------------------------------------------------------

HttpHeaders::HttpHeaders(std::initializer_list<std::pair<std::string, std::string>> headers) {
    for (const auto& [name, value] : headers) Set(name, value);
}

// Removing first keeps each name there once, in whatever case it was written; a header that is set
// again moves to the end.
void HttpHeaders::Set(std::string_view name, std::string_view value) {
    Remove(name);
    headers_.emplace_back(name, value);
}

void HttpHeaders::Remove(std::string_view name) {
    std::erase_if(headers_, [name](const auto& header) {
        return Text::Equal(header.first, name, LetterCase::Any);
    });
}

// Empty both for a missing header and for one without a value; `Has` tells them apart.
std::string HttpHeaders::Get(std::string_view name) const {
    for (const auto& [present, value] : headers_) {
        if (Text::Equal(present, name, LetterCase::Any)) return value;
    }
    return {};
}

bool HttpHeaders::Has(std::string_view name) const {
    return std::ranges::any_of(headers_, [name](const auto& header) {
        return Text::Equal(header.first, name, LetterCase::Any);
    });
}

namespace {

/// Who answers at an address; read by curl itself, so that nobody can be taken for another.
struct Host {
    std::string name;
    // The scheme's own port when the address names none, such as 443 for https.
    std::string port;
    // Also true when the address spells the usual port out.
    bool isUsualPort = false;

    /// `link` may be relative. None when it can't be read.
    static std::optional<Host> Of(const char* address, const char* link = nullptr) {
        std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
        constexpr unsigned lenient = CURLU_URLENCODE | CURLU_ALLOW_SPACE;
        // The second call resolves the link against the address set by the first, so "/b" keeps
        // its host.
        if (curl_url_set(url.get(), CURLUPART_URL, address, lenient) != CURLUE_OK ||
            (link && curl_url_set(url.get(), CURLUPART_URL, link, lenient) != CURLUE_OK))
            return std::nullopt;
        auto part = [&url](CURLUPart which, unsigned flags) {
            char* text = nullptr;
            curl_url_get(url.get(), which, &text, flags);
            std::string result = text ? text : "";
            curl_free(text);
            return result;
        };
        return Host{part(CURLUPART_HOST, 0), part(CURLUPART_PORT, CURLU_DEFAULT_PORT),
                    part(CURLUPART_PORT, CURLU_NO_DEFAULT_PORT).empty()};
    }
    /// From http to https is no way to another one.
    bool Is(const Host& other) const {
        // http on port 80 and https on port 443 differ in number, but both are usual, so they
        // count as one host. Port 8080 matches only 8080.
        return Text::Equal(name, other.name, LetterCase::Any) &&
               (port == other.port || (isUsualPort && other.isUsualPort));
    }
};

/// One request with everything that curl points to while it runs.
class Transfer {
public:
    // curl gets pointers to this object and its members, so it must stay at one address; jobs
    // therefore hold it by a `unique_ptr`.
    explicit Transfer(HttpRequest request) : request_(std::move(request)), curl_(curl_easy_init()) {
        SetUp();
    }
    Transfer(const Transfer&) = delete;
    ~Transfer() {
        // The handle goes first, since it still points to the headers and the file.
        curl_easy_cleanup(curl_);
        curl_slist_free_all(headers_);
        if (file_) std::fclose(file_);
    }

    CURL* Handle() const { return curl_; }
    /// It must not be sent: `Finish` says why.
    bool IsRefused() const { return !refusal_.empty(); }
    HttpResponse Finish(CURLcode code);

private:
    // `curl_easy_setopt` takes variadic arguments and converts nothing: a value must already be a
    // `long`, a `curl_off_t` or a pointer, as the option wants it. Hence 1L and not 1.
    template <typename Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(curl_, option, value);
    }
    void SetUp();
    void SetBody();
    void SetHeaders();
    void TellBegun();
    bool Unpack(std::span<const uint8_t> chunk);
    bool Take(std::span<const uint8_t> chunk);
    bool MayRedirect(const std::string& link) const;
    static int OnSend(void* self, char*, char*, int, int);
    static size_t OnBody(char* bytes, size_t, size_t size, void* self);
    static size_t OnHeader(char* bytes, size_t, size_t size, void* self);
    static int OnProgress(void* self, curl_off_t size, curl_off_t received, curl_off_t,
                          curl_off_t sent);

    HttpRequest request_;
    HttpResponse response_;
    CURL* curl_;
    curl_slist* headers_ = nullptr;
    std::FILE* file_ = nullptr;
    // Why we ended it ourselves; empty while nothing speaks against it. It goes before curl's own
    // error text.
    std::string refusal_;
    /// It was sent, and nothing has come back yet.
    bool isUnanswered_ = false;
    std::optional<Unpacker> unpacker_;
    char errorText_[CURL_ERROR_SIZE] = {};
};

void Transfer::SetUp() {
    // Becomes true in `OnSend`, so a failure before that, such as no connection, shows that the
    // request never went out.
    response_.hasLeft = false;
    Set(CURLOPT_URL, request_.url.c_str());
    Set(CURLOPT_ERRORBUFFER, errorText_);
    // Otherwise curl may use signals for its timeouts, which doesn't go with several threads.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 10L);
    bool isSecure = Text::Equal(request_.url.substr(0, 8), "https://", LetterCase::Any);
    // What began with https may not fall back to http, and no redirect can lead to a local file.
    Set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
    Set(CURLOPT_CONNECTTIMEOUT_MS, long(request_.connectTimeout * 1000));
    // Less than one byte a second during the whole silence timeout ends the transfer.
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, std::max(long(request_.silenceTimeout), 1L));
    // Zero would mean no limit to curl, so a timeout of 0.0004 seconds becomes 1 ms.
    if (request_.timeout > 0) Set(CURLOPT_TIMEOUT_MS, std::max(long(request_.timeout * 1000), 1L));
    Set(CURLOPT_PREREQFUNCTION, OnSend);
    Set(CURLOPT_PREREQDATA, this);
    Set(CURLOPT_WRITEFUNCTION, OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_HEADERFUNCTION, OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    // Progress is off by default, and `OnProgress` would not be called.
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, OnProgress);
    Set(CURLOPT_XFERINFODATA, this);
    SetBody();
    SetHeaders();
}

void Transfer::SetBody() {
    const std::string& method = request_.method;
    if (!request_.bodyFile.empty()) {
        file_ = std::fopen(request_.bodyFile.c_str(), "rb");
        if (!file_) refusal_ = "can't read " + request_.bodyFile.string();
        std::error_code missing;
        auto size = curl_off_t(std::filesystem::file_size(request_.bodyFile, missing));
        // On an error the size is the largest number, which turns into -1 here and would mean an
        // unknown length.
        if (missing) size = 0;
        // Its length isn't told, then.
        if (request_.headers.Get("Transfer-Encoding") == "chunked") size = -1;
        Set(method == "POST" ? CURLOPT_POST : CURLOPT_UPLOAD, 1L);
        Set(CURLOPT_READDATA, file_);
        Set(method == "POST" ? CURLOPT_POSTFIELDSIZE_LARGE : CURLOPT_INFILESIZE_LARGE, size);
    } else if (!request_.body.empty() || method == "POST" || method == "PUT" || method == "PATCH") {
        // curl doesn't copy the body: it reads from `request_` while it sends. The size is told
        // because a body may contain zero bytes.
        Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request_.body.size()));
        Set(CURLOPT_POSTFIELDS, request_.body.data());
    } else if (method == "HEAD") {
        // Else curl would wait for the body that a HEAD answer announces but doesn't bring.
        Set(CURLOPT_NOBODY, 1L);
    }
    // A name that is set stays through redirects, where a POST without its body should become a GET.
    bool isCustom = method != "POST" && (method != "GET" || !request_.body.empty());
    // A body given this way makes curl send a POST, so PUT, PATCH or a GET with a body need their
    // name set.
    if (isCustom) Set(CURLOPT_CUSTOMREQUEST, method.c_str());
}

void Transfer::SetHeaders() {
    // What curl adds by itself and servers of ours don't expect.
    headers_ = curl_slist_append(headers_, "Expect:");
    if (!request_.headers.Has("Content-Type"))
        headers_ = curl_slist_append(headers_, "Content-Type:");
    // Unpacked here: curl takes a packed body for whole that was cut short.
    if (!request_.headers.Has("Accept-Encoding"))
        headers_ = curl_slist_append(headers_, "Accept-Encoding: gzip");
    for (const auto& [name, value] : request_.headers) {
        // curl takes "Name:" as an order to leave the header out; "Name;" sends it with an empty
        // value.
        std::string line = value.empty() ? name + ";" : name + ": " + value;
        // The rest of the line would be read as a header of its own, so the request is refused as
        // a whole.
        if (line.find_first_of("\r\n") != line.npos) {
            refusal_ = "the header " + Text::Replace(name, "\n", "") + " has a line break";
            continue;
        }
        headers_ = curl_slist_append(headers_, line.c_str());
    }
    Set(CURLOPT_HTTPHEADER, headers_);
}

void Transfer::TellBegun() {
    // Taken out before the call, so it is told once: at the first chunk of the body, or in
    // `Finish` when there was none.
    auto begun = std::exchange(request_.begun, nullptr);
    if (!begun) return;
    long status = 0;
    curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
    begun(int(status), response_.headers);
}

/// When a connection that was kept ends without an answer, curl would send by itself once more. The server may have done
/// what it was asked for.
int Transfer::OnSend(void* self, char*, char*, int, int) {
    auto& transfer = *static_cast<Transfer*>(self);
    const std::string& method = transfer.request_.method;
    transfer.response_.hasLeft = true;
    // `OnHeader` clears this with the first line that comes back. A second sending after a
    // redirect is therefore no repetition, but one after silence is, and only GET and HEAD may be
    // repeated.
    bool isAgain = std::exchange(transfer.isUnanswered_, true);
    if (!isAgain || method == "GET" || method == "HEAD") return CURL_PREREQFUNC_OK;
    transfer.refusal_ = "the line was cut";
    return CURL_PREREQFUNC_ABORT;
}

size_t Transfer::OnBody(char* bytes, size_t, size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.TellBegun();
    // Any count other than the given one makes curl end the transfer.
    return transfer.Unpack({reinterpret_cast<const uint8_t*>(bytes), size}) ? size : 0;
}

bool Transfer::Unpack(std::span<const uint8_t> chunk) {
    std::string encoding = Text::Lower(response_.headers.Get("Content-Encoding"));
    if (encoding.empty() || encoding == "identity") return Take(chunk);
    if (encoding != "gzip" && encoding != "x-gzip") {
        refusal_ = "the body is packed as " + encoding;
        return false;
    }
    if (!unpacker_) unpacker_.emplace();
    bool goesOn = unpacker_->Take(chunk, [this](auto unpacked) { return Take(unpacked); });
    // When `Take` ended it, its reason is already there and says more.
    if (!goesOn && refusal_.empty()) refusal_ = "the body can't be unpacked";
    return goesOn;
}

bool Transfer::Take(std::span<const uint8_t> chunk) {
    // With a sink nothing is kept in memory, so the limit below doesn't apply and the response's
    // body stays empty.
    if (request_.sink) {
        bool goesOn = request_.sink(chunk);
        if (!goesOn) refusal_ = "the receiver ended it";
        return goesOn;
    }
    // Counts unpacked bytes, so a small packed body that grows beyond the limit is stopped too.
    if (response_.body.size() + chunk.size() > request_.largestBody) {
        refusal_ = "the body is too large for memory";
        return false;
    }
    response_.body.append(chunk.begin(), chunk.end());
    return true;
}

bool Transfer::MayRedirect(const std::string& link) const {
    const auto& allowed = request_.redirectHosts;
    if (std::ranges::find(allowed, HttpRequest::AnyHost) != allowed.end()) return true;
    char* address = nullptr;
    // A relative link belongs to the address reached so far, which after a redirect is no longer
    // the request's own.
    curl_easy_getinfo(curl_, CURLINFO_EFFECTIVE_URL, &address);
    std::optional<Host> own = Host::Of(request_.url.c_str());
    std::optional<Host> next = Host::Of(address, link.c_str());
    if (!own || !next) return false;
    // Compared with the host first asked, not with the last one: each step of a chain must lead to
    // that host or to an allowed one.
    return next->Is(*own) || std::ranges::any_of(allowed, [&next](const std::string& host) {
               return Text::Equal(host, next->name, LetterCase::Any);
           });
}

size_t Transfer::OnHeader(char* bytes, size_t, size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    HttpHeaders& headers = transfer.response_.headers;
    std::string_view line(bytes, size);
    transfer.isUnanswered_ = false;
    size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {
        headers = {};  // those of a redirect don't count
        return size;
    }
    // The status line is handled above; the empty line that ends the headers has no colon either.
    if (colon == line.npos) return size;
    std::string name(Text::Trim(line.substr(0, colon)));
    std::string value(Text::Trim(line.substr(colon + 1)));
    // Of a header that comes several times only the last stays.
    headers.Set(name, value);
    long status = 0;
    curl_easy_getinfo(transfer.curl_, CURLINFO_RESPONSE_CODE, &status);
    bool leadsOn = status / 100 == 3 && Text::Equal(name, "Location", LetterCase::Any);
    if (!leadsOn || transfer.MayRedirect(value)) return size;
    transfer.refusal_ = "it leads to another host";
    // Ends the transfer here, before curl follows the link and sends anything to the other host.
    return 0;
}

int Transfer::OnProgress(void* self, curl_off_t size, curl_off_t received, curl_off_t,
                         curl_off_t sent) {
    if (auto& progress = static_cast<Transfer*>(self)->request_.progress) {
        // A download that goes on from 4 bytes and has received 6 shows 10. `before` is set by its
        // `begun`, which runs at the first chunk.
        progress->received = progress->before + received;
        progress->sent = sent;
        // curl gives 0 while the size is unknown; what was there stays, then.
        if (size > 0) progress->size = progress->before + size;
    }
    return 0;
}

// Call it once, since it moves the response out. It also serves a request that was refused before
// sending, with `CURLE_OK` and the refusal as its error.
HttpResponse Transfer::Finish(CURLcode code) {
    using Failure = HttpResponse::Failure;
    if (code == CURLE_OK && refusal_.empty()) {
        TellBegun();
        // The transfer itself may have ended well although the packed data stops in the middle.
        if (unpacker_ && !unpacker_->IsWhole()) refusal_ = "the body was cut short";
    }
    long status = 0;
    char* url = nullptr;
    curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(curl_, CURLINFO_EFFECTIVE_URL, &url);
    response_.status = int(status);
    response_.url = url ? url : request_.url;
    if (code != CURLE_OK || !refusal_.empty()) {
        response_.failure = Failure::Connection;
        // For a refusal inside a callback curl knows only that the callback failed, so our text
        // comes first, then curl's detailed one, then the general one for the code.
        response_.error = !refusal_.empty()       ? refusal_
                          : errorText_[0] != '\0' ? errorText_
                                                  : curl_easy_strerror(code);
    } else if (status >= 400) {
        response_.failure = Failure::Status;
        response_.error = "HTTP status " + std::to_string(status);
    }
    return std::move(response_);
}

struct Job {
    std::unique_ptr<Transfer> transfer;
    Promise<HttpResponse> promise;
    std::shared_ptr<std::atomic<bool>> cancelled;
};

/// The thread on which all transfers run.
class Network {
public:
    Network() : multi_(curl_multi_init(), curl_multi_cleanup), thread_([this] { Run(); }) {}
    Network(const Network&) = delete;
    ~Network() {
        // Set before the wakeup, so that the thread sees it when it comes out of its poll.
        // Transfers still running end without an answer.
        end_ = true;
        curl_multi_wakeup(multi_.get());
        thread_.join();
    }

    Answer<HttpResponse> Send(HttpRequest request) {
        Promise<HttpResponse> promise;
        auto transfer = std::make_unique<Transfer>(std::move(request));
        if (transfer->IsRefused()) {
            // The response is made now, as the transfer is destroyed on return; the promise is
            // kept by the posted function.
            Post([promise, response = transfer->Finish(CURLE_OK)] { promise.Give(response); });
            return promise.Answer();
        }
        auto cancelled = std::make_shared<std::atomic<bool>>(false);
        promise.OnCancel([cancelled, multi = std::weak_ptr(multi_)] {
            *cancelled = true;
            // Only sets a flag and wakes the thread, which removes the transfer itself: of curl's
            // calls on a multi handle, the wakeup is the one meant for other threads.
            if (auto living = multi.lock()) curl_multi_wakeup(living.get());
        });
        // Counted before it is queued, so `Running` can't show 0 in between, nor can the thread
        // count it down first.
        ++running_;
        {
            std::lock_guard guard(lock_);
            coming_.push_back({std::move(transfer), promise, cancelled});
        }
        curl_multi_wakeup(multi_.get());
        return promise.Answer();
    }
    int Running() const { return running_; }

private:
    void Run();
    void TakeComing();
    void DropCancelled();
    void Answer(CURL* handle, CURLcode code);

    /// Cancels may come after the end.
    std::shared_ptr<CURLM> multi_;
    std::mutex lock_;
    std::vector<Job> coming_;
    // Belongs to the network's thread, so unlike `coming_` it needs no lock.
    std::vector<Job> jobs_;
    std::atomic<int> running_ = 0;
    std::atomic<bool> end_ = false;
    // Declared last: the thread starts in the constructor and uses all the members above.
    std::thread thread_;
};

void Network::Run() {
    while (!end_) {
        TakeComing();
        DropCancelled();
        int running = 0;
        curl_multi_perform(multi_.get(), &running);
        int left = 0;
        while (CURLMsg* message = curl_multi_info_read(multi_.get(), &left)) {
            // Both values are read before the call, as removing the handle makes the message
            // invalid.
            if (message->msg == CURLMSG_DONE) Answer(message->easy_handle, message->data.result);
        }
        // Sleeps up to a second, but wakes for traffic, curl's own timeouts, a new request, a
        // cancel or the end.
        curl_multi_poll(multi_.get(), nullptr, 0, 1000, nullptr);
    }
    // Handles must leave the multi handle before they are cleaned up, which happens when `jobs_`
    // is destroyed.
    for (const Job& job : jobs_) curl_multi_remove_handle(multi_.get(), job.transfer->Handle());
}

void Network::TakeComing() {
    std::lock_guard guard(lock_);
    for (Job& job : coming_) {
        curl_multi_add_handle(multi_.get(), job.transfer->Handle());
        jobs_.push_back(std::move(job));
    }
    coming_.clear();
}

void Network::DropCancelled() {
    // A cancelled transfer gets no response; its sink and callbacks are destroyed here, on the
    // network's thread.
    std::erase_if(jobs_, [this](const Job& job) {
        if (!*job.cancelled) return false;
        curl_multi_remove_handle(multi_.get(), job.transfer->Handle());
        --running_;
        return true;
    });
}

void Network::Answer(CURL* handle, CURLcode code) {
    // Always found: cancelled jobs were dropped before curl ran, and each transfer reports its end
    // once.
    auto job =
        std::ranges::find(jobs_, handle, [](const Job& job) { return job.transfer->Handle(); });
    HttpResponse response = job->transfer->Finish(code);
    curl_multi_remove_handle(multi_.get(), handle);
    // Whoever hears the answer may write the same file anew: the request must have let go of it.
    const Promise<HttpResponse> promise = job->promise;
    jobs_.erase(job);
    Slow::Bring(Slow::Kind::Service, [promise, response = std::move(response)] mutable {
        promise.Give(std::move(response));
    });
    // Last, so that `HttpIdle` isn't true before the response has been handed on.
    --running_;
}

std::unique_ptr<Network> network;
detail::HttpTransport transport;

}  // namespace

Answer<HttpResponse> Http::Send(HttpRequest request) {
    if (transport) return transport(request);
    if (!network) network = std::make_unique<Network>();
    return network->Send(std::move(request));
}

namespace detail {

void SetHttpTransport(HttpTransport newTransport) { transport = std::move(newTransport); }

void EndHttp(double seconds) {
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    // Gives running transfers up to this many seconds, looking every 5 ms; with 0 it doesn't wait.
    while (!HttpIdle() && std::chrono::steady_clock::now() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    // Joins the thread and drops what is left. A later `Send` would make a new network.
    network = nullptr;
}

// Requests that went to a set transport aren't counted.
bool HttpIdle() { return !network || network->Running() == 0; }

}  // namespace detail

}  // namespace engine
