#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "module/QUVELO.API/QuveloServiceRequest.h"

namespace Quvelo::Services {

class RequestValue;
/// A picture, unless it says otherwise; then it is also called by its field's name.
struct RequestFile {
    std::vector<uint8_t> bytes;
    std::string fileName;
    std::string contentType;
};
/// In the order in which they are sent.
using RequestParameters = std::vector<std::pair<std::string, RequestValue>>;

/// What a parameter of a request can be.
class RequestValue {
public:
    RequestValue(std::nullptr_t = nullptr) : json(nullptr) {}
    RequestValue(std::same_as<bool> auto value) : json(value) {}
    RequestValue(int32_t value) : json(value) {}
    /// The service reads numbers as doubles: beyond 2^53 they lose digits.
    RequestValue(int64_t value) : json(double(value)) {}
    RequestValue(float value) : json(value) {}
    /// The service knows none: {} is sent, with an error in the log.
    RequestValue(double value);
    RequestValue(const char* text) : json(text) {}
    RequestValue(const std::string& text) : json(text) {}
    /// An object.
    RequestValue(const RequestParameters& members);
    /// Anything ready.
    RequestValue(engine::Json json) : json(std::move(json)) {}
    template <typename T>
    RequestValue(const std::vector<T>& list) : json(engine::Json::List()) {
        for (const T& value : list) json.Add(RequestValue(value).json);
    }
    template <typename T>
    RequestValue(const std::optional<T>& value)
        : RequestValue(value ? RequestValue(*value) : nullptr) {}
    /// A file; forms only.
    RequestValue(std::vector<uint8_t> bytes) : json(nullptr), file{std::move(bytes), {}, {}} {}
    RequestValue(RequestFile file) : json(nullptr), file(std::move(file)) {}

    engine::Json json;
    RequestFile file;
};

/// Where a request goes, which also says how it tells who sends it.
enum class ServiceHost : uint8_t {
    /// Named requests.
    API,
    /// Routes of the social service.
    Social,
    /// Routes of the front gateway.
    CAPI,
    OAPI,
    WAPI,
    /// Routes of the worlds; they begin with "b/".
    World,
    /// Pictures and videos.
    Upload,
    /// Paths of `QuveloService`'s own host. These requests also name the user and the character.
    Service,
    /// Turns the photo of a face into an avatar; named the same way.
    FaceToAvatar,
};

struct QuveloRequestInfo {
    /// A name or a route, sent after the host and "/".
    std::string request;
    RequestParameters parameters;
    ServiceHost host = ServiceHost::API;
    /// For GET the parameters are a query, of texts and lists of texts.
    std::string method = "POST";
    /// Sent as a form, with files, in place of JSON. Empty texts and files are left out.
    bool isForm = false;
    /// GET only: the text is kept, and the service is asked whether it has changed.
    bool cacheable = false;
    /// Its successful answer is kept in memory under this key.
    std::string cacheKey;
};

/// Ready to be sent.
engine::HttpRequest CreateWebRequest(const QuveloRequestInfo& info);
QuveloServiceRequestBase SendRequest(const QuveloRequestInfo& info);

template <typename T = void>
QuveloServiceRequest<T> Send(const QuveloRequestInfo& info) {
    return QuveloServiceRequest<T>(SendRequest(info));
}
/// Gets what anybody may see, by its whole address.
template <typename T = void>
QuveloServiceRequest<T> Fetch(std::string url, bool cacheable = false) {
    return QuveloServiceRequest<T>(
        QuveloServiceRequestBase::Send({.url = std::move(url)}, {.cacheable = cacheable}));
}

}  // namespace Quvelo::Services
