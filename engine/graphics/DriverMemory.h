#pragma once

/// The process's heap, as the software driver needs it: it takes and frees megabytes for each target and figure, and
/// memory that the system has yet to clear makes a frame wait. Main thread.
namespace engine::gpu {

/// Large pages, and a reserve that stays. Once, before the driver opens.
void KeepMemory();
/// Before frames are drawn: what they will take soon is made ready elsewhere. Once nobody has touched anything for ten
/// seconds all that is free goes back to the system, after a change of place for three.
void StayAhead();
void PlaceHasChanged();
/// At once: for who is paused.
void GiveMemoryBack();
/// Whoever keeps some for later drops it first.
void BeforeGivingBack(void (*drop)());

}  // namespace engine::gpu
