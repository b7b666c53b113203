#pragma once

#include <typeinfo>

namespace engine {

class Tracked;

/// While one lives, files that are read may hold only the types that pass; of several the newest counts. Main thread.
class TypeFilter {
public:
    /// Components are asked about again with all of their fields; `thing` is null before.
    using Test = bool (*)(const std::type_info& type, const Tracked* thing);

    /// Null: all pass.
    explicit TypeFilter(Test passes);
    ~TypeFilter();
    TypeFilter(const TypeFilter&) = delete;
    TypeFilter& operator=(const TypeFilter&) = delete;

    static bool Passes(const std::type_info& type, const Tracked* thing = nullptr);

private:
    Test outer_;
};

}  // namespace engine
