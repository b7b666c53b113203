#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Text.h"
#include "engine/base/Type.h"

namespace engine {

/// The members of an enum, as its macro lists them.
struct EnumTable {
    struct Member {
        std::string_view name;
        int64_t value;
    };

    EnumTable(std::string_view name, std::vector<Member> members);
    EnumTable(const EnumTable&) = delete;
    EnumTable& operator=(const EnumTable&) = delete;

    /// As the macro has it: "Shop::Kind".
    std::string_view name;
    std::vector<Member> members;

    static std::vector<const EnumTable*> All();

    /// The name, or the digits of a value without one.
    std::string Name(int64_t value) const;
    /// Takes the exact name or digits, which are kept even without a member.
    std::optional<int64_t> Read(std::string_view text,
                                LetterCase letters = LetterCase::Exact) const;
};

/// Fails to link, by name, for an enum without ENGINE_ENUM.
template <typename E>
const EnumTable& EnumTableOf();

template <typename E>
std::string EnumName(E value) {
    return EnumTableOf<E>().Name(int64_t(value));
}
template <typename E>
std::optional<E> ReadEnum(std::string_view text, LetterCase letters = LetterCase::Exact) {
    auto value = EnumTableOf<E>().Read(text, letters);
    return value ? std::optional(E(*value)) : std::nullopt;
}
/// Every listed value, in order.
template <typename E>
std::vector<E> EnumValues() {
    std::vector<E> values;
    for (const auto& member : EnumTableOf<E>().members) values.push_back(E(member.value));
    return values;
}

}  // namespace engine

#define ENGINE_DETAIL_ENUMERATOR(E, NAME) {#NAME, int64_t(E::NAME)},
/// The members in order; of names for one value the first one is written.
#define ENGINE_ENUM(E, ...)                                                      \
    template <>                                                                  \
    const engine::EnumTable& engine::EnumTableOf<E>() {                          \
        static const auto* table = new engine::EnumTable(                        \
            #E, {ENGINE_DETAIL_EACH(ENGINE_DETAIL_ENUMERATOR, E, __VA_ARGS__)}); \
        return *table;                                                           \
    }                                                                            \
    ENGINE_REGISTER_ENUM(E)
/// For tables that are written without the macro.
#define ENGINE_REGISTER_ENUM(E)                                                                    \
    [[maybe_unused]] static const engine::EnumTable& ENGINE_DETAIL_JOIN(engineEnum, __COUNTER__) = \
        engine::EnumTableOf<E>();
