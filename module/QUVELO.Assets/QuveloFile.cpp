/*
 * Maps a type, a category and a key to a file below the persistent or the cache folder, and does
 * the file work there. `GetPath` is the gate for single files: reading, writing and deleting go
 * through it and do nothing with a key it rejects. Whole categories are listed or deleted by their
 * directory instead.
 */
#include "module/QUVELO.Assets/QuveloFile.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"

using engine::Files;
using std::filesystem::path;

path QuveloFile::GetDirectory(Type type, std::string_view category) {
    return Files::In(type == Type::Data ? engine::Folder::Persistent : engine::Folder::Cache) /
           category;
}

std::optional<path> QuveloFile::GetPath(Type type, std::string_view category,
                                        std::string_view key) {
    return Files::Inside(GetDirectory(type, category), key);
}

bool QuveloFile::Exist(Type type, std::string_view category, std::string_view key) {
    std::optional<path> file = GetPath(type, category, key);
    return file && Files::Exists(*file);
}

std::optional<std::vector<uint8_t>> QuveloFile::ReadAllBytes(Type type, std::string_view category,
                                                             std::string_view key) {
    if (!Exist(type, category, key)) return std::nullopt;
    // `Exist` has already seen that this key gives a path, so the optional can be dereferenced
    // without another check.
    auto bytes = Files::Read(*GetPath(type, category, key));
    return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
}

bool QuveloFile::WriteAllBytes(Type type, std::string_view category, std::string_view key,
                               std::span<const uint8_t> bytes) {
    std::optional<path> file = GetPath(type, category, key);
    return file && Files::Write(*file, bytes);
}

void QuveloFile::Delete(Type type, std::string_view category, std::string_view key) {
    std::optional<path> file = GetPath(type, category, key);
    // A key that gives no path ends in the same warning as a delete that fails.
    if (!file || !Files::Delete(*file)) engine::Log::Warning("file not found");
}

void QuveloFile::DeleteCategory(Type type, std::string_view category) {
    // With an empty category `GetDirectory` gives the root of the whole type, and deleting that
    // would take every category with it.
    if (!category.empty()) Files::Delete(GetDirectory(type, category));
}

namespace {

// Matches the whole name, not a part of it. A star either stands for nothing and is dropped, or
// swallows one character and stays: `a*c` fits `abc` because the star takes `b` and is then
// dropped before `c`. A question mark needs exactly one character.
bool Fits(std::string_view name, std::string_view pattern) {
    if (pattern.empty()) return name.empty();
    if (pattern[0] == '*') {
        return Fits(name, pattern.substr(1)) || (!name.empty() && Fits(name.substr(1), pattern));
    }
    return !name.empty() && (pattern[0] == '?' || pattern[0] == name[0]) &&
           Fits(name.substr(1), pattern.substr(1));
}

}  // namespace

std::vector<path> QuveloFile::GetFiles(Type type, std::string_view category,
                                       std::string_view searchPattern) {
    std::vector<path> found;
    // With this argument, opening a directory that isn't there gives an empty iterator instead of
    // throwing, so the result is an empty list.
    std::error_code missing;
    for (const auto& entry :
         std::filesystem::directory_iterator(GetDirectory(type, category), missing)) {
        if (entry.is_regular_file() && Fits(entry.path().filename().string(), searchPattern)) {
            found.push_back(entry.path());
        }
    }
    // The directory iterator promises no order of its own.
    std::ranges::sort(found);
    return found;
}

std::string QuveloFile::CreateHashKey(std::string_view values) { return engine::Hash::Md5(values); }
