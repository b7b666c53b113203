#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

#include "engine/base/Json.h"
#include "engine/base/Type.h"
#include "engine/net/Http.h"

/// A request to the service and its answer, without the answer's record. It is sent when it is made; whoever
/// wants the results waits for it first: `co_await request`. Copies are the same request. One that was never sent
/// has failed.
class QuveloServiceRequestBase {
public:
    using ResponseHandler = std::function<void(const engine::HttpResponse&)>;

    QuveloServiceRequestBase();

    /// How it is sent, besides what the wire sees.
    struct Options {
        /// Logs the exchange.
        bool debugMode = false;
        /// Asks only whether the kept text has changed.
        bool cacheable = false;
        /// Its successful answer is kept under this key for as long as the process lives.
        std::string cacheKey;
    };
    static QuveloServiceRequestBase Send(engine::HttpRequest request, Options options);
    /// One whose service has no address, which therefore fails.
    static QuveloServiceRequestBase Unsent(std::string error);

    /// What `co_await` asks. The first time that the answer is there, it tells the response handlers and, for 401,
    /// `QuveloService::NotAuthorized`; a request that nobody waits for tells nobody.
    bool Waiting();
    bool WasSent() const;
    /// False: it never got out of the phone, so nobody has done what it asks for. True while it is under way.
    bool HasLeft() const;

    /// Status 200, and "isSuccess" is true somewhere in the body.
    bool isSuccess() const;
    /// A text that the service gives; "" for none.
    std::string ErrorCode() const;
    /// The service's numbers by the names of what is wrong.
    std::map<std::string, int32_t> error() const;
    /// There was no whole answer.
    bool isNetworkError() const;
    /// "" when there was an answer without an error status.
    std::string ErrorMessage() const;
    int Status() const;
    /// The kept text was still right.
    bool isCached() const;

    /// "" before the answer.
    const std::string& Text() const;
    const engine::Json& Json() const;

    /// Hears of every answer that somebody waited for, for as long as the process lives.
    static void RegisterResponseHandler(ResponseHandler handler);
    /// Forgets a kept answer; false when there was none.
    static bool ClearCache(const std::string& cacheKey);

protected:
    /// Calls once, in a later frame.
    void Tell(const engine::Tracked& owner, std::function<void()> call) const;
    /// False when the text is no JSON object.
    bool ReadInto(void* record, const std::type_info& type) const;
    std::shared_ptr<void>& KeptValue() const;

private:
    struct State;
    explicit QuveloServiceRequestBase(std::shared_ptr<State> state) : state_(std::move(state)) {}
    void Complete() const;

    std::shared_ptr<State> state_;
};

/// The same with the record that the answer's body is read into; void for answers that have none.
///
///     auto answer = co_await QuveloServiceManager::GetCounter();
///     auto counter = answer.isSuccess() ? answer.Value() : nullptr;
///     if (counter) Show(counter->coin);
template <typename T = void>
class QuveloServiceRequest : public QuveloServiceRequestBase {
public:
    QuveloServiceRequest() = default;
    explicit QuveloServiceRequest(const QuveloServiceRequestBase& request)
        : QuveloServiceRequestBase(request) {}

    /// What `co_await` gives.
    QuveloServiceRequest Take() const { return *this; }
    /// Waits for it; in a later frame, never once the owner is gone.
    void Then(const engine::Tracked& owner,
              std::function<void(const QuveloServiceRequest&)> call) const {
        Tell(owner, [request = *this, call = std::move(call)] { call(request); });
    }

    /// Read once; null for a body that can't be read.
    std::shared_ptr<T> Value() const
        requires(!std::is_void_v<T>)
    {
        std::shared_ptr<void>& kept = KeptValue();
        if (!kept) kept = GetValue<T>();
        return std::static_pointer_cast<T>(kept);
    }
    /// The body read as another record.
    template <typename Other>
    std::shared_ptr<Other> GetValue() const {
        auto value = std::make_shared<Other>();
        return ReadInto(value.get(), engine::TypeOf<Other>().Info()) ? value : nullptr;
    }
};
