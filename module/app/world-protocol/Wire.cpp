/*
 * Encodes, decodes, compares and logs protobuf messages. `Encode` serializes and passes the bytes
 * through `Tidied`, which walks the fields by the type's descriptor and writes them anew; `Decode`
 * does so only when the bytes don't parse as they are. `Equal` and `Hash` both rest on `Bits`,
 * which keeps them in agreement. No state is changed between calls, so they don't disturb each
 * other.
 */
#include "module/app/world-protocol/Wire.h"

#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/util/json_util.h>
#include <google/protobuf/wire_format_lite.h>

#include <cstring>

#include "engine/base/Text.h"

namespace {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::internal::WireFormatLite;
using google::protobuf::io::CodedInputStream;
using google::protobuf::io::CodedOutputStream;

struct Secret {
    std::string_view message;
    const char* field;
};
// `LogText` finds the field by this name and sets it as a string, so each row must name an
// existing string field. A message that gets a token needs a row here, or the token is logged.
constexpr Secret secrets[] = {
    {"ReqServerToken", "Token"}, {"ResServerToken", "ServerToken"}, {"ResJwtViverAve", "Token"}};

/// Every bit, in an order that depends on nothing else.
std::string Bits(const google::protobuf::Message& message) {
    std::string bytes;
    google::protobuf::io::StringOutputStream stream(&bytes);
    CodedOutputStream out(&stream);
    // Map entries could otherwise come in a different order for equal messages.
    out.SetSerializationDeterministic(true);
    message.SerializeToCodedStream(&out);
    // Hands back the unused buffer; before this `bytes` can be longer than the message.
    out.Trim();
    return bytes;
}

bool IsNegativeZero(const FieldDescriptor& field, std::string_view value) {
    // Leaving out a repeated element would shift the others, and in a oneof even a zero tells
    // which member is set. Fields marked `optional` in proto3 have a oneof of their own and are
    // kept as well.
    if (field.is_repeated() || field.containing_oneof()) return false;
    // Numbers are little-endian on the wire, so the sign is in the last byte. The length is given
    // because the literal contains zero bytes.
    if (field.type() == FieldDescriptor::TYPE_FLOAT)
        return value == std::string_view("\0\0\0\x80", 4);
    return field.type() == FieldDescriptor::TYPE_DOUBLE &&
           value == std::string_view("\0\0\0\0\0\0\0\x80", 8);
}

/// The encoded message with its texts mended and without negative zeros; as it was when it is broken.
std::string Tidied(std::string_view bytes, const Descriptor& type) {
    std::string result;
    google::protobuf::io::StringOutputStream stream(&result);
    CodedOutputStream out(&stream);
    CodedInputStream in(reinterpret_cast<const uint8_t*>(bytes.data()),
                        static_cast<int>(bytes.size()));
    // A tag of 0 means either the end or a broken tag; `ConsumedEntireMessage` tells them apart
    // after the loop.
    while (uint32_t tag = in.ReadTag()) {
        const auto* field = type.FindFieldByNumber(WireFormatLite::GetTagFieldNumber(tag));
        auto kind = WireFormatLite::GetTagWireType(tag);
        if (field && kind == WireFormatLite::WIRETYPE_LENGTH_DELIMITED) {
            uint32_t length = 0;
            std::string value;
            if (!in.ReadVarint32(&length) || !in.ReadString(&value, static_cast<int>(length)))
                break;
            if (field->type() == FieldDescriptor::TYPE_STRING) value = engine::Text::Mended(value);
            // Map entries are messages too, so their texts are reached as well. An inner message
            // that is broken comes back unchanged.
            if (field->type() == FieldDescriptor::TYPE_MESSAGE)
                value = Tidied(value, *field->message_type());
            out.WriteTag(tag);
            // The length is counted again, since mending changes it: U+FFFD alone takes three
            // bytes.
            out.WriteVarint32(static_cast<uint32_t>(value.size()));
            out.WriteString(value);
            continue;
        }
        // The position after the tag. The value is copied raw from here, so unknown fields pass
        // through unchanged.
        int from = in.CurrentPosition();
        if (!WireFormatLite::SkipField(&in, tag)) break;
        auto value = bytes.substr(from, in.CurrentPosition() - from);
        if (field && IsNegativeZero(*field, value)) continue;
        out.WriteTag(tag);
        out.WriteRaw(value.data(), static_cast<int>(value.size()));
    }
    if (!in.ConsumedEntireMessage()) return std::string(bytes);
    out.Trim();
    return result;
}

}  // namespace

std::string Wire::Encode(const Message& message) {
    return Tidied(message.SerializeAsString(), *message.GetDescriptor());
}

bool Wire::Decode(std::string_view bytes, Message& message) {
    // The parser takes an int, so a larger size is refused before the cast.
    if (bytes.size() <= INT_MAX) {
        int size = static_cast<int>(bytes.size());
        if (message.ParseFromArray(bytes.data(), size)) return true;
        // Protobuf refuses proto3 strings that aren't UTF-8, so the mended bytes get a second try.
        if (message.ParseFromString(Tidied(bytes, *message.GetDescriptor()))) return true;
    }
    // A failed parse can leave the fields it had already read.
    message.Clear();
    return false;
}

bool Wire::Equal(const Message& a, const Message& b) {
    // Two empty messages of different types have the same bytes, so the types are compared first.
    return a.GetDescriptor() == b.GetDescriptor() && Bits(a) == Bits(b);
}

size_t Wire::Hash(const Message& message) { return std::hash<std::string>()(Bits(message)); }

std::string Wire::LogText(const Message& message) {
    // The stars go into a copy, and the caller's message keeps its token.
    std::unique_ptr<Message> shown(message.New());
    shown->CopyFrom(message);
    for (const Secret& secret : secrets) {
        if (secret.message != message.GetDescriptor()->name()) continue;
        const auto* field = message.GetDescriptor()->FindFieldByName(secret.field);
        const auto& fields = *message.GetReflection();
        // A token that isn't set gets no stars, so the log still shows whether there was one.
        if (fields.HasField(message, field)) fields.SetString(shown.get(), field, "***");
    }
    std::string text;
    auto status = google::protobuf::util::MessageToJsonString(*shown, &text);
    return status.ok() ? text : message.GetTypeName() + ": " + status.ToString();
}
