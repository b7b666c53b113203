/*
 * Reads, holds, changes and writes JSON on top of Boost.JSON. A Json is the bytes of one
 * json::value, so entries inside a tree can be handed out as Json without copying. Parse mends
 * broken characters, then lets Builder collect the values; Write and WritePretty walk the tree
 * with Writer. Reading a member or entry that isn't there gives a shared missing value, while At,
 * Set and Add turn a value of another kind into the object or list they need.
 */
#include "engine/base/Json.h"

#include <unicode/utf8.h>

#include <boost/json.hpp>
#include <boost/json/basic_parser_impl.hpp>
#include <charconv>
#include <cmath>
#include <cstring>
#include <optional>

#include "engine/base/Text.h"

namespace engine {

namespace json = boost::json;

// The casts between Json and json::value rest on this. Equal size also lets begin and end step
// through the library's array as if it held Json.
static_assert(sizeof(Json) == sizeof(json::value) && alignof(Json) >= alignof(json::value));

namespace {

// Parse refuses deeper nesting. Writer and the comparison go one call deeper for each level.
constexpr size_t deepest = 200;

/// The parser makes unsigned numbers only beyond the signed range, and so do we: zero stands for missing.
const json::value missingValue(uint64_t(0));

// The type matters as much as the number: a real zero is stored signed, so it is never taken for
// missing.
bool IsMissing(const json::value& value) { return value.is_uint64() && value.get_uint64() == 0; }

json::value& ValueOf(unsigned char* bytes) {
    return *std::launder(reinterpret_cast<json::value*>(bytes));
}
const json::value& ValueOf(const unsigned char* bytes) {
    return *std::launder(reinterpret_cast<const json::value*>(bytes));
}
// The reference points into the tree it came from and is good only as long as that value stays in
// place.
const Json& Wrap(const json::value& value) { return reinterpret_cast<const Json&>(value); }
const json::value& Unwrap(const Json& value) { return reinterpret_cast<const json::value&>(value); }

// --- Mending text that the parser would refuse

constexpr std::string_view replacement = "\xEF\xBF\xBD";

/// The length of the character at the start; `whole` tells whether it is well-formed.
size_t CharacterLength(std::string_view text, bool& whole) {
    int32_t length = 0;
    UChar32 point = 0;
    // Ill-formed bytes give a negative point but still move on by at least one, so Mended can't
    // get stuck. The cap keeps the length of a huge text within 32 bits.
    U8_NEXT(text.data(), length, int32_t(std::min(text.size(), size_t(U8_MAX_LENGTH))), point);
    whole = point >= 0;
    return size_t(length);
}

std::optional<uint32_t> EscapedUnit(std::string_view text) {
    if (text.size() < 6 || text[0] != '\\' || text[1] != 'u') return std::nullopt;
    uint32_t unit = 0;
    auto read = std::from_chars(text.data() + 2, text.data() + 6, unit, 16);
    // All four digits must be hex; reading that stops early gives none.
    return read.ptr == text.data() + 6 ? std::optional(unit) : std::nullopt;
}

// Characters beyond 0xFFFF are escaped as two units, a high one and then a low one.
bool IsHigh(uint32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsLow(uint32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

/// The same for an escape; half a surrogate isn't well-formed.
size_t EscapeLength(std::string_view text, bool& whole) {
    std::optional<uint32_t> unit = EscapedUnit(text);
    std::optional<uint32_t> next = EscapedUnit(text.substr(std::min(text.size(), size_t(6))));
    bool pair = unit && next && IsHigh(*unit) && IsLow(*next);
    whole = pair || !unit || !(IsHigh(*unit) || IsLow(*unit));
    return pair ? 12 : unit ? 6 : std::min(text.size(), size_t(2));
}

/// Empty when the text is fine as it is, which is nearly always.
std::string Mended(std::string_view text) {
    std::string mended;
    // Everything before this offset is already in `mended`. It stays 0 until the first
    // replacement, which is how the end tells whether there is anything to return.
    size_t done = 0;
    for (size_t at = 0; at < text.size();) {
        if (uint8_t(text[at]) < 0x80 && text[at] != '\\') {
            ++at;
            continue;
        }
        bool whole = true;
        std::string_view rest = text.substr(at);
        size_t length = text[at] == '\\' ? EscapeLength(rest, whole) : CharacterLength(rest, whole);
        if (!whole) {
            // For "a", a broken byte and "b", this adds "a" and the replacement; the "b" follows
            // after the loop.
            mended.append(text.substr(done, at - done)).append(replacement);
            done = at + length;
        }
        at += length;
    }
    if (done > 0) mended.append(text.substr(done));
    return mended;
}

// --- Reading

/// Builds the value from what the parser finds. The library's own handler takes the parser's doubles, of which one in
/// ten isn't the nearest to its digits.
struct Builder {
    // The parser asks its handler for these limits.
    static constexpr size_t max_object_size = json::object::max_size();
    static constexpr size_t max_array_size = json::array::max_size();
    static constexpr size_t max_key_size = json::string::max_size();
    static constexpr size_t max_string_size = json::string::max_size();
    using Fault = json::error_code;

    // Finished values wait here until their list or object ends, which then takes the last `count`
    // of them.
    json::value_stack values;

    bool on_document_begin(Fault&) { return true; }
    bool on_document_end(Fault&) { return true; }
    bool on_object_begin(Fault&) { return true; }
    // Each handler returns true to let the parser go on.
    bool on_object_end(size_t count, Fault&) { return values.push_object(count), true; }
    bool on_array_begin(Fault&) { return true; }
    bool on_array_end(size_t count, Fault&) { return values.push_array(count), true; }
    // Pieces of a key or string are gathered on the stack, and the closing on_key or on_string
    // joins them.
    bool on_key_part(json::string_view text, size_t, Fault&) {
        return values.push_chars(text), true;
    }
    bool on_key(json::string_view text, size_t, Fault&) { return values.push_key(text), true; }
    bool on_string_part(json::string_view text, size_t, Fault&) {
        return values.push_chars(text), true;
    }
    bool on_string(json::string_view text, size_t, Fault&) {
        return values.push_string(text), true;
    }
    /// Only for texts that come in pieces.
    bool on_number_part(json::string_view, Fault&) { return true; }
    bool on_int64(int64_t number, json::string_view, Fault&) {
        return values.push_int64(number), true;
    }
    bool on_uint64(uint64_t number, json::string_view, Fault&) {
        return values.push_uint64(number), true;
    }
    // `digits` is the whole number, because Parse hands over the text in one piece.
    bool on_double(double number, json::string_view digits, Fault&) {
        // Too large or too small: the parser's infinity or zero stays.
        std::from_chars(digits.data(), digits.data() + digits.size(), number);
        return values.push_double(number), true;
    }
    bool on_bool(bool value, Fault&) { return values.push_bool(value), true; }
    bool on_null(Fault&) { return values.push_null(), true; }
    bool on_comment_part(json::string_view, Fault&) { return true; }
    bool on_comment(json::string_view, Fault&) { return true; }
};

std::string Position(std::string_view text, size_t at) {
    std::string_view before = text.substr(0, at);
    auto line = 1 + std::count(before.begin(), before.end(), '\n');
    size_t column = at - (before.rfind('\n') + 1) + 1;
    return "line " + std::to_string(line) + ", column " + std::to_string(column);
}

// --- Writing

template <typename Number>
void AppendNumber(std::string& text, Number number) {
    // Enough for the longest shortest form of a double, which has 24 characters.
    char digits[32];
    auto written = std::to_chars(digits, digits + sizeof(digits), number);
    text.append(digits, written.ptr);
}

void AppendDouble(std::string& text, double number) {
    // JSON has no way to write infinity or NaN.
    if (!std::isfinite(number)) {
        text += "null";
    } else if (number == std::trunc(number) && std::abs(number) < 1e15) {
        // Whole numbers are written without an exponent: 100000.0 gives "100000" and not "1e+05".
        // Read back, such a number is an Int.
        AppendNumber(text, int64_t(number));
    } else {
        AppendNumber(text, number);
    }
}

bool IsEscaped(uint8_t c) { return c < 0x20 || c == '"' || c == '\\'; }

/// How many bytes from here on stand for themselves; eight at a time, which is most of the writing.
size_t PlainLength(std::string_view text) {
    // A 1 in each of the eight bytes; multiplied by a byte, it repeats that byte eight times.
    constexpr uint64_t ones = ~uint64_t(0) / 255;
    // Sets the top bit of a byte that is below the limit. A borrow may mark the byte above a real
    // find as well, which does no harm as only the presence of a find counts. Bytes from 0x80 on
    // are never marked.
    auto hasBelow = [](uint64_t bytes, uint8_t limit) { return (bytes - ones * limit) & ~bytes; };
    size_t at = 0;
    for (; at + 8 <= text.size(); at += 8) {
        uint64_t bytes = 0;
        std::memcpy(&bytes, text.data() + at, 8);
        // The xor turns the wanted character into zero, the only value below 1.
        uint64_t found = hasBelow(bytes, 0x20) | hasBelow(bytes ^ ones * '"', 1) |
                         hasBelow(bytes ^ ones * '\\', 1);
        // The block holds something to escape; the loop below finds the exact byte, and also
        // handles the last bytes that don't fill a block.
        if (found & ones * 0x80) break;
    }
    while (at < text.size() && !IsEscaped(uint8_t(text[at]))) ++at;
    return at;
}

void AppendEscape(std::string& text, char c) {
    constexpr char hex[] = "0123456789abcdef";
    constexpr std::string_view special = "\"\\\n\r\t\b\f";
    text += '\\';
    // The letters stand in the same order as in `special`, so the place in one is the place in the
    // other.
    if (size_t at = special.find(c); at != special.npos) {
        text += "\"\\nrtbf"[at];
    } else {
        text.append("u00") += hex[uint8_t(c) >> 4];
        text += hex[c & 15];
    }
}

void AppendText(std::string& text, std::string_view value) {
    text += '"';
    while (true) {
        // Each round copies a plain stretch and escapes the one byte that ended it, until the
        // stretch reaches the end.
        size_t plain = PlainLength(value);
        text.append(value.substr(0, plain));
        if (plain == value.size()) break;
        AppendEscape(text, value[plain]);
        value.remove_prefix(plain + 1);
    }
    text += '"';
}

/// Writes compactly, or indented by two when an indent is given.
class Writer {
public:
    explicit Writer(bool pretty) : pretty_(pretty) {}

    std::string Write(const json::value& value) {
        Append(value);
        // Moves the text out, so a Writer serves for one value.
        return std::move(text_);
    }

private:
    void Append(const json::value& value) {
        switch (value.kind()) {
            case json::kind::null: text_ += "null"; break;
            case json::kind::bool_: text_ += value.get_bool() ? "true" : "false"; break;
            case json::kind::int64: AppendNumber(text_, value.get_int64()); break;
            case json::kind::uint64:
                // Missing entries, such as those At fills a list with, are still written, as null.
                if (IsMissing(value))
                    text_ += "null";
                else
                    AppendNumber(text_, value.get_uint64());
                break;
            case json::kind::double_: AppendDouble(text_, value.get_double()); break;
            case json::kind::string: AppendText(text_, value.get_string()); break;
            case json::kind::array: AppendAll('[', value.get_array(), ']'); break;
            case json::kind::object: AppendAll('{', value.get_object(), '}'); break;
        }
    }
    void AppendEntry(const json::value& value) { Append(value); }
    void AppendEntry(const json::key_value_pair& member) {
        AppendText(text_, member.key());
        text_ += pretty_ ? ": " : ":";
        Append(member.value());
    }
    template <typename Entries>
    void AppendAll(char open, const Entries& entries, char close) {
        text_ += open;
        ++depth_;
        bool first = true;
        for (const auto& entry : entries) {
            if (!std::exchange(first, false)) text_ += ',';
            NewLine();
            AppendEntry(entry);
        }
        // Lowered before the last line break, so that the closing bracket lines up with the line
        // that opened it.
        --depth_;
        // An empty list or object stays on one line, as [] or {}.
        if (!first) NewLine();
        text_ += close;
    }
    void NewLine() {
        if (pretty_) text_.append("\n").append(depth_ * 2, ' ');
    }

    bool pretty_;
    size_t depth_ = 0;
    std::string text_;
};

}  // namespace

Json::Json() { new (value_) json::value(missingValue); }
Json::Json(std::nullptr_t) { new (value_) json::value(nullptr); }
Json::Json(bool value) { new (value_) json::value(value); }
Json::Json(double value) { new (value_) json::value(value); }
Json::Json(std::string_view text) { new (value_) json::value(json::string_view(text)); }

Json::Json(float value) {
    char digits[32];
    auto written = std::to_chars(digits, digits + sizeof(digits), value);
    // Goes through the shortest digits of the float, so 0.1F is kept as 0.1 and not as
    // 0.10000000149011612.
    double shortest = value;
    if (std::isfinite(value)) std::from_chars(digits, written.ptr, shortest);
    new (value_) json::value(shortest);
}

Json::Json(Whole number) {
    constexpr uint64_t signedMost = uint64_t(std::numeric_limits<int64_t>::max());
    if (number.negative) {
        // Subtracting in unsigned numbers wraps as needed, so a magnitude of 2^63 gives the
        // smallest int64_t.
        new (value_) json::value(int64_t(0 - number.magnitude));
    } else if (number.magnitude <= signedMost) {
        new (value_) json::value(int64_t(number.magnitude));
    } else {
        // Only numbers beyond the signed range are stored unsigned. Zero must never get here, as
        // it would then mean missing.
        new (value_) json::value(number.magnitude);
    }
}

Json Json::List() {
    Json list;
    ValueOf(list.value_).emplace_array();
    return list;
}

Json Json::Object() {
    Json object;
    ValueOf(object.value_).emplace_object();
    return object;
}

Json::Json(const Json& other) { new (value_) json::value(ValueOf(other.value_)); }
// What is moved from becomes null, not missing.
Json::Json(Json&& other) noexcept { new (value_) json::value(std::move(ValueOf(other.value_))); }
// `other` is a value of its own before the old one goes, so a Json can be assigned a part of
// itself.
Json& Json::operator=(Json other) noexcept {
    ValueOf(value_) = std::move(ValueOf(other.value_));
    return *this;
}
// The value was built by hand in the bytes, so it has to be destroyed by hand.
Json::~Json() { ValueOf(value_).~value(); }

Result<Json> Json::Parse(std::string_view text) {
    // A byte order mark isn't JSON, and the parser would refuse it.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    // `text` may look into this string from here on, so it must live until the parser and Position
    // are done.
    std::string mended = Mended(text);
    if (!mended.empty()) text = mended;
    json::parse_options options;
    options.max_depth = deepest;
    json::basic_parser<Builder> parser(options);
    // The stack must be reset before it can take a new value.
    parser.handler().values.reset();
    json::error_code error;
    // `false` says that no more text follows, so a value cut short is an error and not a pause.
    size_t read = parser.write_some(false, text.data(), text.size(), error);
    // The parser stops behind the first complete value, so "1 2" has to be caught here.
    if (!error && read < text.size()) error = json::error::extra_data;
    // The position counts in the text as parsed, behind the byte order mark and with replacements
    // in place.
    if (error) return Error{error.message() + " at " + Position(text, read)};
    json::value parsed = parser.handler().values.release();
    return std::move(reinterpret_cast<Json&>(parsed));
}

std::string Json::Write() const { return Writer(false).Write(ValueOf(value_)); }
std::string Json::WritePretty() const { return Writer(true).Write(ValueOf(value_)); }

JsonKind Json::Kind() const {
    const json::value& value = ValueOf(value_);
    switch (value.kind()) {
        case json::kind::null: return JsonKind::Null;
        case json::kind::bool_: return JsonKind::Bool;
        case json::kind::int64: return JsonKind::Int;
        case json::kind::uint64: return IsMissing(value) ? JsonKind::Missing : JsonKind::Int;
        case json::kind::double_: return JsonKind::Float;
        case json::kind::string: return JsonKind::Text;
        case json::kind::array: return JsonKind::List;
        case json::kind::object: return JsonKind::Object;
    }
    return JsonKind::Missing;
}

// A view into this value, gone once it changes. Any other kind gives an empty one, just like an
// empty text.
std::string_view Json::Text() const {
    const json::string* text = ValueOf(value_).if_string();
    return text ? std::string_view(*text) : std::string_view();
}

// Numbers and bools read as they are written, such as "3" or "true"; null, lists, objects and
// missing values give "".
std::string Json::AsText() const {
    if (IsText()) return std::string(Text());
    return IsNumber() || Kind() == JsonKind::Bool ? Write() : "";
}

int64_t Json::AsInt(int64_t other) const {
    const json::value& value = ValueOf(value_);
    switch (Kind()) {
        case JsonKind::Int:
            // An unsigned value is always beyond the signed range, so it becomes the largest
            // int64_t.
            return value.is_int64() ? value.get_int64() : std::numeric_limits<int64_t>::max();
        case JsonKind::Float: {
            double number = value.get_double();
            // NaN passes both comparisons below and has no whole number to convert to.
            if (std::isnan(number)) return other;
            // The limit is 2^63, one more than the largest int64_t, which a double can't hold
            // exactly. What passes both limits loses its fraction: -2.7 gives -2.
            if (number >= 9223372036854775808.0) return std::numeric_limits<int64_t>::max();
            if (number <= -9223372036854775808.0) return std::numeric_limits<int64_t>::min();
            return int64_t(number);
        }
        case JsonKind::Text: return engine::Text::Read<int64_t>(Text()).value_or(other);
        default: return other;
    }
}

double Json::AsDouble(double other) const {
    const json::value& value = ValueOf(value_);
    switch (Kind()) {
        case JsonKind::Int:
            return value.is_int64() ? double(value.get_int64()) : double(value.get_uint64());
        case JsonKind::Float: return value.get_double();
        case JsonKind::Text: return engine::Text::Read<double>(Text()).value_or(other);
        default: return other;
    }
}

bool Json::AsBool(bool other) const {
    switch (Kind()) {
        case JsonKind::Bool: return ValueOf(value_).get_bool();
        case JsonKind::Int:
        case JsonKind::Float: return AsDouble() != 0;
        // Any text but "" and "false" is true, even "0".
        case JsonKind::Text: return !Text().empty() && Text() != "false";
        default: return other;
    }
}

const Json& Json::operator[](std::string_view key) const {
    const json::object* object = ValueOf(value_).if_object();
    const json::value* member = object ? object->if_contains(key) : nullptr;
    // Never adds anything. Since the missing value can be asked again, a chain like json["a"]["b"]
    // works when "a" isn't there.
    return Wrap(member ? *member : missingValue);
}

const Json& Json::operator[](size_t index) const {
    const json::array* list = ValueOf(value_).if_array();
    return Wrap(list && index < list->size() ? (*list)[index] : missingValue);
}

size_t Json::Size() const {
    const json::value& value = ValueOf(value_);
    if (value.is_array()) return value.get_array().size();
    return value.is_object() ? value.get_object().size() : 0;
}

Json& Json::Set(std::string_view key, Json value) {
    At(key) = std::move(value);
    return *this;
}

Json& Json::Add(Json value) {
    // Anything but a list is dropped for an empty one first.
    if (!IsList()) ValueOf(value_).emplace_array();
    ValueOf(value_).get_array().push_back(std::move(ValueOf(value.value_)));
    return *this;
}

bool Json::Remove(std::string_view key) {
    json::object* object = ValueOf(value_).if_object();
    auto found = object ? object->find(key) : json::object::iterator();
    if (!object || found == object->end()) return false;
    // Closes the gap in order; a plain erase would move the last member into it.
    object->stable_erase(found);
    return true;
}

Json& Json::At(std::string_view key) {
    if (!IsObject()) ValueOf(value_).emplace_object();
    // Leaves a member that is already there as it is. The reference may go stale when further
    // members are added.
    auto added = ValueOf(value_).get_object().emplace(key, missingValue);
    return reinterpret_cast<Json&>(added.first->value());
}

Json& Json::At(size_t index) {
    if (!IsList()) ValueOf(value_).emplace_array();
    json::array& list = ValueOf(value_).get_array();
    // Gaps are filled with missing values: At(3) on a list of one entry makes it four long.
    if (index >= list.size()) list.resize(index + 1, missingValue);
    return reinterpret_cast<Json&>(list[index]);
}

const Json* Json::begin() const {
    const json::array* list = ValueOf(value_).if_array();
    // Other kinds give null, and end adds nothing to it, so a loop over them does nothing.
    return list ? &Wrap(*list->data()) : nullptr;
}

const Json* Json::end() const { return begin() + (IsList() ? Size() : 0); }

Json::Member Json::MemberAt(size_t index) const {
    // Needs an object and an index below its Size.
    const json::key_value_pair& member = *(ValueOf(value_).get_object().begin() + ptrdiff_t(index));
    return {member.key(), Wrap(member.value())};
}

bool operator==(const Json& a, const Json& b) {
    if (a.IsNumber() && b.IsNumber()) {
        // Two whole numbers are compared exactly, since doubles can't tell neighbours apart beyond
        // 2^53. Otherwise 3 equals 3.0.
        bool whole = a.Kind() == JsonKind::Int && b.Kind() == JsonKind::Int;
        return whole ? Unwrap(a) == Unwrap(b) : a.AsDouble() == b.AsDouble();
    }
    // Equal sizes are needed below: std::equal reads as many entries of `b` as `a` has.
    if (a.Kind() != b.Kind() || a.Size() != b.Size()) return false;
    if (a.IsList()) return std::equal(a.begin(), a.end(), b.begin());
    if (!a.IsObject()) return Unwrap(a) == Unwrap(b);
    // The order of members doesn't matter. Keys are unique and the sizes equal, so one direction
    // is enough.
    for (auto [key, value] : a.Members()) {
        if (!b.Has(key) || !(value == b[key])) return false;
    }
    return true;
}

}  // namespace engine
