#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>

#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Light.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/DeviceCamera.h"
#include "module/KIVRA/session/ACApp.h"

namespace KIVRA {

/// A scene with a light of its own, and a small picture before the phone's cameras.
class SessionTest : public testing::Test {
protected:
    SessionTest() {
        // Its camera has small pictures.
        engine::Device::Now().memoryMb = 512;
        engine::Screen::SetSize(90, 160);
        engine::Screen::SetFrameRate(60);
        auto& light = world.Create("QuveloDefaultLight").Add<engine::Light>();
        defaultLight = light;
        world.Step();
        engine::DeviceCamera::Show(Scene());
    }
    /// Red on its left, blue on its right, green above both.
    static engine::Image Scene() {
        engine::Image scene(90, 160);
        for (int y = 0; y < 160; ++y) {
            for (int x = 0; x < 90; ++x) {
                uint8_t* pixel = &scene.pixels[size_t(y * 90 + x) * 4];
                pixel[y >= 120 ? 1 : x < 45 ? 0 : 2] = 255;
                pixel[3] = 255;
            }
        }
        return scene;
    }
    ACApp& Open() { return world.Create("KIVRA").Add<ACApp>(); }
    static engine::Routine Take(ACApp* app, Wish wish, std::optional<StickerManager*>* into) {
        *into = co_await app->LoadSticker(std::move(wish));
    }
    StickerManager* Load(ACApp& app, Wish wish) {
        std::optional<StickerManager*> loaded;
        engine::Dispatcher::Start(Take(&app, std::move(wish), &loaded));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return loaded.has_value();
        }));
        return loaded.value_or(nullptr);
    }
    /// The strongest colour at that share of the screen: "r", "g", "b".
    static char ColorAt(const engine::Image& picture, float x, float y) {
        size_t column = size_t(x * float(picture.width));
        size_t row = size_t(y * float(picture.height));
        const uint8_t* pixel = &picture.pixels[(row * size_t(picture.width) + column) * 4];
        return "rgb"[std::max_element(pixel, pixel + 3) - pixel];
    }
    std::string Colors() {
        world.Step(0.1);
        engine::Image picture = world.Picture();
        return {ColorAt(picture, 0.2F, 0.3F), ColorAt(picture, 0.8F, 0.3F),
                ColorAt(picture, 0.5F, 0.9F)};
    }

    engine::TestWorld world;
    engine::Ref<engine::Light> defaultLight;
};

}  // namespace KIVRA
