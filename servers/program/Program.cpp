/*
 * Runs a serve function in a World that draws nothing, and turns a thrown standard exception into
 * status 1 and a line on stderr.
 */
#include "servers/program/Program.h"

#include <chrono>
#include <exception>
#include <filesystem>
#include <iostream>
#include <thread>

#include "engine/base/Checkout.h"
#include "engine/base/Files.h"

int RunServer(const std::string& name, const std::function<void(engine::World&)>& serve) {
    // Always the same: a killed one can't clean up.
    const auto folder = std::filesystem::temp_directory_path() / name;
    engine::Files::SetRoot(folder);
    int status = 0;
    try {
        engine::EnterCheckout();
        engine::World world({.draws = false});
        serve(world);
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        status = 1;
    }
    // Comes after the try block, so the World is already gone, and a failed run loses its folder
    // too.
    engine::Files::Delete(folder);
    return status;
}

void KeepServing(engine::World& world) {
    while (world.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
}
