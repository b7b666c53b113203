#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "host/LineFile.h"

/// Writes where the time of each frame goes: a line with the milliseconds that passed, those of the main thread, of the
/// driver's own thread and of all threads, and the main thread's in each step of the frame that took any.
class FrameTimes {
public:
    /// From now on, in the present World.
    explicit FrameTimes(const std::filesystem::path& file);
    FrameTimes(const FrameTimes&) = delete;
    FrameTimes& operator=(const FrameTimes&) = delete;
    /// Throws std::runtime_error when the disk is full.
    void EndFrame();

private:
    /// In milliseconds.
    struct Clocks {
        double wall = 0, main = 0, driver = 0, all = 0;
        static Clocks Now();
    };
    struct Step {
        std::string name;
        double begin = 0;
    };
    LineFile file_;
    Clocks begin_;
    std::vector<Step> steps_;
};
