#pragma once

#include <algorithm>
#include <optional>

#include "servers/room/Rooms.h"

/// What one user asks another, who has a while to answer. Nobody is in two of them, unless `asksSeveral`.
template <typename What>
class Questions {
public:
    struct Question {
        std::string from;
        std::string to;
        What what;
        int number = 0;
    };

    /// Whoever asks may ask others meanwhile, each of whom is asked by one only.
    bool asksSeveral = false;

    Questions(Rooms& rooms, std::function<void(const Question&)> onTimeout)
        : rooms_(rooms), onTimeout_(std::move(onTimeout)) {}

    bool Ask(const std::string& from, const std::string& to, What what) {
        bool isBusy = std::ranges::any_of(open_, [&](const Question& other) {
            bool isInOne = other.from == from || other.to == from || other.from == to;
            return other.to == to || (isInOne && !asksSeveral);
        });
        if (from == to || isBusy) return false;
        open_.push_back({from, to, std::move(what), ++asked_});
        rooms_.After(secondsToAnswer, [this, number = asked_] {
            if (auto late = Take(&Question::number, number)) onTimeout_(*late);
        });
        return true;
    }
    /// Ends the one that the user was asked, or asks.
    std::optional<Question> TakeAsked(const std::string& to) { return Take(&Question::to, to); }
    std::optional<Question> TakeAsking(const std::string& from) {
        return Take(&Question::from, from);
    }

private:
    static constexpr double secondsToAnswer = 10;

    template <typename Field>
    std::optional<Question> Take(Field Question::* field, const Field& value) {
        auto found = std::ranges::find(open_, value, field);
        if (found == open_.end()) return std::nullopt;
        Question taken = std::move(*found);
        open_.erase(found);
        return taken;
    }

    Rooms& rooms_;
    std::function<void(const Question&)> onTimeout_;
    std::vector<Question> open_;
    int asked_ = 0;
};
