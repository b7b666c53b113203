#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace VezeZurozu::Net {

/// The packets of the voice chat: a mark, the type, the session, then what the type holds. Any thread.
enum class VoicePacketType : uint8_t {
    /// A member's name and id.
    ClientState = 1,
    /// The speaker's id, and a piece of sound.
    Voice = 2,
    /// From the server: the user's id, and the others with theirs.
    Handshake = 3,
    /// From the server: the id of who has left.
    RemoveClient = 4,
    /// To be passed on by the server: ids, and the packet for them.
    RelayReliable = 7,
    RelayUnreliable = 8,
    /// Between two members without a server.
    PeerHandshake = 11,
};

class VoiceWriter {
public:
    VoiceWriter(VoicePacketType type, uint32_t session);
    VoiceWriter& Number16(uint16_t value);
    VoiceWriter& Number32(uint32_t value);
    /// With its length; at most 65,535 bytes.
    VoiceWriter& Bytes(std::string_view bytes);
    std::string Take() { return std::move(packet_); }

private:
    std::string packet_;
};

/// What is missing reads as nothing, and so does all that follows.
class VoiceReader {
public:
    explicit VoiceReader(std::string_view packet) : rest_(packet) {}
    /// None for anything but a packet.
    std::optional<VoicePacketType> Type();
    std::optional<uint16_t> Number16();
    std::optional<uint32_t> Number32();
    std::optional<std::string_view> Bytes();

private:
    std::optional<std::string_view> Take(size_t count);

    std::string_view rest_;
};

/// Sound as telephones send it: one byte a sample.
class VoiceCodec {
public:
    static constexpr int Rate = 16000;
    static std::string Encode(std::span<const float> samples);
    static std::vector<float> Decode(std::string_view bytes);
};

}  // namespace VezeZurozu::Net
