#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Files by category and key. A key that would leave its category names nothing.
class QuveloFile {
public:
    enum class Type : uint8_t {
        /// Kept.
        Data,
        /// Can be made anew.
        Cache
    };

    static std::filesystem::path GetDirectory(Type type, std::string_view category);
    static std::optional<std::filesystem::path> GetPath(Type type, std::string_view category,
                                                        std::string_view key);
    static bool Exist(Type type, std::string_view category, std::string_view key);
    static std::optional<std::vector<uint8_t>> ReadAllBytes(Type type, std::string_view category,
                                                            std::string_view key);
    static bool WriteAllBytes(Type type, std::string_view category, std::string_view key,
                              std::span<const uint8_t> bytes);
    static void Delete(Type type, std::string_view category, std::string_view key);
    static void DeleteCategory(Type type, std::string_view category);
    /// By a pattern with "*" and "?", in the order of their names.
    static std::vector<std::filesystem::path> GetFiles(Type type, std::string_view category,
                                                       std::string_view searchPattern);
    /// 32 hex digits.
    static std::string CreateHashKey(std::string_view values);
};
