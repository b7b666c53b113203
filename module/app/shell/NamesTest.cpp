#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <map>
#include <set>

#include "engine/base/Enum.h"
#include "engine/base/Key.h"
#include "engine/base/Text.h"
#include "engine/base/Type.h"

// Names of types, fields, operations and members of enums, and keys of settings are data: they stand on users' disks, in
// their maps, in messages and in the shell's calls. The kept list holds all that were ever there.

namespace {

constexpr const char* keptFile = "module/app/shell/names.txt";

using Names = std::map<std::string, std::set<std::string>>;

Names Present() {
    Names present;
    for (const auto* type : engine::Type::All()) {
        auto& names = present[std::string(type->Name())];
        for (const auto& field : type->Fields()) names.emplace(field.name);
        for (const auto& operation : type->Operations()) {
            names.insert(std::string(operation.name) + "()");
        }
    }
    for (const auto* table : engine::EnumTable::All()) {
        auto& names = present[std::string(table->name)];
        for (const auto& member : table->members) {
            names.insert(std::string(member.name) + "=" + std::to_string(member.value));
        }
    }
    for (const std::string& key : engine::HeldKey::All()) present['"' + key + '"'];
    return present;
}

/// Who moves a name up to a base loses nothing.
bool IsInherited(const std::string& typeName, std::string name) {
    const engine::Type* type = engine::Type::Find(typeName);
    if (!type) return false;
    if (!name.ends_with("()")) return engine::FindField(type->Info(), name) != nullptr;
    name.resize(name.size() - 2);
    return engine::HasOperation(type->Info(), name);
}

/// A line for each type: its name, then what it has. Keys stand in quotation marks.
Names Kept() {
    Names kept;
    std::ifstream file(keptFile);
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with('"')) {
            kept[line];
            continue;
        }
        auto words = engine::Text::Split(line, ' ');
        kept[words[0]] = {words.begin() + 1, words.end()};
    }
    return kept;
}

void Keep(const Names& all) {
    std::ofstream file(keptFile);
    for (const auto& [type, names] : all) {
        file << type;
        for (const auto& name : names) file << ' ' << name;
        file << '\n';
    }
}

/// What stands in `all` and not in `some`, as "Type name".
std::string Missing(const Names& all, const Names& some) {
    std::string missing;
    for (const auto& [type, names] : all) {
        auto found = some.find(type);
        if (found == some.end()) {
            missing += "\n  " + type;
            continue;
        }
        for (const auto& name : names) {
            if (!found->second.contains(name) && !IsInherited(type, name))
                missing += "\n  " + type + " " + name;
        }
    }
    return missing;
}

TEST(Names, ThatUsersHaveStoredStay) {
    Names present = Present();
    if (std::getenv("NAMES")) return Keep(present);
    Names kept = Kept();
    ASSERT_GT(kept.size(), 1000U) << keptFile << " can't be read";
    EXPECT_EQ(Missing(kept, present), "") << "These names stand in what users, maps, servers and "
                                             "the shell have. Give the old name back, or write a "
                                             "reader that looks for it first; only then NAMES=keep "
                                             "./test module.app.shell Names takes it off the list.";
    // At home a new name may still change.
    if (!std::getenv("CI")) return;
    EXPECT_EQ(Missing(present, kept), "")
        << "New names are held from now on: NAMES=keep ./test module.app.shell Names, and commit "
        << keptFile;
}

}  // namespace
