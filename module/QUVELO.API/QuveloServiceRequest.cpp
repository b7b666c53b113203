#include "module/QUVELO.API/QuveloServiceRequest.h"

#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/ServiceLog.h"

using engine::HttpResponse;
using engine::Log;

struct QuveloServiceRequestBase::State {
    engine::Answer<HttpResponse> answer;
    std::string method = {};
    std::string url = {};
    Options options = {};
    /// Who asked.
    uint32_t user = engine::TheUser().Id();
    bool wasSent = true;
    /// The answer came from memory, which nobody needs to hear of.
    bool isKept = false;
    bool isCompleted = false;

    // Read when somebody asks.
    std::optional<std::string> text = {};
    std::optional<engine::Json> json = {};
    std::shared_ptr<void> value = {};

    bool IsPresentUsers() const { return user == engine::TheUser().Id(); }
    const HttpResponse& Response() const {
        static const HttpResponse none;
        static const HttpResponse outdated{.failure = HttpResponse::Failure::Status,
                                           .error = "its user has logged out"};
        // Nobody may take it for the next user's.
        if (!IsPresentUsers()) return outdated;
        return answer.Ready() && answer.Get() ? *answer.Get() : none;
    }
};

namespace {

struct Shared {
    std::vector<QuveloServiceRequestBase::ResponseHandler> handlers;
};
engine::Global<Shared> shared;
engine::OfUser<std::unordered_map<std::string, std::string>> keptTexts;

/// "isSuccess" : true, anywhere. The text may be long, so it is gone through once.
bool SaysSuccess(std::string_view text) {
    constexpr std::string_view key = "\"isSuccess\"";
    constexpr std::string_view blanks = " \t\r\n\f\v";
    for (size_t at = text.find(key); at != text.npos; at = text.find(key, at + 1)) {
        size_t colon = text.find_first_not_of(blanks, at + key.size());
        if (colon == text.npos || text[colon] != ':') continue;
        size_t value = text.find_first_not_of(blanks, colon + 1);
        if (value != text.npos && text.substr(value).starts_with("true")) return true;
    }
    return false;
}

HttpResponse Failed(std::string error) {
    HttpResponse response;
    response.failure = HttpResponse::Failure::Connection;
    response.error = std::move(error);
    return response;
}

engine::Answer<HttpResponse> Ready(HttpResponse response) {
    return engine::Answer<HttpResponse>(engine::Result<HttpResponse>(std::move(response)));
}

}  // namespace

// --- Sending ---------------------------------------------------------------------------------------

QuveloServiceRequestBase::QuveloServiceRequestBase() : QuveloServiceRequestBase(Unsent("")) {}

QuveloServiceRequestBase QuveloServiceRequestBase::Unsent(std::string error) {
    auto state = std::make_shared<State>(State{.answer = Ready(Failed(std::move(error)))});
    state->wasSent = false;
    return QuveloServiceRequestBase(std::move(state));
}

QuveloServiceRequestBase QuveloServiceRequestBase::Send(engine::HttpRequest request,
                                                        Options options) {
    State state{.answer = Ready({}),
                .method = request.method,
                .url = request.url,
                .options = std::move(options)};
    if (auto kept = keptTexts->find(state.options.cacheKey); kept != keptTexts->end()) {
        Log::Info("Response Cached!");
        state.answer = Ready({.status = 200, .body = kept->second});
        state.isKept = true;
    } else {
        if (!QuveloService::UserAgent().empty()) {
            request.headers.Set("User-Agent", QuveloService::UserAgent());
        }
        // What a service says is text, and held several times over.
        request.largestBody = size_t(16) << 20;
        // It says who asks, and may carry a password.
        request.redirectHosts = QuveloService::OwnHosts();
        if (state.options.cacheable) CacheableTextDownloadHandler::SetTextCacheable(request);
        state.answer = engine::Http::Send(std::move(request));
    }
    return QuveloServiceRequestBase(std::make_shared<State>(std::move(state)));
}

bool QuveloServiceRequestBase::ClearCache(const std::string& cacheKey) {
    return keptTexts->erase(cacheKey) > 0;
}

// --- The answer ------------------------------------------------------------------------------------

bool QuveloServiceRequestBase::WasSent() const { return state_->wasSent; }
bool QuveloServiceRequestBase::HasLeft() const {
    return state_->wasSent && state_->Response().hasLeft;
}

