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
//     constexpr Request<void(Text, bool)> AddFollow{
//         "FollowRequest_v2", {"followUserId", {"ignoreBlock", Or{"false"}}}};
//
//     auto list = co_await QuveloServiceManager::GetFollowerList();
//
// To add one, write
// - the answer's record (void when only success and texts are read; its name is enough, a declaration will do) and
//   what the caller gives,
// - where it goes, unless that is the API host: `ServiceHost::World, "maps/hot/get"`. `AsForm{}` in front sends a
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

/// What a row says, whatever its answer and values are.
struct RequestRow {
    constexpr RequestRow(ServiceHost host, const char* request,
                         std::initializer_list<RequestKey> list, bool isForm)
        : host(host), request(request), isForm(isForm) {
        for (const RequestKey& key : list) keys[count++] = key;
    }
    constexpr size_t GivenValues() const {
        size_t given = 0;
        for (const RequestKey& key : keys) given += key.name && key.isGiven ? 1 : 0;
        return given;
    }
    QuveloRequestInfo Info(std::vector<RequestValue> values) const;

    ServiceHost host;
    const char* request;
    bool isForm;
    size_t count = 0;
    std::array<RequestKey, 9> keys;
};

namespace detail {
/// So that a text never passes for a bool.
struct OnlyBool {
    OnlyBool(std::same_as<bool> auto value) : value(value) {}
    operator RequestValue() const { return {value}; }
    bool value;
};
template <typename T>
using Taken = std::conditional_t<std::same_as<T, bool>, OnlyBool, T>;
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
        : RequestRow(host, request, keys, false) {
        Check();
    }
    constexpr Request(AsForm, const char* request, std::initializer_list<RequestKey> keys)
        : Request(AsForm{}, ServiceHost::API, request, keys) {}
    constexpr Request(AsForm, ServiceHost host, const char* request,
                      std::initializer_list<RequestKey> keys)
        : RequestRow(host, request, keys, true) {
        Check();
    }

    QuveloServiceRequest<Answer> operator()(detail::Taken<Values>... values) const {
        return Send<Answer>(Info({RequestValue(std::move(values))...}));
    }
    /// The last values may be left out.
    template <typename... Given>
        requires(sizeof...(Given) < sizeof...(Values))
    QuveloServiceRequest<Answer> operator()(Given&&... given) const {
        return SendFirst(std::index_sequence_for<Given...>(), std::forward<Given>(given)...);
    }

private:
    constexpr void Check() const {
        if (GivenValues() != sizeof...(Values)) throw std::logic_error("each value needs a key");
    }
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
