#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// Names in small letters, in order.
using RpcHeaders = std::vector<std::pair<std::string, std::string>>;

/// How a call ended; the codes are gRPC's.
struct RpcStatus {
    enum Code : int {
        Ok = 0,
        Cancelled = 1,
        Unknown = 2,
        InvalidArgument = 3,
        DeadlineExceeded = 4,
        NotFound = 5,
        PermissionDenied = 7,
        ResourceExhausted = 8,
        FailedPrecondition = 9,
        Unimplemented = 12,
        Internal = 13,
        Unavailable = 14,
        Unauthenticated = 16,
    };
    int code = Ok;
    std::string detail;
    RpcHeaders trailers;

    bool Success() const { return code == Ok; }
    /// The value of the first trailer of that name, or "". Code outside of the module reads errors so.
    std::string_view Trailer(std::string_view name) const;
};

}  // namespace engine
