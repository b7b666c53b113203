/*
 * Resolves the running program's path, then drops its name and the two folders above.
 */
#include "engine/base/Checkout.h"

#include <filesystem>

void engine::EnterCheckout() {
    // build/release/PROGRAM
    const auto program = std::filesystem::canonical("/proc/self/exe");
    std::filesystem::current_path(program.parent_path().parent_path().parent_path());
}
