#pragma once

#include <filesystem>
#include <optional>
#include <string>

/// What the command line says.
struct Options {
    std::optional<std::filesystem::path> script;
    std::optional<std::filesystem::path> record;
    std::optional<std::filesystem::path> answers;
    std::optional<std::filesystem::path> frames;
    std::filesystem::path data;
    int width = 750;
    int height = 1624;
    /// 0: as fast as possible.
    int fps = 60;
    bool headless = false;
    bool help = false;

    static constexpr const char* usage =
        "  --script FILE     steps to perform, one JSON object a line; see docs/host.md\n"
        "  --record FILE     writes every call in both directions\n"
        "  --frames FILE     writes where the time of each frame goes\n"
        "  --answers FILE    further answers to the module's calls\n"
        "  --data DIR        where data, cache and pictures lie\n"
        "  --size WxH        screen size, 750x1624\n"
        "  --fps N           frame rate, 60; 0 is as fast as possible\n"
        "  --headless        no window\n";

    /// Throws std::invalid_argument with what is wrong.
    static Options Read(int count, char** arguments);
};
