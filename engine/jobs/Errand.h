#pragma once

namespace engine {

/// Each worker does this once, when nothing else waits: for what is a thread's own. Threads apart do it before they end.
/// Only the last errand counts.
void SendWorkers(void (*errand)());

}  // namespace engine
