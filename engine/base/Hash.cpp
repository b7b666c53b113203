/*
 * Makes MD5 and SHA-1 digests as hex or base 64 and converts base 64 both ways, with OpenSSL doing
 * the work. The digest methods share Digest for the bytes and differ only in how they write them.
 */
#include "engine/base/Hash.h"

#include <openssl/evp.h>

#include <string>
#include <vector>

namespace engine {

namespace {

// The buffer starts at the largest size of any digest and is cut to what this kind wrote.
std::vector<uint8_t> Digest(std::string_view text, const EVP_MD* kind) {
    std::vector<uint8_t> digest(EVP_MAX_MD_SIZE);
    unsigned int size = 0;
    EVP_Digest(text.data(), text.size(), digest.data(), &size, kind, nullptr);
    digest.resize(size);
    return digest;
}

std::string ToHex(std::span<const uint8_t> bytes, const char* digits) {
    std::string text;
    // The high half comes first: 0x4F gives "4F".
    for (uint8_t byte : bytes) text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

}  // namespace

std::string Hash::Md5(std::string_view text) {
    return ToHex(Digest(text, EVP_md5()), "0123456789ABCDEF");
}

std::string Hash::Sha1Hex(std::string_view text) {
    return ToHex(Digest(text, EVP_sha1()), "0123456789abcdef");
}

std::string Hash::Sha1(std::string_view text) { return Base64(Digest(text, EVP_sha1())); }

std::string Hash::Base64(std::span<const uint8_t> bytes) {
    // Four characters for every three bytes begun, plus the zero that EVP_EncodeBlock writes
    // behind them: 20 bytes need 28 + 1.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    int size =
        EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()));
    text.resize(size_t(size));
    return text;
}

std::optional<std::string> Hash::FromBase64(std::string_view text) {
    if (text.size() % 4 != 0) return std::nullopt;
    std::string bytes(text.size() / 4 * 3 + 1, '\0');
    int size = EVP_DecodeBlock(reinterpret_cast<uint8_t*>(bytes.data()),
                               reinterpret_cast<const uint8_t*>(text.data()), int(text.size()));
    if (size < 0) return std::nullopt;
    // It counts the padding too.
    auto padding = text.size() - std::min(text.find('='), text.size());
    bytes.resize(size_t(size) - padding);
    return bytes;
}

}  // namespace engine
