#pragma once

#include <string>
#include <type_traits>

#include "engine/base/Answer.h"
#include "engine/base/Log.h"
#include "engine/shell/Shell.h"

/// What that function gives, or why the phone failed: every call to the phone goes through here, so that its
/// callers have to look. A failure is logged.
template <typename F>
auto AskPhone(F ask) {
    using Value = std::invoke_result_t<F>;
    using Result =
        engine::Result<std::conditional_t<std::is_void_v<Value>, engine::Nothing, Value>>;
    try {
        if constexpr (std::is_void_v<Value>) {
            ask();
            return Result(engine::Nothing());
        } else {
            return Result(ask());
        }
    } catch (const engine::ShellError& error) {
        engine::Log::Warning(std::string("the phone failed: ") + error.what());
        return Result(engine::Error{error.what()});
    }
}

/// "" for anything but a text.
inline std::string TextOf(const engine::ShellValue& answer) {
    return answer.Kind() == engine::ShellKind::Text ? answer.To<std::string>() : "";
}
