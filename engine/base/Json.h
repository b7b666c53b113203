#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "engine/base/Answer.h"

namespace engine {

enum class JsonKind : uint8_t { Missing, Null, Bool, Int, Float, Text, List, Object };

/// A JSON tree. Reading never throws: what isn't there or doesn't fit is missing, which is another
/// thing than null. Members keep their order, also after a removal; of equal keys the last value
/// counts. Any thread, one at a time.
class Json {
public:
    /// Missing.
    Json();
    Json(std::nullptr_t);
    Json(bool value);
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    Json(T value) : Json(Number(value)) {}
    /// Writes the fewest digits that read back as this float: 0.1f is 0.1.
    Json(float value);
    Json(double value);
    Json(std::string_view text);
    Json(const std::string& text) : Json(std::string_view(text)) {}
    Json(const char* text) : Json(std::string_view(text)) {}
    /// An empty list and an empty object.
    static Json List();
    static Json Object();

    Json(const Json& other);
    Json(Json&& other) noexcept;
    Json& operator=(Json other) noexcept;
    ~Json();

    /// Bytes that aren't UTF-8 are mended; other faults are an error with its position. Depth 200.
    static Result<Json> Parse(std::string_view text);
    /// Compact; whole numbers without a point, missing and NaN as null.
    std::string Write() const;
    /// For people: indented by two.
    std::string WritePretty() const;

    JsonKind Kind() const;
    bool Missing() const { return Kind() == JsonKind::Missing; }
    /// Null or missing.
    bool Empty() const { return Kind() <= JsonKind::Null; }
    bool IsNumber() const { return Kind() == JsonKind::Int || Kind() == JsonKind::Float; }
    bool IsText() const { return Kind() == JsonKind::Text; }
    bool IsList() const { return Kind() == JsonKind::List; }
    bool IsObject() const { return Kind() == JsonKind::Object; }

    /// "" unless it is a text; lives as long as this value stays unchanged.
    std::string_view Text() const;
    /// Also of numbers and bools.
    std::string AsText() const;
    /// Numbers, and texts that hold one; else `other`. Out of range: the nearest bound.
    int64_t AsInt(int64_t other = 0) const;
    double AsDouble(double other = 0) const;
    float AsFloat(float other = 0) const { return float(AsDouble(other)); }
    /// Of a text: false for "" and "false" only. Of a number: not zero.
    bool AsBool(bool other = false) const;

    /// Members of an object, elements of a list; missing for anything unfit.
    const Json& operator[](std::string_view key) const;
    const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Json& operator[](size_t index) const;
    const Json& operator[](int index) const { return (*this)[size_t(index)]; }
    bool Has(std::string_view key) const { return !(*this)[key].Missing(); }
    /// Elements of a list or members of an object.
    size_t Size() const;

    /// Makes an object of anything else first.
    Json& Set(std::string_view key, Json value);
    /// Makes a list of anything else first.
    Json& Add(Json value);
    bool Remove(std::string_view key);
    /// The member or element to change; made (missing) when absent.
    Json& At(std::string_view key);
    Json& At(size_t index);

    /// The elements of a list, none for anything else.
    const Json* begin() const;
    const Json* end() const;

    struct Member {
        std::string_view key;
        const Json& value;
    };
    class MemberIterator {
    public:
        MemberIterator(const Json& object, size_t index) : object_(&object), index_(index) {}
        Member operator*() const { return object_->MemberAt(index_); }
        MemberIterator& operator++() {
            ++index_;
            return *this;
        }
        bool operator==(const MemberIterator& other) const { return index_ == other.index_; }

    private:
        const Json* object_;
        size_t index_;
    };
    struct MemberRange {
        const Json& object;
        MemberIterator begin() const { return {object, 0}; }
        MemberIterator end() const { return {object, object.IsObject() ? object.Size() : 0}; }
    };
    /// `for (auto [key, value] : json.Members())`; none for anything else than an object.
    MemberRange Members() const { return {*this}; }
    Member MemberAt(size_t index) const;

    /// Same kinds and values; members in any order, 1 and 1.0 are equal.
    friend bool operator==(const Json& a, const Json& b);

private:
    struct Whole {
        uint64_t magnitude;
        bool negative;
    };
    template <std::integral T>
    static Whole Number(T value) {
        if constexpr (std::signed_integral<T>) {
            if (value < 0) return {uint64_t(0) - uint64_t(value), true};
        }
        return {uint64_t(value), false};
    }
    explicit Json(Whole number);

    /// The library's value, which only Json.cpp knows.
    alignas(8) unsigned char value_[24];
};

}  // namespace engine
