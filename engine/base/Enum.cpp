/*
 * Translates between enum values and their names, and keeps a list of the tables that do so. A
 * table enters its own address when it is constructed and nothing takes it out again, so it must
 * live as long as the list is used.
 */
#include "engine/base/Enum.h"

#include <algorithm>

namespace engine {

namespace {

/// Filled before main; never freed.
std::vector<const EnumTable*>& Tables() {
    // Made on first use, so tables built during static initialisation find it in whatever order
    // they come.
    static auto* tables = new std::vector<const EnumTable*>();
    return *tables;
}

}  // namespace

EnumTable::EnumTable(std::string_view name, std::vector<Member> members)
    : name(name), members(std::move(members)) {
    Tables().push_back(this);
}

std::vector<const EnumTable*> EnumTable::All() { return Tables(); }

std::string EnumTable::Name(int64_t value) const {
    auto found = std::ranges::find(members, value, &Member::value);
    return found == members.end() ? std::to_string(value) : std::string(found->name);
}

std::optional<int64_t> EnumTable::Read(std::string_view text, LetterCase letters) const {
    for (const Member& member : members) {
        if (member.name == text) return member.value;
    }
    // A second pass, so that with members `A` and `a` the text "a" still finds its exact match.
    if (letters == LetterCase::Any) {
        for (const Member& member : members) {
            if (Text::Equal(member.name, text, LetterCase::Any)) return member.value;
        }
    }
    return Text::Read<int64_t>(text);
}

}  // namespace engine
