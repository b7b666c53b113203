/*
 * Builds and reads the packets of the voice chat, and turns samples into bytes and back.
 * `VoiceWriter` begins with mark, type and session and appends numbers and byte strings;
 * `VoiceReader` takes them off the front and must be asked in the same order. What it returns as
 * bytes are views into the caller's packet, which must outlive them. `VoiceCodec` depends on
 * neither.
 */
#include "module/app/world-protocol/VoicePacket.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace VezeZurozu::Net {

namespace {
constexpr uint16_t mark = 0x5643;
}

// --- Packets ---------------------------------------------------------------------------------------

VoiceWriter::VoiceWriter(VoicePacketType type, uint32_t session) {
    Number16(mark);
    packet_ += static_cast<char>(type);
    Number32(session);
}
VoiceWriter& VoiceWriter::Number16(uint16_t value) {
    // High byte first on any machine: 0x1234 becomes 12 34.
    packet_ += static_cast<char>(value >> 8);
    packet_ += static_cast<char>(value);
    return *this;
}
VoiceWriter& VoiceWriter::Number32(uint32_t value) {
    return Number16(static_cast<uint16_t>(value >> 16)).Number16(static_cast<uint16_t>(value));
}
VoiceWriter& VoiceWriter::Bytes(std::string_view bytes) {
    // The length has 16 bits, so 65,536 bytes would be announced as 0.
    if (bytes.size() > UINT16_MAX) throw std::length_error("too long for a voice packet");
    Number16(static_cast<uint16_t>(bytes.size()));
    packet_ += bytes;
    return *this;
}

std::optional<std::string_view> VoiceReader::Take(size_t count) {
    if (rest_.size() < count) {
        // With nothing left, later reads fail as well, so a caller can read several values and
        // check only the last.
        rest_ = {};
        return std::nullopt;
    }
    std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(count);
    return taken;
}
std::optional<VoicePacketType> VoiceReader::Type() {
    // An empty result differs from `mark` too, so a packet that is too short also ends here.
    if (Number16() != mark) return std::nullopt;
    auto type = Take(1);
    return type ? std::optional(static_cast<VoicePacketType>(type->front())) : std::nullopt;
}
std::optional<uint16_t> VoiceReader::Number16() {
    auto bytes = Take(2);
    if (!bytes) return std::nullopt;
    // Goes through uint8_t because a signed char from 0x80 up would spread its sign over the high
    // byte.
    return static_cast<uint16_t>(static_cast<uint8_t>((*bytes)[0]) << 8 |
                                 static_cast<uint8_t>((*bytes)[1]));
}
std::optional<uint32_t> VoiceReader::Number32() {
    auto high = Number16();
    auto low = Number16();
    // If the high half is missing, so is the low one, and testing `low` covers both.
    return low ? std::optional(uint32_t(*high) << 16 | *low) : std::nullopt;
}
std::optional<std::string_view> VoiceReader::Bytes() {
    auto length = Number16();
    return length ? Take(*length) : std::nullopt;
}

// --- Sound: the logarithmic scale of G.711 ---------------------------------------------------------

namespace {
constexpr float bend = 255;

float FromByte(uint8_t byte) {
    // Seven bits of level under a sign bit: 0 gives 0, 127 gives 1 and 0xFF gives -1.
    float level = static_cast<float>(byte & 0x7F) / 127;
    float value = (std::pow(1 + bend, level) - 1) / bend;
    return byte & 0x80 ? -value : value;
}
}  // namespace

std::string VoiceCodec::Encode(std::span<const float> samples) {
    std::string bytes;
    for (float sample : samples) {
        // Louder samples are cut to 1, or the level would run into the sign bit. For 0.5 the level
        // is log(128.5) / log(256) = 0.876, which becomes 111.
        float level = std::log1p(bend * std::min(std::abs(sample), 1.0F)) / std::log1p(bend);
        auto byte = static_cast<uint8_t>(std::lround(level * 127));
        bytes += static_cast<char>(sample < 0 ? byte | 0x80 : byte);
    }
    return bytes;
}

std::vector<float> VoiceCodec::Decode(std::string_view bytes) {
    // Built once, even when several threads come here first together.
    static const auto values = [] {
        std::array<float, 256> table{};
        for (size_t i = 0; i < table.size(); ++i) table[i] = FromByte(static_cast<uint8_t>(i));
        return table;
    }();
    std::vector<float> samples;
    for (char byte : bytes) samples.push_back(values[static_cast<uint8_t>(byte)]);
    return samples;
}

}  // namespace VezeZurozu::Net
