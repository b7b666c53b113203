/*
 * Keeps a list of recent texts in memory newest first, and in the preference oldest first. The
 * first read fills the cache; Push and Remove build a new list through Without, and Store then
 * writes both forms together.
 */
#include "module/QUVELO.Common/settings/RecentPreference.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

using engine::LetterCase;
using engine::Text;

const std::vector<std::string>& RecentPreference::RecentStack() {
    // Read once per object, so a later write to the same key from elsewhere isn't noticed here.
    if (!stack_) {
        stack_ = Text::Split(RecentStrings(), '\n');
        std::erase(*stack_, "");
        std::ranges::reverse(*stack_);
    }
    return *stack_;
}

std::string RecentPreference::RecentStrings() const { return NativePreference::GetString(key_); }

std::vector<std::string> RecentPreference::Without(std::string_view str, int most) {
    std::vector<std::string> others;
    for (const std::string& entry : RecentStack()) {
        if (int(others.size()) >= most) break;
        if (!Text::Equal(entry, str, LetterCase::Any)) others.push_back(entry);
    }
    return others;
}

void RecentPreference::Store(std::vector<std::string> newestFirst) {
    std::vector<std::string> stored(newestFirst.rbegin(), newestFirst.rend());
    NativePreference::SetString(key_, Text::Join(stored, "\n"));
    stack_ = std::move(newestFirst);
}

void RecentPreference::Push(std::string_view str) {
    if (str.empty()) return;
    // A repeat of the newest entry writes nothing and keeps its old letter case.
    if (!RecentStack().empty() && Text::Equal(RecentStack().front(), str, LetterCase::Any)) return;
    // Leaves one place for the new entry: with a capacity of 3 and C, B, A kept, pushing D gives
    // D, C, B.
    std::vector<std::string> entries = Without(str, maxSaveCount_ - 1);
    entries.insert(entries.begin(), std::string(str));
    Store(std::move(entries));
}

void RecentPreference::Remove(std::string_view str) {
    std::vector<std::string> others = Without(str, maxSaveCount_);
    // Equal sizes mean that nothing matched, so there is nothing to write.
    if (!str.empty() && others.size() != RecentStack().size()) Store(std::move(others));
}

void RecentPreference::Clear() { Store({}); }
