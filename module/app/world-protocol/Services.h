#pragma once

#include "module/app/world-protocol/Forward.h"

/// A call of a server: its path on the wire and its two messages.
template <typename RequestType, typename ResponseType>
struct ServiceCall {
    using Request = RequestType;
    using Response = ResponseType;
    const char* path;
};

/// A call that takes many requests and gives many responses, or one at its end.
template <typename RequestType, typename ResponseType>
struct ServiceStream {
    using Request = RequestType;
    using Response = ResponseType;
    const char* path;
};

// `QCommon::Enter`, `QWorld::SetNotice`, `QParty::EndPartyGame` and 159 more.
#define DECLARE(kind, service, name, request, response)                                     \
    namespace service {                                                                     \
    inline constexpr kind<qwpb::request, qwpb::response> name{"/qwpb." #service "/" #name}; \
    }
#define CALL(...) DECLARE(ServiceCall, __VA_ARGS__)
#define STREAM(...) DECLARE(ServiceStream, __VA_ARGS__)
#include "module/app/world-protocol/Services.inc"
#undef CALL
#undef STREAM
#undef DECLARE
