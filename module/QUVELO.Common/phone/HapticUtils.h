#pragma once

/// One short pulse, if the user lets the application vibrate.
class HapticUtils {
public:
    static void Execute(bool strength);
};
