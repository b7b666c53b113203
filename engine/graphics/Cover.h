#pragma once

/// What lies over the whole screen spares the cameras their pictures there. For those who draw over them.
namespace engine::gpu {

/// Asked in each frame before the cameras draw: whether nothing of the screen will be seen below what follows.
void AskWhetherCovered(bool (*isCovered)());

}  // namespace engine::gpu
