/*
 * Turns things and exceptions into short texts for log lines: a scene object into its path, a
 * component into its type's name with the path of its object, anything else into its type's name
 * alone.
 */
#include "engine/scene/Describe.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"

namespace engine::detail {

namespace {

std::string TypeName(const std::type_info& info) {
    if (const Type* type = Type::Find(info)) return std::string(type->Name());
    // The demangler allocates with malloc and gives null when it fails; then the raw name is
    // taken, and free does nothing with null.
    char* readable = abi::__cxa_demangle(info.name(), nullptr, nullptr, nullptr);
    std::string name = readable ? readable : info.name();
    std::free(readable);
    return name;
}

}  // namespace

std::string Describe(const Tracked* thing) {
    if (!thing) return "something that is gone";
    if (const auto* object = dynamic_cast<const SceneObject*>(thing)) return object->Path();
    std::string name = TypeName(typeid(*thing));
    if (const auto* component = dynamic_cast<const Component*>(thing)) {
        name += " on " + component->Object().Path();
    }
    return name;
}

std::string Describe(const std::exception_ptr& error) {
    try {
        // What an exception_ptr holds can only be read by throwing it again, so it must not be
        // null here.
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "an exception without a text";
    }
}

}  // namespace engine::detail
