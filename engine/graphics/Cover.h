#pragma once

#include <cstdint>
#include <optional>

/// What spares cameras work in frames. For those who draw them, and over them.
namespace engine::gpu {

/// What lies over the cameras' pictures.
struct Interface {
    /// Nothing of the screen is seen below it.
    bool isCover = false;
    /// The same again gives the same pixels; none if it changes by itself.
    std::optional<uint64_t> looks = 0;
};
/// Asked in each frame before the cameras draw. `hasNews`: what is hidden is drawn all the same.
void AskForInterface(Interface (*find)(bool hasNews));

/// Opens the driver on a worker, which takes a third of a second; frames aren't drawn until it is there.
void LoadDriver();
/// Until it is there, and has done all that it was asked for: a process that ends meanwhile would take it apart while it
/// is put together, or while its own thread still builds programs.
void AwaitDriver();
bool IsDriverComing();

/// While it lives, pictures of several samples a pixel are drawn with one, and their edges smoothed afterwards. Drivers
/// without a GPU need a third of the time so: with more samples they shade what is hidden, too. Interface graphics have
/// smooth edges of their own. What is kept, as photos are, is drawn outside of frames and has all its samples.
class LiveFrame {
public:
    LiveFrame();
    ~LiveFrame();
    static bool IsNow();
    LiveFrame(const LiveFrame&) = delete;
    LiveFrame& operator=(const LiveFrame&) = delete;
};

}  // namespace engine::gpu
