#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Under which something is stored on the user's disk.
class Key {
public:
    /// For code outside of this project. In ours a `HeldKey` says it, and only tests get by without a word.
    template <std::convertible_to<std::string_view> T>
#ifdef ENGINE_PLAIN_KEYS
    Key(const T& text)
#else
    explicit Key(const T& text)
#endif
        : text_(std::string_view(text)) {
    }

    const std::string& Text() const { return text_; }

private:
    std::string text_;
};

/// A key that stays, as names of fields do: the kept list has it, and a test names what is lost. A constant outside of
/// functions, which registers itself.
///
///     const engine::HeldKey look("FIRST_LOOK");
///     const engine::HeldKey unlocked("UNLOCK_{0}");  // unlocked.Of(area)
class HeldKey : public Key {
public:
    explicit HeldKey(std::string_view text);

    /// With these in the places of "{0}" and "{1}".
    Key Of(std::string_view first, std::string_view second = {}) const;

    static std::vector<std::string> All();
};

}  // namespace engine
