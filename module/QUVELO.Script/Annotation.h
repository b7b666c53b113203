#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace QUVELO::Script {

enum class AnnotationTypes : int32_t { Unknown, Name, Property, Import, Description };

/// "// @Name lift": what the comments at a script's beginning say of it.
struct Annotation {
    AnnotationTypes type = AnnotationTypes::Unknown;
    /// As written behind the "@".
    std::string rawType;
    /// Of a name only the name itself.
    std::string rawValue;

    /// None for a name that is none.
    static std::optional<Annotation> Create(std::string rawType, std::string value);
    /// Of all comments before the first word of the script.
    static std::vector<Annotation> ParseAnnotations(std::string_view script);
};

/// "float height;": what a scene may set on a script. Whatever is written, there is always a name and a type.
struct PropertyAnnotation {
    std::string variableName;
    /// As written: "float[]".
    std::string variableRawType;
    /// Of each element, if it is an array; ScriptValue takes any value.
    const std::type_info* variableType = nullptr;
    bool isArray = false;

    explicit PropertyAnnotation(std::string_view declaration);
};

}  // namespace QUVELO::Script
