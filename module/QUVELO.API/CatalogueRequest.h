#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "module/QUVELO.API/QuveloRequestInfo.h"

// The catalogue of requests is data: a row for each request, in the header of its family, inside of
// `Quvelo::Services::QuveloServiceManager`. A row is called like a function and sends its request.
//
//     constexpr Request<QuveloFollow()> GetFollowerList{"FollowerListRequest"};
//     constexpr Request<void(Text, Maybe<bool>)> AddFollow{
//         "FollowRequest_v2", {"followUserId", {"ignoreBlock", Or{"false"}}}};
//
//     auto list = co_await QuveloServiceManager::GetFollowerList();
//
// To add one, write
// - the answer's record (void when only success and texts are read; a declaration of it will do) and what the caller
//   gives; `Maybe` marks what may be left out,
// - where it goes, unless that is the API host: `ServiceHost::World, "b/maps/hot/get"`. `AsForm{}` in front sends a
//   form with files in place of JSON,
// - the keys in the order on the wire: a bare name takes the next of the caller's values; see `RequestKey` for the
//   others,
// and its line in the table of the family's test. What has to choose or compute is a plain function beside the rows.

namespace Quvelo::Services {

using Text = std::string;
using Texts = std::vector<std::string>;
/// The bytes of a picture.
using Picture = std::vector<uint8_t>;

/// A JSON text that is sent when the caller leaves the value out; without it that is null.
struct Or {
    const char* json;
};
/// A JSON text that is always sent.
struct Always {
    const char* json;
};
/// Another of the caller's values than the next one, counted from 1.
struct Value {
    int place;
};
/// The key is only sent with a value that is neither null nor an empty text.
struct IfGiven {};

struct RequestKey {
    constexpr RequestKey(const char* name) : name(name) {}
    constexpr RequestKey(const char* name, Or other) : name(name), json(other.json) {}
    constexpr RequestKey(const char* name, IfGiven) : name(name), onlyIfGiven(true) {}
    constexpr RequestKey(const char* name, Value value, Or other = {nullptr})
        : name(name), place(value.place), json(other.json) {}
    constexpr RequestKey(const char* name, Always always)
        : name(name), isGiven(false), json(always.json) {}
    /// What the function tells when the request is sent.
    constexpr RequestKey(const char* name, RequestValue (*tell)())
        : name(name), isGiven(false), tell(tell) {}
    constexpr RequestKey() = default;

    const char* name = nullptr;
    /// By the caller; 0 is the next value.
    bool isGiven = true;
    int place = 0;
    bool onlyIfGiven = false;
    const char* json = nullptr;
    RequestValue (*tell)() = nullptr;
};

struct AsForm {};

/// What rows tell about who asks.
namespace Tell {
RequestValue UserId();
/// "" without a character.
RequestValue CharacterId();
RequestValue Version();
RequestValue Platform();
/// "English"
RequestValue Language();
/// "en"
RequestValue LanguageCode();
/// The worlds' one.
RequestValue Region();
}  // namespace Tell

/// What a row says, whatever its answer and values are.
struct RequestRow {
    constexpr RequestRow(ServiceHost host, const char* request,
                         std::initializer_list<RequestKey> list, bool isForm, size_t values)
        : host(host), request(request), isForm(isForm) {
        uint32_t sent = 0;
        size_t next = 0;
        size_t count = 0;
        for (const RequestKey& key : list) {
            if (key.isGiven) sent |= 1U << (key.place > 0 ? size_t(key.place) - 1 : next++);
            keys[count++] = key;
        }
        if (sent != (1U << values) - 1) throw std::logic_error("every value needs a key");
    }
    QuveloRequestInfo Info(std::vector<RequestValue> values) const;

    ServiceHost host;
    const char* request;
    bool isForm;
    std::array<RequestKey, 9> keys;
};

/// In a row's signature: one of the last values, which the caller may leave out.
template <typename T>
struct Maybe;

namespace detail {
/// So that a text never passes for a bool.
struct OnlyBool {
    OnlyBool(std::same_as<bool> auto value) : value(value) {}
    operator RequestValue() const { return {value}; }
    bool value;
};
template <typename T>
struct TakenFor {
    using Type = std::conditional_t<std::same_as<T, bool>, OnlyBool, T>;
    static constexpr bool isNeeded = true;
};
template <typename T>
struct TakenFor<Maybe<T>> : TakenFor<T> {
    static constexpr bool isNeeded = false;
};
template <typename T>
using Taken = TakenFor<T>::Type;

/// Whether the caller's values are the first ones and all that are needed.
template <typename Signature, typename Given>
inline constexpr bool fits = false;
template <typename Answer, typename... Rest>
inline constexpr bool fits<Answer(Rest...), std::tuple<>> = !(TakenFor<Rest>::isNeeded || ...);
template <typename Answer, typename Value, typename... Rest, typename First, typename... Given>
inline constexpr bool fits<Answer(Value, Rest...), std::tuple<First, Given...>> =
    std::convertible_to<First, Taken<Value>> && fits<Answer(Rest...), std::tuple<Given...>>;
}  // namespace detail

template <typename Signature>
class Request;
template <typename Answer, typename... Values>
class Request<Answer(Values...)> : public RequestRow {
public:
    constexpr Request(const char* request, std::initializer_list<RequestKey> keys = {})
        : Request(ServiceHost::API, request, keys) {}
    constexpr Request(ServiceHost host, const char* request,
                      std::initializer_list<RequestKey> keys = {})
        : RequestRow(host, request, keys, false, sizeof...(Values)) {}
    constexpr Request(AsForm, const char* request, std::initializer_list<RequestKey> keys)
        : Request(AsForm{}, ServiceHost::API, request, keys) {}
    constexpr Request(AsForm, ServiceHost host, const char* request,
                      std::initializer_list<RequestKey> keys)
        : RequestRow(host, request, keys, true, sizeof...(Values)) {}

    [[nodiscard]] QuveloServiceRequest<Answer> operator()(detail::Taken<Values>... values) const {
        return Send<Answer>(Info({RequestValue(std::move(values))...}));
    }
    template <typename... Given>
        requires(sizeof...(Given) < sizeof...(Values) &&
                 detail::fits<Answer(Values...), std::tuple<Given...>>)
    [[nodiscard]] QuveloServiceRequest<Answer> operator()(Given&&... given) const {
        return SendFirst(std::index_sequence_for<Given...>(), std::forward<Given>(given)...);
    }

private:
    template <size_t... places, typename... Given>
    QuveloServiceRequest<Answer> SendFirst(std::index_sequence<places...>, Given&&... given) const {
        using All = std::tuple<detail::Taken<Values>...>;
        return Send<Answer>(
            Info({RequestValue(std::tuple_element_t<places, All>(std::forward<Given>(given)))...}));
    }
};

/// Several rows under one name; the caller's values choose.
template <typename... Requests>
struct OneOf : Requests... {
    constexpr OneOf(Requests... requests) : Requests(requests)... {}
    using Requests::operator()...;
};

}  // namespace Quvelo::Services
