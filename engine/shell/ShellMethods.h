#pragma once

#include <span>
#include <string>

#include "engine/shell/ShellValue.h"

namespace engine {

/// What the classes of the shell and of the phone take: whoever stands in for these refuses everything else, as a
/// phone would. Stands as a static variable of a .cpp; class names as the record writes them.
///
///     const ShellMethods methods(R"(
///         android.content.Intent
///             new()
///             createChooser(android.content.Intent, text): android.content.Intent
///             .putExtra(text, text)
///     )");
///
/// A point stands before what is called on an object, behind the colon the class of the object that comes back. Kinds:
/// bool, int, long, float, text, ints, floats, texts; full names of classes and interfaces; "handler" and "listener"
/// are the class's own. With "?" it may be null. Objects of no class here are callbacks, whose methods stand under
/// "callback". Any thread.
class ShellMethods {
public:
    explicit ShellMethods(const char* table);

    /// The class of the object that comes back, or "". Throws ShellError, which names what was expected.
    static std::string Check(const std::string& className, const std::string& method,
                             std::span<const ShellValue> values);
};

}  // namespace engine
