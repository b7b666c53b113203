/*
 * Packs values into a byte vector and unpacks them from a span, with matching calls on both sides.
 * The file begins with its mark, which the reader checks and skips on construction. No names or
 * types stand between the values, so both sides must visit the same types in the same order.
 * Overloads call each other for nested lists, and in the reader the bytes of each value pass
 * through Take, which checks the length before it moves on.
 */
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

/// Values as they lie in memory, little-endian, and lists with a 32-bit count before them. For the engine's
/// own files; one visitor function serves both ways.
class BinaryWriter {
public:
    explicit BinaryWriter(std::string_view mark) : bytes(mark.begin(), mark.end()) {}
    std::vector<uint8_t> bytes;

    template <typename T>
    void operator()(const T& value) {
        static_assert(std::is_trivially_destructible_v<T>);
        Add(&value, sizeof value);
    }
    template <typename T>
    void operator()(const std::vector<T>& list) {
        (*this)(uint32_t(list.size()));
        // Plain elements go out as one block; others, such as strings, bring a count of their own
        // and go one by one.
        if constexpr (std::is_trivially_destructible_v<T>) {
            Add(list.data(), list.size() * sizeof(T));
        } else {
            for (const T& value : list) (*this)(value);
        }
    }
    void operator()(const std::string& text) {
        (*this)(uint32_t(text.size()));
        Add(text.data(), text.size());
    }

private:
    void Add(const void* from, size_t count) {
        const auto* begin = static_cast<const uint8_t*>(from);
        bytes.insert(bytes.end(), begin, begin + count);
    }
};

/// Throws std::length_error where the file ends too early.
class BinaryReader {
public:
    explicit BinaryReader(std::span<const uint8_t> file, std::string_view mark = {}) : rest_(file) {
        if (!HasMark(file, mark)) throw std::length_error("the file is of another kind");
        rest_ = rest_.subspan(mark.size());
    }
    static bool HasMark(std::span<const uint8_t> file, std::string_view mark) {
        // An empty mark fits any file, and memcmp is then left out because the data of an empty
        // span may be null.
        return file.size() >= mark.size() &&
               (mark.empty() || std::memcmp(file.data(), mark.data(), mark.size()) == 0);
    }

    bool AtEnd() const { return rest_.empty(); }

    template <typename T>
    void operator()(T& value) {
        static_assert(std::is_trivially_destructible_v<T>);
        Take(&value, sizeof value);
    }
    void operator()(bool& value) {
        uint8_t byte = 0;
        // Goes through a byte, since a bool must not hold anything but 0 or 1.
        Take(&byte, 1);
        value = byte != 0;
    }
    template <typename T>
    void operator()(std::vector<T>& list) {
        constexpr bool isPlain = std::is_trivially_destructible_v<T>;
        // An element that isn't plain takes up at least its own 32-bit count.
        list.resize(Count(isPlain ? sizeof(T) : sizeof(uint32_t)));
        if constexpr (isPlain) {
            Take(list.data(), list.size() * sizeof(T));
        } else {
            for (T& value : list) (*this)(value);
        }
    }
    void operator()(std::string& text) {
        text.resize(Count(1));
        Take(text.data(), text.size());
    }

private:
    size_t Count(size_t least) {
        uint32_t count = 0;
        (*this)(count);
        // Comes before the caller resizes, so a wrong count can't claim huge memory: with 40 bytes
        // left and 4 for each element, 11 throws. Dividing avoids a product that might overflow.
        if (count > rest_.size() / least) throw std::length_error("the file ends early");
        return count;
    }
    void Take(void* to, size_t count) {
        if (count > rest_.size()) throw std::length_error("the file ends early");
        if (count) std::memcpy(to, rest_.data(), count);
        rest_ = rest_.subspan(count);
    }

    std::span<const uint8_t> rest_;
};

}  // namespace engine
