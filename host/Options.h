#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/graphics/Window.h"

/// What the command line says. Paths are whole: what is relative begins in the caller's folder.
struct Options {
    std::optional<std::filesystem::path> script;
    /// Steps come through standard input.
    bool piped = false;
    std::optional<std::filesystem::path> record;
    std::optional<std::filesystem::path> answers;
    std::optional<std::filesystem::path> frames;
    /// Empty: each user's own.
    std::filesystem::path data;
    /// Of the phone, by its English name.
    std::string language = "English";
    int width = 750;
    int height = 1624;
    /// 0: as fast as possible.
    int fps = 60;
    /// Without it hosts stand side by side.
    std::optional<engine::Window::Part> place;
    bool log = false;
    bool headless = false;
    bool help = false;

    /// Throws std::invalid_argument with what is wrong.
    static Options Read(int count, char** arguments);
};
