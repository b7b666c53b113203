/*
 * Turns a fixed list of 0xRRGGBB codes into opaque engine colours on the first call, and returns
 * the same array by reference ever after.
 */
#include "module/app/camera/screen/CameraConst.h"

#include <algorithm>
#include <cstdint>

const std::array<engine::Color, 42>& CameraConst::BackgroundColors() {
    static constexpr uint32_t codes[] = {
        0xFFFFFF, 0x000000, 0x07F901, 0xF69E9E, 0xFF6757, 0xEDB782, 0xFFAC53, 0xF9E35E, 0xFFD047,
        0xCED571, 0xCBDD43, 0xADD671, 0x80DD4A, 0x82D07F, 0x44DB77, 0x78CEC4, 0x34D6B8, 0x72C8D7,
        0x31C1DB, 0x79ACDD, 0x4797E5, 0x8E95DE, 0x6072E4, 0xB289DC, 0x846CE5, 0xDE90CB, 0x945ADC,
        0xC76CE5, 0xF798CA, 0xEA77CB, 0xF0BFEB, 0xF77B9E, 0xE9DFD1, 0xC0A893, 0x8C7262, 0x9FA278,
        0x899051, 0x79A2A3, 0x7980A3, 0xE3E4E5, 0x8C8C8C, 0x424242};
    static const auto colors = [] {
        std::array<engine::Color, 42> made;
        // Each cast keeps the low byte: 0xFF6757 gives 255, 103, 87. Nothing checks the length
        // here, so codes and array must both hold 42.
        std::ranges::transform(codes, made.begin(), [](uint32_t code) {
            return engine::Color(
                engine::Color32(uint8_t(code >> 16), uint8_t(code >> 8), uint8_t(code), 255));
        });
        return made;
    }();
    return colors;
}