bool QuveloServiceRequestBase::Waiting() {
    if (!state_->answer.Ready()) return true;
    Complete();
    return false;
}

void QuveloServiceRequestBase::Tell(const engine::Tracked& owner,
                                    std::function<void()> call) const {
    state_->answer.Then(owner, [request = *this, call = std::move(call)](const auto&) {
        request.Complete();
        call();
    });
}

void QuveloServiceRequestBase::RegisterResponseHandler(ResponseHandler handler) {
    if (handler) shared->handlers.push_back(std::move(handler));
}

void QuveloServiceRequestBase::Complete() const {
    if (state_->isCompleted || state_->isKept || !state_->wasSent) return;
    state_->isCompleted = true;
    if (!state_->IsPresentUsers()) return;
    auto url = engine::Url::Parse(state_->url);
    std::string path = url ? url->Path() : "";
    if (state_->options.debugMode) {
        std::string text = ServiceLog::WithoutSecrets(Text());
        if (!isSuccess()) text += "\nError:" + ErrorMessage();
        Log::Write(
            isSuccess() ? engine::LogLevel::Info : engine::LogLevel::Warning,
            engine::Format("[RECV:{0}] {1}({2})\n{3}", state_->method, path, Status(), text));
    }
    if (!ErrorMessage().empty()) {
        Log::Warning(
            engine::Format("[NetworkError] {0}({1})\n{2}", path, Status(), ErrorMessage()));
    }
    // One that fails must not keep the others, or the log-out, from hearing of it.
    for (const ResponseHandler& handler : std::vector(shared->handlers)) {
        try {
            handler(state_->Response());
        } catch (const std::exception& error) {
            Log::Error(std::string("a response handler failed: ") + error.what());
        }
    }
    const std::string& cacheKey = state_->options.cacheKey;
    if (!cacheKey.empty() && isSuccess()) (*keptTexts)[cacheKey] = Text();
    if (Status() == 401) QuveloService::NotAuthorized().Raise({Status(), Text()});
}

int QuveloServiceRequestBase::Status() const { return state_->Response().status; }
bool QuveloServiceRequestBase::isCached() const {
    return state_->options.cacheable && Status() == 304;
}
bool QuveloServiceRequestBase::isNetworkError() const {
    return state_->Response().failure == HttpResponse::Failure::Connection;
}
std::string QuveloServiceRequestBase::ErrorMessage() const { return state_->Response().error; }

bool QuveloServiceRequestBase::isSuccess() const {
    // A body that was cut short may say so too.
    return Status() == 200 && !isNetworkError() && SaysSuccess(Text());
}

const std::string& QuveloServiceRequestBase::Text() const {
    const HttpResponse& response = state_->Response();
    if (!state_->options.cacheable || !state_->answer.Ready()) return response.body;
    if (!state_->text) {
        bool isWhole = response.failure != HttpResponse::Failure::Connection;
        auto text =
            isWhole ? CacheableTextDownloadHandler::Text(state_->url, response) : std::nullopt;
        state_->text = text.value_or("");
    }
    return *state_->text;
}

const engine::Json& QuveloServiceRequestBase::Json() const {
    static const engine::Json none;
    if (!state_->answer.Ready()) return none;
    if (!state_->json) {
        auto parsed = engine::Json::Parse(Text());
        state_->json = parsed ? std::move(*parsed) : engine::Json();
    }
    return *state_->json;
}

std::string QuveloServiceRequestBase::ErrorCode() const {
    return std::string(Json()["errorCode"].Text());
}

std::map<std::string, int32_t> QuveloServiceRequestBase::error() const {
    std::map<std::string, int32_t> numbers;
    for (auto [name, value] : Json()["error"].Members()) {
        numbers[std::string(name)] = value.IsNumber() ? int32_t(value.AsInt()) : 0;
    }
    return numbers;
}

bool QuveloServiceRequestBase::ReadInto(void* record, const std::type_info& type) const {
    if (!Json().IsObject()) return false;
    engine::FieldReader reader;
    engine::ReadFields(type, record, Json(), reader);
    return true;
}

std::shared_ptr<void>& QuveloServiceRequestBase::KeptValue() const { return state_->value; }
