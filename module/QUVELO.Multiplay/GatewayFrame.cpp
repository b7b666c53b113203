/*
 * Packs a Json tree into a frame and unpacks it again. Writer has one wide form each for numbers,
 * texts, lists and objects, while Reader also takes the shorter forms that another writer may
 * choose. Both walk the tree by recursion, and Reader counts how deep it is. A fault isn't thrown:
 * Reader remembers it and drops the bytes that are left, and the caller gets no message.
 */
#include "module/QUVELO.Multiplay/GatewayFrame.h"

#include <bit>

namespace QUVELO::Multiplay::GatewayFrame {

using engine::Json;
using engine::JsonKind;

namespace {

constexpr std::string_view mark = "$GATEWAY$";
// The root is at depth 0, so a value at depth 10 is still read and one at 11 is a fault.
constexpr int deepest = 10;

// The kinds of MessagePack that are used; small numbers, texts, lists and objects are one byte with their size in it.
enum Kind : uint8_t {
    Object4 = 0x80,
    List4 = 0x90,
    Text5 = 0xA0,
    Null = 0xC0,
    False = 0xC2,
    True = 0xC3,
    Float = 0xCA,
    Double = 0xCB,
    // Unsigned8, Signed8 and Text8 each begin a row in which the size doubles from kind to kind,
    // so Reader works it out from the distance to the first: CD is one past CC and has two bytes.
    Unsigned8 = 0xCC,
    Signed8 = 0xD0,
    Signed64 = 0xD3,
    Text8 = 0xD9,
    Text32 = 0xDB,
    List16 = 0xDC,
    List32 = 0xDD,
    Object16 = 0xDE,
    Object32 = 0xDF,
    Negative5 = 0xE0,
};

class Writer {
public:
    std::string bytes{mark};

    void Add(const Json& json) {
        switch (json.Kind()) {
            case JsonKind::Bool: return Byte(json.AsBool() ? True : False);
            // The cast keeps the bits of a negative number: -1 goes out as D3 and eight bytes FF.
            case JsonKind::Int: return Number(Signed64, uint64_t(json.AsInt()), 8);
            case JsonKind::Float:
                return Number(Double, std::bit_cast<uint64_t>(json.AsDouble()), 8);
            case JsonKind::Text: return Text(json.Text());
            case JsonKind::List:
                Number(List32, json.Size(), 4);
                for (const Json& one : json) Add(one);
                return;
            case JsonKind::Object:
                Number(Object32, json.Size(), 4);
                for (const auto& [key, value] : json.Members()) {
                    Text(key);
                    Add(value);
                }
                return;
            default: return Byte(Null);
        }
    }

private:
    void Byte(uint8_t byte) { bytes += static_cast<char>(byte); }
    // The highest byte goes first: 300 in four bytes is 00 00 01 2C.
    void Number(Kind kind, uint64_t number, int size) {
        Byte(kind);
        while (size-- > 0) Byte(static_cast<uint8_t>(number >> (8 * size)));
    }
    void Text(std::string_view text) {
        Number(Text32, text.size(), 4);
        bytes += text;
    }
};

/// Stops for good at the first fault.
class Reader {
public:
    explicit Reader(std::string_view bytes) : left_(bytes) {}

    bool IsSound() const { return isSound_; }
    bool IsThrough() const { return left_.empty(); }

    Json Read(int depth = 0) {
        if (depth > deepest) return Fail();
        // With no bytes left this is 0 and gives the number 0, but isSound_ is false by then, so
        // the value counts for nothing.
        const auto kind = static_cast<uint8_t>(Number(1));
        if (kind < Object4) return kind;
        if (kind >= Negative5) return static_cast<int8_t>(kind);
        // The size is in the low bits: 83 is an object of three members, A5 a text of five bytes.
        if (kind < List4) return Members(kind & 15, depth);
        if (kind < Text5) return Elements(kind & 15, depth);
        if (kind < Null) return Text(kind & 31);
        switch (kind) {
            case Null: return nullptr;
            case False: return false;
            case True: return true;
            case Float: return std::bit_cast<float>(static_cast<uint32_t>(Number(4)));
            case Double: return std::bit_cast<double>(Number(8));
            case List16: return Elements(Number(2), depth);
            case List32: return Elements(Number(4), depth);
            case Object16: return Members(Number(2), depth);
            case Object32: return Members(Number(4), depth);
            default: break;
        }
        if (kind >= Unsigned8 && kind < Signed8) return Number(1 << (kind - Unsigned8));
        if (kind >= Signed8 && kind <= Signed64) return Signed(1 << (kind - Signed8));
        if (kind >= Text8 && kind <= Text32) return Text(Number(1 << (kind - Text8)));
        return Fail();
    }

private:
    Json Fail() {
        isSound_ = false;
        // With nothing left, further reads fail too, and the open lists and objects end. IsThrough
        // is true now, so it says nothing without IsSound.
        left_ = {};
        return {};
    }
    std::string_view Take(uint64_t size) {
        if (size > left_.size()) Fail();
        const std::string_view taken = left_.substr(0, size);
        left_.remove_prefix(taken.size());
        return taken;
    }
    uint64_t Number(int size) {
        uint64_t number = 0;
        for (const char byte : Take(static_cast<uint64_t>(size)))
            number = number << 8 | static_cast<uint8_t>(byte);
        return number;
    }
    Json Signed(int size) {
        // Moves the sign bit to the top and back, which fills the bits above: the one byte FE
        // moves by 56 and becomes -2.
        const int unused = 64 - 8 * size;
        return static_cast<int64_t>(Number(size) << unused) >> unused;
    }
    Json Text(uint64_t size) { return Take(size); }
    Json Elements(uint64_t count, int depth) {
        Json list = Json::List();
        // The count comes from the frame; a huge one ends at the first element that isn't there.
        for (; count > 0 && isSound_; count--) list.Add(Read(depth + 1));
        return list;
    }
    Json Members(uint64_t count, int depth) {
        Json object = Json::Object();
        for (; count > 0 && isSound_; count--) {
            const Json key = Read(depth + 1);
            if (!key.IsText()) return Fail();
            object.Set(key.Text(), Read(depth + 1));
        }
        return object;
    }

    std::string_view left_;
    bool isSound_ = true;
};

}  // namespace

std::string Write(const Json& message) {
    Writer writer;
    writer.Add(message);
    return std::move(writer.bytes);
}

std::optional<Json> Read(std::string_view frame) {
    if (!frame.starts_with(mark)) return {};
    Reader reader(frame.substr(mark.size()));
    Json message = reader.Read();
    // Bytes after the tree are a fault as well.
    if (!reader.IsSound() || !reader.IsThrough()) return {};
    return message;
}

}  // namespace QUVELO::Multiplay::GatewayFrame
