#pragma once

#include <array>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

/// Writes where the time of each frame goes: a line with the milliseconds that passed, those of the main thread and of
/// all threads, and the main thread's in each step of the frame that took any.
class FrameTimes {
public:
    /// From now on, in the present World.
    explicit FrameTimes(const std::filesystem::path& file);
    FrameTimes(const FrameTimes&) = delete;
    FrameTimes& operator=(const FrameTimes&) = delete;
    void EndFrame();

private:
    /// In milliseconds.
    struct Clocks {
        double wall = 0, main = 0, all = 0;
        static Clocks Now();
    };
    struct Step {
        std::string name;
        double begin = 0;
    };
    std::ofstream file_;
    Clocks begin_;
    std::vector<Step> steps_;
};
