#pragma once

/// What spares cameras work in frames. For those who draw them, and over them.
namespace engine::gpu {

/// Asked in each frame before the cameras draw: whether nothing of the screen will be seen below what follows.
void AskWhetherCovered(bool (*isCovered)());

/// Opens the driver on a worker, which takes a third of a second; frames aren't drawn until it is there.
void LoadDriver();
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
