#pragma once

#include <typeinfo>

namespace engine {

/// While one lives, files that are read may hold only the types that pass; of several the newest counts. Main thread.
class TypeFilter {
public:
    using Test = bool (*)(const std::type_info& type);

    /// Null: all pass.
    explicit TypeFilter(Test passes);
    ~TypeFilter();
    TypeFilter(const TypeFilter&) = delete;
    TypeFilter& operator=(const TypeFilter&) = delete;

    static bool Passes(const std::type_info& type);

private:
    Test outer_;
};

}  // namespace engine
