#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "engine/base/Json.h"
#include "engine/shell/ShellRecord.h"

/// The things and booths that the phone's application knows. Lists come later, from a thread of their own.
class ShellCatalogue {
public:
    /// {"contents":[…],"booths":[…]}; a file that can't be read is an empty catalogue.
    ShellCatalogue(engine::ShellRecord& shell, const std::filesystem::path& file);

private:
    using Values = std::span<const engine::ShellValue>;
    using Test = std::function<bool(const engine::Json& entry)>;

    /// Answers with the entries that pass.
    void Answer(Values values, const std::string& method, const engine::Json& entries,
                const Test& test);

    engine::Json catalogue_;
    /// The last answer; the next one waits for its end.
    std::jthread answering_;
};
