#pragma once

#include <map>
#include <optional>
#include <type_traits>

/// Code outside of the module calls it.
class EnumerableExtensions {
public:
    /// From the key that the selector gives, which may be none, to the element; of equal keys the last one.
    template <typename Source, typename Selector>
    static auto ToSafeDictionary(const Source& source, Selector keySelector) {
        using Element = std::remove_cvref_t<decltype(*source.begin())>;
        using Key = typename decltype(keySelector(*source.begin()))::value_type;
        std::map<Key, Element> dictionary;
        for (const Element& element : source) {
            if (auto key = keySelector(element)) dictionary.insert_or_assign(*key, element);
        }
        return dictionary;
    }
};
