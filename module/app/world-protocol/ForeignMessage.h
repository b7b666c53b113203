#pragma once

#include "module/app/world-protocol/Wire.h"

/// What a server passes on was said by other people's clients: names, titles and what else people write get the
/// lengths of `Quvelo::Foreign`, numbers are finite and lists end. All that comes in goes through here. Any thread.
void CutForeign(Wire::Message& message);
