#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace engine {

/// Digests that services and stored files are named by. None of them keeps a secret.
class Hash {
public:
    /// 32 large hex digits.
    static std::string Md5(std::string_view text);
    /// In base 64.
    static std::string Sha1(std::string_view text);
    /// 40 small hex digits.
    static std::string Sha1Hex(std::string_view text);
    static std::string Base64(std::span<const uint8_t> bytes);
    /// None for anything else.
    static std::optional<std::string> FromBase64(std::string_view text);
};

}  // namespace engine
