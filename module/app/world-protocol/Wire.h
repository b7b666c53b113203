#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

/// What the messages of the world and party servers are put through. Any thread.
class Wire {
public:
    using Message = google::protobuf::Message;

    /// Negative zero counts as zero and is left out; bytes that aren't UTF-8 become U+FFFD, since peers
    /// refuse a message for them.
    static std::string Encode(const Message& message);
    /// False when the bytes are no such message, which is empty then. A broken text is mended.
    static bool Decode(std::string_view bytes, Message& message);
    template <typename M>
    static std::optional<M> Decode(std::string_view bytes) {
        std::optional<M> message(std::in_place);
        if (!Decode(bytes, *message)) message.reset();
        return message;
    }

    /// Same type and fields, unknown ones too; numbers bit by bit, so 0.0 and -0.0 differ.
    static bool Equal(const Message& a, const Message& b);
    /// Agrees with `Equal`.
    static size_t Hash(const Message& message);

    /// JSON for the log, with tokens blanked.
    static std::string LogText(const Message& message);
};
