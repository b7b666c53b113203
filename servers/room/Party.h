#pragma once

/// How the stand-in server leads a party; a test may set it, as a note of `Rooms`.
struct PartyPace {
    /// What all its waits are multiplied with.
    double factor = 1;
};
