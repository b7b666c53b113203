#pragma once

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Text.h"

namespace engine {

/// Thrown when a search took too many steps, as hostile text can make it: about a second's work.
class PatternTimeout : public std::runtime_error {
    using runtime_error::runtime_error;
};

/// A regular expression, searched anywhere in a text. Any thread.
class Pattern {
    struct Compiled;

public:
    /// Throws std::invalid_argument when it isn't one.
    explicit Pattern(std::string_view expression, LetterCase letters = LetterCase::Exact);

    class Match {
    public:
        /// Where it begins and ends, in bytes.
        size_t Start() const { return start_; }
        size_t End() const { return start_ + groups_[0].size(); }
        const std::string& Text() const { return groups_[0]; }
        /// "" for a group that took no part. Throws std::invalid_argument for an unknown one.
        const std::string& Group(std::string_view name) const;
        const std::string& Group(int number) const { return groups_.at(size_t(number)); }

    private:
        friend Pattern;
        std::shared_ptr<const Compiled> pattern_;
        std::vector<std::string> groups_;
        size_t start_ = 0;
    };

    /// The first one that begins at this byte or behind it.
    std::optional<Match> Find(std::string_view text, size_t from = 0) const;
    bool In(std::string_view text) const { return Find(text).has_value(); }

private:
    std::shared_ptr<const Compiled> compiled_;
};

}  // namespace engine
